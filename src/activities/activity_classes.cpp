/*
 * Turns the type number of an event into an object of its class, and into the kind of record that
 * its run needs. The first goes through a table of functions, the second through a single
 * exception to a default.
 */
#include "activities/activity_classes.h"

#include "activities/activity_base.h"
#include "activities/activity_type.h"
#include "activities/collect/collect_activity.h"
#include "activities/jungle_quest/quest_activity.h"
#include "activities/merge/merge_activity.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pinball/pinball_activity.h"
#include "activities/race/race_activity.h"
#include "activities/temple_run/temple_run_activity.h"
#include "activities/tiers/multi_tier_activity.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "activities/win_streak/win_streak_activity.h"

namespace {

// Gives every class a function of one signature, so that plain pointers to them fit into one map.
template <class Activity>
std::shared_ptr<ActivityBase> make() {
  return std::make_shared<Activity>();
}

}  // namespace

std::map<int, std::shared_ptr<ActivityBase> (*)()>& activityClasses() {
  // Made at the first call, so it can be used during static initialisation too. Callers get the
  // map itself, and their changes stay.
  static std::map<int, std::shared_ptr<ActivityBase> (*)()> classes{
      {ActivityType::COLLECT, make<CollectActivity>},      {ActivityType::BATTLE_PASS, make<BattlePassActivity>},
      {ActivityType::Merge, make<MergeActivity>},          {ActivityType::MULTI_TIERS_PACK, make<MultiTierActivity>},
      {ActivityType::Pinball, make<PinballActivity>},      {ActivityType::Race, make<RaceActivity>},
      {ActivityType::JUNGLE_QUEST, make<QuestActivity>},   {ActivityType::WeeklyQuest, make<WeeklyQuestActivity>},
      {ActivityType::TEMPLE_RUN, make<TempleRunActivity>}, {ActivityType::WinStreak, make<WinStreakActivity>},
  };
  return classes;
}

std::shared_ptr<ActivityData> newActivityData(int activityType) {
  // A further event with a record class of its own needs a case here; otherwise it gets the plain
  // record.
  if (activityType == ActivityType::WeeklyQuest) return std::make_shared<WeeklyQuestActivityData>();
  return std::make_shared<ActivityData>();
}
