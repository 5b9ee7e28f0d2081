#pragma once

#include "engine/text/label.h"
#include "ui/core/popup_base.h"

/// The end of a lost level: once more for a point of energy, or home.
class LevelFailedController : public UIPopupBase {
 public:
  Ref<Label> levelLabel, levelLabel1;
  Ref<Object> retryNode, energyNode;
  template <class F>
  void fields(F& f) {
    f("levelLabel", levelLabel), f("levelLabel1", levelLabel1), f("retryNode", retryNode), f("energyNode", energyNode);
  }
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickPlay", &LevelFailedController::onClickPlay);
  }
  static void createAndPopup();
  void Open() override;
  void onClickPlay();
  void onClose() override;

 private:
  void showPrice();
  /// Goes on once an interstitial is over, or at once.
  void afterInterstitial(bool wanted, const char* placement, void (LevelFailedController::*next)());
  void playAgain();
  void goHome();
};
