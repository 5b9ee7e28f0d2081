#pragma once

#include <cstdint>
#include <cstdlib>
#include <string>

#include "engine/format/format.h"

/// "Now", days and countdowns for every timed feature. Days change at midnight UTC for every player.
class TimeUtil {
 public:
  static constexpr int64_t MILLISECS_PER_DAY = 86400000;
  static constexpr int SecondsPerHour = 3600;

  static CalendarTime getDateTimeNow();
  static int64_t getTimeStamp();  ///< milliseconds since 1970, UTC
  static int64_t getTimeStampUTC() { return getTimeStamp(); }
  static int64_t getTimeStampSecond() { return getTimeStamp() / 1000; }
  static int64_t CovertDateTimeToTimeStamp(const CalendarTime& time);
  /// Of "yyyy-MM-dd", that day's midnight UTC; throws for any other text.
  static int64_t dateToTimeStamp(const std::string& dateStr);

  static int getDayByTs(int64_t ts) { return int(ts / MILLISECS_PER_DAY); }
  static int getDaysOfToday() { return getDayByTs(getTimeStamp()); }
  /// Each day begins once, though the phone's clock goes back an hour at midnight, or some days. After one that was far
  /// ahead the days count on from now.
  static bool isNewDay(int lastDay, int today = getDaysOfToday()) {
    constexpr int Week = 7;
    return today > lastDay || today < lastDay - Week;
  }
  /// At least so many milliseconds lie between then and now. A time that is far ahead was told by a wrong clock.
  static bool isLongAgo(int64_t then, int64_t interval) { return std::abs(getTimeStamp() - then) >= interval; }
  static int64_t getDawnTimestamp(int64_t nowTime) { return int64_t(getDayByTs(nowTime)) * MILLISECS_PER_DAY; }
  static int64_t getTomorrowTimestamp(int64_t nowTime) {
    return (int64_t(getDayByTs(nowTime)) + 1) * MILLISECS_PER_DAY;
  }

  static std::string getLetterTime(int64_t totalSeconds, bool showHour = false);
  static std::string getFormatTimeStr(int64_t seconds);

  // --- not called by this game, but open to whoever builds on it ---
  static CalendarTime ConvertTimestampToDateTime(int64_t timestamp);
  static bool IsSameDay(int64_t t1, int64_t t2) { return t1 / MILLISECS_PER_DAY == t2 / MILLISECS_PER_DAY; }
  static std::string second2String(int64_t seconds, bool showMin);
  static std::string GetFormattedTime(double seconds);
};
