/*
 * Turns the game clock's UTC milliseconds into calendar fields and back, and spells durations as
 * short countdown texts. Stamps are in milliseconds while calendarTime takes seconds, so a factor
 * of 1000 lies between them.
 */
#include "foundation/time_util.h"

#include <fmt/format.h>

#include <chrono>
#include <stdexcept>

#include "engine/time/clock.h"

CalendarTime TimeUtil::getDateTimeNow() { return calendarTime(getTimeStampSecond()); }
int64_t TimeUtil::getTimeStamp() { return gameClock().utcMilliseconds(); }

// Reads the fields as UTC: whole days since 1970, plus the time of day. 1970-01-02 01:00:00 gives
// 86400000 + 3600000 = 90000000.
int64_t TimeUtil::CovertDateTimeToTimeStamp(const CalendarTime& time) {
  const std::chrono::sys_days day = std::chrono::year(time.year) / time.month / time.day;
  return day.time_since_epoch().count() * MILLISECS_PER_DAY +
         (int64_t(time.hour) * SecondsPerHour + int64_t(time.minute) * 60 + time.second) * 1000;
}

CalendarTime TimeUtil::ConvertTimestampToDateTime(int64_t timestamp) { return calendarTime(timestamp / 1000); }

int64_t TimeUtil::dateToTimeStamp(const std::string& dateStr) {
  bool shaped = dateStr.size() == 10;
  for (size_t i = 0; i < dateStr.size() && shaped; ++i) {
    shaped = i == 4 || i == 7 ? dateStr[i] == '-' : dateStr[i] >= '0' && dateStr[i] <= '9';
  }
  if (shaped) {
    CalendarTime time;
    time.year = std::stoi(dateStr.substr(0, 4));
    time.month = std::stoi(dateStr.substr(5, 2));
    time.day = std::stoi(dateStr.substr(8, 2));
    int64_t stamp = CovertDateTimeToTimeStamp(time);
    // Surplus days run on into the next month: 2023-02-31 comes back as the 3rd of March, so month
    // and day differ and the text is refused.
    CalendarTime back = calendarTime(stamp / 1000);  // no 31st of February
    if (time.year >= 1 && back.month == time.month && back.day == time.day) return stamp;
  }
  throw std::invalid_argument("\"" + dateStr + "\" is no date of the form yyyy-MM-dd");
}

// 90061 gives "1d 1h". 3599 gives "59:59", or "00:59:59" with showHour; from an hour on the hours
// show either way.
std::string TimeUtil::getLetterTime(int64_t totalSeconds, bool showHour) {
  if (totalSeconds <= 0) return "00:00";
  if (totalSeconds >= 86400) return fmt::format("{}d {}h", totalSeconds / 86400, totalSeconds % 86400 / 3600);
  int64_t hours = totalSeconds / 3600, minutes = totalSeconds / 60 % 60, seconds = totalSeconds % 60;
  if (!showHour && hours == 0) return fmt::format("{:02}:{:02}", minutes, seconds);
  return fmt::format("{:02}:{:02}:{:02}", hours, minutes, seconds);
}

// With showMin, anything from an hour up to a day stays at "59:59", so the text keeps its width.
std::string TimeUtil::second2String(int64_t seconds, bool showMin) {
  seconds = std::max<int64_t>(seconds, 0);
  int64_t days = seconds / 86400, rest = seconds % 86400;
  if (days >= 1) return fmt::format("{}d {}h", days, rest / 3600);
  if (!showMin) return fmt::format("{:02}:{:02}:{:02}", rest / 3600, rest / 60 % 60, rest % 60);
  return rest < 3600 ? fmt::format("{:02}:{:02}", rest / 60, rest % 60) : "59:59";
}

std::string TimeUtil::GetFormattedTime(double seconds) {
  constexpr std::pair<double, const char*> Units[] = {{86400, "d"}, {3600, "h"}, {60, "m"}, {1, "s"}};
  for (auto [length, letter] : Units) {
    if (seconds / length > 1) return fmt::format("{}{}", int64_t(seconds / length), letter);
  }
  return "0 seconds";
}

// The limits themselves belong to the smaller unit: 3600 gives "60m", 3601 gives "1h". Remainders
// are dropped, so 7199 is "1h" too.
std::string TimeUtil::getFormatTimeStr(int64_t seconds) {
  if (seconds > 3600) return fmt::format("{}h", seconds / 3600);
  if (seconds > 60) return fmt::format("{}m", seconds / 60);
  return fmt::format("{}s", seconds);
}
