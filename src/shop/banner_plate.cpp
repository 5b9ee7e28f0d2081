/*
 * Keeps a plate with a button over the ad banner in step with the state of the AdManager.
 * refresh() makes the plate when it is first needed and later only switches it on or off.
 */
#include "shop/banner_plate.h"

#include "ads/ad_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/button.h"
#include "shop/offers.h"
#include "ui/core/ui_manager.h"

void BannerPlate::refresh() {
  const AdManager& ads = AdManager::Instance();
  bool shown = ads.BannerCloseButton == 1 && ads.showRemoveAdsPack && ads.bannerIsShow && ads.bannerIsLoaded;
  // If the prefab can't be loaded, _plate stays empty and the next refresh() that should show it
  // tries again.
  if (shown && !_plate) create();
  if (_plate) _plate->setActive(shown);
}

void BannerPlate::create() {
  auto plate = ResManager::Instance()->LoadScenePrefab("Common", "BannerBack");
  if (!plate) return;
  _plate = &instantiate(*plate, UIManager::Instance()->_netNode.get());
  float raise = BannerArea::uiHeight() + DeviceHelper::Instance()->getSafeAreaOffset(0).y;
  // Added once, at creation, to the place the prefab gives.
  _plate->setAnchoredPosition(_plate->anchoredPosition() + glm::vec2(0, raise));
  Object* button = _plate->find("Button");
  if (!button) return;
  UIManager::AddButtonClickSound(*button);
  button->get<Button>()->onClick.add([] { Instance().onClickRemoveAds(); });
}

void BannerPlate::onClickRemoveAds() {
  if (UIManager::Instance()->ExistsUI<RemoveAdsController>()) return;  // the strip lies above all popups
  RemoveAdsController::createAndPopup({});
}
