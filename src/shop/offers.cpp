/*
 * Runs the popups that sell one product each, and one that gives coins for an ad. open() sets a
 * popup's arguments and close callback, then OfferPopup::Open() listens for purchases and shows
 * the product named by productKey(). A successful purchase sets the shared _bought flag and closes
 * the popup, and the close callback reports that flag to the opener. Subclasses call the base
 * Open() first and then add their own countdown, nodes or scene. The ad popup stands apart: it
 * passes its coins on as an OwedReward.
 */
#include "shop/offers.h"

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/time_left.h"
#include "ui/widgets/tips.h"

namespace {

// An empty callback has to stay empty, so that open() sets none; wrapped, it would throw when the
// popup closed.
OfferPopup::Closed ignoringPurchase(std::function<void()> closed) {
  if (!closed) return {};
  return [closed = std::move(closed)](bool) { closed(); };
}

}  // namespace

void OfferPopup::Open() {
  UIPopupBase::Open();
  EventManager::Instance().AddListener(EventKeys::OnPurchaseSuccess, this, &OfferPopup::onPurchaseSuccess);
  product->show(productKey());
}

// The end is fixed when the popup opens and compared once a second, so closing can come up to
// about a second late. An end of 0 closes the popup at the first check.
void OfferPopup::closeAt(int64_t end, bool showHour) {
  showTimeLeft(timeLabel, [end] { return end; }, showHour);
  every(this, 1, [this, end] {
    if (TimeUtil::getTimeStamp() >= end) closeWithEvent(*this);
  });
}

// Takes no event data, so any purchase that succeeds while the popup is open counts. The flag must
// be set before Close(), because the close callback reads it.
void OfferPopup::onPurchaseSuccess() {
  *_bought = true;
  Close();
}

// --- the first purchase ---

std::string FirstPurchaseController::productKey() const {
  return StoreManager::Instance().getFirstPurchaseProductKey();
}

void FirstPurchaseController::createAndPopup(Closed closed) {
  open<FirstPurchaseController>(std::move(closed));
  // Noted as soon as the popup has been asked for, whether or not anything is bought.
  LocalStorage::SetInt("firstPurchasePopOnce", 1);
}

void FirstPurchaseController::Open() {
  OfferPopup::Open();
  // Passes the function itself rather than one moment, so the end moves on with the day and the
  // popup does not close over it.
  showTimeLeft(timeLabel, nextMidnight);
}

// --- one and two more ---

std::string OfferComboController::productKey() const { return StoreManager::Instance().get1Plus2PackProductKey(); }

void OfferComboController::Open() {
  OfferPopup::Open();
  // Without a row for the free packs freeNode stays as the prefab has it.
  if (const TableStoreItem* free = TableManager::getStoreItem("1plus2packfree"))
    PackItem::showAll(*freeNode, free->items);
  closeAt(StoreManager::Instance().comboOfferEnd());
}

// --- sports days ---

WorldCupOfferController::Window WorldCupOfferController::window(int64_t now) {
  // Entries that are not a pair are skipped, and the first window that fits wins. The end is
  // outside: with 1000 and 2000, 1000 is in and 2000 is not.
  for (const Json& times : memberOf(TableManager::getGameConfig().world_cup_pack, "open_time")) {
    if (!times.is_array() || times.size() != 2) continue;
    Window window{toInteger(times[0]), toInteger(times[1])};
    if (window.start <= now && now < window.end) return window;
  }
  return {};
}

void WorldCupOfferController::createAndPopup(std::function<void()> closed) {
  open<WorldCupOfferController>(ignoringPurchase(std::move(closed)));
}

void WorldCupOfferController::Open() {
  OfferPopup::Open();
  // If the window has passed in the meantime its end is 0, and the popup closes itself a second
  // later.
  closeAt(window(TimeUtil::getTimeStamp()).end, true);
}

// --- the pig ---

bool PiggyBankController::isFull() {
  return ProfileManager::Instance().getPiggyBankCoin() >= TableManager::getGameConfig().piggyBankMax;
}

void PiggyBankController::createAndPopup(std::function<void()> closed) {
  open<PiggyBankController>(ignoringPurchase(std::move(closed)));
}

void PiggyBankController::Open() {
  OfferPopup::Open();
  int coins = ProfileManager::Instance().getPiggyBankCoin(), most = TableManager::getGameConfig().piggyBankMax;
  bool full = isFull();
  // A limit of 0 shows a full bar, in line with isFull(), which then holds for any count from 0
  // up.
  progressImage->setFill(most > 0 ? float(coins) / float(most) : 1);
  coinLabel->setText(format("{0}/{1}", Util::toThreeParts(coins), Util::toThreeParts(most)));
  coinLabel2->setText(Util::toThreeParts(coins));
  tipLabel->setText(full ? LocaleManager::L(EnumTextKey::piggy_bank_desc_full)
                         : LocaleManager::LFormat(EnumTextKey::piggy_bank_desc, Util::toThreeParts(most)));
  for (const Ref<Object>& node : {disableNode, piggyNode1}) node->setActive(!full);
  for (const Ref<Object>& node : {piggyNode2, discountNode, effectLight, dialogNode}) node->setActive(full);
  // Starts at nothing because popupAnim() brings it up half a second later, together with the
  // breathing. A pig that is not full stops at the return below, with both still off.
  dialogNode->setLocalScale(0);
  breathAnim->setEnabled(false);
  if (!full) return;
  after(this, 0.5, [this] {
    breathAnim->setEnabled(true);
    Util::popupAnim(dialogNode);
  });
}

// Until the pig is full a click does nothing.
void PiggyBankController::onClickBuy() {
  if (isFull()) OfferPopup::onClickBuy();
}

// --- no more ads ---

void RemoveAdsController::createAndPopup(std::function<void()> closed) {
  open<RemoveAdsController>(ignoringPurchase(std::move(closed)));
}

void RemoveAdsController::Open() {
  OfferPopup::Open();
  StoreManager::Instance().pushLogicScene("remove_ads");
  // Held as a member so that it lasts as long as the page does.
  _noBanner = std::make_shared<NoBanner>();  // it would lie above this page
}

// Takes back the scene pushed in Open(). The two must stay paired, or later orders would carry the
// wrong scene.
void RemoveAdsController::destroyed() { StoreManager::Instance().popLogicScene(); }

void RemoveAdsController::onClickBuy() {
  // Whoever already has the ads removed cannot buy this again from here.
  if (!ProfileManager::Instance().getRemoveAdFlag()) OfferPopup::onClickBuy();
}

// --- two that wait a moment ---

void PatientOffer::Open() {
  constexpr double ReadingSeconds = 1.3;
  OfferPopup::Open();
  const std::vector<SlowBreathAnim*> breaths = object().allBelow<SlowBreathAnim>(true);
  for (SlowBreathAnim* breath : breaths) {
    breath->setEnabled(false);
    // The timer belongs to the animation it wakes, not to the popup.
    after(breath, ReadingSeconds, [breath] { breath->setEnabled(true); });
  }
}

void PatientOffer::Close() {
  // Set before the base closes, so that it is in place when the closing begins.
  scriptPopAnimFlag = true;
  OfferPopup::Close();
}

void OfferAddSlotController::Open() {
  PatientOffer::Open();
  // With nothing saved the end is 0 and the clock stays hidden. The end only drives the clock; it
  // does not close the popup.
  const int64_t end = LocalStorage::GetLongOrDefault("AddSlotOfferExpired", 0);
  clock->setActive(end > TimeUtil::getTimeStamp());
  showTimeLeft(timeLabel, [end] { return end; });
}

void OfferSpecialController::createAndPopup(const std::string& productKey, std::function<void()> closed) {
  // The key has to be there before Open(), which asks productKey() for what to show.
  open<OfferSpecialController>(ignoringPurchase(std::move(closed)),
                               [&](OfferSpecialController& offer) { offer._productKey = productKey; });
}

void OfferSpecialController::Open() {
  PatientOffer::Open();
  // Comes after the base Open(), which has told the product its key, so this text replaces what
  // the label had.
  if (const TableStoreItem* row = product->row()) setDisCountLabel(row->discountLabel);
}

void OfferSpecialController::destroyed() { StoreManager::Instance().popLogicScene(); }

void OfferSpecialController::setDisCountLabel(const std::string& discount) {
  // Reads the leading number: "-20%" gives -20 and a plain word gives 0, and both are shown as
  // written.
  const int more = std::atoi(discount.c_str());
  product->discountLabel->setText(more > 0 ? LocaleManager::LFormat(EnumTextKey::store_more, more) : discount);
}

// --- coins for an ad ---

std::vector<Item> AdFreeCoinController::coins() {
  const TableStoreItem* row = TableManager::getStoreItem("videocoin");
  // Without its row in the store table the list is empty.
  return row ? row->items : std::vector<Item>();
}

void AdFreeCoinController::createAndPopup(std::function<void()> closed) {
  UIManager::Instance()->OpenPopup<AdFreeCoinController>(
      [&](AdFreeCoinController& popup) { popup.setCloseCallback(std::move(closed)); });
}

void AdFreeCoinController::Open() {
  UIPopupBase::Open();
  PackItem::showAll(*contentNode, coins());
}

void AdFreeCoinController::onClickAd() {
  AdManager& ads = AdManager::Instance();
  if (isClosing()) return;
  if (!ads.isRVReady(AdManager::RewardAdType::FreeCoinPop))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing, adButton->position());
  // The ad can outlast the popup, so the callback holds a Ref. The coins are paid even if the
  // popup is gone; only closing it needs the test below.
  ads.showRewardVideo(AdManager::RewardAdType::FreeCoinPop, [self = Ref(this)](bool rewarded) {
    // An ad that was not rewarded leaves the popup open for another try.
    if (!rewarded) return;
    auto owed = std::make_shared<OwedReward>(coins(), "ad_coin", "pop", true);
    AdManager::Instance().addStoreWatchAdCount();
    CommonRewardController::createAndPopup(std::move(owed),
                                           [self] {
                                             if (self) self->Close();
                                           },
                                           {.page = self});
  });
}
