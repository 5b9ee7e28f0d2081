/*
 * Charges for another try at a lost level and starts it, or leaves the level. Both choices pass
 * through afterInterstitial, which holds the next step, playAgain or goHome, until the ad is over.
 * Network and energy are checked and the energy is paid before that, so playAgain only has to
 * restart and close.
 */
#include "puzzle/screens/level_failed_controller.h"

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "profile/profile_manager.h"
#include "puzzle/leave_level.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "shop/energy_supple_controller.h"
#include "ui/core/notices.h"
#include "ui/core/ui_manager.h"

void LevelFailedController::createAndPopup() {
  // When the popup can't open, the level is left at once, or the player would stay in a level that
  // has ended.
  if (!UIManager::Instance()->OpenPopup<LevelFailedController>()) leaveLevel(LevelEnd::Failed);
}

void LevelFailedController::Open() {
  logicCanCloseFlag = false;
  UIPopupBase::Open();
  levelLabel->setText(LocaleManager::LFormat(EnumTextKey::level_number, ProfileManager::Instance().getCurLevel()));
  auto level = ScrewGame::Instance()->GetScrewLevel();
  levelLabel1->setText(
      format("{0}/{1}", ScrewGame::Instance()->curMovedScrewCount(), level ? level->getScrewTotal() : 0));
  EventManager::Instance().AddListener(EventKeys::EnergyChanged, this, &LevelFailedController::showPrice);
  every(this, 1, [this] { showPrice(); });  // free energy runs out without a word
  showPrice();
}

void LevelFailedController::showPrice() {
  const bool isFree = ProfileManager::Instance().isInUnlimitedEnergy();
  retryNode->setActive(isFree);
  energyNode->setActive(!isFree);
}

void LevelFailedController::onClickPlay() {
  if (NoNetWorkController::checkNoNetWork("fail_retry")) return;
  ProfileManager& profile = ProfileManager::Instance();
  // The second test also covers the opposite case: unlimited energy has begun, but the paid button
  // is still on the screen.
  const bool isFree = retryNode->isActive() || profile.isInUnlimitedEnergy();  // also when it ran out under the finger
  if (!isFree) {
    // The popup stays open under the energy offer, so the player can tap play again afterwards.
    if (profile.getEnergy() < 1) return EnergySuppleController::createAndPopup({});
    profile.payLevel("LevelFailed");
  }
  afterInterstitial(AdManager::Instance().interLocationCapInfo.Interstitial_cap_on_fail_retry_enabled, "fail_retry",
                    &LevelFailedController::playAgain);
}

void LevelFailedController::onClose() {
  afterInterstitial(AdManager::Instance().interLocationCapInfo.Interstitial_cap_on_fail_home_return_enabled,
                    "fail_return_home", &LevelFailedController::goHome);
}

void LevelFailedController::afterInterstitial(bool wanted, const char* placement,
                                              void (LevelFailedController::*next)()) {
  if (!wanted) return (this->*next)();
  // The ad's result is ignored: shown or not, the next step follows. It is dropped only when the
  // popup has gone or is closing by then.
  AdManager::Instance().checkShowInterstitial(
      [self = Ref(this), next](bool) {
        if (self && !self->isClosing()) (*self.*next)();
      },
      placement);
}

void LevelFailedController::playAgain() {
  ScrewGame::Instance()->StartLevel(true, {});
  Close();
}

void LevelFailedController::goHome() {
  setCloseCallback([] { leaveLevel(LevelEnd::Failed); });  // home, or what opens there, comes out of the dark
  Close();
}
