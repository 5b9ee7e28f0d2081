/*
 * Declares a popup with two ways to get energy, onClickMoney and onClickAD. Its widgets and both
 * click handlers are handed out under string names by two visitor templates, while the private
 * methods redraw it, collect an owed reward and react to a purchase or a pass.
 */
#pragma once

#include "engine/text/label.h"
#include "foundation/event_keys.h"
#include "shop/pack_pages.h"
#include "ui/core/popup_base.h"
#include "ui/widgets/coin_controller.h"

/// Energy is low: all of it for coins, or one point for an ad. While it is open it also lets energy grow with time.
class EnergySuppleController : public BasePopup {
 public:
  Ref<Label> energyLabel, energyTimeLabel, costMoneyLabel, adEnergyLabel;
  Ref<Object> adBtn, rootNode;
  Ref<CoinController> coinController;
  Ref<PackPages> packs;
  template <class F>
  void fields(F& f) {
    f("energyLabel", energyLabel), f("energyTimeLabel", energyTimeLabel), f("costMoneyLabel", costMoneyLabel);
    f("adEnergyLabel", adEnergyLabel), f("adBtn", adBtn), f("rootNode", rootNode), f("coinController", coinController);
    f("packs", packs);
  }
  // The base's handlers go to the visitor first, so names bound to them still resolve; a new click
  // handler needs its own entry here.
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickMoney", &EnergySuppleController::onClickMoney), f("onClickAD", &EnergySuppleController::onClickAD);
  }
  static void createAndPopup(std::function<void()> action);
  void Open() override;
  void ShowOver() override;
  void Close() override;
  void destroyed() override;
  void onClickMoney();
  void onClickAD();

 private:
  void refreshUI();
  void refreshEnergy();
  // Shared ownership lets a pending callback keep the reward alive.
  void collectEnergy(std::shared_ptr<OwedReward> owed, std::function<void()> callback);
  void onEnergyChanged();
  void onPurchaseSuccess(const PurchaseEventParam& purchase);
  void onActivePassOver(const CommonStringParam& place);

  int _costMoney = 0, _adRecoverCount = 1;
  std::function<void()> _callback;
};
