#include "activities/event_config_checks.h"

#include <algorithm>

#include "activities/activity_type.h"
#include "assets/content_tables.h"
#include "foundation/config.h"
#include "foundation/time_util.h"

namespace {

constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;

/// Strictly ascending by one member.
bool ascends(const Json& rows, const char* member, int64_t above) {
  for (const Json& row : rows) {
    const int64_t value = readInteger(row, member);
    if (value <= above) return false;
    above = value;
  }
  return true;
}

class EventChecks {
 public:
  EventChecks(const std::map<std::string, Json>& tables, std::vector<std::string>& problems)
      : _tables(tables), _problems(problems) {}

  void run() {
    // file, its list, and whether more than the first entry is read
    for (auto [file, list] : {std::pair("collect_activity", "collect"),
                              {"pass", "pass"},
                              {"race", "race"},
                              {"weekly_quest_activity", "weekly_quest"},
                              {"win_streak", "win_streak"},
                              {"multi_tiers_activity", "multi_tiers_activity"},
                              {"pinball_activity", "pinball_activity"}}) {
      _file = file;
      const Json& entries = memberOf(table(file), list);
      _entry = list;
      require(entries.is_array() && !entries.empty(), "has no entry");
      for (const Json& entry : entries) check(entry);
    }
    checkPassRewards();
  }

 private:
  const Json& table(const std::string& name) const {
    static const Json None;
    auto found = _tables.find(name);
    return found == _tables.end() ? None : found->second;
  }
  void require(bool holds, const std::string& rule) {
    if (!holds) _problems.push_back("config/" + _file + ".json: " + _entry + ": " + rule);
  }

  void check(const Json& entry) {
    const int id = int(readInteger(entry, "id")), type = int(readInteger(entry, "activityType"));
    _entry = readText(entry, "activityName") + " " + std::to_string(id);
    require(id / 1000 == type || (type == ActivityType::COLLECT && id == 1), "its id does not begin with its type");
    require(readInteger(entry, "appVersion") <= Config::AppVersion, "is made for a later version");
    if (type != ActivityType::WeeklyQuest) checkWindows(entry, type == ActivityType::BATTLE_PASS);

    switch (type) {
      case ActivityType::COLLECT:
        return checkHunt(entry);
      case ActivityType::Race:
        for (const char* place : {"rankReward1", "rankReward2", "rankReward3"})
          require(!memberOf(entry, place).empty(), std::string(place) + " is empty");
        return;
      case ActivityType::WeeklyQuest:
        return checkWeeklyQuest(entry);
      case ActivityType::TEMPLE_RUN:
        return checkRush(entry);
      case ActivityType::WinStreak:
        return checkStreak(entry);
      case ActivityType::Pinball:
        return checkPinball(entry);
    }
  }

  /// A window is looked for in the week or month of the moment only, so it has to end there.
  void checkWindows(const Json& entry, bool monthly) {
    const int64_t duration = readInteger(entry, "duration");
    require(monthly || (duration > 0 && duration <= INT32_MAX), "lasts no time that can be counted");
    const Json& starts = memberOf(entry, "startTime");
    require(!starts.empty(), "never begins");
    for (const Json& start : starts) {
      const int64_t time = readInteger(start, "time"), day = readInteger(start, monthly ? "dayOfMonth" : "dayOfWeek");
      require(time >= 0 && time < Day, "begins at no time of a day");
      require(day >= 1 && day <= (monthly ? 28 : 7),
              "begins on no day of every " + std::string(monthly ? "month" : "week"));
      require(monthly || (day - 1) * Day + time + duration <= 7 * Day, "does not end in the week in which it begins");
    }
  }

  void checkHunt(const Json& entry) {
    const int64_t home = readInteger(table("game_config"), "return_home_unlock");
    require(readInteger(entry, "openLevel") >= home, "opens before players come home after a level");
    const Json& sections = memberOf(table("collectReward"), readText(entry, "collectReward"));
    require(!sections.empty(), "there is no list " + readText(entry, "collectReward") + " in collectReward");
    for (const Json& section : sections)
      require(readInteger(section, "collectCount") > 0 && memberOf(section, "item").is_object(),
              "a section asks for nothing or pays nothing");
  }

  void checkWeeklyQuest(const Json& entry) {
    const Json& tasks = memberOf(table("weekly_quest_lists"), readText(entry, "quests"));
    const Json& chests = memberOf(table("weekly_quest_rewards"), readText(entry, "rewards"));
    require(!tasks.empty(), "there is no list " + readText(entry, "quests"));
    int64_t stars = 0;
    for (const Json& task : tasks) {
      const int64_t type = readInteger(task, "type");
      require(type >= 1 && type <= 25 && readInteger(task, "count") >= 1, "a task is none that is counted");
      stars += readInteger(task, "reward");
    }
    require(chests.size() == 3 && ascends(chests, "points", 0), "it needs three chests, each further on");
    require(chests.empty() || readInteger(chests.back(), "points") <= stars, "its stars don't reach the last chest");
  }

  void checkRush(const Json& entry) {
    const Json& multiples = memberOf(entry, "multiples");
    require(!multiples.empty() && multiples.front() == 1, "its first bet is not 1");
    const std::string list = readText(entry, "rankRewardsRef");
    int64_t next = 1;
    for (const Json& row : memberOf(table(list), list)) {
      const Json& places = memberOf(row, "rank");
      require(places.size() == 2 && places[0] == next && places[1] >= places[0], list + " has a gap");
      if (places.size() == 2) next = toInteger(places[1]) + 1;
    }
    require(next > 1, "there is no list " + list);
  }

  void checkStreak(const Json& entry) {
    const std::string list = readText(entry, "rewards");
    const Json& tiers = listOf(list);
    require(!tiers.empty() && ascends(tiers, "wins", 0), list + ": each box needs more wins than the one before");
    for (const Json& tier : tiers) checkGifts(tier, list + ": a box");
  }

  void checkPinball(const Json& entry) {
    const Json& bets = memberOf(entry, "bet");
    require(!bets.empty() && std::ranges::all_of(bets, [](const Json& bet) { return toInteger(bet) > 0; }),
            "a bet costs no ball");
    const Json& points = memberOf(entry, "score_levels");
    const int64_t hits = readInteger(entry, "score_times");
    require(hits >= 1 && points.size() == 2, "its bumpers need hits that fill them, and points before and after");
    constexpr int64_t Most = 20;  // beyond, a ball counts as if it had hit nothing
    require(points.size() != 2 || hits * toInteger(points[0]) + toInteger(points[1]) <= Most,
            "a ball that fills the bumpers scores too much to be paid");

    const Json& offers = memberOf(entry, "offer_data");
    require(offers.size() == 4, "it sells three packs of balls, and all of them together");
    TableStore store;
    store.parse(table("store"));
    for (const Json& offer : offers) {
      const std::string key = readText(offer, "productId");
      const TableStoreItem* product = store.getTableStoreItem(key);
      require(product && product->getItemCountByType(ItemType::PinBall) > 0,
              "its pack " + key + " is no row of the store that holds balls");
    }

    const std::string list = readText(entry, "rewards");
    const Json& stages = listOf(list);
    require(!stages.empty() && ascends(stages, "counts", 0), list + ": each stage lies further than the one before");
    for (const Json& stage : stages) checkGifts(stage, list + ": a stage");
  }

  /// The list of a name such as win_streak_tiers_1, which lies in the file without its last part.
  const Json& listOf(const std::string& name) const { return memberOf(table(name.substr(0, name.rfind('_'))), name); }

  void checkGifts(const Json& row, const std::string& what) {
    const size_t gifts = memberOf(row, "rewards").size();
    require(gifts >= 1 && gifts <= 4, what + " holds one to four gifts");
  }

  void checkPassRewards() {
    _file = "pass_rewards", _entry = "rewards";
    const Json& steps = memberOf(table("pass_rewards"), "rewards");
    require(!steps.empty() && ascends(steps, "collectCount", -1), "each step needs more keys than the one before");
    require(!steps.empty() && readInteger(steps.front(), "collectCount") == 0,
            "the first step is there from the start");
  }

  const std::map<std::string, Json>& _tables;
  std::vector<std::string>& _problems;
  std::string _file, _entry;
};

}  // namespace

void EventConfigChecks::run(std::vector<std::string>& problems) const { EventChecks(tables, problems).run(); }
