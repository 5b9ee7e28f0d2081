/*
 * Reads the shipped tables, which must give no problem, and then puts one stray value at a time
 * into a copy to see that the check answers with exactly one message naming the table and the
 * place.
 */
#include "game/table_records.h"

#include <gtest/gtest.h>

#include "engine/format/format.h"
#include "packer/content_overview.h"

TEST(TableRecords, AMemberThatNobodyReadsIsNamed) {
  std::vector<std::string> problems;
  const ContentOverview shipped = readOverview(CONTENT_FOLDER, problems);
  checkTableRecords(shipped.tables, problems);
  ASSERT_EQ(problems, std::vector<std::string>());
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"store", "/dollarProducts/6/itm2", "dollarProducts[6]: no member is called itm2"},
      {"race", "/race/0/beatLevel", "race[0]: no member is called beatLevel"},
      {"win_streak", "/win_streak/0/startTime/0/tme", "win_streak[0].startTime[0]: no member is called tme"},
      {"collect_activity", "/collect/2/multiple", "collect[2]: no member is called multiple"},
      {"difficult_hard", "/dda1/0/wight", "dda1[0]: no member is called wight"},
      {"game_config", "/piggy_bank/winCoin", "piggy_bank: no member is called winCoin"},
      {"game_config", "/rewarded_video_placements/reward_boosters/broon",
       "rewarded_video_placements.reward_boosters: no member is called broon"},
      {"collect_activity", "/collect/0/activityName", "collect[0].activityName: must be a text"},
      {"win_streak_tier", "/win_streak_tiers_1", "no line of table_records.cpp says which record reads it"},
  };
  for (const auto& [table, place, problem] : cases) {
    // A new copy for each case: a stray value left from the last one would add a second problem.
    auto tables = shipped.tables;
    // A member that is missing is created by this. Where it exists, as activityName does, its text
    // becomes the number 1, so the complaint is about the kind of value.
    tables[table][Json::json_pointer(place)] = 1;
    problems.clear();
    checkTableRecords(tables, problems);
    EXPECT_EQ(problems, std::vector{fmt::format("config/{}.json: {}", table, problem)});
  }
}
