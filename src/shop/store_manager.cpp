/*
 * Leads a purchase from the tap through the store to the goods, and keeps the order open until
 * these are on record. Connecting fetches products, then past purchases; a paid order arrives as
 * pending, waits until the game is entered, is noted as taken, gives its goods and is confirmed.
 * Three lists on disk make the path repeatable: orders taken, orders reported, and reports still
 * to be sent. An order that comes again is thus confirmed without a second payout. Restored
 * purchases take a shorter way, which only removes ads.
 */
#include "shop/store_manager.h"

#include "ads/ad_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/store/store.h"
#include "foundation/event_params.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "services/device_profile.h"
#include "shop/store_popup_controller.h"
#include "shop/store_reward_controller.h"
#include "ui/core/notices.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"
#include "zorbel/api/report_services.h"
#include "zorbel/api/zorbel_api.h"

namespace {

constexpr const char *Currency = "USD", *Bought = "purchase", *ClickedNoAds = "clickBuyRemoveAds";

void tellPurchase(EventKey<PurchaseEventParam> event, const std::string& productId, bool isPopupToPay = false) {
  PurchaseEventParam param;
  param.productId = productId;
  param.isPopupToPay = isPopupToPay;
  EventManager::Instance().TriggerEvent(event, param);
}

/// Nobody waits for an answer.
void tellBackend(const StoreOrder& order) {
  using namespace Zorbel::Api::Core;
  Services::Product product{order.productId,
                            order.consumable ? Services::ProductType::Consumable : Services::ProductType::NonConsumable,
                            order.cents / 100.0, order.currency};
  ZorbelApi::PurchaseService().SendPurchaseToServer(
      {{product}, order.transactionId}, [] { return ProfileManager::Instance().getCurLevel(); }, [] { return false; });
}

float dollars(const std::string& productId) {
  const TableStoreItem* row = TableManager::getStoreItemById(productId);
  // The table holds cents: 499 becomes 4.99. An unknown product counts as 0.
  return row ? float(row->price) / 100 : 0;
}

bool isNoAds(const std::string& productId) {
  ProductFamily family = familyOf(productKeyOf(productId));
  return family == ProductFamily::NoAds || family == ProductFamily::NoAdsBundle;
}

}  // namespace

StoreManager::StoreManager() {
  checkVipExpire();
  // The first scene on the stack; popLogicScene() leaves it there.
  pushLogicScene("home");
  EventManager::Instance().AddListener(EventKeys::EnterGameMain, this, &StoreManager::onEnterGameMain);
  EventManager::Instance().AddListener(EventKeys::CreateNewActivity, this, &StoreManager::onNewEvents);
  // Reports from an earlier run may wait on disk, and they can only go out once the analytics are
  // ready.
  FirebaseManager::Instance().OnInitialized.add([] { Instance().sendOwedReports(); });
}

// --- the way to the store ---

void StoreManager::initPurchaseData() {
  // isInit covers the time from the first call until the products arrive, so that repeated calls
  // don't connect twice. It is cleared on failure, which lets the next call try again.
  if (isPaymentInited || std::exchange(isInit, true)) return;
  storeService().listen(this);
  storeService().connect().then([](const Task<void>& connection) {
    if (connection.hasFailed()) Instance().OnStoreDisconnected();
  });
}

void StoreManager::OnStoreConnected() {
  std::vector<StoreProductDefinition> definitions;
  for (const auto& [key, row] : TableManager::getStoreConfig().dollarProducts) {
    // Only the no-ads products are non-consumable. The same flag later decides which fetched
    // purchases are restored.
    definitions.push_back({row.id, !isNoAds(row.id), row.name, row.price});
  }
  storeService().fetchProducts(std::move(definitions));
}

void StoreManager::OnStoreDisconnected() {
  // The ban on interstitials was set by buyProduct(), so it is lifted here only if a purchase was
  // under way.
  if (purchaseInProgress) AdManager::Instance().setInterForbid(false);
  endPurchase();  // nobody tells its outcome any more; an order that was paid comes with the next connection
  OnPurchasesFetchedFailed(PurchaseFailure::StoreUnavailable, "disconnected");  // nor that of a restore
  isInit = isPaymentInited = false;
  storeService().listen(nullptr);
}

void StoreManager::OnProductsFetched(const std::vector<StoreProduct>& products) {
  GameUtil::localizedPrices.clear();
  for (const StoreProduct& product : products) GameUtil::localizedPrices[product.id] = product.localizedPrice;
  // Set before the event, so that a listener which tries to buy is no longer turned away.
  isPaymentInited = true;
  EventManager::Instance().TriggerEvent(EventKeys::OnStoreUpdate);
  // Past purchases are asked for last, when the products they refer to are known.
  storeService().fetchPurchases();
}

/// The next purchase starts over.
void StoreManager::OnProductsFetchFailed(const std::string&) { isInit = false; }

const std::map<std::string, std::string>& StoreManager::getLocalizedPriceDic() { return GameUtil::localizedPrices; }

// --- buying ---

void StoreManager::buyProduct(const std::string& productKey) {
  if (!isOnOffer(productKey)) return TipsController::showBlackTips(EnumTextKey::common_event_over);
  if (!isPaymentInited) {
    NoticeController::createAndPopup(EnumTextKey::iap_initialize);
    // The tap is not remembered: the player has to tap again when the products have arrived.
    return initPurchaseData();
  }
  std::string productId = productIdOf(productKey);
  const std::vector<StoreProduct>& products = storeService().products();
  auto product = std::ranges::find(products, productId, &StoreProduct::id);
  if (product == products.end() || !product->availableToPurchase) {
    NoticeController::createAndPopup(EnumTextKey::iap_available);
    return;
  }
  // The waiting window opens once for a purchase in progress, and endPurchase() closes it once.
  // Both go by the same flag, so they stay paired.
  if (!std::exchange(purchaseInProgress, true)) UIManager::Instance()->getNetWaitingController()->Show();
  // Written before the store is asked, because grant() and logPurchaseEvent() use it later to tell
  // a purchase made here from one that was restored.
  if (isNoAds(productId)) LocalStorage::SetBool(ClickedNoAds, true);
  AdManager::Instance().setInterForbid(true);  // the player comes back from the store's sheet
  storeService().purchase(productId);
  LogManager::Instance().logOrderSubmit(productId, dollars(productId), Currency);
}

void StoreManager::endPurchase() {
  // Every way out of a purchase calls this, some with none in progress; then the window is left
  // alone.
  if (!std::exchange(purchaseInProgress, false)) return;
  if (auto waiting = UIManager::Instance()->getNetWaitingController()) waiting->Hide();
}

void StoreManager::OnPurchaseFailedCallback(const std::string& productId, PurchaseFailure reason) {
  endPurchase();
  AdManager::Instance().setInterForbid(false);
  bool cancelled = reason == PurchaseFailure::UserCancelled;
  // Only a no-ads purchase gets a failure notice, and not when the player cancelled or has no ads
  // already.
  if (isNoAds(productId) && !cancelled && !ProfileManager::Instance().getRemoveAdFlag())
    NoticeController::createAndPopup(EnumTextKey::iap_buyfail);
  LogManager::Instance().logOrderPay(cancelled ? "cancel" : "failure", "", productId, 0, Currency, nameOf(reason),
                                     nameOf(reason), 0, "");
}

void StoreManager::OnPurchasePending(const StoreOrder& order) {
  // An order without an id can't be compared with earlier ones, so it goes on and gets a made-up
  // id below. One that was already seen in this run stops here; orders from earlier runs are
  // caught by takenOrders.
  if (order.transactionId.empty()) {
    Logging::LogError("[StoreManager] : transactionID = null");
  } else if (std::ranges::count(_handledPendingOrders, order.transactionId)) {
    return;
  } else {
    _handledPendingOrders.push_back(order.transactionId);
  }
  bool isIos = deviceProfile().platform == Platform::iOS;
  // Outside iOS the order id is preferred and the transaction id stands in when it is empty. The
  // purchase token is kept only there.
  PurchaseResultItem result{order.productId, isIos || order.orderId.empty() ? order.transactionId : order.orderId,
                            isIos ? "" : order.purchaseToken};
  if (result.transactionID.empty()) {
    // A timestamp of 1000 gives 621355968010000000 ticks. The id also serves as the key in
    // _purchasingDic, so it must not be empty.
    constexpr int64_t MillisecondsBefore1970 = 62135596800000, Ticks = 10000;  // ticks since the year 1
    result.transactionID =
        format("{0}tx_fallback_{1}", isIos ? "ios_" : "", (MillisecondsBefore1970 + TimeUtil::getTimeStamp()) * Ticks);
  }
  endPurchase();
  // Stored before the reward is started, which may happen at once: consumeOrder() finds the order
  // to confirm only in this map.
  _purchasingDic[result.transactionID] = order;
  whenInGame([this, result] { onShowPurchaseReward(result); });
}

void StoreManager::whenInGame(std::function<void()> call) {
  // Before the game is entered there is no place to show a reward, so calls wait and later run in
  // the order they came.
  _isInGame ? call() : _waitingForGame.push_back(std::move(call));
}

void StoreManager::onEnterGameMain() {
  // The flag is set first and the list is emptied by the exchange, so a call that itself uses
  // whenInGame() runs at once and doesn't change the list being walked.
  _isInGame = true;
  for (auto& call : std::exchange(_waitingForGame, {})) call();
}

// --- what an order gives ---

void StoreManager::onShowPurchaseReward(const PurchaseResultItem& result) {
  AdManager::Instance().setInterForbid(false);
  const TableStoreItem* row = TableManager::getStoreItemById(result.productId);
  // The order is not confirmed on this path, so it stays open with the store.
  if (!row || familyOf(row->key) == ProductFamily::Vip)
    return Logging::LogErrorFormat("An order for {0} is paid, and nobody knows what it gives.", result.productId);
  // The goods were given or written down before. All that is left is to report the order, if that
  // hasn't happened, and to confirm it.
  if (takenOrders.contains(result.transactionID)) return consumeOrder(result, true);
  const ProductFamily family = familyOf(row->key);
  // A pass is split off before take(): if its event isn't running, the order must not be noted as
  // taken yet.
  if (family == ProductFamily::Pass || family == ProductFamily::MergePass) return grantPass(result, *row);
  take(result, *row);
  grant(result, *row);
}

/// From now on the order is ours: what it gives is written down in the same step.
void StoreManager::take(const PurchaseResultItem& result, const TableStoreItem& row) {
  takenOrders.add(result.transactionID);
  ProfileManager::Instance().addIapInfo(row.price);
}

void StoreManager::grant(const PurchaseResultItem& result, const TableStoreItem& row) {
  ProductFamily family = familyOf(row.key);
  const EventProducts& event = eventProducts()[family];
  switch (family) {
    case ProductFamily::NoAds:
    case ProductFamily::NoAdsBundle: {
      // Ads were removed already, perhaps by a restore, so the order is closed without goods.
      if (ProfileManager::Instance().getRemoveAdFlag()) return consumeOrder(result, true);
      AdManager::Instance().removeAd();
      bool isBundle = family == ProductFamily::NoAdsBundle;
      // Who is beyond the first level has bought it here: a full disk may have kept nothing of the tap.
      const bool isBoughtHere = LocalStorage::GetBool(ClickedNoAds) || ProfileManager::Instance().getCurLevel() > 1;
      // Only a bundle that was bought here pays out its items. One that comes back on a new
      // installation removes the ads and is closed quietly.
      if (isBundle && isBoughtHere) return givePack(result, row);
      consumeOrder(result, true);
      if (isBundle) return;
      NoticeController::createAndPopup(EnumTextKey::noads_desc);
      return tellPurchase(EventKeys::OnPurchaseSuccess, result.productId);
    }
    case ProductFamily::EndlessTier:
    case ProductFamily::MergeTier:
      // Without an open popup that gives the goods itself, a tier is paid out like an ordinary
      // pack.
      if (debugFlag || !event.isGivenByPopup || !event.isGivenByPopup(result.productId)) break;
      // The popup writes down what it owes when it hears of it, in the same step as the note that the order is taken.
      tellPurchase(EventKeys::OnPurchaseFinish, result.productId, true);
      return consumeOrder(result, true);
    default:
      break;
  }
  // Reached by packs and by tiers that no popup has taken on; the event then goes out without the
  // popup flag.
  givePack(result, row);
  tellPurchase(EventKeys::OnPurchaseFinish, result.productId);
}

/// A pass that was paid as its event ended may arrive between two of them. Its order stays open until the next one
/// runs, or comes again with the next start.
void StoreManager::grantPass(const PurchaseResultItem& result, const TableStoreItem& row) {
  const EventProducts& event = eventProducts()[familyOf(row.key)];
  const auto granted = event.grant ? event.grant() : EventProducts::Grant::NotRunning;
  // Nothing has been noted yet, so onNewEvents() can send this order through the whole path again.
  // Had take() come first, the second try would confirm it without giving the pass.
  if (granted == EventProducts::Grant::NotRunning) return _waitingForEvent.push_back(result);
  take(result, row);
  // A pass that had been granted before is confirmed but not reported as another sale.
  consumeOrder(result, granted != EventProducts::Grant::GrantedBefore);
  tellPurchase(EventKeys::OnPurchaseSuccess, result.productId);
  if (event.celebrate) event.celebrate();
}

void StoreManager::onNewEvents() {
  // The exchange empties the list first, because an order whose event still isn't running is put
  // back into it during the loop.
  for (const PurchaseResultItem& result : std::exchange(_waitingForEvent, {})) onShowPurchaseReward(result);
}

void StoreManager::givePack(const PurchaseResultItem& result, const TableStoreItem& row) {
  // A copy, since the combo pack adds the free pack's items and the table must keep its own.
  std::vector<Item> items = row.items;
  if (row.key.find("1plus2pack") != std::string::npos) {
    if (const TableStoreItem* free = TableManager::getStoreItem("1plus2packfree"))
      items = GameUtil::mergeItems(items, free->items);
    endComboOffer();
  }
  if (row.key.find("piggybank") != std::string::npos) ProfileManager::Instance().clearPiggyBankCoin();
  // The tag is what showLatePurchases() looks for if the game ends before the goods are handed
  // over, and the product id goes along for the popup.
  auto owed = std::make_shared<OwedReward>(std::move(items), Bought, result.productId, true);
  // Confirming is left to the popup's callback. If the game ends before that, the store sends the
  // order again and takenOrders prevents a second payout.
  StoreRewardController::createAndPopup(owed, result.productId, [result] { Instance().consumeOrder(result, true); });
}

void StoreManager::showLatePurchases() {
  // These get no callback: their orders come from the store separately and are closed when they
  // do.
  for (const auto& owed : OwedReward::takeLeftovers(Bought))
    whenInGame([owed] { StoreRewardController::createAndPopup(owed, owed->param(), {}); });
}

/// The store may forget the order, since we do not.
void StoreManager::consumeOrder(const PurchaseResultItem& result, bool sendLog) {
  auto found = _purchasingDic.find(result.transactionID);
  // Orders leave the map when they are closed, so a second call for the same one does nothing.
  if (found == _purchasingDic.end()) return;
  // An order can come again after it was reported but before it was confirmed; this keeps it from
  // being counted twice.
  if (sendLog && !reportedOrders.contains(result.transactionID)) {
    reportedOrders.add(result.transactionID);
    owedReports.add(result);
    if (useS2SIAPVerify) tellBackend(found->second);
  }
  // The store is told only after our records are saved; the other way round, a crash in between
  // would lose a paid order. The order is copied because its entry is erased on the next line.
  store().onceSaved([order = found->second] { storeService().confirm(order); });
  _purchasingDic.erase(found);
  sendOwedReports();
}

void StoreManager::sendOwedReports() {
  // Until then the reports stay on disk, and the callback from the constructor calls this again.
  if (!FirebaseManager::Instance().Initialized()) return;
  // The list is deleted before the reports go out, so a crash during the loop can lose some but
  // not send them twice.
  for (const PurchaseResultItem& result : owedReports.takeAll()) logPurchaseEvent(result);
}

void StoreManager::logPurchaseEvent(const PurchaseResultItem& result) {
  constexpr const char* SentOnce = "NoAdsSendOnce";
  if (isNoAds(result.productId)) {
    if (LocalStorage::GetBool(SentOnce)) return;
    // Set even if no tap was noted, so a restored no-ads product isn't counted as a sale now or
    // later.
    LocalStorage::SetBool(SentOnce, true);
    if (!LocalStorage::GetBool(ClickedNoAds)) return;
  }
  float price = dollars(result.productId);
  LogManager::Instance().logPurchaseEvent(price, result.productId, result.transactionID, result.purchaseToken, Currency,
                                          useS2SIAPVerify);
  LogManager::Instance().logOrderPay("success", result.transactionID, result.productId, price, Currency, "none", "none",
                                     0, "");
}

// --- what is the player's for good ---

void StoreManager::OnPurchasesFetched(const std::vector<StoreOrder>& confirmed) {
  // The restore flag is read and cleared now, though the call may run much later. Otherwise an
  // ordinary fetch in the meantime would be taken for the answer to the restore.
  whenInGame([this, confirmed, isRestore = std::exchange(_isRestore, false)] {
    for (const StoreOrder& order : confirmed) {
      // Consumables that were confirmed have given their goods already.
      if (!order.consumable) handleRestoreNonConsumableProduct(order.productId);
    }
    if (!isRestore) return;
    CommonStringParam result;
    // Counts the purchases that are not consumable, including those the player still had, so a
    // restore that changes nothing can succeed.
    result.param = std::ranges::count(confirmed, false, &StoreOrder::consumable) > 0 ? "success" : NothingToRestore;
    EventManager::Instance().TriggerEvent(EventKeys::OnRestoreResult, result);
  });
}

void StoreManager::handleRestoreNonConsumableProduct(const std::string& productId) {
  // This runs after every successful fetch, so it must do nothing once the ads are gone.
  if (!isNoAds(productId) || ProfileManager::Instance().getRemoveAdFlag()) return;
  AdManager::Instance().removeAd();
  // The purchase is added to the profile again, which makes a restored player count as a payer.
  if (const TableStoreItem* row = TableManager::getStoreItemById(productId))
    ProfileManager::Instance().addIapInfo(row->price);
  if (familyOf(productKeyOf(productId)) != ProductFamily::NoAdsBundle)
    NoticeController::createAndPopup(EnumTextKey::noads_desc);
  tellPurchase(EventKeys::OnPurchaseSuccess, productId);
}

void StoreManager::OnPurchasesFetchedFailed(PurchaseFailure reason, const std::string& message) {
  // Only a restore has somebody waiting for the outcome; an ordinary fetch fails silently.
  if (!std::exchange(_isRestore, false)) return;
  CommonStringParam result;
  result.param = format("reason:{0},msg:{1}", nameOf(reason), message);
  EventManager::Instance().TriggerEvent(EventKeys::OnRestoreResult, result);
  LogManager::Instance().logError("RestoreError", result.param);
}

void StoreManager::restorePurchase(std::function<void(bool, const std::string&)> callback) {
  if (!isPaymentInited) {
    initPurchaseData();
    // The player has to ask again once the connection started here is ready.
    return callback(false, "not init");
  }
  if (deviceProfile().platform != Platform::iOS) return callback(false, "");
  // Set before the call, as the purchases may arrive before its answer does.
  _isRestore = true;
  storeService().restoreTransactions([this, callback = std::move(callback)](bool begun, const std::string& message) {
    // Clears the flag if the restore didn't begin, but doesn't raise it again if the purchases
    // have come in the meantime.
    _isRestore = _isRestore && begun;
    callback(begun, message);
  });
}

int StoreManager::VipOldFrame() { return LocalStorage::GetInt("vipOldFrame"); }
void StoreManager::setVipOldFrame(int frame) { LocalStorage::SetInt("vipOldFrame", frame); }

/// A subscription that an earlier version of the game has sold.
void StoreManager::checkVipExpire() {
  if (LocalStorage::GetString("vipSubscriptionId").find("vip") == std::string::npos) return;
  ProfileManager& profile = ProfileManager::Instance();
  // Still running, up to and including the last moment: the profile is marked and nothing is
  // cleared.
  if (LocalStorage::GetLongOrDefault("vipExpireTime", 0) >= TimeUtil::getTimeStamp()) {
    profile.subscriptionId = 1;
    return;
  }
  // With the id gone, the check above ends at once on later starts, so the frame is put back a
  // single time.
  LocalStorage::SetString("vipSubscriptionId", "");
  LocalStorage::SetLong("vipExpireTime", 0);
  int frame = VipOldFrame();
  // The old frame returns only if one was remembered and the player still wears the VIP frame; a
  // frame chosen since then is kept.
  if (frame <= 0 || profile.getAvatarFrame() != ProfileManager::VIPFrameId) return;
  profile.setAvatarFrame(frame, false);
  EventManager::Instance().TriggerEvent(EventKeys::AvatarChanged);
}

// --- from which screen ---

void StoreManager::pushLogicScene(const std::string& scene) {
  orderSceneStack.push_back(scene);
  // The log keeps its own copy of the current scene, so it must be set after each push and pop.
  LogManager::Instance().orderScene = getLogicScene();
}

void StoreManager::popLogicScene() {
  // The first scene stays however many pops come, so there is always one to report.
  if (orderSceneStack.size() > 1) orderSceneStack.pop_back();
  LogManager::Instance().orderScene = getLogicScene();
}
