/*
 * Describes merge events to the rest of the game: how one is made, where its table lies, which
 * components it brings and what it does when the player is on the home screen. The home checks
 * form a chain: each is given `next` and either calls it or passes it to the popup it opens.
 * offerParcels leaves its outcome in parcelsHaveOpened for offerPass, so the two must run in that
 * order.
 */
#include "activities/activity_type.h"
#include "activities/board_openings.h"
#include "activities/event_kinds.h"
#include "activities/merge/area_board.h"
#include "activities/merge/board_popup.h"
#include "activities/merge/dig_board.h"
#include "activities/merge/generators.h"
#include "activities/merge/merge_chart.h"
#include "activities/merge/merge_entrance.h"
#include "activities/merge/merge_offers.h"
#include "activities/merge/merge_popups.h"
#include "activities/merge/stage_board.h"
#include "assets/table_manager.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

void MergeActivity::openActivityMain(Callback closed, const std::string&) {
  MergeMainPopupController::CreateAndPopup(std::move(closed));
}

namespace {

using Next = HomeCheck::Next;

/// What a past event still owes is paid before the next one begins.
void windUp(EventHome&, Next next) {
  Ref<MergeActivity> past = MergeActivity::getFinishActivity();
  // Must come before the question for unclaimed rewards, so that the answer takes the state of the
  // offers into account.
  if (past) past->model->checkSubActivityStatus();  // its pass has ended with it
  // The popup takes over `next`, and this function returns without finishing the event;
  // finishActivity below is only for an event that owes nothing.
  if (past && past->hasUnClaimReward()) return MergeUnClaimedRewardController::createAndPopup(*past, std::move(next));
  if (past) past->finishActivity();
  next();
}

// Written by every run of offerParcels, also with false, so that an earlier visit doesn't hold
// back the pass.
WorldValue<bool> parcelsHaveOpened;

/// Each offer opens by itself once a day, to players who know the board.
bool isDue(const Ref<MergeActivity>& event, int64_t lastTime) {
  // No event is never due. Callers still test for one themselves, because they read the last time
  // from its model to make the call.
  return event && event->isStart() && TimeUtil::isLongAgo(lastTime, MergeActivity::popInterval);
}

void offerParcels(EventHome&, Next next) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  // Parcels must be due, not all taken, and have time left. The result decides here whether the
  // popup opens, and later whether the pass may.
  parcelsHaveOpened = event && isDue(event, event->model->multiTierPopTime) && !event->offers().isMultiActFinish() &&
                      event->offers().getMultiActLeftTime() > 0;
  parcelsHaveOpened ? MergeMultiTierMainController::createAndPopup(std::move(next)) : next();
}

void offerPass(EventHome&, Next next) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  // At most one offer opens in a round: where the parcels have opened, the pass waits for another.
  const bool opens =
      !parcelsHaveOpened && event && isDue(event, event->model->passPopTime) && event->offers().sellsPass();
  opens ? MergePassMainController::createAndPopup(std::move(next)) : next();
}

/// The board opens by itself when it is new, and after hard levels.
void openBoard(Next next, bool afterHardLevel) {
  // Cleared first, so that each early return below leaves it false.
  BoardOpenings::mergeHasOpened = false;
  Ref<MergeActivity> event = MergeActivity::getActivity();
  if (!event || !BoardOpenings::mayOpen(BoardOpenings::Merge)) return next();
  // The first opening is marked in the model and happens once. It is neither counted in
  // BoardOpenings nor noted in mergeHasOpened; only openings after hard levels are.
  if (!event->model->popOnce) {
    event->model->popOnce = true;
  } else if (afterHardLevel) {
    BoardOpenings::mergeHasOpened = true;
    BoardOpenings::count(BoardOpenings::Merge);
  } else {
    return next();
  }
  event->openActivityMain(std::move(next), "auto");
}

void openAfterAWin(EventHome&, Next next) {
  // The current level is the one to be played next: at 12, the difficulty of 11 is looked up.
  const int won = ProfileManager::Instance().getCurLevel() - 1;
  openBoard(std::move(next), TableManager::GetLevelInfoItem(won).difficult != 0);
}
// Passes false for the hard level, so it opens the board only while popOnce is unset.
void openWhenNew(EventHome&, Next next) { openBoard(std::move(next), false); }

void addMergeComponents() {
  addComponents<MergeMainPopupController, MergeOneItem, MergeLockedCreatorItem, MergeItemHand, MergeOnePackage,
                MergeScrollProcess, MergeOneProcessImg, MergeGuide, MergeGetNewItemController,
                MergeUnClaimedRewardController, MergeNextStagePopup, MergeRetrieveItem, MergeChartController,
                MergeChartCell, MergeChartCellItem, MergeEntrance, MergeAreaEntrance, MergeCreator1, MergeCreator1Item,
                MergeCreator1Bubble, MergeCreator1Ratio, MergeCreator2, MergeAreaLock>();
  addComponents<MergeMainPopupSubStage, MergeOneItemSubStage, MergeScrollProcessSubStage>();
  addComponents<MergeMainPopupSubArea, MergeOneArea, MergeOneProcessImgSubArea, MergeScrollProcessSubArea>();
  addComponents<MergeMultiTierMainController, MergeMultiTierEntrance, MergePassMainController, MergePassCell,
                MergePassCellItem, MergePassEntrance>();
  addComponents<MergeOneItemSubDig, FireworksFlyAnim, DigProgress, DigRakes, CollectionRewardTab,
                CollectionMainPopupController, MergeBoxPopupController, MergeDigEntrence>();
}

}  // namespace

/// Its popups come from the folder of the event that runs, and its tables have checks of their own.
EventKind mergeKind() {
  // The order of the home checks matters: windUp settles the past event before anything of the new
  // one is offered, and the parcels come before the pass. A run counts as paid if either its
  // present or its last pass was bought.
  return {
      .type = ActivityType::Merge,
      .make = makeEvent<MergeActivity>,
      .table = {"merge_activity", "merge_activity"},
      .remoteOpenLevel = {"merge_event_start_level", &MergeActivity::RemoteOpenLevel},
      .isPaid = [](const Json& run) { return readBool(run, "isPayPass") || readBool(run, "lastIsPayPass"); },
      .addComponents = addMergeComponents,
      .leap = {.isShown = true, .inTurn = true},
      .homeChecks = {{"checkMergeFinishAtLogin", windUp},
                     {"checkShowMergeMultiTier", offerParcels},
                     {"checkShowMergePass", offerPass},
                     {"checkFirstShowMergePop", openAfterAWin},
                     {"checkFirstShowMergePopOnReturnHome", openWhenNew}},
  };
}
