/*
 * Shows a day's items in a popup and offers the same items again for a watched ad. The popup takes
 * one OwedReward as it is created; an earned ad makes another, which showDouble keeps in _second
 * while the cards are drawn anew. Collecting logs which of the two cases it was and leaves the
 * rest to RewardPopup.
 */
#include "shop/daily/daily_bonus_reward_controller.h"

#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

static std::shared_ptr<OwedReward> owe(const std::vector<Item>& items, int day) {
  return std::make_shared<OwedReward>(items, "daily_bonus", std::to_string(day), true);
}

void DailyBonusRewardController::createAndPopup(const std::vector<Item>& items, std::function<void()> closeCallback,
                                                int day) {
  UIManager::Instance()->OpenPopup<DailyBonusRewardController>([&](DailyBonusRewardController& popup) {
    popup.take(owe(items, day));
    popup._day = day;
    popup.setCloseCallback(std::move(closeCallback));
  });
}

void DailyBonusRewardController::Open() {
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  showRewards(0.1);
}

void DailyBonusRewardController::onClickDouble() {
  // A set _second means that the ad has paid already, so one popup doubles once at most.
  if (!clickFlag || onceFlag || _second) return;
  AdManager& ads = AdManager::Instance();
  constexpr auto Placement = AdManager::RewardAdType::DailyBonus;
  if (!ads.isRVReady(Placement)) return TipsController::showBlackTips(EnumTextKey::ad_initializing);
  // The items are copied at the click, before showDouble doubles storeItems, so the second reward
  // holds the single amount.
  const bool isShown = ads.showRewardVideo(Placement, [self = Ref(this), items = storeItems, day = _day](bool earned) {
    if (!earned) return;
    auto second = owe(items, day);
    if (self && !self->onceFlag) self->showDouble(std::move(second));  // else it is given at once
  });
  if (!isShown) TipsController::showBlackTips(EnumTextKey::ad_not_available);
}

void DailyBonusRewardController::showDouble(std::shared_ptr<OwedReward> second) {
  _second = std::move(second);
  for (const auto& reward : _rewardItems) destroy(&reward->object());
  // This changes what the cards show: 50 becomes 100, owed as two rewards of 50.
  for (Item& item : storeItems) item.itemCount *= 2;
  showRewards(0);
  normalNode->setActive(false);
  doubleNode->setActive(true);
}

void DailyBonusRewardController::collect() {
  LogManager::Instance().logDailyBonusClaim(_day, "", _second ? "double" : "normal");
  RewardPopup::collect();
}
