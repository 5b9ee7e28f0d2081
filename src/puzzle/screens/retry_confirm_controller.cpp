/*
 * Walks the player through the warnings before a level is restarted or left. begin prepares the
 * texts and warnings and then makes the first onClickYes itself, so the first step shows on
 * opening. Each later yes moves _checkStep on until the derived class's confirmed acts. A no
 * closes the popup and goes to the callback.
 */
#include "puzzle/screens/retry_confirm_controller.h"

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "profile/profile_manager.h"
#include "puzzle/screw_game.h"
#include "puzzle/settle_level.h"
#include "ui/core/notices.h"
#include "ui/core/ui_manager.h"

// --- the steps ---

void LeaveConfirmation::begin(GiveUpWarnings::Scope scope) {
  _inUnlimitedEnergy = ProfileManager::Instance().isInUnlimitedEnergy();
  hideQuestion();
  warnings->build(scope);
  contentLabel->setText(LocaleManager::L(_inUnlimitedEnergy ? EnumTextKey::level_failed_desc : EnumTextKey::quit_desc));
  onClickYes();
}

void LeaveConfirmation::hideQuestion() {
  energyNode->setActive(false);
  contentLabel->object().setActive(false);
}

void LeaveConfirmation::onClickYes() {
  // The next step is stored before anything is shown, so a return leaves the popup waiting there.
  // With no question and no losses but a pass to show, the first call runs 0, 1, 2 and stops with
  // 3; the next yes confirms.
  switch (_checkStep) {
    case 0:
      _checkStep = 1;
      if (showQuestion()) return;
      [[fallthrough]];
    case 1:
      _checkStep = 2;
      if (warnings->_showCollect) {
        hideQuestion();
        return warnings->showLosses();
      }
      [[fallthrough]];
    case 2:
      _checkStep = 3;
      if (warnings->_passEnough || warnings->_collectEnough) {
        hideQuestion();
        // The pass goes first: when both are enough, the section is not shown.
        return warnings->_passEnough ? warnings->showPass() : warnings->showSection();
      }
      [[fallthrough]];
    default:
      _retry = true;
      confirmed();
  }
}

// --- once more ---

Ref<RetryConfirmController> RetryConfirmController::createAndPopup(std::function<void()> callback) {
  return UIManager::Instance()->OpenPopup<RetryConfirmController>(
      [&](RetryConfirmController& popup) { popup._callback = std::move(callback); });
}

void RetryConfirmController::Open() {
  UIPopupBase::Open();
  begin(GiveUpWarnings::Scope::WithoutLevelGoods);
}

bool RetryConfirmController::showQuestion() {
  contentLabel->object().setActive(true);
  energyNode->setActive(!_inUnlimitedEnergy);
  retryNode->setActive(_inUnlimitedEnergy);
  return true;
}

void RetryConfirmController::hideQuestion() {
  LeaveConfirmation::hideQuestion();
  retryNode->setActive(false);
}

void RetryConfirmController::confirmed() {
  // The popup stays open and _checkStep stays at 3, so another yes comes straight back here.
  if (NoNetWorkController::checkNoNetWork("retry")) return;
  if (!AdManager::Instance().interLocationCapInfo.Interstitial_cap_on_game_replay_enabled) return restart();
  AdManager::Instance().checkShowInterstitial(
      [self = Ref(this)](bool) {
        if (self && !self->isClosing()) self->restart();
      },
      "level_replay");
}

void RetryConfirmController::restart() {
  if (ScrewGame::Instance()->winByWhatMoves()) return Close();
  // The loss is settled while the lost level is still the current one; StartLevel comes after.
  settleLostLevel(LevelLoss::Restarted);
  ScrewGame::Instance()->StartLevel(true, {});
  Close();
}

void RetryConfirmController::onClickNo() {
  Close();
  if (_callback) _callback();
}

// --- home ---

Ref<QuitConfirmController> QuitConfirmController::createAndPopup(std::function<void(bool)> callback) {
  return UIManager::Instance()->OpenPopup<QuitConfirmController>(
      [&](QuitConfirmController& popup) { popup._callback = std::move(callback); });
}

void QuitConfirmController::Open() {
  UIPopupBase::Open();
  // With unlimited energy and nothing to warn of, this runs through to confirmed, so the callback
  // can get true while Open is still running.
  begin(GiveUpWarnings::Scope::All);
}

bool QuitConfirmController::showQuestion() {
  // No energy is at stake, so begin moves on to the losses.
  if (_inUnlimitedEnergy) return false;
  contentLabel->object().setActive(true);
  energyNode->setActive(true);
  return true;
}

void QuitConfirmController::confirmed() { answer(true); }

void QuitConfirmController::answer(bool leave) {
  Close();
  // The callback is taken out before it is called, so a second answer finds none.
  if (auto callback = std::exchange(_callback, nullptr)) callback(leave);
}
