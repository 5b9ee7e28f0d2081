#include "home/merge_checks.h"

#include "activities/merge/board_popup.h"
#include "activities/merge/merge_offers.h"
#include "activities/merge/merge_popups.h"
#include "assets/table_manager.h"
#include "engine/lifetime/world_value.h"
#include "foundation/time_util.h"
#include "home/board_openings.h"
#include "profile/profile_manager.h"

namespace merge_checks {

/// What a past event still owes is paid before the next one begins.
void finishAtLogin(Next next) {
  Ref<MergeActivity> past = MergeActivity::getFinishActivity();
  if (past) past->model->checkSubActivityStatus();  // its pass has ended with it
  if (past && past->hasUnClaimReward()) return MergeUnClaimedRewardController::createAndPopup(*past, std::move(next));
  if (past) past->finishActivity();
  next();
}

static WorldValue<bool> parcelsHaveOpened;

/// Each offer opens by itself once a day, to players who know the board.
static bool isDue(const Ref<MergeActivity>& event, int64_t lastTime) {
  return event && event->isStart() && TimeUtil::getTimeStamp() - lastTime >= MergeActivity::popInterval;
}

void parcelsAtLogin(Next next) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  parcelsHaveOpened = event && isDue(event, event->model->multiTierPopTime) && !event->offers().isMultiActFinish() &&
                      event->model->multiTierActivityIndex >= 0;
  parcelsHaveOpened ? MergeMultiTierMainController::createAndPopup(std::move(next)) : next();
}

void passAtLogin(Next next) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  const bool opens = !parcelsHaveOpened && event && isDue(event, event->model->passPopTime) &&
                     event->model->passActivityIndex >= 0 && !event->model->isPayPass;
  opens ? MergePassMainController::createAndPopup(std::move(next)) : next();
}

/// The board opens by itself when it is new, and after hard levels.
static void openBoard(Next next, bool afterHardLevel) {
  BoardOpenings::mergeHasOpened = false;
  Ref<MergeActivity> event = MergeActivity::getActivity();
  if (!event || !BoardOpenings::mayOpen(BoardOpenings::Merge)) return next();
  if (!event->model->popOnce) {
    event->model->popOnce = true;
  } else if (afterHardLevel) {
    BoardOpenings::mergeHasOpened = true;
    BoardOpenings::count(BoardOpenings::Merge);
  } else {
    return next();
  }
  MergeMainPopupController::CreateAndPopup(std::move(next));
}

void boardAtFinishLevel(Next next) {
  const int won = ProfileManager::Instance().getCurLevel() - 1;
  openBoard(std::move(next), TableManager::GetLevelInfoItem(won).difficult != 0);
}
void boardOnReturnHome(Next next) { openBoard(std::move(next), false); }

}  // namespace merge_checks
