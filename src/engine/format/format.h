#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// The signs that the player's region writes numbers with.
struct NumberSigns {
  std::string decimal = ".";
  std::string group = ",";
};
NumberSigns& numberSigns();

/// Broken-down time for date forms.
struct CalendarTime {
  int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0;
};
CalendarTime calendarTime(int64_t seconds);  ///< of a count of seconds since 1970, without any zone

using FormatValue = std::variant<int64_t, double, std::string, CalendarTime>;

/// One number or time in a form: "n0", "F2", "D4", "000", "0.00", "0,#", "#.#", "#,0"; "HH:mm:ss", "yyyyMMdd".
std::string formatValue(const FormatValue& value, std::string_view form);

/// Fills {0}, {1:n0}... A placeholder that makes no sense stays as it is written; nothing ever throws.
std::string formatText(std::string_view text, const std::vector<FormatValue>& values);

namespace format_detail {
template <class T>
FormatValue toValue(const T& value) {
  if constexpr (std::is_same_v<T, bool>)
    return std::string(value ? "True" : "False");
  else if constexpr (std::is_integral_v<T>)
    return int64_t(value);
  else if constexpr (std::is_floating_point_v<T>)
    return double(value);
  else if constexpr (std::is_same_v<T, CalendarTime>)
    return value;
  else
    return std::string(value);
}
}  // namespace format_detail

/// The same, with any values: format("{0:n0} coins", 1250).
template <class... Values>
std::string format(std::string_view text, const Values&... values) {
  return formatText(text, {format_detail::toValue(values)...});
}

/// In small letters, where they are plain ones.
std::string lowerCase(std::string text);

/// Halves go to the even neighbour.
double roundEven(double value);
/// Halves go away from zero, as custom number forms round.
double roundAway(double value, int digits = 0);
