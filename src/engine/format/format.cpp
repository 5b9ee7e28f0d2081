/*
 * Turns numbers, times and strings into text under short forms, and fills numbered placeholders.
 * formatText finds each placeholder and hands its value and form to formatValue, which chooses
 * between a time form, a letter form and a custom digit pattern. Number patterns end in
 * writeNumber, which rounds first and then trims, pads and groups the digits as text. The signs
 * are looked up while writing, so changing them affects later calls only.
 */
#include "engine/format/format.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <cmath>

#include "engine/lifetime/world_value.h"

NumberSigns& numberSigns() {
  static DeviceValue<NumberSigns> signs;
  return signs;
}

std::string lowerCase(std::string text) {
  // The cast matters: std::tolower is undefined for negative values other than EOF, which bytes
  // above 127 would be where char is signed.
  for (char& letter : text) letter = char(std::tolower(static_cast<unsigned char>(letter)));
  return text;
}

// 2.5 lies over 2, which is even, and stays 2; 3.5 goes up to 4. For -2.5 the floor is -3, which
// is odd, so the result is -2.
double roundEven(double value) {
  double down = std::floor(value), rest = value - down;
  if (rest != 0.5) return std::floor(value + 0.5);
  return std::fmod(down, 2) == 0 ? down : down + 1;
}

// Rounds the magnitude and gives the sign back last, so -2.5 becomes -3. The small addition grows
// with the number: 1.005 at two digits scales to just under 100.5 and still ends as 1.01.
double roundAway(double value, int digits) {
  double scale = std::pow(10.0, digits);
  // What a person would read off the number counts, not the last bit of its binary form.
  double scaled = std::abs(value) * scale, rounded = std::floor(scaled + 0.5 + 1e-9 * std::max(1.0, scaled));
  return std::copysign(rounded / scale, value);
}

CalendarTime calendarTime(int64_t seconds) {
  using namespace std::chrono;
  const sys_seconds moment{std::chrono::seconds(seconds)};
  // The floor goes to the earlier midnight before 1970 too, which keeps the time of day from
  // turning negative: -1 gives 23:59:59 on 31 December 1969.
  const sys_days midnight = floor<days>(moment);
  const year_month_day date(midnight);
  const hh_mm_ss time(moment - midnight);
  return {int(date.year()),          int(unsigned(date.month())), int(unsigned(date.day())),
          int(time.hours().count()), int(time.minutes().count()), int(time.seconds().count())};
}

namespace {

std::string grouped(const std::string& digits) {
  std::string result;
  for (size_t i = 0; i < digits.size(); ++i) {
    // A sign goes in wherever the digits left are a multiple of three: "1234567" gets it before
    // the 2 and the 5. The text must be bare digits, so writeNumber adds the minus afterwards.
    if (i && (digits.size() - i) % 3 == 0) result += numberSigns().group;
    result += digits[i];
  }
  return result;
}

struct NumberForm {
  int leastWhole = 1, leastDecimals = 0, mostDecimals = 0;
  bool groups = false;
};

std::string writeNumber(double value, const NumberForm& form) {
  double rounded = roundAway(value, form.mostDecimals);
  std::string text = fmt::format("{:.{}f}", std::abs(rounded), form.mostDecimals);
  size_t point = text.find('.');
  std::string whole = text.substr(0, point), decimals = point == std::string::npos ? "" : text.substr(point + 1);
  while (int(decimals.size()) > form.leastDecimals && decimals.ends_with('0')) decimals.pop_back();
  // Under "#.#", 0.5 becomes ".5" and 0 becomes an empty text.
  if (whole == "0" && form.leastWhole == 0) whole.clear();
  while (int(whole.size()) < form.leastWhole) whole.insert(0, "0");
  // Grouping comes after the padding, so that zeros put in front are grouped as well: 42 under
  // "0,000" gives "0,042".
  if (form.groups) whole = grouped(whole);
  std::string result = whole + (decimals.empty() ? "" : numberSigns().decimal + decimals);
  // Tests the rounded number, not the given one: -0.001 at two decimals is written without a
  // minus.
  return (rounded < 0 ? "-" : "") + result;
}

/// "0.00", "#,0", "0,#", "#.#": zeros are digits that always stand, hashes those that may.
bool readCustomForm(std::string_view text, NumberForm& form) {
  // A zero after the point raises the least decimals to the most so far, so hashes before it
  // become fixed too: "0.#0" always writes two. Commas at either end or after the point are passed
  // over, while a second point makes the form unreadable.
  form = {0, 0, 0, false};
  bool afterPoint = false;
  for (size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    if (c == '.' && !afterPoint)
      afterPoint = true;
    else if (c == ',')
      form.groups = form.groups || (i > 0 && i + 1 < text.size() && !afterPoint);
    else if (c == '0')
      afterPoint ? (++form.mostDecimals, form.leastDecimals = form.mostDecimals) : ++form.leastWhole;
    else if (c == '#')
      form.mostDecimals += afterPoint;
    else
      return false;
  }
  return !text.empty();
}

std::string writeTime(const CalendarTime& time, std::string_view form) {
  struct Piece {
    std::string_view mark;
    int value, digits;
  };
  // The first match wins, so longer marks must stand before their shorter ones. With "M" ahead of
  // "MM", July would come out as "77" instead of "07".
  const Piece pieces[] = {{"yyyy", time.year, 4}, {"MM", time.month, 2},  {"dd", time.day, 2},  {"HH", time.hour, 2},
                          {"mm", time.minute, 2}, {"ss", time.second, 2}, {"M", time.month, 1}, {"d", time.day, 1}};
  std::string result;
  while (!form.empty()) {
    auto piece =
        std::find_if(std::begin(pieces), std::end(pieces), [&](const Piece& p) { return form.starts_with(p.mark); });
    if (piece == std::end(pieces)) {
      result += form[0];
      form.remove_prefix(1);
    } else {
      result += fmt::format("{:0{}}", piece->value, piece->digits);
      form.remove_prefix(piece->mark.size());
    }
  }
  return result;
}

}  // namespace

std::string formatValue(const FormatValue& value, std::string_view form) {
  if (auto* text = std::get_if<std::string>(&value)) return *text;
  if (auto* time = std::get_if<CalendarTime>(&value))
    return writeTime(*time, form.empty() ? "yyyy-MM-dd HH:mm:ss" : form);
  auto* integer = std::get_if<int64_t>(&value);
  double number = integer ? double(*integer) : std::get<double>(value);
  // Integers skip the double here, which holds them exactly only up to 2^53. Doubles show at most
  // seven decimals.
  if (form.empty()) return integer ? std::to_string(*integer) : writeNumber(number, {1, 0, 7, false});
  char kind = char(std::toupper((unsigned char)form[0]));
  int digits = 0;
  bool hasDigits =
      form.size() > 1 && std::all_of(form.begin() + 1, form.end(), [](char c) { return c >= '0' && c <= '9'; });
  // The cap applies at every digit, so a long count can't overflow: "N99" goes from 9 to 99 and is
  // cut to 15.
  for (char c : hasDigits ? form.substr(1) : "") digits = std::min(digits * 10 + (c - '0'), 15);
  if (form.size() == 1 || hasDigits) {
    if (kind == 'N') return writeNumber(number, {1, hasDigits ? digits : 2, hasDigits ? digits : 2, true});
    if (kind == 'F') return writeNumber(number, {1, hasDigits ? digits : 2, hasDigits ? digits : 2, false});
    if (kind == 'D') return writeNumber(number, {std::max(1, digits), 0, 0, false});
  }
  NumberForm custom;
  // Forms such as "000" also pass the digit test above, but match no letter and are read here. An
  // unreadable form is itself the result, without the number.
  return readCustomForm(form, custom) ? writeNumber(number, custom) : std::string(form);
}

std::string formatText(std::string_view text, const std::vector<FormatValue>& values) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    size_t end = text[i] == '{' ? text.find('}', i) : std::string_view::npos;
    if (end == std::string_view::npos) {
      result += text[i];
      continue;
    }
    std::string_view inside = text.substr(i + 1, end - i - 1);
    size_t colon = std::min(inside.find(':'), inside.size());
    std::string_view number = inside.substr(0, colon);
    // At most two digits, so the index stays below 100.
    bool isNumber = !number.empty() && number.size() < 3 &&
                    std::all_of(number.begin(), number.end(), [](char c) { return c >= '0' && c <= '9'; });
    size_t index = 0;
    for (char c : isNumber ? number : "") index = index * 10 + size_t(c - '0');
    if (!isNumber || index >= values.size()) {
      // Only the brace is copied and the scan goes on right behind it, so a placeholder further in
      // is still filled: "{a{0}}" with 5 gives "{a5}".
      result += text[i];
      continue;
    }
    result += formatValue(values[index], colon < inside.size() ? inside.substr(colon + 1) : "");
    // The loop's own step then passes the closing brace. Inserted text is never scanned for
    // placeholders.
    i = end;
  }
  return result;
}
