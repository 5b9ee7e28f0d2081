/*
 * Runs the shop page: it gathers what the player may be offered, has the list drawn by recycled
 * cells, and handles their buttons. A tap goes from the cell to the page, which opens the full
 * list, starts an ad, takes coins or hands the purchase to the store manager. A purchase or a
 * change of language leads back to building the list anew. The list view must know its controller
 * before cells are shown, since each cell gets it on refresh.
 */
#include "shop/store_controller.h"

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/happenings.h"
#include "foundation/util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"
#include "shop/store_reward_controller.h"
#include "ui/core/effect_manager.h"
#include "ui/core/notices.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/time_left.h"
#include "ui/widgets/tips.h"

// --- cells ---

void ShopCellController::refreshUI(StoreController& controller, const std::string& productKey) {
  _controller = &controller;
  _productKey = productKey;
}

void ShopCellController::onClickPay() {
  // An empty key belongs to the "more" cell.
  if (_productKey.empty()) return _controller->setMore();
  if (_productKey != "pass") return _controller->buyProductByKey(_productKey);
  // The pass is not bought straight from the cell: its event opens an offer of its own, and
  // without a running event the tap does nothing.
  const EventProducts& pass = eventProducts()[ProductFamily::Pass];
  if (pass.openOffer) pass.openOffer("shop");
}

void ShopCellPackController::refreshUI(StoreController& controller, const std::string& productKey) {
  ShopCellController::refreshUI(controller, productKey);
  rootNode->setActive(product->show(productKey));
  // A recycled cell is refreshed many times, but its countdown is to be started once.
  if (timeLabel && !std::exchange(_initTimer, true)) showTimeLeft(timeLabel, nextMidnight);
}

void ShopCellItemController::refreshUI(StoreController& controller, const std::string& productKey) {
  ShopCellController::refreshUI(controller, productKey);
  rootNode->setActive(product->show(productKey));
  const TableStoreItem* row = product->row();
  // Without a row the root is already hidden, and there is nothing to fill in.
  if (!row) return;
  moneyNode->setActive(row->itemType == ItemType::Dollar);
  // One of the three button faces shows, by what is paid with: money, coins or an ad.
  coinNode->setActive(row->itemType == ItemType::Coin);
  adNode->setActive(row->itemType == ItemType::Ad);
  coinLabel->setText(std::to_string(row->price));
  // What an ad gives comes from the ad settings, not from the row's items.
  if (row->itemType == ItemType::Ad)
    return valueLabel->setText(AdManager::Instance().rewardedAdInfo.getShopCoinsText());
  if (row->items.empty()) return;
  // Only the first item is shown, so a product in this kind of cell should hold a single kind.
  const Item& first = row->items[0];
  valueLabel->setText(first.itemType == ItemType::Coin ? Util::toThreeParts(first.itemCount)
                                                       : format("x{0}", first.itemCount));
}

// --- the list ---

namespace {

struct CellLook {
  ShopCellKind kind;
  const char* name;  ///< of its template
};
// Each ShopCellKind needs an entry here: CreateViewsHolder() counts on finding one.
constexpr CellLook Looks[] = {{ShopCellKind::Pass, "ShopCellPass"},
                              {ShopCellKind::NoAdsPack, "ShopCellNoAdsPack"},
                              {ShopCellKind::FirstPack, "ShopCellFirstPack"},
                              {ShopCellKind::Pack, "ShopCellPack"},
                              {ShopCellKind::NoAds, "ShopCellNoAds"},
                              {ShopCellKind::Item, "ShopCellItem"},
                              {ShopCellKind::More, "ShopCellMore"}};

struct ShopRow : ListRow {
  ShopCellKind kind{};
};

}  // namespace

void ShopScrollView::init(StoreController& controller) {
  _controller = &controller;
  startList();
}

void ShopScrollView::show(std::vector<ShopCell> cells) {
  // The cells must be in place before the reset, because the list's callbacks index into them.
  _cells = std::move(cells);
  resetItems(int(_cells.size()));
}

std::unique_ptr<ListRow> ShopScrollView::CreateViewsHolder(int itemIndex) {
  auto row = std::make_unique<ShopRow>();
  row->kind = _cells[size_t(itemIndex)].kind;
  const char* name = std::ranges::find(Looks, row->kind, &CellLook::kind)->name;
  auto cell = ResManager::Instance()->LoadScenePrefab("Shop", name);
  if (!cell) throw std::runtime_error(std::string("The shop has no template ") + name);
  // A template is chosen by kind alone; the product comes later, in UpdateViewsHolder(), so the
  // same row can serve several products.
  row->root = &instantiate(*cell, content().get());
  // Cells are made while scrolling, after init() has given the page's buttons their sound, so each
  // new one needs its own.
  UIManager::AddButtonClickSound(*row->root);
  return row;
}

void ShopScrollView::UpdateViewsHolder(ListRow& row) {
  row.root->get<ShopCellController>()->refreshUI(*_controller, _cells[size_t(row.itemIndex)].productKey);
}

bool ShopScrollView::IsRecyclable(const ListRow& row, int itemIndex) {
  // Templates differ by kind, so a row that scrolled out can only take a cell of its own kind. The
  // cast holds because CreateViewsHolder() makes only ShopRow.
  return static_cast<const ShopRow&>(row).kind == _cells[size_t(itemIndex)].kind;
}

// --- the page ---

Ref<StoreController> StoreController::createAndPopup(Object& parent, int viewIndex) {
  auto page = ResManager::Instance()->LoadScenePrefab("Shop", "Shop");
  if (!page) return nullptr;
  Ref<StoreController> store = instantiate(*page, &parent).get<StoreController>();
  // Marks the page as a tab of the home screen; onActivePassOver() answers only then.
  store->_isTab = true;
  store->moveOpenAnim(viewIndex);
  return store;
}

void StoreController::init() {
  // The list gets its height first, since createProductView() measures the room that is left in
  // it.
  adapt();
  UIManager::AddButtonClickSound(object());
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::OnPurchaseSuccess, this, &StoreController::onPurchaseSuccess);
  events.AddListener(EventKeys::LanguageChanged, this, &StoreController::onLanguageChanged);
  events.AddListener(EventKeys::BattlePassBuyOver, this, &StoreController::onActivePassOver);
  shopScrollView->init(*this);
  createProductView();
}

/// The list fills what the bars above and below leave; on a tablet its cells are smaller.
void StoreController::adapt() {
  DeviceHelper& device = *DeviceHelper::Instance();
  float notch = -device.getSafeAreaOffset(1).y, strip = device.getSafeAreaOffset(-1).y;
  float size = device.IsPad() ? Constants::PadScale : 1;
  // The bars scale with the page, but notch and strip are real screen edges and don't.
  float above = notch + topViewHeight * size, room = Canvas::height() - above - bottomHeight * size - strip;
  Object& list = shopScrollView->object();
  // The height is divided by the scale that is applied below: room for 1000 at a scale of 0.5
  // needs a list 2000 high, which is then drawn 1000 high.
  list.setAnchoring({.min = {0.5f, 1},
                     .max = {0.5f, 1},
                     .pivot = {0.5f, 1},
                     .position = {0, -above},
                     .size = {Constants::DesignWidth, room / size}});
  list.setLocalScale(size);
  awning->setHeight(awning->size().y * size + notch);
}

void StoreController::createProductView() {
  const ProfileManager& profile = ProfileManager::Instance();
  const AdManager& ads = AdManager::Instance();
  bool hasPaid = profile.isPayer();
  // Once the list has been built for a non-payer this stays true, so that the purchase which turns
  // them into a payer rebuilds it.
  _hasFirstPurchase = _hasFirstPurchase || !hasPaid;
  shopScrollView->show(shopCells(
      {.more = _more,
       .hasPaid = hasPaid,
       .offersPass = isOnOffer("pass"),
       .offersNoAds = !profile.getRemoveAdFlag() && ads.showRemoveAdsPack,
       .offersFirstPack = !hasPaid && profile.getCurLevel() >= TableManager::getGameConfig().first_offer_level,
       .offersVideoCoins = ads.rewardedAdInfo.showShopVideoCoins()}));
  // Measured after the list was given its new cells: what its window has left below the content.
  // The figure shows only where its full height fits.
  const float room = shopScrollView->object().size().y - shopScrollView->content()->size().y;
  keeper->setActive(room >= keeper->size().y);
}

void StoreController::setMore() {
  _more = true;
  createProductView();
}

void StoreController::onPurchaseSuccess(const PurchaseEventParam& purchase) {
  std::string key = productKeyOf(purchase.productId);
  // Ordinary packs stay in the list after they are bought. Other families, the first purchase and
  // the combo offer may vanish, so they call for a new list.
  bool changesList =
      familyOf(key) != ProductFamily::Pack || key == "firstpurchase" || key.find("1plus2pack") != std::string::npos;
  if (_hasFirstPurchase || changesList) createProductView();
}

void StoreController::onActivePassOver() {
  if (!_isTab) return;  // the popup around it answers
  tell(ShopLeft());
  showPassReward();
}

// --- buying ---

void StoreController::buyProductByKey(const std::string& productKey) {
  const TableStoreItem* row = TableManager::getStoreItem(productKey);
  if (!row) return;
  // An ad row costs nothing and a money row goes through the store; only rows priced in coins go
  // on below.
  if (row->itemType == ItemType::Ad) return watchAd();
  if (row->itemType != ItemType::Coin) return StoreManager::Instance().buyProduct(productKey);

  ProfileManager& profile = ProfileManager::Instance();
  // Here the price is a number of coins, and having exactly that many is enough.
  if (profile.getMoney() < row->price) {
    NoticeController::createAndPopup("coin not enough");
    return;
  }
  // What the player is owed is set up before the coins are taken, and the popup then hands it
  // over. No store order is involved, so there is no callback to confirm one.
  auto owed = std::make_shared<OwedReward>(row->items, "buy", row->id, true);
  profile.costMoney(row->price, "buy_item", row->items.empty() ? "" : itemTypeName(row->items[0].itemType));
  StoreRewardController::createAndPopup(std::move(owed), row->id, {});
}

void StoreController::watchAd() {
  AdManager& ads = AdManager::Instance();
  if (!ads.isRVReady(AdManager::RewardAdType::shop_reward_coins))
    return TipsController::showBlackTips(EnumTextKey::ad_initializing);
  // The callback holds nothing of the page, so it still works if the page is gone when the ad
  // ends. An ad that was broken off earns nothing.
  ads.showRewardVideo(AdManager::RewardAdType::shop_reward_coins, [](bool earned) {
    if (!earned) return;
    int coins = AdManager::Instance().rewardedAdInfo.getShopVideoCoins();
    EffectManager::Instance()->coinFlyEffect(coins, 0, {}, "ad_coin", "store");
  });
}
