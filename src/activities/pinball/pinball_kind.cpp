/*
 * Describes the pinball event to the rest of the game: when it opens by itself on the home screen,
 * what its configuration must fulfil, and which popups and components belong to it. Each home
 * check gets a continuation and must either call it or hand it to the popup it opens, or the
 * checks after it would wait. pinballKind gathers these functions into one record.
 */
#include "activities/board_openings.h"
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/pinball/pinball_activity.h"
#include "activities/pinball/pinball_entrance.h"
#include "activities/pinball/pinball_main_popup.h"
#include "activities/pinball/pinball_popups.h"
#include "activities/pinball/pinball_score_effects.h"

// An empty callback matters to the popup: it takes a filled one as a sign that the home screen's
// queue opened it.
void PinballActivity::openActivityMain(Callback closed, const std::string&) {
  PinballMainPopupController::createAndPopup(std::move(closed));
}

namespace {

using Next = HomeCheck::Next;

/// Its time is over, and the balls that are left can be played once more.
bool hasLastChance(const PinballActivity& event) {
  // Once the flag is set this stays false, so the last chance is offered a single time.
  return event.isTimeOut() && !event.model->isUsedLastChanceOpenPanel;
}

void openForLastChance(EventHome&, Next next) {
  PinballActivity* event = PinballActivity::getActivity();
  openOrGoOn(event && hasLastChance(*event) ? event : nullptr, std::move(next));
}

void offerBalls(EventHome&, Next next) {
  constexpr int64_t Pause = 2 * TimeUtil::MILLISECS_PER_DAY;
  PinballActivity* event = PinballActivity::getActivity();
  if (!event || !event->isStart() || event->isTimeOut() || event->isFinished() ||
      !TimeUtil::isLongAgo(event->getPinballOfferTimeStamp(), Pause + 1))
    return next();
  // Stamped before the popup opens, so the two days count from the showing, whether or not the
  // player buys.
  event->setPinballOfferTimeStamp(TimeUtil::getTimeStamp());
  PinballOfferPopup::createAndPopup(std::move(next));
}

/// The board opens by itself for its last chance, when it is new, and after hard levels.
void openAfterAWin(EventHome&, Next next) {
  PinballActivity* event = PinballActivity::getActivity();
  // A merge board that has already opened holds back a running event, but not one that is still to
  // be started.
  if (!event || (BoardOpenings::mergeHasOpened && event->isStart())) return next();
  // Stands before the limits below: a last chance is neither refused by mayOpen nor counted as an
  // opening.
  if (event->isStart() && hasLastChance(*event)) return event->openActivityMain(std::move(next), "auto");
  // The current level is the one to play next: at level 21, the level just won is 20.
  const int won = ProfileManager::Instance().getCurLevel() - 1;
  const bool wasHard = TableManager::GetLevelInfoItem(won).difficult != 0;
  const bool isDue = !event->isStart() || (!event->isFinished() && wasHard);
  if (!isDue || !BoardOpenings::mayOpen(BoardOpenings::Pinball)) return next();
  // Counted only when the board really opens. A win that was not due, or was refused, uses up
  // nothing.
  BoardOpenings::count(BoardOpenings::Pinball);
  event->openActivityMain(std::move(next), "auto");
}

void checkEntry(EventEntryCheck& check) {
  check.requireWindows();
  const Json& bets = memberOf(check.entry, "bet");
  // all_of is true for an empty list, so emptiness needs its own test.
  check.require(!bets.empty() && std::ranges::all_of(bets, [](const Json& bet) { return toInteger(bet) > 0; }),
                "a bet costs no ball");
  const Json& points = memberOf(check.entry, "score_levels");
  const int64_t hits = readInteger(check.entry, "score_times");
  check.require(hits >= 1 && points.size() == 2, "its bumpers need hits that fill them, and points before and after");
  constexpr int64_t Most = 20;  // beyond, a ball counts as if it had hit nothing
  // The worst case is every filling hit plus one more at the later price: 5 hits of 2 points and
  // then 10 make 20, which still passes. A list of the wrong length is reported above and skipped
  // here, so neither entry is read from it.
  check.require(points.size() != 2 || hits * toInteger(points[0]) + toInteger(points[1]) <= Most,
                "a ball that fills the bumpers scores too much to be paid");

  const Json& offers = memberOf(check.entry, "offer_data");
  check.require(offers.size() == 4, "it sells three packs of balls, and all of them together");
  // A local store, filled from the table under check, so the packs are compared with that table
  // and not with one loaded elsewhere.
  TableStore store;
  store.parse(check.table("store"));
  for (const Json& offer : offers) {
    const std::string key = readText(offer, "productId");
    const TableStoreItem* product = store.getTableStoreItem(key);
    // A key without a row gives null, which fails the check before the item count is asked for.
    check.require(product && product->getItemCountByType(ItemType::PinBall) > 0,
                  "its pack " + key + " is no row of the store that holds balls");
  }

  const std::string list = readText(check.entry, "rewards");
  const Json& stages = check.listOf(list);
  check.require(!stages.empty() && EventEntryCheck::ascends(stages, "counts", 0),
                list + ": each stage lies further than the one before");
  // Each stage is checked by itself, so one without proper gifts is reported even if the order
  // above was fine.
  for (const Json& stage : stages) check.requireGifts(stage, list + ": a stage");
}

}  // namespace

// The functions above sit in an unnamed namespace, so this record is how other code gets at them.
// A new popup or component of the event has to be added to its list here.
EventKind pinballKind() {
  return {
      .type = ActivityType::Pinball,
      .make = makeEvent<PinballActivity>,
      .table = {"pinball_activity", "pinball_activity", true},
      .remoteOpenLevel = {"pinball_start_level", &PinballActivity::RemoteOpenLevel},
      .isPaid = [](const Json& run) { return !run.contains("grantedBalls"); },  // earlier versions kept balls in it
      .popupFolder = "ActivityPinball",
      .popups = {popup<PinballMainPopupController>("PinballMainPopup"),
                 popup<PinballRewardTipsController>("PinballRewardTips"),
                 popup<PinballBoxPopupController>("PinballBoxPopup"), popup<PinballOfferPopup>("PinballOfferPopup")},
      .addComponents =
          addComponents<PinballEntrance, PinballOfferEntrance, PinballScorePrompt, PinballScoreFloat, PinballGuide,
                        PinballTest, Pinball, PinballSpring, PinballGameStartTrigger, CircularObstacle, PinballScore,
                        PinballCircleScore, PinballDownScore, SyncColliderToRect>,
      .leap = {.isShown = true, .inTurn = true},
      .homeChecks = {{"checkShowPinballMainPopupAtLogin", openForLastChance},
                     {"checkShowPinballOfferPopupAtLogin", offerBalls},
                     {"checkShowPinballMainPopup", openAfterAWin}},
      .checkEntry = checkEntry,
  };
}
