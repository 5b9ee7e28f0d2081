/*
 * Tests the shipped event tables in two ways. The first test breaks one value at a time in a copy
 * and expects the checks to name the problem, after making sure that the unchanged tables raise
 * none. The second walks the clock and the player's level through the real schedule and counts
 * open events, with the manager built anew for each combination.
 */
#include <gtest/gtest.h>

#include "activities/activity_manager.h"
#include "activities/event_config_checks.h"
#include "foundation/time_util.h"
#include "game/game_world.h"
#include "packer/content_overview.h"

TEST(EventConfigChecks, NameWhatWouldStopAnEvent) {
  std::vector<std::string> problems;
  const ContentOverview shipped = readOverview(CONTENT_FOLDER, problems);
  // Copies the shipped tables, sets one value by its JSON pointer and returns the problems found,
  // one per line. As the copy is fresh, changes don't add up between calls. A pointer to a place
  // that does not exist creates it, which is how the cases add an unknown event or a second race.
  // An empty table name changes nothing.
  auto problemsWith = [&](const char* table, const char* place, const Json& value) {
    auto tables = shipped.tables;
    if (*table) tables[table][Json::json_pointer(place)] = value;
    problems.clear();
    EventConfigChecks{tables}.run(problems);
    return fmt::format("{}", fmt::join(problems, "\n"));
  };
  EXPECT_EQ(problemsWith("", "", {}), "");
  // Each row holds a table, a place, the new value and part of the expected message. For example,
  // a duration of 700000000 ms is longer than the 604800000 ms of a week.
  const std::tuple<const char*, const char*, Json, const char*> cases[] = {
      {"collect_activity", "/collect/0/collectReward", "gone", "collect 1: there is no list gone"},
      {"collect_activity", "/collect/0/openLevel", 2, "collect 1: opens before players come home"},
      {"collect_activity", "/collect/1/duration", 700000000, "jungle_quest 2001: does not end in the week"},
      {"collect_activity", "/collect/2/multiples", Json::array({2}), "temple_run 6001: its first bet is not 1"},
      {"collect_activity", "/collect/1/finalPlayersRange", Json::array({2}),
       "jungle_quest 2001: finalPlayersRange and"},
      {"game_config", "/events_preview_levels/rase", Json::array({3}), "no event is called rase"},
      {"race", "/race/0/beatLevels", nullptr, "race 3001: beatLevels is not above 0"},
      {"race", "/race/0/id", 4001, "race 4001: its id does not begin with its type"},
      {"race", "/race/1", shipped.tables.at("race")["race"][0], "race.json: only its first entry is ever played"},
      {"weekly_quest_activity", "/weekly_quest/1/id", 5001, "weekly_quest 5001: another event has its id"},
      {"pass", "/pass/0/startTime/0/dayOfMonth", 31, "pass 4001: begins on no day of every month"},
      {"pass_rewards", "/rewards/2/collectCount", 1, "each step needs more keys"},
      {"weekly_quest_rewards", "/weekly_quest_chests/2/points", 900, "its stars don't reach the last chest"},
      {"win_streak_tiers", "/win_streak_tiers_1/1/wins", 1, "each box needs more wins"},
      {"pinball_activity", "/pinball_activity/0/score_times", 9, "scores too much to be paid"},
      {"pinball_activity", "/pinball_activity/0/offer_data/1/productId", "coins1", "pack coins1 is no row"},
      {"pinball_stages", "/pinball_stages_1/3/counts", 10, "each stage lies further"},
  };
  for (const auto& [table, place, value, problem] : cases) {
    const std::string all = problemsWith(table, place, value);
    // Looks for a part of the text, because one broken value may raise further problems.
    EXPECT_NE(all.find(problem), std::string::npos) << problem << "\n" << all;
  }
}

/// The schedule that ships, day after day for two years: something always runs and something is always announced, and
/// events come one by one as a player goes on.
class Schedule : public GameWorld {
 protected:
  // Clock and level are set before the manager is built, so it loads its events for just that
  // moment. The level is compared once more, as an event's window can be open for a player who has
  // not reached its level.
  static int countOpen(int level, int64_t time) {
    gameClock().setUtcMilliseconds(time);
    atLevelOf(level);
    ActivityManager::Release();
    ActivityManager::Instance().initActivityFromLocal();
    int count = 0;
    for (const ActivityBase* activity : ActivityManager::Instance().getActivityMap())
      count += activity->isOpen() && level >= activity->getOpenLevel();
    return count;
  }
  static void atLevelOf(int level) { ProfileManager::Instance().setCurLevel(level); }
};

TEST_F(Schedule, KeepsTheGameAliveForYears) {
  // Day 20826 is a Friday; the other days follow in steps of 24 hours, each at noon.
  constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Noon = 20826 * Day + Day / 2;
  for (int day = 0; day < 730; ++day) {
    const int open = countOpen(60, Noon + day * Day);
    ASSERT_GE(open, 3) << "day " << day;
    ASSERT_LE(open, 8) << "day " << day;
  }
  // Seven days cover each weekday once. On each, the level climbs from 1 to 60, and one more level
  // may open at most two more events; fewer open events are not an error here.
  for (int day = 0; day < 7; ++day) {
    int before = countOpen(1, Noon + day * Day);
    EXPECT_EQ(before, 0) << "the first evening is for levels";
    for (int level = 2; level <= 60; ++level) {
      const int open = countOpen(level, Noon + day * Day);
      EXPECT_LE(open - before, 2) << "day " << day << ", level " << level;
      before = open;
    }
  }
}
