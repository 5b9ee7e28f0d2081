/*
 * Checks the event tables and collects each broken rule as a line of text, without stopping at the
 * first. run goes through all entries, applies the common rules and then hands the entry to its
 * kind's own check. EventEntryCheck carries the tables, the file and the entry's name, so a rule
 * needs to state just what is wrong.
 */
#include "activities/event_config_checks.h"

#include <set>

#include "activities/activity_type.h"
#include "activities/event_kinds.h"
#include "foundation/config.h"
#include "foundation/time_util.h"

void EventConfigChecks::run(std::vector<std::string>& problems) const {
  // A null entry stands for the file as a whole: the constructor then skips the entry rules and
  // leaves the name out of the messages.
  static const Json WholeTable;
  std::set<std::string> announced{"daily_bonus"};  // what the home screen can show under a lock
  std::set<int64_t> ids;
  for (const auto& [file, list, firstOnly] : eventTables()) {
    const EventEntryCheck whole(tables, problems, file, WholeTable);
    const Json& entries = memberOf(whole.table(file), list);
    whole.require(entries.is_array() && !entries.empty(), "has no entry");
    whole.require(!firstOnly || entries.size() < 2, "only its first entry is ever played");
    for (const Json& entry : entries) {
      announced.insert(readText(entry, "activityName"));
      const EventKind* kind = findEventKind(int(readInteger(entry, "activityType")));
      EventEntryCheck check(tables, problems, file, entry);
      check.require(kind, "is of no kind that this game knows");
      // insert reports false for an id already seen, in this table or an earlier one.
      check.require(ids.insert(readInteger(entry, "id")).second, "another event has its id");
      if (kind && kind->checkEntry) kind->checkEntry(check);
    }
  }
  const EventEntryCheck sheet(tables, problems, "game_config", WholeTable);
  // Runs last, because a preview may name an event from any of the tables read above.
  for (const auto& [name, preview] : memberOf(sheet.table("game_config"), "events_preview_levels").items())
    sheet.require(announced.contains(name), "events_preview_levels: no event is called " + name);
}

EventEntryCheck::EventEntryCheck(const std::map<std::string, Json>& tables, std::vector<std::string>& problems,
                                 std::string file, const Json& entry)
    : entry(entry), _tables(tables), _problems(problems), _file(std::move(file)) {
  if (entry.is_null()) return;
  const int64_t id = readInteger(entry, "id"), type = readInteger(entry, "activityType");
  _name = readText(entry, "activityName") + " " + std::to_string(id) + ": ";
  // The last three digits are free: id 12003 belongs to type 12. The hunt may also have id 1.
  require(id / 1000 == type || (type == ActivityType::COLLECT && id == 1), "its id does not begin with its type");
  require(readInteger(entry, "appVersion") <= Config::AppVersion, "is made for a later version");
}

void EventEntryCheck::require(bool holds, const std::string& rule) const {
  if (!holds) _problems.push_back("config/" + _file + ".json: " + _name + rule);
}

const Json& EventEntryCheck::table(const std::string& name) const {
  // Static, because a reference to it is returned when the table is absent.
  static const Json None;
  auto found = _tables.find(name);
  return found == _tables.end() ? None : found->second;
}

void EventEntryCheck::requireWindows(bool monthly) const {
  constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  const int64_t duration = readInteger(entry, "duration");
  require(monthly || (duration > 0 && duration <= INT32_MAX), "lasts no time that can be counted");
  const Json& starts = memberOf(entry, "startTime");
  require(!starts.empty(), "never begins");
  for (const Json& start : starts) {
    const int64_t time = readInteger(start, "time"), day = readInteger(start, monthly ? "dayOfMonth" : "dayOfWeek");
    require(time >= 0 && time < Day, "begins at no time of a day");
    // Day 28 is the last that every month has.
    require(day >= 1 && day <= (monthly ? 28 : 7),
            "begins on no day of every " + std::string(monthly ? "month" : "week"));
    // A start on day 6 at time 0 may last two days, since 5 + 2 = 7; on day 7 the same duration is
    // reported. Monthly windows are not held to this.
    require(monthly || (day - 1) * Day + time + duration <= 7 * Day, "does not end in the week in which it begins");
  }
}

void EventEntryCheck::requireGifts(const Json& row, const std::string& what) const {
  const size_t gifts = memberOf(row, "rewards").size();
  require(gifts >= 1 && gifts <= 4, what + " holds one to four gifts");
}

// Each value must be greater than the one before, and the first greater than `above`. From 0, the
// values 2, 5, 5 fail at the second 5; no rows at all pass.
bool EventEntryCheck::ascends(const Json& rows, const char* member, int64_t above) {
  for (const Json& row : rows) {
    const int64_t value = readInteger(row, member);
    if (value <= above) return false;
    above = value;
  }
  return true;
}
