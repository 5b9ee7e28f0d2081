/*
 * Describes this event to the framework that runs events: what to create, what to save, which
 * popups it has and when the home screen looks for a result. The popup to open follows from the
 * activity's status. checkEntry tests a config entry for the rules that the activity's code builds
 * on.
 */
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/temple_run/temple_run_activity.h"
#include "activities/temple_run/temple_run_entrance.h"
#include "activities/temple_run/temple_run_popups.h"

void TempleRunActivity::openActivityMain(Callback closed, const std::string&) {
  if (getStatus() < Joined) {
    TempleRunStartController::createAndPopup(*this, std::move(closed));
  } else if (getStatus() == Joined) {
    TempleRunMainController::createAndPopup(*this, std::move(closed));
  } else if (closed) {
    // Reached with TooLate, when there is neither an invitation nor a ranking to show.
    closed();  // nothing to open: whoever waits goes on
  }
}

namespace {

void showResult(EventHome&, HomeCheck::Next next) {
  TempleRunActivity* run = TempleRunActivity::getTempleRunActivity();
  // An ended run is handed over only while its reward is unclaimed.
  openOrGoOn(run && run->isCompetitionEnd() ? run : nullptr, std::move(next));
}

void checkEntry(EventEntryCheck& check) {
  check.requireWindows();
  const Json& multiples = memberOf(check.entry, "multiples");
  // The icon takes x1 as the bet after a loss, so step 0 has to be 1.
  check.require(!multiples.empty() && multiples.front() == 1, "its first bet is not 1");
  const std::string list = readText(check.entry, "rankRewardsRef");
  // The place at which the next row must start. Rows 1-1, 2-3 and 4-10 move it from 1 to 2, 4 and
  // 11; a row 5-10 after 2-3 would be reported as a gap.
  int64_t next = 1;
  for (const Json& row : memberOf(check.table(list), list)) {
    const Json& places = memberOf(row, "rank");
    check.require(places.size() == 2 && places[0] == next && places[1] >= places[0], list + " has a gap");
    if (places.size() == 2) next = toInteger(places[1]) + 1;
  }
  // Still 1 when no row with two places was read.
  check.require(next > 1, "there is no list " + list);
}

}  // namespace

EventKind templeRunKind() {
  return {
      .type = ActivityType::TEMPLE_RUN,
      .make = makeEvent<TempleRunActivity>,
      .table = {"collect_activity", "collect"},
      .savedFields = {"reviveTimes", "winTimes", "playTimes", "eventCount", "tournamentName", "score", "rank",
                      "betIndex", "deadline", "index"},
      .popupFolder = "TempleRunActivity",
      .popups = {popup<TempleRunStartController>("TempleRunStartPopup"),
                 popup<TempleRunRewardController>("TempleRunRewardPopup"),
                 popup<TempleRunMainController>("TempleRunMainPopup")},
      .addComponents = addComponents<TempleRunEntranceController, TempleRunMainRankCell, TempleRunScroll>,
      .leap = {.isShown = true, .onlyWithGain = true},
      .homeChecks = {{"checkTempleRunAtLogin", showResult},
                     {"checkTempleRunAtFinishLevel", showResult},
                     {"checkTempleRunOnReturnHome", showResult}},
      .checkEntry = checkEntry,
  };
}
