/*
 * Shows a pile of parcels of which only the front one can be taken, and the entrance that leads to
 * it. A click goes from the cell to ParcelChainPopup::take, which buys, plays a video or takes for
 * free. All three end in OnPurchaseFinish, and the popup's listener then gives the items, plays
 * the reward and slides the pile down. MultiTierMainPopup supplies the parcels, the first one left
 * and the time from the activity, whose own listener moves the saved index.
 */
#include "activities/tiers/multi_tier_popup.h"

#include "ads/ad_manager.h"
#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/canvas/fade.h"
#include "engine/object/world.h"
#include "engine/store/store.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/reward_items.h"
#include "ui/widgets/time_left.h"
#include "ui/widgets/tips.h"

// --- one parcel ---

void MultiTierOneCell::created() {
  UIManager::AddButtonClickSound(object());
  // A store update can change the localized price, so a cell already on screen writes it anew.
  EventManager::Instance().AddListener(EventKeys::OnStoreUpdate, this, &MultiTierOneCell::showPrice);
}

void MultiTierOneCell::setData(const Parcel& parcel, int place, ParcelChainPopup& chain) {
  _parcel = parcel, _chain = &chain;
  // More than one item makes a hamper, whose button opens a tip with the contents; a single item
  // is shown directly with its icon and count.
  const bool isHamper = parcel.data->items.size() > 1;
  btn_treasure->setActive(isHamper);
  itemController->setActive(!isHamper);
  if (adNode) adNode->setActive(parcel.byAd);
  if (!isHamper && !parcel.data->items.empty()) showItem();
  showPrice();
  // The two papers alternate by the starting place. Later slides change the paper only at place 0,
  // so neighbours further back keep differing.
  img_bg0->setSprite(SA_MultiTier->find(place % 2 == 0 ? "img_cell_bg_1" : "img_cell_bg_2"));
  setPlace(place);
}

void MultiTierOneCell::showPrice() {
  _parcel.isFree() ? text_price->setText(LocaleManager::L(EnumTextKey::common_free))
                   : GameUtil::refreshLocalizedPrice(*text_price, _parcel.data);
}

void MultiTierOneCell::showItem() {
  const Item& item = _parcel.data->items[0];
  itemController->find("icon")->get<Image>()->setSprite(GameUtil::getItemSprite(item.itemType, "_big", item.itemId));
  itemController->find("count")->get<Label>()->setText(
      GameUtil::getItemCountValue(item.itemType, item.itemCount, true));
}

/// The lowest is open, and wears a paper of its own.
void MultiTierOneCell::setPlace(int place) {
  _place = place;
  if (place == 0) img_bg0->setSprite(SA_MultiTier->find("img_cell_bg_0"));
  node_lock->setActive(place > 0);
  constexpr float BesideTheVideo = 24;
  // With the default lockedPriceX of 30, a locked parcel has its price at 30, or at 54 with a
  // video sign; at the front it is 0, or 24 with the sign.
  const float priceX = (place == 0 ? 0 : lockedPriceX) + (_parcel.byAd ? BesideTheVideo : 0);
  moveLocalX(&text_price->object(), priceX, 0.05);
}

void MultiTierOneCell::onClickBuy() {
  // A locked parcel only shakes its lock and explains itself; the popup is not asked.
  if (_place > 0) {
    object().get<Animator>()->trigger("lock");
    return TipsController::showBlackTips(LocaleManager::L("multipack_desc_previous"));
  }
  _chain->take(_parcel);
}

void MultiTierOneCell::onClickTreasure() {
  BattlePassRewardTipController::createAndPopup(_parcel.data->items, btn_treasure->position(), true);
}

void MultiTierOneCell::take() {
  // The taken cell stays in front for a while until slideDown removes it, and must not be clicked
  // again meanwhile.
  btn_buy->get<Button>()->setInteractable(false);
  img_buy_succ->setActive(true);
}

Routine MultiTierOneCell::moveTo(glm::vec3 position, int place) {
  // Cells beyond the last place wait there hidden, and come into view when they first move up.
  object().setActive(true);
  btn_buy->get<Button>()->setInteractable(false);
  // The front cell starts after 0.15 s, the next after 0.3 s, so the pile follows in a wave rather
  // than as a block.
  co_await seconds(0.15 * (place + 1));
  co_await move(&object(), position, 0.45);
  // The lock must leave before setPlace(0) hides node_lock.
  if (place == 0) unlock();
  setPlace(place);
  btn_buy->get<Button>()->setInteractable(true);
}

/// The lock springs open and falls out of the picture.
void MultiTierOneCell::unlock() {
  AudioManager::Instance().playEffectSound(AudioNames::MultipackUnlock);
  Ref<Object> lock = &img_unlock->object();
  lock->setActive(true);
  // Hanging from the cell itself, the lock stays visible when node_lock is switched off. Its local
  // position is read only afterwards, as the parent decides what that position means.
  lock->setParent(&object());
  const glm::vec3 from = lock->localPosition();
  turnLocal(lock, {0, 0, -540}, 1.2);
  // It rises 90 in 0.25 s and then drops to 900 below its start in 0.8 s; after these 1.05 s the
  // object is destroyed.
  sequence(lock)
      .append(moveLocalY(lock, from.y + 90, 0.25).ease(quadOut))
      .append(moveLocalY(lock, from.y - 900, 0.8).ease(quadIn))
      .onComplete([lock] { destroy(lock); });
}

// --- the pile ---

void ParcelChainPopup::created() {
  EventManager::Instance().AddListener(EventKeys::OnPurchaseFinish, this, &ParcelChainPopup::onFinishedPurchase);
}

void ParcelChainPopup::Open() {
  UIPopupBase::Open();
  _parcels = parcels();
  auto cell = cellTemplate();
  if (!cell) return;
  // Parcels taken earlier get no cell but stay in _parcels, so find still knows them when an order
  // arrives late. The cell index counts from the first one left: if that is parcel 3, it gets
  // index 0.
  for (int i = firstLeft(); i < int(_parcels.size()); ++i) {
    const int index = int(_cells.size());
    Object& parcel = instantiate(*cell, &*node_cell);
    parcel.setFirstSibling();  // the lower ones stand in front
    // With four places, the cell with index 6 is put at place 3 and stays hidden until the pile
    // has moved far enough.
    parcel.setPosition(place(std::min(index, places() - 1)));
    parcel.get<MultiTierOneCell>()->setData(_parcels[size_t(i)], index, *this);
    parcel.setActive(index < places());
    _cells.push_back(parcel.get<MultiTierOneCell>());
  }
  showPlaces();
  auto refreshTime = [this] {
    // Time left is in milliseconds, the text wants seconds.
    const int64_t left = leftTime();
    text_time->setText(left < 1
                           ? LocaleManager::L(EnumTextKey::common_finished)
                           : LocaleManager::LFormat("common_end_time", TimeUtil::getLetterTime(left / 1000, true)));
  };
  refreshTime();
  every(this, 1, [this, refreshTime] {
    refreshTime();
    if (leftTime() < 1) closeWithEvent(*this);
  });
}

// Announces a parcel that needed no payment as if it had been bought, so that the activity and the
// popup handle it the same way as a paid one.
static void tellTaken(const TableStoreItem& row) {
  PurchaseEventParam purchase;
  purchase.productId = row.id;
  EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseFinish, purchase);
}

void ParcelChainPopup::give(const TableStoreItem& row, const Origin& origin) {
  ProfileManager::Instance().addItems(row.items, origin.reason, origin.param, true);
}

void ParcelChainPopup::take(const Parcel& parcel) {
  // Nothing changes here for a paid parcel; the pile moves only when OnPurchaseFinish arrives.
  if (!parcel.isFree()) return StoreManager::Instance().buyProduct(parcel.data->key);
  if (leftTime() < 1) return closeWithEvent(*this);
  const TableStoreItem& row = *parcel.data;
  if (!parcel.byAd) return tellTaken(row);
  // The callback does not capture the popup, which may be closed before the video ends. It carries
  // a copy of the origin and its own question whether the parcel is still there, and row refers to
  // the table's row, not to an entry of _parcels.
  const bool plays = AdManager::Instance().showRewardVideo(
      AdManager::RewardAdType::merge_iaa_tiers, [&row, origin = originOf(row), isThere = stillHas(row)](bool earned) {
        if (!earned || !isThere()) return;
        const std::vector<ParcelChainPopup*> open = world().all<ParcelChainPopup>();
        // An open popup that knows the parcel gives the items in its own listener, so giving them
        // here as well would pay twice.
        const bool isShown = std::ranges::any_of(open, [&](auto* popup) { return popup->find(row.id); });
        tellTaken(row);
        if (!isShown) give(row, origin);  // the popup is gone, what was earned is not
      });
  if (!plays) TipsController::showBlackTips(EnumTextKey::ad_initializing);
}

/// Ribbons hold only parcels that are there.
void ParcelChainPopup::showPlaces() {
  // Place 0 is left alone. With three cells left, children 1 and 2 are on and child 3 is off.
  for (int i = 1; i < places(); ++i) list_point->child(size_t(i))->setActive(i < int(_cells.size()));
}

const Parcel* ParcelChainPopup::find(const std::string& productId) const {
  auto found = std::ranges::find_if(_parcels, [&](const Parcel& parcel) { return parcel.data->id == productId; });
  return found == _parcels.end() ? nullptr : &*found;
}

void ParcelChainPopup::onFinishedPurchase(const PurchaseEventParam& purchase) {
  const Parcel* bought = find(purchase.productId);
  if (!bought) return;
  showRewardAnim(*bought->data);  // also an order that comes late: it is paid for
  // Only the parcel in front moves the pile. Both pointers lead to rows of the store table, so
  // comparing them is enough.
  if (_cells.empty() || _cells.front()->parcel().data != bought->data) return;
  _cells.front()->take();
  run(this, slideDown());
}

void ParcelChainPopup::showRewardAnim(const TableStoreItem& row) {
  AudioManager::Instance().playEffectSound(AudioNames::MultipackChange);
  // The items are added before any animation, so closing the popup midway does not lose them.
  give(row, originOf(row));
  for (size_t i = 0; i < row.items.size(); ++i) {
    auto reward = RewardItemController::createRewardItem(*node_reward, row.items[i], "_big", true);
    if (!reward) continue;
    Ref<Object> icon = &reward->object();
    // The icons stand 100 apart around the middle: three at -100, 0 and 100, two at -50 and 50.
    icon->setLocalPosition({100 * (float(i) - float(row.items.size() - 1) / 2), 0, 0});
    icon->setLocalScale(0);
    sequence(icon)
        .wait(0.15 * double(i))
        .append(scale(icon, 0.5f, 0.4).ease(backOut))
        .wait(0.25)
        .append(moveLocalY(icon, 150, 0.8).relative().ease(quadIn))
        .join(fadeGroup(&icon->add<CanvasGroup>(), 0, 0.3).delay(0.5))
        .onComplete([icon] { destroy(icon); });
  }
}

Routine ParcelChainPopup::slideDown() {
  co_await seconds(1.2);
  // The reference is taken before the cell leaves the list, since the fade still needs the object.
  // After the erase each index is the new place.
  Ref<Object> taken = &_cells.front()->object();
  _cells.erase(_cells.begin());
  fadeGroup(&taken->add<CanvasGroup>(), 0, 0.35).onComplete([taken] { destroy(taken); });
  for (int i = 0; i < std::min(int(_cells.size()), places()); ++i)
    run(_cells[size_t(i)], _cells[size_t(i)]->moveTo(place(i), i));
  showPlaces();
  if (!_cells.empty()) co_return;
  // This makes 1.9 s since the reward began; the last of three icons needs 0.3 + 0.4 + 0.25 + 0.8
  // = 1.75 s.
  co_await seconds(0.7);  // the last reward is seen to its end
  Close();
}

// --- the endless treasure ---

void MultiTierMainPopup::createAndPopup(std::function<void()> checkNextAction) {
  UIManager::Instance()->OpenPopup<MultiTierMainPopup>(
      [&](MultiTierMainPopup& popup) { popup.setCloseCallback(std::move(checkNextAction)); });
}

std::vector<Parcel> MultiTierMainPopup::parcels() const {
  const MultiTierActivity* offer = MultiTierActivity::getActivity();
  std::vector<Parcel> all;
  if (!offer) return all;
  // byAd keeps its default of false, so no parcel of this event asks for a video.
  for (const MultiTierActivityRewardData& tier : MultiTierActivityModel::Config->rewardList) all.push_back({tier.data});
  // Rows added to the table after the run began are left out: an amount of 12 with 15 rows shows
  // 12. The minimum keeps resize from adding parcels without data.
  all.resize(std::min(all.size(), size_t(offer->model->amount.get())));
  return all;
}

int MultiTierMainPopup::firstLeft() const {
  const MultiTierActivity* offer = MultiTierActivity::getActivity();
  return offer ? offer->model->curIndex.get() : 0;
}
int64_t MultiTierMainPopup::leftTime() const {
  const MultiTierActivity* offer = MultiTierActivity::getActivity();
  return offer ? offer->getLeftTime() : 0;
}
std::shared_ptr<const Template> MultiTierMainPopup::cellTemplate() const {
  return ResManager::Instance()->LoadScenePrefab("ActivityMultiTier", "MultiTierOneCell");
}

// --- on the home screen ---

void MultiTierEntrance::start() {
  every(this, 1, [this] { refresh(); });
}

void MultiTierEntrance::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  // Shows the right state at once instead of after the first tick of the timer.
  refresh();
}

void MultiTierEntrance::refresh() {
  auto* offer = dynamic_cast<MultiTierActivity*>(act.get());
  const bool runs = offer && offer->isOpen() && !offer->isFinished() && offer->getLeftTime() > 0;
  object().setActive(runs);
  if (!runs) return;
  text_time->setText(offer->getLeftTimeInStr(true));
  // The red mark means that the next parcel is free, not merely that parcels are left.
  img_red->setActive(offer->model->isAnyRewardCanGet());
}

void MultiTierEntrance::showChange(const ActivityParam& param) {
  refresh();
  ActivityEntranceBase::showChange(param);
}
