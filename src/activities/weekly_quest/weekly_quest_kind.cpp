/*
 * Ties the weekly quest into the event system: one descriptor says how to make the activity and
 * its record, which popups and components it brings, and what runs at home. All three home checks
 * call CheckActivityEnd first; the one after a level may then also open the popup. Each passes
 * control on through next, either directly or by way of openOrGoOn. The config check measures an
 * entry against the task and chest lists that it names.
 */
#include "activities/event_config_checks.h"
#include "activities/event_kinds.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "activities/weekly_quest/weekly_quest_popups.h"
#include "engine/time/timers.h"
#include "profile/profile_manager.h"
#include "ui/core/ui_manager.h"

/// When it introduces itself, its rules follow.
void WeeklyQuestActivity::openActivityMain(Callback closed, const std::string& openType) {
  WeeklyQuestController::CreateAndPopup(*this, std::move(closed));
  auto popup = UIManager::Instance()->FindUI<WeeklyQuestController>(true);
  if (popup && openType == "auto")
    after(popup, 0.8, [popup] {
      // The popup may have begun to close during the 0.8 seconds, and rules shouldn't open over
      // one that is leaving.
      if (!popup->isClosing()) popup->OnInfo();
    });
}

namespace {

using Next = HomeCheck::Next;

void rotate(EventHome&, Next next) {
  WeeklyQuestActivity::CheckActivityEnd();
  next();
}

void rotateAndIntroduce(EventHome&, Next next) {
  WeeklyQuestActivity::CheckActivityEnd();
  WeeklyQuestActivity* quest = WeeklyQuestActivity::getCurrent();
  // Introduces the quest just at the level that opens it: with an open level of 20, an unstarted
  // quest pops up at 20 but not at 21.
  const bool isNew = quest && quest->isOpen() && !quest->isStart() &&
                     ProfileManager::Instance().getCurLevel() == quest->getOpenLevel();
  openOrGoOn(isNew ? quest : nullptr, std::move(next));
}

void checkEntry(EventEntryCheck& check) {
  const std::string taskList = readText(check.entry, "quests");
  const Json& tasks = memberOf(check.table("weekly_quest_lists"), taskList);
  const Json& chests = memberOf(check.table("weekly_quest_rewards"), readText(check.entry, "rewards"));
  check.require(!tasks.empty(), "there is no list " + taskList);
  int64_t stars = 0;
  for (const Json& task : tasks) {
    const int64_t type = readInteger(task, "type");
    check.require(type >= 1 && type <= 25 && readInteger(task, "count") >= 1, "a task is none that is counted");
    // Sums what all tasks pay together, for the test of the last chest below.
    stars += readInteger(task, "reward");
  }
  check.require(chests.size() == 3 && EventEntryCheck::ascends(chests, "points", 0),
                "it needs three chests, each further on");
  // Tasks that pay 10, 20 and 30 give 60 stars, so a last chest at 60 passes and one at 61 fails.
  // The empty test stands first because back() needs an element.
  check.require(chests.empty() || readInteger(chests.back(), "points") <= stars,
                "its stars don't reach the last chest");
}

}  // namespace

EventKind weeklyQuestKind() {
  return {
      .type = ActivityType::WeeklyQuest,
      .make = makeEvent<WeeklyQuestActivity>,
      .table = {"weekly_quest_activity", "weekly_quest"},
      .makeRecord = [] { return std::shared_ptr<ActivityData>(new WeeklyQuestActivityData); },
      .popupFolder = "WeeklyQuest",
      .popups = {popup<WeeklyQuestController>("WeeklyQuestPopup"),
                 popup<WeeklyQuestRewardController>("WeeklyQuestRewardPopup"),
                 popup<WeeklyQuestRewardTipController>("WeeklyQuestRewardTip")},
      .addComponents = addComponents<WeeklyQuestEntranceController, WeeklyQuestCell, WeeklyQuestScroll>,
      .icon = {.place = 1},
      .homeChecks = {{"CheckWeeklyQuestAtLogin", rotate},
                     {"CheckWeeklyQuestOnFinishLevel", rotateAndIntroduce},
                     {"CheckWeeklyQuestOnReturnHome", rotate}},
      .checkEntry = checkEntry,
  };
}
