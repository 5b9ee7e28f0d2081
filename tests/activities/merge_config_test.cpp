/*
 * Checks the merge events' configuration by breaking it: the shipped tables must pass without a
 * problem, and then each case changes one value in a copy of them and expects a certain complaint.
 * The changes never add up, because every case starts from the shipped state again.
 */
#include <gtest/gtest.h>

#include "activities/merge/merge_config_checks.h"
#include "packer/content_overview.h"

namespace {

/// What is said about the shipped tables after one value has changed.
std::vector<std::string> problemsWith(const std::string& table, const std::string& place, const Json& value) {
  // Read on the first call and kept for the later ones, so the content folder is parsed once
  // however many cases there are.
  static const ContentOverview shipped = [] {
    std::vector<std::string> problems;
    return readOverview(CONTENT_FOLDER, problems);
  }();
  // A copy, since the shipped tables are shared by all calls and one case's change must not reach
  // the next.
  auto tables = shipped.tables;
  // The pointer starts at the table's root: "/merge_activity/1/origin_item/3" is the fourth entry
  // of the second event's list. A key that does not exist is created, not refused, so a misspelt
  // place changes nothing the checks look at.
  if (!table.empty()) tables[table][Json::json_pointer(place)] = value;
  std::vector<std::string> problems;
  MergeConfigChecks{tables, shipped.sprites, shipped.texts.at("en")}.run(problems);
  return problems;
}

TEST(MergeConfigChecks, NameWhatWouldStopABoard) {
  // Without this baseline a case below could pass on a complaint that was there before its change.
  EXPECT_EQ(problemsWith("", "", {}), std::vector<std::string>());
  const std::string events = "/merge_activity/";
  struct {
    std::string table, place;
    Json value;
    // Only a part of the expected text, as one change may cause several problems and their order
    // does not matter.
    const char* problem;
  } const cases[] = {
      {"merge_activity", events + "0/origin_item/58", 0, "MergeBakery: the last two items are no twins"},
      {"merge_activity", events + "0/origin_item/12", 110,
       "MergeBakery: board has the last of a line, 110, in the ice"},
      {"merge_activity", events + "0/row", 11, "MergeBakery: board has not one item and one status a cell"},
      {"merge_activity", events + "0/key_hard/0/0", 199, "MergeBakery: key_hard names 199"},
      {"merge_activity", events + "0/openLevel", 2, "MergeBakery: opens before players come home"},
      {"merge_activity", events + "1/origin_item/3", 0, "MergeGarden: cell 3 of a closed area is empty"},
      {"merge_activity", events + "1/origin_item/91", 102, "MergeGarden: no twins in the cells 91 and 84"},
      {"merge_activity", events + "2/origin_package", Json::array({1101}), "MergeBeach: less than two rakes"},
      {"merge_activity", events + "3/list_origin_item/1/9", 101, "MergeCastle: stage 2 has not one door"},
      {"merge_activity", events + "3/guide_key", "gone", "MergeCastle: no text gone_desc1"},
      {"merge_items", "/merge_items_bakery/20/rewards", Json::array({1, 3, 2, 1}),
       "MergeBakery: reward 301 holds not one kind"},
      {"merge_items", "/merge_items_bakery/20/rewards/0", 999, "MergeBakery: reward 301 holds not one kind of gift"},
      {"merge_items", "/merge_items_bakery/20/rewards/1", -5, "MergeBakery: reward 301 holds not one kind of gift"},
      {"merge_rewards", "/merge_rewards_bakery/1/id", 7, "MergeBakery: the album's pages are not numbered"},
      {"merge_activity", events + "0/items", "gone", "MergeBakery: there is no list gone in merge_items"},
      {"merge_products", "/merge_multi_tiers_ads/0/productId", "gone", "names the product gone, which the shop lacks"},
      {"merge_activity_time", "/merge_activity_time/5/startDate", "2025-02-11", "2025-02-11: no event before it"},
  };
  for (const auto& [table, place, value, problem] : cases) {
    const std::vector<std::string> problems = problemsWith(table, place, value);
    const std::string all = fmt::format("{}", fmt::join(problems, "\n"));
    EXPECT_NE(all.find(problem), std::string::npos) << problem << "\n" << all;
  }
}

}  // namespace
