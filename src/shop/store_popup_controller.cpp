#include "shop/store_popup_controller.h"

#include "engine/canvas/fade.h"
#include "foundation/event_manager.h"
#include "shop/product_families.h"

void StorePopupController::createAndPopup(std::function<void()> closed) {
  if (UIManager::Instance()->ExistsUI<StorePopupController>()) return;
  UIManager::Instance()->OpenPopup<StorePopupController>(
      [&](StorePopupController& popup) { popup.setCloseCallback(std::move(closed)); });
}

void StorePopupController::Open() {
  UIPopupBase::Open();
  rootNode->alpha = 0;
  fadeGroup(rootNode, 1, 0.3);
  _flight.emplace();
  EventManager::Instance().AddListener(EventKeys::OnPurchaseSuccess, this, &StorePopupController::onPurchaseSuccess);
  EventManager::Instance().AddListener(EventKeys::BattlePassBuyOver, this, &StorePopupController::onActivePassOver);
}

void StorePopupController::onPurchaseSuccess(const IEventParam* param) {
  auto* purchase = dynamic_cast<const PurchaseEventParam*>(param);
  ProductFamily family = purchase ? familyOf(productKeyOf(purchase->productId)) : ProductFamily::Pack;
  if (family != ProductFamily::Pass && family != ProductFamily::MergePass) Close();
}

void StorePopupController::onActivePassOver(const IEventParam*) { showPassReward(); }
