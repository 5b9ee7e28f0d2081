#pragma once

#include "profile/owed_reward.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/reward_items.h"

/// Shows what the player gets. A tap sends each thing to its counter, where it is given; then the popup closes and
/// tells whoever opened it.
class CommonRewardController : public UIPopupBase {
 public:
  Ref<Object> contentNode, closeNode;
  Ref<CoinController> coinController;
  Ref<Label> tipsLabel, titleLabel;
  int itemWidth = 220, itemHeight = 240;
  template <class F>
  void fields(F& f) {
    f("contentNode", contentNode), f("closeNode", closeNode), f("coinController", coinController);
    f("tipsLabel", tipsLabel), f("titleLabel", titleLabel), f("itemWidth", itemWidth), f("itemHeight", itemHeight);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickCollect", &CommonRewardController::onClickCollect);
  }

  struct Options {
    bool resetNextTime = true, autoClaim = false, addItem = true;
    std::string title = {};
  };
  static void createAndPopup(const std::vector<Item>& items, std::function<void()> closeCallback,
                             const std::string& reason, const std::string& param, const Options& options);
  static void createAndPopup(const std::vector<Item>& items, std::function<void()> closeCallback,
                             const std::string& reason, const std::string& param) {
    createAndPopup(items, std::move(closeCallback), reason, param, {});
  }
  /// For goods whose price has been taken: they are owed since before.
  static void createAndPopup(std::shared_ptr<OwedReward> owed, std::function<void()> closeCallback,
                             const Options& options);

  void Open() override;
  void Close() override;
  void ShowOver() override;
  void SetMask(const Ref<UIPopupMaskController>& mask) override;
  void onClickCollect();

 private:
  void refreshUI();
  void collect();

  std::vector<Item> storeItems;
  std::shared_ptr<OwedReward> _owed;
  Options _options;
  std::vector<Ref<RewardItemController>> _rewardItems;
  bool onceFlag = false, clickFlag = false;
};
