/*
 * Shows the merge event's tiered pack and its pass, as popups and as entrances on the home screen.
 * The views fetch the running event from MergeActivity and leave prices, times and claims to its
 * offers, while they write back to the model when they were shown and how far the pass was seen.
 * The pass popup builds one row per step with a free and a paid reward; a tap on a reward goes
 * back to the popup, which claims it and plays the animation. Entrances refresh every second and
 * hide when no time is left.
 */
#include "activities/merge/merge_offers.h"

#include "assets/game_util.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/fade.h"
#include "engine/store/store.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "shop/store_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/widgets/portrait.h"
#include "ui/widgets/tips.h"

// --- parcels ---

void MergeMultiTierMainController::createAndPopup(std::function<void()> checkNextAction) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  if (!event || !event->offers().getMultiTierCfg()) {
    // With nothing to show, the next action runs at once; otherwise it waits for the popup to
    // close. Without this call a chain of popups would stop here.
    if (checkNextAction) checkNextAction();
    return;
  }
  // The path depends on the running event, so it is set before each opening.
  UIPathHelper::setUIPath("MergeMultiTierMainController",
                          "UI/" + event->getSubActivityResPath() + "/MultiTierMainPopup");
  UIManager::Instance()->OpenPopup<MergeMultiTierMainController>(
      [&](MergeMultiTierMainController& popup) { popup.setCloseCallback(std::move(checkNextAction)); });
}

bool MergeMultiTierMainController::isDue() {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  // Due once only: Open sets multiTierPopOnce. An activity index below 0 means no pack is
  // assigned.
  return event && !event->model->multiTierPopOnce && event->model->multiTierActivityIndex >= 0 &&
         event->offers().getMultiActLeftTime() > 0;
}

void MergeMultiTierMainController::Open() {
  // Set before the base class opens, because the overrides below read the parcels and the time
  // from it.
  _mergeActivity = MergeActivity::getActivity();
  _mergeActivity->model->multiTierPopOnce = true;
  _mergeActivity->model->multiTierPopTime = TimeUtil::getTimeStamp();
  text_title->setText(LocaleManager::L(_mergeActivity->config().title_key));
  ParcelChainPopup::Open();
}

void MergeMultiTierMainController::Close() {
  // A second call while closing must not announce the close again.
  if (isClosing()) return;
  ParcelChainPopup::Close();
  EventManager::Instance().TriggerEvent(EventKeys::MergeMultiTierClose);
}

std::vector<Parcel> MergeMultiTierMainController::parcels() const {
  std::vector<Parcel> all;
  for (const MergeMultiTiersData& tier : *_mergeActivity->offers().getMultiTierCfg()) {
    // Tiers without store data are left out; the flag marks parcels that have an ad.
    if (tier.data) all.push_back({tier.data, tier.ad > 0});
  }
  return all;
}

int MergeMultiTierMainController::firstLeft() const { return _mergeActivity->model->multiTierCurIndex; }
int64_t MergeMultiTierMainController::leftTime() const {
  return _mergeActivity ? _mergeActivity->offers().getMultiActLeftTime() : 0;
}
std::shared_ptr<const Template> MergeMultiTierMainController::cellTemplate() const {
  return ResManager::Instance()->LoadScenePrefab("MergeBoard", "MergeTierCell");
}
std::string MergeMultiTierMainController::param() const { return std::to_string(_mergeActivity->getActivityId()); }
std::function<bool()> MergeMultiTierMainController::stillHas(const TableStoreItem& parcel) const {
  // Holds the event and the id rather than the popup, so the answer does not depend on the popup
  // still being there. Without an event the parcel counts as still there.
  return [event = _mergeActivity, id = parcel.id] { return !event || event->offers().isNextParcel(id); };
}

// --- one reward of the pass ---

void MergePassCellItem::created() { _countPlace = rewardLabel->object().localPosition(); }

void MergePassCellItem::init(const Item& item, bool isFree, int mergeId, MergePassMainController& pass) {
  _isFree = isFree, _mergeId = mergeId, _controller = &pass;
  rewardImage->setSprite(GameUtil::getItemSprite(item.itemType, "", item.itemId));
  // The avatar is animated only while it can still be won.
  if (item.itemType == ItemType::Avatar && !pass.offers().isClaimed(mergeId, isFree))
    AvatarIcon::enliven(*rewardImage, item.itemId);
  rewardLabel->setText(GameUtil::getItemCountValue(item.itemType, item.itemCount, true));
  refreshUI();
}

bool MergePassCellItem::hasUnclaimedReward() const { return _controller->offers().canClaim(_mergeId, _isFree); }

void MergePassCellItem::refreshUI() {
  constexpr float Taken = 0.5f;
  const MergeActivity& event = _controller->activity();
  const bool isClaimed = _controller->offers().isClaimed(_mergeId, _isFree);
  lockNode->setActive(!_isFree && !event.model->isPayPass);
  finishNode->setActive(isClaimed);
  rewardImage->setAlpha(isClaimed ? Taken : 1);
  rewardLabel->setAlpha(isClaimed ? Taken : 1);
  // The button also appears on a paid reward whose pass was not bought; a tap then leads to the
  // hint in onClick.
  showClaimable(event.board().IsUnlockItemId(_mergeId) && !isClaimed);
}

/// With a button below it the reward moves up and gets smaller, its count beside it.
void MergePassCellItem::showClaimable(bool claimable) {
  constexpr float Smaller = 0.8f;
  constexpr glm::vec3 Aside{-44, 0, 0}, Beside{80, -4, 0};
  button->setActive(claimable);
  // With the button shown, the reward stands 44 to the left of getNode and its count 80 further
  // right, so 36 to the right of the node. Without it, both return to their resting places.
  const glm::vec3 place = claimable ? getNode->localPosition() + Aside : showNode->localPosition();
  rewardImage->object().setLocalPosition(place);
  rewardImage->object().setLocalScale(claimable ? Smaller : 1);
  rewardLabel->object().setLocalPosition(claimable ? place + Beside : _countPlace);
}

// Hides the button without touching the claim state, so that unlockAnim can bring it in later.
void MergePassCellItem::showNormal() { showClaimable(false); }

void MergePassCellItem::unlockAnim() {
  showClaimable(true);
  Ref<Object> icon = &rewardImage->object();
  // Read after showClaimable has shrunk the icon, so the animation swells to 1.2 and settles at
  // 0.8 instead of full size.
  const float size = icon->localScale().x;
  button->setLocalScale(0);
  sequence(this)
      .append(scale(button, 1.2f, 0.2))
      .join(scale(icon, 1.2f, 0.2))
      .append(scale(button, 1, 0.2))
      .join(scale(icon, size, 0.2));
}

void MergePassCellItem::onClick() {
  // Three outcomes: a claimable reward is claimed, a free or paid-for one that cannot be claimed
  // does nothing, and a locked one explains itself and shakes its lock.
  if (hasUnclaimedReward()) {
    _controller->claim(_mergeId, _isFree, object().position());
    return refreshUI();
  }
  if (_isFree || _controller->activity().model->isPayPass) return;
  TipsController::showBlackTips(LocaleManager::L("merge_pass_tips_vip"));
  lockAnim();
}

void MergePassCellItem::lockAnim() {
  Sequence shake = sequence(this);
  // Five turns of 0.06 seconds, 0.3 in all; the last one brings the lock back to upright.
  for (float angle : {-20.0f, 20.0f, -20.0f, 20.0f, 0.0f}) shake.append(turnLocal(lockNode, {0, 0, angle}, 0.06));
}

// --- a step ---

void MergePassCell::init(const MergePassData& step, MergePassMainController& pass) {
  _isUnlock = pass.activity().board().IsUnlockItemId(step.mergeId);
  mergeIcon->setSprite(pass.activity().getMergeIcon(step.mergeId));
  if (!_isUnlock) mergeIcon->setColour({0.16f, 0.09f, 0.32f, 0.75f});  // a shadow until it is found
  ring_off->setActive(!_isUnlock);
  progressImage->setFill(_isUnlock);
  progressLabel->setText(_isUnlock ? "1/1" : "0/1");
  auto show = [&](MergePassCellItem& place, const std::vector<Item>& items, bool isFree) {
    place.object().setActive(!items.empty());
    // A hidden place is initialised too, because later refreshes and claim checks go through its
    // controller. Only the first item of a list is shown.
    place.init(items.empty() ? Item() : items.front(), isFree, step.mergeId, pass);
  };
  show(*freeItem, step.normalReward, true);
  show(*passItem, step.passReward, false);
}

// --- the pass ---

void MergePassMainController::createAndPopup(std::function<void()> checkNextAction) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  if (!event || !event->offers().getPassCfg(event->model->passType, event->model->passActivityIndex)) {
    if (checkNextAction) checkNextAction();
    return;
  }
  UIPathHelper::setUIPath("MergePassMainController", "UI/" + event->getActivityRootPath() + "/MergePassMain");
  UIManager::Instance()->OpenPopup<MergePassMainController>(
      [&](MergePassMainController& popup) { popup.setCloseCallback(std::move(checkNextAction)); });
}

void MergePassMainController::created() {
  EventManager::Instance().AddListener(EventKeys::OnPurchaseSuccess, this, &MergePassMainController::onPurchaseSuccess);
  EventManager::Instance().AddListener(EventKeys::OnStoreUpdate, this, &MergePassMainController::refreshLocalizedPrice);
}

void MergePassMainController::Open() {
  UIPopupBase::Open();
  _mergeActivity = MergeActivity::getActivity();
  _mergeActivity->model->passPopTime = TimeUtil::getTimeStamp();
  refreshUI();
  // The time left is in milliseconds. The buy button is rechecked only while it shows, so after
  // the end it is switched off once and then left alone.
  auto refreshTime = [this] {
    const int64_t left = _mergeActivity ? _mergeActivity->offers().getPassActLeftTime() : 0;
    timeLabel->setText(left < 1 ? LocaleManager::L(EnumTextKey::common_finished)
                                : TimeUtil::getLetterTime(left / 1000, true));
    if (left < 1 && vipBuyNode->isActive()) refreshBuyNode();  // what was reached can still be claimed
  };
  refreshTime();
  every(this, 1, refreshTime);
}

void MergePassMainController::Close() {
  if (isClosing()) return;
  UIPopupBase::Close();
  EventManager::Instance().TriggerEvent(EventKeys::MergePassClose);
}

// Rows are only ever added, so this runs once per popup; rewards are refreshed one by one
// afterwards.
void MergePassMainController::refreshUI() {
  constexpr float StepHeight = 161, Edge = 30;
  refreshLocalizedPrice();
  refreshBuyNode();
  const MergeActivityModel& model = *_mergeActivity->model;
  for (const MergePassData& step : *_mergeActivity->offers().getPassCfg(model.passType, model.passActivityIndex)) {
    Object& row = instantiate(*cellPrefab, scrollView->content().get());
    // Places the row by its centre, using the count before it is added: the first row is at -80.5,
    // the second at -241.5.
    row.setLocalPosition({0, -StepHeight * (float(_cellList.size()) + 0.5f), 0});
    _cellList.push_back(row.get<MergePassCell>());
    _cellList.back()->init(step, *this);
  }
  scrollView->content()->setHeight(StepHeight * float(_cellList.size()) + Edge);
  showSteps();
}

/// The list stands at what can be claimed; a step that was reached since the last time opens before the player's eyes.
void MergePassMainController::showSteps() {
  auto last = [this](auto&& holds) {
    int found = -1;
    for (int i = 0; i < int(_cellList.size()); ++i)
      if (holds(*_cellList[size_t(i)])) found = i;
    return found;
  };
  const float room = scrollView->room();
  auto positionOf = [&](int step) {
    // Keeps the step before the wanted one in view at the top. Position 1 is the top and 0 the
    // bottom: step 3 with a room of 1000 gives 1 - 322 / 1000 = 0.678. A list that fits entirely
    // stays at 1.
    const float top = 161 * float(std::max(step - 1, 0));
    return room <= 0 ? 1 : 1 - std::min(top / room, 1.0f);
  };
  const int reached = std::max(last([](const MergePassCell& cell) { return cell.isUnlock(); }), 0);
  const int waiting = last([](const MergePassCell& cell) { return cell.hasUnclaimedReward(); });
  ModelValue<int>& shown = _mergeActivity->model->lastPassIndex;
  // Nothing new since the last visit: go straight to the last claimable step, or to the last one
  // reached if none is waiting.
  if (reached <= shown) return scrollView->setPosition(positionOf(waiting >= 0 ? waiting : reached));
  scrollView->setPosition(positionOf(shown));
  // Stored before the animation starts, so closing the popup early does not replay it next time.
  shown = reached;
  MergePassCell& cell = *_cellList[size_t(reached)];
  // The buttons are hidden during the scroll, so that they can appear when it arrives.
  for (const Ref<MergePassCellItem>& item : {cell.freeItem, cell.passItem}) item->showNormal();
  scrollTo(scrollView, positionOf(reached), 0.5).onComplete([cell = Ref(&cell)] {
    for (const Ref<MergePassCellItem>& item : {cell->freeItem, cell->passItem}) item->unlockAnim();
  });
}

void MergePassMainController::claim(int mergeId, bool isFree, glm::vec3 place) {
  // An empty result means that nothing was given, and then there is no animation either.
  if (const std::optional<Item> given = _mergeActivity->offers().claimPassStep(mergeId, isFree))
    BattlePassRewardAnim::createRewardAnim(*given, *animNode, place, 0);
}

void MergePassMainController::refreshBuyNode() {
  const bool isBought = _mergeActivity->model->isPayPass;
  // A bought pass is never over, so its owner keeps the paid view after sales end. Otherwise the
  // buy button shows only while the pass is sold.
  const bool isOver = !isBought && !offers().sellsPass();
  vipBuyNode->setActive(!isBought && !isOver);
  vipNode->setActive(isBought);
  tipLabel->setText(LocaleManager::L(isOver ? "common_event_over" : isBought ? "merge_pass_desc2" : "merge_pass_desc"));
}

void MergePassMainController::refreshLocalizedPrice() {
  GameUtil::refreshLocalizedPrice(*moneyLabel, TableManager::getStoreItem("mergepass"));
}

void MergePassMainController::onClickBuy() { StoreManager::Instance().buyProduct("mergepass"); }

void MergePassMainController::onPurchaseSuccess(const PurchaseEventParam& purchase) {
  // Matches any product whose id contains the word, and ignores purchases made elsewhere in the
  // game.
  if (purchase.productId.find("mergepass") == std::string::npos) return;
  refreshBuyNode();
  // Only the paid side changes with the purchase: its locks go and reached rewards become
  // claimable.
  for (const Ref<MergePassCell>& cell : _cellList) cell->passItem->refreshUI();
  AudioManager::Instance().playSound("pass_reward_unlock");
}

// --- on the home screen ---

void MergeOfferEntrance::start() {
  every(this, 1, [this] { refreshUI(); });
}
void MergeOfferEntrance::init(ActivityBase* activity) {
  ActivityEntranceBase::init(activity);
  // The offers are brought up to date before the first refresh, so the entrance does not start
  // from an outdated one.
  if (auto* event = dynamic_cast<MergeActivity*>(act.get()); event && event->model)
    event->model->checkSubActivityStatus();
  refreshUI();
}

void MergeOfferEntrance::refreshUI() {
  auto* event = dynamic_cast<MergeActivity*>(act.get());
  // A missing, closed or finished event counts as no time left, which hides the entrance.
  // Subclasses supply the time and the number for the badge.
  const int64_t left = event && event->isOpen() && !event->isFinished() ? leftTime(*event) : 0;
  object().setActive(left > 0);
  if (left <= 0) return;
  text_time->setText(TimeUtil::getLetterTime(left / 1000, true));
  const int waiting = countWaiting(*event);
  img_red->setActive(waiting > 0);
  countLabel->setText(std::to_string(waiting));
}

int64_t MergeMultiTierEntrance::leftTime(const MergeActivity& event) const {
  // A finished pack reports no time, so its entrance disappears before the schedule ends.
  return event.offers().isMultiActFinish() ? 0 : event.offers().getMultiActLeftTime();
}
/// The first parcel is free.
int MergeMultiTierEntrance::countWaiting(const MergeActivity& event) const {
  // The comparison becomes the count: 1 while the first parcel has not been taken, 0 afterwards.
  return event.model->multiTierCurIndex == 0;
}
