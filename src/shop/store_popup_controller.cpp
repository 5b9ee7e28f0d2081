/*
 * Fades the shop in over the current page, one at a time, and closes it when a purchase is
 * announced. The two pass families are the exception: for them it stays open and answers
 * BattlePassBuyOver with showPassReward.
 */
#include "shop/store_popup_controller.h"

#include "engine/canvas/fade.h"
#include "foundation/event_params.h"
#include "shop/product_families.h"
#include "ui/widgets/coin_controller.h"

void StorePopupController::createAndPopup(std::function<void()> closed) {
  if (UIManager::Instance()->ExistsUI<StorePopupController>()) return;
  UIManager::Instance()->OpenPopup<StorePopupController>(
      [&](StorePopupController& popup) { popup.setCloseCallback(std::move(closed)); });
}

void StorePopupController::Open() {
  UIPopupBase::Open();
  rootNode->alpha = 0;
  fadeGroup(rootNode, 1, 0.3);
  EventManager::Instance().AddListener(EventKeys::OnPurchaseSuccess, this, &StorePopupController::onPurchaseSuccess);
  EventManager::Instance().AddListener(EventKeys::BattlePassBuyOver, this, &StorePopupController::onActivePassOver);
}

void StorePopupController::onPurchaseSuccess(const PurchaseEventParam& purchase) {
  ProductFamily family = familyOf(productKeyOf(purchase.productId));
  if (family == ProductFamily::Pass || family == ProductFamily::MergePass) return;
  // This has to come before Close, while the popup's place in the tree still tells which bars lie
  // below it.
  for (CoinController* bar : world().all<CoinController>()) {
    if (bar->object().isBelow(object())) bar->ResetCoinNode();  // the goods fly to the one that stays
  }
  Close();
}

void StorePopupController::onActivePassOver() { showPassReward(); }
