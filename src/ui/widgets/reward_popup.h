#pragma once

#include "profile/owed_reward.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/reward_grid.h"

/// Base of the popups that hand over rewards: they lie in a grid, and a tap sends each to its counter, where it is
/// given. Then the popup closes. They are owed from before it opens.
class RewardPopup : public UIPopupBase {
 public:
  Ref<Object> rewardNode;
  Ref<Label> tipsLabel;
  Ref<CoinController> coinController;  ///< its own counters, if it has some
  template <class F>
  void fields(F& f) {
    f("rewardNode", rewardNode, Presence::WhenSet), f("tipsLabel", tipsLabel, Presence::WhenSet);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickCollect", &RewardPopup::onClickCollect);
  }
  /// Covers the whole page with a button that collects, unless the template has a "close" of its own: whatever else
  /// can be pressed in the template then lies below it.
  void Open() override;
  void Close() override;
  virtual void onClickCollect();

 protected:
  void take(std::shared_ptr<OwedReward> owed) { take(owed, owed->items()); }
  /// Shows other items than it gives, one for each: what was given before.
  void take(std::shared_ptr<OwedReward> owed, std::vector<Item> shown);
  /// The icons pop up one after the other; then taps count.
  void showRewards(double firstAfter);
  virtual void collect();
  void leaveStage();  ///< all but the rewards goes
  void makeRoomForCounters();

  std::vector<Item> storeItems;
  std::shared_ptr<OwedReward> _owed;
  std::vector<Ref<RewardItemController>> _rewardItems;
  bool clickFlag = false, onceFlag = false;

 private:
  void bringCounters();
  Ref<Object> titleBehind() const;  ///< of the page on which it stands
};
