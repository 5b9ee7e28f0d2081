/*
 * Describes the win streak to the general event code in one record: its type, config table,
 * popups, components, home checks and the check of a config entry. Each home check looks at the
 * activity and either passes next on to a popup or animation, or calls it at once, so that the
 * chain of checks can go on. openActivityMain chooses between the tower and the start popup by
 * whether the player has joined.
 */
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/win_streak/win_streak_activity.h"
#include "activities/win_streak/win_streak_cell.h"
#include "activities/win_streak/win_streak_entrance.h"
#include "activities/win_streak/win_streak_main_popup.h"
#include "activities/win_streak/win_streak_popups.h"

void WinStreakActivity::openActivityMain(Callback closed, const std::string&) {
  // Here closed goes in as the tower's second callback, which waits until the popup is gone;
  // showNewTier passes next as the first, which runs as soon as closing begins.
  isStart() ? WinStreakMainPopupController::createAndPopup(false, {}, std::move(closed))
            : WinStreakStartPopupController::createAndPopup(std::move(closed));
}

namespace {

using Next = HomeCheck::Next;

/// The event is offered until the player joins.
void offerToJoin(EventHome&, Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  streak && !streak->isStart() ? WinStreakStartPopupController::createAndPopup(std::move(next)) : next();
}

/// The tower shows each tier that is reached for the first time.
void showNewTier(EventHome&, Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  const bool isNew = streak && streak->isNeedShowMainPopup();
  isNew ? WinStreakMainPopupController::createAndPopup(false, std::move(next), {}) : next();
}

// Applies between the end of the time and the moment the event counts as finished; after that
// isFinished() keeps the popup away.
void windUp(EventHome&, Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  const bool isOver = streak && !streak->isFinished() && streak->isTimeOut();
  isOver ? WinStreakFinishPopupController::createAndPopup(std::move(next)) : next();
}

/// The icon shows what a level has changed; after a loss it opens the tower.
void showChange(EventHome& home, Next next) {
  const WinStreakActivity* streak = WinStreakActivity::getActivity();
  // Without an icon on the home screen there is nothing to animate, so the chain goes on directly.
  if (!streak || !home.getActivityEntrance(streak->getActivityId())) return next();
  // next is moved away here and must not be called below this line.
  auto all = std::make_shared<EntranceAnimations>(std::move(next));
  EntranceAnimations::play(all, streak->getActivityId(), 1, 0, {});
  EntranceAnimations::wait(all);
}

void checkEntry(EventEntryCheck& check) {
  check.requireWindows();
  const std::string list = readText(check.entry, "rewards");
  const Json& tiers = check.listOf(list);
  // The model keys its boxes by wins and the tower stacks tiers in list order, so wins have to
  // rise: 3, 5, 10 passes, while 3, 3, 10 would put two boxes under one key.
  check.require(!tiers.empty() && EventEntryCheck::ascends(tiers, "wins", 0),
                list + ": each box needs more wins than the one before");
  for (const Json& tier : tiers) check.requireGifts(tier, list + ": a box");
}

}  // namespace

// The cell is fetched with get() from an instantiated template, not added in code, which is why
// its class is listed in addComponents; a new component used that way needs to be listed too.
EventKind winStreakKind() {
  return {
      .type = ActivityType::WinStreak,
      .make = makeEvent<WinStreakActivity>,
      .table = {"win_streak", "win_streak", true},
      .remoteOpenLevel = {"jetpack_rise_start_level", &WinStreakActivity::RemoteOpenLevel},
      .popupFolder = "ActivityWinStreak",
      .popups = {popup<WinStreakMainPopupController>("WinStreakMainPopup"),
                 popup<WinStreakStartPopupController>("WinStreakStartPopup"),
                 popup<WinStreakFinishPopupController>("WinStreakFinishPopup"),
                 popup<WinStreakFailConfirmPopupController>("WinStreakFailConfirmPopup")},
      .addComponents = addComponents<WinStreakEntrance, WinStreakOneCellController, WinStreakCloud>,
      .icon = {.isAnnouncedWithProgress = true},
      .leap = {.isShown = true},
      .homeChecks = {{"checkShowWinStreakStartPopup", offerToJoin},
                     {"checkShowWinStreakMainPopup", showNewTier},
                     {"checkShowWinStreakFinishPopup", windUp},
                     {"checkWinStreakEntranceAnim", showChange}},
      .checkEntry = checkEntry,
  };
}
