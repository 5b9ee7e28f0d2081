/*
 * Opens the settings over a level and takes the player home from there. onClickHome decides
 * whether a question comes first, and quit settles the loss and leaves the level once the popup
 * has closed.
 */
#include "puzzle/screens/pause_controller.h"

#include "assets/locale_manager.h"
#include "profile/profile_manager.h"
#include "puzzle/leave_level.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screw_game.h"
#include "puzzle/screw_level.h"
#include "puzzle/settle_level.h"
#include "services/device_profile.h"
#include "ui/core/ui_manager.h"

void PauseController::createAndPopup(const std::string& fromType, std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<PauseController>([&](PauseController& popup) {
    popup._from = fromType;
    popup._callback = std::move(callback);
  });
}

void PauseController::Open() {
  BasePopup::Open();
  versionLabel->setText("v" + deviceProfile().versionName);
  titleLabel->setText(LocaleManager::L(EnumTextKey::pause_title));
}

void PauseController::onClose() {
  Close();
  if (_callback) _callback();
}

void PauseController::onClickHome() {
  auto level = ScrewGame::Instance()->GetScrewLevel();
  // A level that has not started is left without a question, and as GivenUp instead of Failed.
  if (!level || !level->IsGameStarted()) return quit(false);
  bool asks = true;
  try {
    // The question is skipped only when energy is unlimited and nothing is at stake.
    asks = !ProfileManager::Instance().isInUnlimitedEnergy() || GiveUpWarnings::anythingAtStake();
  } catch (const std::exception& problem) {
    // An event that can't answer must not keep the player here.
    Logging::LogError(problem.what());
    asks = false;
  }
  if (!asks) return quit(true);
  QuitConfirmController::createAndPopup([self = Ref(this)](bool leave) {
    if (leave && self) self->quit(true);
  });
}

void PauseController::quit(bool levelFailed) {
  // When this answers true the popup just closes: no loss is settled and the level is not left.
  if (ScrewGame::Instance()->winByWhatMoves()) return Close();
  settleLostLevel(LevelLoss::Left);
  setCloseCallback([levelFailed] { leaveLevel(levelFailed ? LevelEnd::Failed : LevelEnd::GivenUp); });
  Close();
}
