#include "home/pinball_checks.h"

#include "activities/pinball/pinball_main_popup.h"
#include "activities/pinball/pinball_popups.h"
#include "assets/table_manager.h"
#include "foundation/time_util.h"
#include "home/board_openings.h"
#include "profile/profile_manager.h"

namespace pinball_checks {

/// Its time is over, and the balls that are left can be played once more.
static bool hasLastChance(const PinballActivity& event) {
  return event.isTimeOut() && !event.model->isUsedLastChanceOpenPanel;
}

void boardAtLogin(Next next) {
  PinballActivity* event = PinballActivity::getActivity();
  if (!event || !hasLastChance(*event)) return next();
  PinballMainPopupController::createAndPopup(std::move(next));
}

void offerAtLogin(Next next) {
  constexpr int64_t Pause = 2 * TimeUtil::MILLISECS_PER_DAY;
  PinballActivity* event = PinballActivity::getActivity();
  const int64_t now = TimeUtil::getTimeStamp();
  if (!event || !event->isStart() || event->isTimeOut() || event->isFinished() ||
      now - event->getPinballOfferTimeStamp() <= Pause)
    return next();
  event->setPinballOfferTimeStamp(now);
  PinballOfferPopup::createAndPopup(false, std::move(next));
}

/// The board opens by itself when it is new, after hard levels, and for its last chance.
void boardAtFinishLevel(Next next) {
  PinballActivity* event = PinballActivity::getActivity();
  if (!event || (BoardOpenings::mergeHasOpened && event->isStart())) return next();
  const int won = ProfileManager::Instance().getCurLevel() - 1;
  const bool wasHard = TableManager::GetLevelInfoItem(won).difficult != 0;
  if (!event->isStart() || (!event->isFinished() && wasHard)) {
    if (!BoardOpenings::mayOpen(BoardOpenings::Pinball)) return next();
    BoardOpenings::count(BoardOpenings::Pinball);
  } else if (!hasLastChance(*event)) {
    return next();
  }
  PinballMainPopupController::createAndPopup(std::move(next));
}

}  // namespace pinball_checks
