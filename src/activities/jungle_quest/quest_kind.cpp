/*
 * Ties the jungle quest to the rest of the game: which popup its state calls for, what the home
 * screen's queues ask of it, what its entry must hold, and the `EventKind` that hands all this
 * over. The queue checks only decide whether there is something to show; which popup it is,
 * `openActivityMain` finds out from the record.
 */
#include "activities/activity_manager.h"
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/jungle_quest/quest_activity.h"
#include "activities/jungle_quest/quest_entrance.h"
#include "activities/jungle_quest/quest_popups.h"
#include "activities/jungle_quest/quest_river.h"
#include "foundation/time_util.h"

void QuestActivity::openActivityMain(Callback closed, const std::string& openType) {
  const ActivityData& quest = *_activityData;
  const int64_t now = TimeUtil::getTimeStamp();
  // The result comes first: after a loss the pause has already begun, and the tests below would
  // show the failed popup before the river had shown the fall.
  if (hasResult()) return QuestActivityMainController::createAndPopup(std::move(closed));
  // Nobody left means that no run was started, or that `mendRecord` has emptied it. A start time
  // that has passed means that the pause after a loss is over.
  if (quest.leftPlayers == 0 || (quest.nextStartTime >= 1 && quest.nextStartTime <= now)) {
    return QuestActivityStartController::createAndPopup(*this, std::move(closed), openType);
  }
  if (quest.nextStartTime > now) {
    return QuestActivityFailedController::createAndPopup(quest.nextStartTime, std::move(closed));
  }
  // A player who has passed all seven levels still gets to the river after the deadline, where the
  // treasure waits.
  if (quest.deadline < 1 || quest.deadline > now || isFinished() || quest.level >= Levels) {
    return QuestActivityMainController::createAndPopup(std::move(closed));
  }
  // The time was up on the way: the next quest may already wait.
  tellAbout(EventKeys::ActivityExpired);
  // The record goes before the events are set up again, so that the new quest doesn't begin with
  // the expired run.
  DeleteFromLocal();
  ActivityManager& events = ActivityManager::Instance();
  events.deleteOneActivity(getActivityId());
  events.initActivity();
  // The callback holds no `this`, since this event has been taken out of the manager; it looks up
  // the quest that is there when the popup closes. Without one to join, the queue goes on.
  QuestActivityEndController::createAndPopup([closed = std::move(closed), openType] {
    QuestActivity* next = getQuestActivity();
    if (next && next->showReddot()) return next->openActivityMain(closed, openType);
    if (closed) closed();
  });
}

namespace {

using Next = HomeCheck::Next;

/// The river shows how the last level has ended, and whom the treasure waits for.
void showResult(EventHome&, Next next) {
  QuestActivity* quest = QuestActivity::getQuestActivity();
  const bool hasWon = quest && quest->getQuestLevel() >= QuestActivity::Levels && !quest->isFinished();
  // An unclaimed treasure opens the river at each check, even when its result was already seen.
  // Passing none lets the queue go on at once.
  openOrGoOn(quest && (quest->hasResult() || hasWon) ? quest : nullptr, std::move(next));
}

void offerToJoin(EventHome&, Next next) {
  QuestActivity* quest = QuestActivity::getQuestActivity();
  // The mark also stands for a run whose time was up, so that news reaches the player this way
  // too.
  openOrGoOn(quest && quest->showReddot() ? quest : nullptr, std::move(next));
}

void afterALoss(EventHome& home, Next next) {
  QuestActivity* quest = QuestActivity::getQuestActivity();
  // One popup at most: an unseen result takes the place of the offer, which comes at a later
  // check.
  quest && quest->hasResult() ? showResult(home, std::move(next)) : offerToJoin(home, std::move(next));
}

void checkEntry(EventEntryCheck& check) {
  check.requireWindows();
  // `startQuest` adds it to the present moment; at 0 the run would be over as it begins, and
  // `enterLevel` would refuse each level.
  check.require(readInteger(check.entry, "eventTime") > 0, "eventTime is not above 0");
  const Json &range = memberOf(check.entry, "finalPlayersRange"), &weight = memberOf(check.entry, "finalPlayersWeight");
  // `onInit` throws on the same condition; here it becomes a named problem beside the others.
  check.require(!range.empty() && range.size() == weight.size(),
                "finalPlayersRange and finalPlayersWeight differ in length, or are empty");
}

}  // namespace

EventKind questKind() {
  // Designated initializers have to follow the order in which `EventKind` declares its members.
  // `showResult` stands under two names, and the second passes at once if neither a result nor a
  // treasure is left.
  return {
      .type = ActivityType::JUNGLE_QUEST,
      .make = makeEvent<QuestActivity>,
      .table = {"collect_activity", "collect"},
      .remoteOpenLevel = {"quest_start_level", &QuestActivity::remoteOpenLevel},
      .savedFields = {"level", "leftPlayers", "playerAvatars", "playerFrames", "leftPlayersList", "dieAvatars",
                      "dieFrames", "deadline", "finalPlayers", "nextStartTime", "enterLevel", "lastLeftPlayers",
                      "reviveTimes", "round", "index"},
      .popupFolder = "QuestActivity",
      .popups = {popup<QuestActivityMainController>("QuestMainPopup"),
                 popup<QuestActivityStartController>("QuestStartPopup"),
                 popup<QuestActivityFailedController>("QuestFailedPopup"),
                 popup<QuestActivityFinishController>("QuestFinishPopup"),
                 popup<QuestActivityTipController>("QuestTip"), popup<QuestActivityGuideController>("QuestGuidePop"),
                 popup<QuestActivityEndController>("QuestEndPopup")},
      .addComponents = addComponents<QuestActivityEntranceController>,
      .homeChecks = {{"checkQuestResultAtLogin", showResult},
                     {"checkJungleQuestFinishLevel", showResult},
                     {"checkJungleQuestJoin", offerToJoin},
                     {"checkQuestOnReturnHome", afterALoss}},
      .checkEntry = checkEntry,
  };
}
