/*
 * Registers the race with the event system: how it is made, which fields are saved, its popups and
 * the checks made on the home screen. Those checks pick a race that is new or decided and pass it
 * on together with the step that follows. openActivityMain then chooses the popup by the race's
 * status.
 */
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/race/race_activity.h"
#include "activities/race/race_entrance.h"
#include "activities/race/race_main_controller.h"
#include "activities/race/race_popups.h"
#include "activities/race/race_strip.h"
#include "foundation/event_manager.h"
#include "profile/profile_manager.h"

void RaceActivity::openActivityMain(Callback closed, const std::string& openType) {
  // A race without a record has status 0 and so counts as not joined.
  if (getStatus() < Racing) {
    RaceStartController::createAndPopup(*this, std::move(closed), openType);
  } else {
    RaceMainController::createAndPopup(*this, std::move(closed), false);
  }
}

namespace {

using Next = HomeCheck::Next;

RaceActivity* decidedRace() {
  // A race whose time ran out goes first; otherwise the open one counts if its round is decided.
  // The result is null when neither applies.
  if (RaceActivity* race = RaceActivity::getFinishedRaceActivity()) return race;
  RaceActivity* race = RaceActivity::getRaceActivity();
  return race && race->curRoundFinish() ? race : nullptr;
}
void showResult(EventHome&, Next next) { openOrGoOn(decidedRace(), std::move(next)); }

/// A race introduces itself on the level that opens it.
void introduceOrShowResult(EventHome&, Next next) {
  RaceActivity* race = RaceActivity::getRaceActivity();
  // The level must match exactly: with an opening level of 30, a player at 31 gets no introduction
  // here. The status check keeps it from coming twice, once the race has been marked as
  // introduced.
  const bool isNew = race && race->getStatus() == RaceActivity::Joinable &&
                     ProfileManager::Instance().getCurLevel() == race->getOpenLevel();
  openOrGoOn(isNew ? race : decidedRace(), std::move(next));
}
void afterALoss(EventHome& home, Next next) {
  // The race's icon listens to this event and shows the current place before anything opens.
  EventManager::Instance().TriggerEvent(EventKeys::RefreshRank);
  introduceOrShowResult(home, std::move(next));
}

void checkEntry(EventEntryCheck& check) {
  check.requireWindows();
  // With beatLevels at 0 the goal would be reached at the start, and eventTime is the race's
  // length whenever the join reply names none.
  for (const char* number : {"eventTime", "beatLevels"})
    check.require(readInteger(check.entry, number) > 0, std::string(number) + " is not above 0");
  // claimReward can pay any of these three places, so each needs something to give.
  for (const char* place : {"rankReward1", "rankReward2", "rankReward3"})
    check.require(!memberOf(check.entry, place).empty(), std::string(place) + " is empty");
}

}  // namespace

EventKind raceKind() {
  return {
      .type = ActivityType::Race,
      .make = makeEvent<RaceActivity>,
      .table = {"race", "race", true},
      .remoteOpenLevel = {"race_event_start_level", &RaceActivity::remoteOpenLevel},
      .savedFields = {"deadline", "index", "joinTime", "reviveTimes", "winTimes", "playTimes", "playTime", "mode",
                      "controlDirection", "eventCount", "round", "seats", "goalLevel", "selfData", "robotData"},
      .popupFolder = "RaceActivity",
      .popups = {popup<RaceMainController>("RacePopup"), popup<RaceStartController>("RaceStartPopup"),
                 popup<RaceRankRewardTipController>("RaceRankRewardTip"),
                 popup<RaceRewardController>("RaceRewardPopup"), popup<RaceSearchController>("RaceSearchPopup"),
                 popup<RaceRewardTipsController>("RaceRewardTips")},
      .addComponents = addComponents<RaceEntranceController, RaceLevelBottom>,
      .leap = {.isShown = true, .onlyWithGain = true},
      .homeChecks = {{"checkRaceResultAtLogin", showResult},
                     {"checkRaceAtFinishLevel", introduceOrShowResult},
                     {"checkRaceResultOnReturnHome", afterALoss}},
      .checkEntry = checkEntry,
  };
}
