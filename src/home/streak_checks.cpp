#include "home/streak_checks.h"

#include "activities/win_streak/win_streak_main_popup.h"
#include "activities/win_streak/win_streak_popups.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"

namespace streak_checks {

/// The event is offered until the player joins.
void start(Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  streak && !streak->isStart() ? WinStreakStartPopupController::createAndPopup(std::move(next)) : next();
}

/// The tower shows each tier that is reached for the first time.
void newTier(Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  const bool isNew = streak && streak->isNeedShowMainPopup();
  isNew ? WinStreakMainPopupController::createAndPopup(false, std::move(next), {}) : next();
}

void finish(Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  const bool isOver = streak && !streak->isFinished() && streak->isTimeOut();
  isOver ? WinStreakFinishPopupController::createAndPopup(std::move(next)) : next();
}

/// The icon shows what a level has changed; after a loss it opens the tower.
void icon(Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  HomeUIController& home = *GameController::Instance()->homeUIController;
  if (!streak || !home.getActivityEntrance(streak->getActivityId())) return next();
  auto all = std::make_shared<EntranceAnimations>(std::move(next));
  EntranceAnimations::play(all, streak->getActivityId(), 1, 0, {});
  EntranceAnimations::wait(all);
}

}  // namespace streak_checks
