/*
 * Compares each config table with the record types that read it. RecordsByTable maps a table's
 * base name to a checkFields instance for its shape: rows, named lists of rows or a single record.
 * The records describe themselves through fields templates, which pass each member's name along
 * with a value of its type. Small structs here do the same for objects that are taken apart by
 * hand. checkTableRecords picks the entry for each table and puts the file's name before what it
 * reports.
 */
#include "game/table_records.h"

#include "activities/collect/collect_activity.h"
#include "activities/jungle_quest/quest_activity.h"
#include "activities/merge/merge_config.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pinball/pinball_model.h"
#include "activities/race/race_activity.h"
#include "activities/temple_run/temple_run_activity.h"
#include "activities/tiers/multi_tier_activity.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "activities/win_streak/win_streak_model.h"
#include "ads/interstitial_caps.h"
#include "ads/rewarded_ad_info.h"
#include "assets/font_loader.h"
#include "assets/level_tables.h"
#include "engine/data/field_checks.h"

namespace {

template <class Row>
using Rows = std::vector<Row>;
/// Each under the name by which others ask for it.
template <class Row>
using Lists = std::map<std::string, Rows<Row>>;

/// A row of one of several kinds.
template <class... Kinds>
struct AnyOf {
  // The tuple holds one default-made value of each kind, because fields is a member function and
  // needs an object to be called on.
  std::tuple<Kinds...> kinds;
  template <class F>
  void fields(F& f) {
    // The members of all kinds go to the same f, one kind after another, so nothing here tells f
    // which kind a row is.
    std::apply([&f](auto&... kind) { (kind.fields(f), ...); }, kinds);
  }
};

template <size_t Size>
struct Name {
  // A text literal can't be a template argument itself, but a type like this can, with its
  // characters public and copied at compile time. Size is deduced with the closing zero: "id"
  // makes a Name<3>.
  constexpr Name(const char (&text)[Size]) { std::copy_n(text, Size, characters); }
  char characters[Size];
};
/// An object whose reader takes it apart by hand.
template <Name... Names>
struct Members {
  // The members are given as plain Json, so this states their names and no particular type for
  // their values.
  template <class F>
  void fields(F& f) {
    (f(Names.characters, Json()), ...);
  }
};

struct Subscription {
  template <class F>
  void fields(F& f) {
    // The value beside a name serves for its type: int() says that a whole number belongs there.
    f("start_level", int()), f("pop_interval", int());
    f("weekly_vip", Members<"enabled", "product_id", "add_seconds", "coins_rewards">());
  }
};

/// The tuning sheet. Remote settings bring some of its groups alone, so `TableGameConfig` has a reader for each.
struct GameConfigSheet {
  // The names are listed by hand, so a member that a reader of TableGameConfig starts to use needs
  // its line here as well.
  template <class F>
  void fields(F& f) {
    for (const char* number :
         {"repeat_start_level", "return_home_unlock", "show_multi_coin", "daily_bonus_unlock", "lucky_wheel_unlock",
          "leader_board_unlock", "video_revives", "revive_add_time", "energy_cost"})
      f(number, int());
    for (const char* packs : {"revive_pack", "add_energy_pack", "buy_booster_pack"})
      f(packs, Rows<Rows<std::string>>());
    for (const char* prices : {"common", "free_common"}) f(prices, Rows<Members<"id", "price", "count">>());
    for (const char* levels : {"item_unlock", "item_unlock1"})
      f(levels, Members<"add_hole", "cleaner", "hammer", "rocket">());
    f("level_win_reward", Members<"base_reward", "multiplier">());
    f("piggy_bank", Members<"start_level", "win_coin", "max_coin">());
    f("daily_reward", Members<"start_level", "cooling_time", "reward_list">());
    f("pop_up_product", Rows<Members<"product_key">>());
    f("first_purchase", Members<"start_level", "pop_interval", "pop_location", "fake_duration">());
    f("no_ads_pack", Members<"pop_location", "pop_times">());
    f("1_plus_2_offer",
      Members<"start_level", "product_id", "duration", "reopen_cooling_time", "pop_interval", "pop_in_hall">());
    f("vip_subscription", Subscription());
    f("world_cup_pack", Members<"start_level", "open_time">());
    f("incremental_play_on",
      Members<"enabled", "activated_fail_times", "extra_seconds_per_fail", "max_extra_seconds">());
    f("forest_carnival", Members<"start_level", "unlimited_energy", "open_week_days">());
    // The keys of this map are data and not member names, so none are listed.
    f("events_preview_levels", std::map<std::string, Json>());
    f("interstitial_first_install_cap_values", InterFirstInstallCapInfo());
    f("interstitial_normal_cap_values", InterNormalCapInfo());
    f("interstitial_on_level_end_cap_values", InterLocationCapInfo());
    f("rewarded_video_placements", RewardedAdInfo());
  }
};

struct Shop {
  template <class F>
  void fields(F& f) {
    for (const char* list : {"dollarProducts", "coinProducts", "adProducts"}) f(list, Rows<TableStoreItem>());
  }
};

// The instances of checkFields share one signature, so the pointer type can be taken from
// checkFields<int>, which is never called here. The keys are base names, without the number of a
// test group.
const std::map<std::string, decltype(&checkFields<int>)> RecordsByTable{
    {"collectReward", checkFields<Lists<CollectItem>>},
    {"collect_activity", checkFields<Lists<AnyOf<CollectActivity, QuestActivity, TempleRunActivity>>>},
    {"daily_bonus", checkFields<Rows<TableDailyBonusItem>>},
    {"difficult", checkFields<Lists<TableDiffcultConfigItem>>},
    {"element_info", checkFields<Rows<TableElementItem>>},
    {"encourage_content", checkFields<TableEncourageContent>},
    {"forest_carnival_rank_rewards", checkFields<Lists<TempleRunReward>>},
    {"game_config", checkFields<GameConfigSheet>},
    {"guide", checkFields<Rows<TableGuideItem>>},
    {"level_info", checkFields<Rows<TableLevelItem>>},
    {"lucky_wheel", checkFields<TableDailyWheel>},
    {"merge_activity", checkFields<Lists<MergeActivityData>>},
    {"merge_activity_time", checkFields<TableMergeActivityTime>},
    {"merge_items", checkFields<Lists<MergeActivityItemData>>},
    {"merge_products", checkFields<Lists<AnyOf<MergePassData, MergeMultiTiersData>>>},
    {"merge_rewards", checkFields<Lists<AnyOf<MergeActivityChartData, MergeCollectData>>>},
    {"multi_tiers_activity", checkFields<Lists<MultiTierActivityData>>},
    {"pass", checkFields<Lists<BattlePassActivity>>},
    {"pass_rewards", checkFields<Lists<PassStages::Step>>},
    {"pinball_activity", checkFields<Lists<PinballActivityData>>},
    {"pinball_stages", checkFields<Lists<PinballActivityRewardData>>},
    {"race", checkFields<Lists<RaceActivity>>},
    {"sdf_fonts", checkFields<SDFFontTable>},
    {"store", checkFields<Shop>},
    {"weekly_quest_activity", checkFields<Lists<WeeklyQuestActivity>>},
    {"weekly_quest_lists", checkFields<Lists<WeeklyQuestQuestConfig>>},
    {"weekly_quest_rewards", checkFields<Lists<WeeklyQuestRewardConfig>>},
    {"win_streak", checkFields<Lists<WinStreakActivityData>>},
    {"win_streak_tiers", checkFields<Lists<WinStreakActivityRewardData>>},
};

}  // namespace

void checkTableRecords(const std::map<std::string, Json>& tables, std::vector<std::string>& problems) {
  for (const auto& [table, json] : tables) {
    // Those of test groups have a number more, and each difficulty has a name of its own.
    const std::string name = table.substr(0, table.find_last_not_of("_0123456789") + 1);
    // The cut drops trailing digits and underscores: level_info_12 becomes level_info, and
    // collect_activity stays whole. A name made of digits alone becomes empty, because npos + 1 is
    // 0, and finds no entry. Whatever begins with difficult uses that one entry.
    auto record = RecordsByTable.find(table.starts_with("difficult") ? "difficult" : name);
    std::vector<std::string> own;
    // A table without an entry counts as a problem, so a new table needs a line above before it
    // passes.
    record == RecordsByTable.end() ? own.push_back("no line of table_records.cpp says which record reads it")
                                   : record->second(json, "", own);
    for (const std::string& problem : own) problems.push_back(fmt::format("config/{}.json: {}", table, problem));
  }
}
