#pragma once

#include "foundation/event_keys.h"
#include "shop/offers.h"
#include "shop/store_controller.h"

/// The shop above whatever the player was doing when the coins ran out. A purchase closes it, and its goods fly where
/// those of the page below do.
class StorePopupController : public UIPopupBase {
 public:
  Ref<StoreController> storeController;
  Ref<CanvasGroup> rootNode;
  template <class F>
  void fields(F& f) {
    f("storeController", storeController), f("rootNode", rootNode);
  }
  /// Nothing happens while one is open.
  static void createAndPopup(std::function<void()> closed);
  void Open() override;
  bool isAwaited() const override { return false; }  ///< the page or level below follows

 private:
  void onPurchaseSuccess(const PurchaseEventParam& purchase);
  void onActivePassOver();
};
