#pragma once

#include "ui/widgets/reward_popup.h"

/// The popup for rewards without a world of their own. It brings a bar of counters to fly to.
class CommonRewardController : public RewardPopup {
 public:
  Ref<Label> titleLabel;
  template <class F>
  void fields(F& f) {
    RewardPopup::fields(f);
    f("coinController", coinController), f("titleLabel", titleLabel);
  }

  struct Options {
    bool resetNextTime = true, autoClaim = false, addItem = true;
    std::string title = {};
    Ref<UIPopupBase> page = {};  ///< closes after it, and isn't seen again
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
  void ShowOver() override;
  void SetMask(const Ref<UIPopupMaskController>& mask) override;

 private:
  void collect() override;
  void raiseTitle();
  Options _options;
};
