#pragma once

#include <cstdint>
#include <vector>

#include "engine/data/fields.h"

/// When an event starts, each week or each month: a day and the milliseconds after its midnight, UTC.
struct ActivityStartTime {
  int dayOfWeek = 0;  ///< 1 Monday to 7 Sunday of this week; 0 is the Sunday before
  int64_t time = 0;
  int dayOfMonth = 0;
  template <class F>
  void fields(F& f) {
    f("dayOfWeek", dayOfWeek), f("time", time), f("dayOfMonth", dayOfMonth);
  }
};

/// A table may write a single number in place of the list: one start on day 0.
template <>
struct JsonConverter<std::vector<ActivityStartTime>> {
  static void read(const Json& json, std::vector<ActivityStartTime>& slots);
  static Json write(const std::vector<ActivityStartTime>& slots);
};

/// From when to when an event runs, in milliseconds since 1970.
struct ActivityWindow {
  int64_t startTime = 0, endTime = 0;
  int activityDayOfWeek = 0;  ///< of a weekly event that runs: the day on which it began
  bool isNow = false;

  /// No event lasts longer than a season.
  bool isSound() const {
    constexpr int64_t Season = 100ll * 24 * 3600 * 1000;
    return startTime < endTime && endTime - startTime <= Season;
  }
  /// Only a wrong clock has begun such a run. A window that is none lies nowhere: whoever reads the record mends it.
  bool liesAhead(int64_t byMoreThan = 0) const;

  /// The first weekly start whose window holds this moment; without one, the last that was looked at. The first and
  /// the last millisecond lie outside. With `openWeekDays`, the first slot's time counts on each of these days.
  static ActivityWindow weekly(const std::vector<ActivityStartTime>& slots, int64_t duration,
                               const std::vector<int>& openWeekDays = {});
  /// Both ends lie inside.
  static ActivityWindow between(int64_t startTime, int64_t endTime);
  /// The merge event's turn, or an empty window when it has none now.
  static ActivityWindow ofMergeEvent(int activityId);
  /// Of an entry in the tables of events: by its weekly starts, or else by the calendar of merge events.
  static ActivityWindow of(const Json& activityConfig);
};
