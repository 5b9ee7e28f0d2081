/*
 * Works out when an event runs, in milliseconds, and whether that is now. `of` picks the source:
 * an entry with a `startTime` key has its slots read and passed to `weekly`, while one without is
 * looked up by id in the merge calendar, whose turns go through `between`. Nothing is kept between
 * calls.
 */
#include "activities/activity_window.h"

#include "assets/table_manager.h"
#include "foundation/time_util.h"

void JsonConverter<std::vector<ActivityStartTime>>::read(const Json& json, std::vector<ActivityStartTime>& slots) {
  slots.clear();
  if (json.is_number_integer()) slots.push_back({0, toInteger(json)});
  if (!json.is_array()) return;
  for (const Json& slot : json) readValue(slot, slots.emplace_back());
}

Json JsonConverter<std::vector<ActivityStartTime>>::write(const std::vector<ActivityStartTime>& slots) {
  Json array = Json::array();
  for (const ActivityStartTime& slot : slots) array.push_back(writeValue(slot));
  return array;
}

bool ActivityWindow::liesAhead(int64_t byMoreThan) const {
  return startTime < endTime && startTime > TimeUtil::getTimeStamp() + byMoreThan;
}

ActivityWindow ActivityWindow::weekly(const std::vector<ActivityStartTime>& slots, int64_t duration,
                                      const std::vector<int>& openWeekDays) {
  constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  const int64_t now = TimeUtil::getTimeStamp(), dawn = TimeUtil::getDawnTimestamp(now);
  // Day 0 since 1970 gives (0 + 3) % 7 + 1 = 4, Thursday; day 4 gives 1, Monday.
  const int64_t today = (dawn / Day + 3) % 7 + 1;  // the first of January 1970 was a Thursday
  ActivityWindow window;
  auto holdsNow = [&](int day, int64_t time) {
    // On a Wednesday (3), day 5 starts two days after today's dawn and day 0 three days before it.
    // Each try overwrites `window`, so without a match the last one tried is returned, be it ahead
    // or behind.
    window.startTime = dawn + time - (today - day) * Day;
    window.endTime = window.startTime + duration;
    window.isNow = window.startTime < now && now < window.endTime;
    // Day 0, the Sunday before, is reported as 7.
    if (window.isNow) window.activityDayOfWeek = day < 1 ? day + 7 : day;
    return window.isNow;
  };
  if (openWeekDays.empty()) {
    (void)std::ranges::any_of(slots, [&](const auto& slot) { return holdsNow(slot.dayOfWeek, slot.time); });
  } else if (!slots.empty()) {
    (void)std::ranges::any_of(openWeekDays, [&](int day) { return holdsNow(day, slots.front().time); });
  }
  return window;
}

ActivityWindow ActivityWindow::between(int64_t startTime, int64_t endTime) {
  int64_t now = TimeUtil::getTimeStamp();
  return {startTime, endTime, 0, startTime <= now && now <= endTime};
}

ActivityWindow ActivityWindow::ofMergeEvent(int activityId) {
  for (const auto& turn : TableManager::GetTableMergeActivityTime().timeItemList) {
    if (turn.activityId != activityId) continue;
    // An id may have several turns in the calendar, so a closed one doesn't end the search.
    if (ActivityWindow window = between(turn.startTime, turn.endTime); window.isNow) return window;
  }
  return {};
}

ActivityWindow ActivityWindow::of(const Json& activityConfig) {
  if (!activityConfig.contains("startTime")) return ofMergeEvent(int(readInteger(activityConfig, "id")));
  std::vector<ActivityStartTime> slots;
  readValue(memberOf(activityConfig, "startTime"), slots);
  return weekly(slots, readInteger(activityConfig, "duration"));
}
