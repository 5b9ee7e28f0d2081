#pragma once

#include "engine/text/label.h"
#include "profile/owed_reward.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/reward_items.h"

/// Shows what was bought. A tap announces the purchase and sends each thing to its counter, where it is given. When two
/// purchases arrive at once, the second one waits for the first to be collected.
class StoreRewardController : public UIPopupBase {
 public:
  Ref<Object> rewardNode, tipsLabel, titleLabel, light;
  template <class F>
  void fields(F& f) {
    f("rewardNode", rewardNode), f("tipsLabel", tipsLabel), f("titleLabel", titleLabel);
    f("light", light);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickCollect", &StoreRewardController::onClickCollect);
  }

  /// The goods are owed since their price was taken. `productId` travels with the events; the callback runs when the
  /// popup is gone.
  static void createAndPopup(std::shared_ptr<OwedReward> owed, const std::string& productId,
                             std::function<void()> closeCallback);
  void Open() override;
  void DestroySelf() override;
  void onClickCollect();

 private:
  struct Purchase {
    std::shared_ptr<OwedReward> owed;
    std::string productId;
    std::function<void()> closeCallback;
  };
  static void open(Purchase purchase);

  Purchase _purchase;
  std::shared_ptr<class NoBanner> _noBanner;
  std::vector<Purchase> _next;
  std::vector<Ref<RewardItemController>> _rewardItems;
  bool clickFlag = false, onceFlag = false;
};
