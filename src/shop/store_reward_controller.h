#pragma once

#include "ui/widgets/reward_popup.h"

/// Shows what was bought. A tap announces the purchase and sends each thing to its counter, where it is given. When two
/// purchases arrive at once, the second one waits for the first to be collected.
class StoreRewardController : public RewardPopup {
 public:
  Ref<Object> titleLabel, light;
  template <class F>
  void fields(F& f) {
    RewardPopup::fields(f);
    f("titleLabel", titleLabel), f("light", light);
  }

  /// The goods are owed since their price was taken. `productId` travels with the events; the callback runs when the
  /// popup is gone.
  static void createAndPopup(std::shared_ptr<OwedReward> owed, const std::string& productId,
                             std::function<void()> closeCallback);
  void Open() override;
  void DestroySelf() override;

 private:
  struct Purchase {
    std::shared_ptr<OwedReward> owed;
    std::string productId;
    std::function<void()> closeCallback;
  };
  static void open(Purchase purchase);
  void collect() override;

  std::string _productId;
  std::shared_ptr<class NoBanner> _noBanner;
  std::vector<Purchase> _next;
};
