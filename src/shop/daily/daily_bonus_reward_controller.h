#pragma once

#include "ui/widgets/reward_popup.h"

/// Hands over a day's gift, and the same once more to whoever watches an ad.
class DailyBonusRewardController : public RewardPopup {
 public:
  Ref<Object> normalNode, doubleNode;
  template <class F>
  void fields(F& f) {
    RewardPopup::fields(f);
    f("normalNode", normalNode), f("doubleNode", doubleNode);
  }
  template <class F>
  void methods(F& f) {
    RewardPopup::methods(f);
    f("onClickDouble", &DailyBonusRewardController::onClickDouble);
  }
  static void createAndPopup(const std::vector<Item>& items, std::function<void()> closeCallback, int day);
  void Open() override;
  void onClickDouble();

 private:
  void collect() override;
  void showDouble(std::shared_ptr<OwedReward> second);
  std::shared_ptr<OwedReward> _second;  ///< given when the popup is gone
  int _day = 1;
};
