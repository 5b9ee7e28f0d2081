/*
 * Parses and writes identifiers, moments and decimal numbers, each of which turns a text into a
 * compact or normalized form and back. The parsers return nothing for a text that they can't take
 * in full, leftovers included. For moments, a Scanner walks along the text and remembers any
 * failure, so that DateTime::parse can read all parts first and judge once at the end. Decimals
 * stay texts throughout, so their comparison works on digits and loses no precision.
 */
#include "zorbel/rest/values.h"

#include <charconv>
#include <chrono>
#include <stdexcept>

#include "engine/ciphers/ciphers.h"
#include "engine/format/format.h"

namespace Zorbel::Client {

// --- Uuid ---

namespace {

// Its length and the places of its dashes are what counts; an x stands for a digit in small or
// capital letters.
constexpr std::string_view UuidForm = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";

int hexadecimalDigit(char c) {
  return c >= '0' && c <= '9'   ? c - '0'
         : c >= 'a' && c <= 'f' ? c - 'a' + 10
         : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                : -1;
}

}  // namespace

std::optional<Uuid> Uuid::parse(std::string_view text) {
  if (text.size() != UuidForm.size()) return {};
  Uuid uuid;
  size_t digits = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    int digit = hexadecimalDigit(text[i]);
    if (UuidForm[i] == '-' ? text[i] != '-' : digit < 0) return {};
    if (UuidForm[i] == '-') continue;
    // The first digit of a pair moves to the upper half when the second one comes: "3f" gives 3,
    // then 3 * 16 + 15 = 63. The form has 32 digits, so the index ends at 15.
    uuid.bytes[digits / 2] = uint8_t(uuid.bytes[digits / 2] << 4 | digit);
    ++digits;
  }
  return uuid;
}

std::string Uuid::text() const {
  std::string text = toHexadecimal({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  // These places count the dashes put in before them, so they must go in from front to back.
  for (size_t place : {8, 13, 18, 23}) text.insert(place, "-");
  return text;
}

// --- DateTime ---

namespace {

using namespace std::chrono;

constexpr int64_t TicksOfSecond = 10'000'000, TicksOfDay = TicksOfSecond * 86'400;
// Lies before 1970, so its count of days since the epoch is negative: -719162.
constexpr sys_days FirstDay = year(1) / 1 / 1;

/// Takes numbers and signs off the front of a text, and remembers whether all of them were there.
struct Scanner {
  std::string_view rest;
  bool sound = true;

  // Takes exactly this many digits, or none of them. After a failure `sound` stays false and the
  // result means nothing, so callers must check `sound` before they use it.
  int number(size_t digits) {
    int value = 0;
    bool fits = rest.size() >= digits;
    for (size_t i = 0; fits && i < digits; ++i) {
      fits = rest[i] >= '0' && rest[i] <= '9';
      value = value * 10 + rest[i] - '0';
    }
    sound = sound && fits;
    if (sound) rest.remove_prefix(digits);
    return value;
  }
  // For signs that may be absent: not finding one leaves `sound` alone, unlike in needs().
  bool takes(char sign) {
    bool there = rest.starts_with(sign);
    if (there) rest.remove_prefix(1);
    return there;
  }
  bool seesDigit() const { return sound && !rest.empty() && rest[0] >= '0' && rest[0] <= '9'; }
  void needs(char sign) { sound = takes(sign) && sound; }
};

int64_t scanTime(Scanner& scanner) {
  int hours = scanner.number(2);
  scanner.needs(':');
  int minutes = scanner.number(2), seconds = scanner.takes(':') ? scanner.number(2) : 0;
  int64_t fraction = 0;
  if (scanner.takes('.')) {
    // In ".5" the digit counts 1,000,000 ticks, which makes 5,000,000, half a second. After seven
    // digits the unit is 0, so further ones are taken off the text but add nothing.
    for (int64_t unit = TicksOfSecond / 10; scanner.seesDigit(); unit /= 10) {
      fraction += unit * scanner.number(1);
    }
  }
  scanner.sound = scanner.sound && hours < 24 && minutes < 60 && seconds < 60;
  return ((hours * 60 + minutes) * 60 + seconds) * TicksOfSecond + fraction;
}

// None means that no zone was told, which is no failure. The colon may be missing: "+05:30" and
// "+0530" both give 330, and "-08:00" gives -480.
std::optional<int> scanZone(Scanner& scanner) {
  if (scanner.takes('Z')) return 0;
  int direction = scanner.takes('+') ? 1 : scanner.takes('-') ? -1 : 0;
  if (direction == 0) return {};
  int hours = scanner.number(2);
  scanner.takes(':');
  return direction * (hours * 60 + scanner.number(2));
}

std::string zoneText(const std::optional<int>& offset) {
  if (!offset) return "";
  if (*offset == 0) return "Z";
  // The sign is written apart, as division and remainder of a negative number would both carry
  // one: -480 becomes 8 and 0, shown as "-08:00".
  int minutes = std::abs(*offset);
  return fmt::format("{}{:02}:{:02}", *offset < 0 ? '-' : '+', minutes / 60, minutes % 60);
}

}  // namespace

DateTime DateTime::fromUtcMilliseconds(int64_t milliseconds) {
  // A millisecond has 10,000 ticks. Subtracting the negative day count adds the time from year 1
  // to 1970.
  return {milliseconds * (TicksOfSecond / 1000) - FirstDay.time_since_epoch().count() * TicksOfDay, 0};
}

std::optional<DateTime> DateTime::parse(std::string_view text) {
  Scanner scanner{text};
  int years = scanner.number(4);
  scanner.needs('-');
  int months = scanner.number(2);
  scanner.needs('-');
  year_month_day date = year(years) / months / scanner.number(2);
  DateTime moment;
  // A date alone is midnight without a zone.
  if (scanner.takes('T') || scanner.takes(' ')) {
    moment.ticks = scanTime(scanner);
    moment.offset = scanZone(scanner);
  }
  // An impossible day such as February 30 is held by the date until ok() tells, so this must come
  // before the conversion to sys_days. Year 0 is a valid calendar year but lies before the first
  // tick.
  if (!scanner.sound || !scanner.rest.empty() || !date.ok() || years < 1) return {};
  // The offset is not subtracted: the ticks keep the local clock, so one instant told in two zones
  // gives two unequal moments.
  moment.ticks += (sys_days(date) - FirstDay).count() * TicksOfDay;
  return moment;
}

std::string DateTime::text(const std::string& form) const {
  const int64_t days = ticks / TicksOfDay, seconds = ticks % TicksOfDay / TicksOfSecond;
  const year_month_day date = FirstDay + std::chrono::days(days);
  const CalendarTime time{int(date.year()),    int(unsigned(date.month())), int(unsigned(date.day())),
                          int(seconds / 3600), int(seconds / 60 % 60),      int(seconds % 60)};
  // Other forms get whole seconds only, without fraction or zone.
  if (form != "o") return formatValue(time, form);
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}{}", time.year, time.month, time.day, time.hour,
                     time.minute, time.second, ticks % TicksOfSecond, zoneText(offset));
}

std::string DateTime::text() const {
  std::string zone = zoneText(offset), whole = text("o");
  // The zone has to go first, so that the zeros of the fraction stand at the end. The point stops
  // their removal before the seconds: "30.5000000Z" becomes "30.5Z", and "00.0000000" becomes
  // "00".
  whole.resize(whole.size() - zone.size());
  while (whole.ends_with('0')) whole.pop_back();
  if (whole.ends_with('.')) whole.pop_back();
  return whole + zone;
}

// --- Decimal ---

Decimal::Decimal(double number) {
  // Infinity and NaN give texts without digits and fail to parse, as does a number whose exponent
  // is beyond the limit in parse(), such as 1e200.
  auto parsed = parse(fmt::format("{}", number));
  if (!parsed) throw std::invalid_argument("this is no decimal number");
  *this = *parsed;
}

std::optional<Decimal> Decimal::parse(std::string_view number) {
  constexpr int LargestExponent = 100;  // a few letters must not stand for a long text
  const bool negative = number.starts_with('-');
  if (negative) number.remove_prefix(1);
  int exponent = 0;
  if (size_t place = number.find_first_of("eE"); place != number.npos) {
    std::string_view text = number.substr(place + 1);
    // from_chars takes a minus but no plus.
    if (text.starts_with('+')) text.remove_prefix(1);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), exponent);
    bool sound = error == std::errc() && end == text.data() + text.size() && std::abs(exponent) <= LargestExponent;
    if (!sound) return {};
    number = number.substr(0, place);
  }
  size_t point = std::min(number.find('.'), number.size());
  std::string digits(number);
  // Only the first point is removed, so a second one fails the digit check below.
  if (point < digits.size()) digits.erase(point, 1);
  if (digits.empty() || digits.find_first_not_of("0123456789") != digits.npos) return {};

  // For "1.5e-3" the digits are "15" and the place is 1 - 3 = -2. Three zeros go in front, the
  // place becomes 1, and the result is "0.0015". For "1.5e3" the place is 4, so two zeros are
  // appended: "1500".
  ptrdiff_t place = ptrdiff_t(point) + exponent;  // of the point among the digits
  if (place < 1) digits.insert(0, size_t(1 - place), '0'), place = 1;
  if (size_t(place) > digits.size()) digits.append(size_t(place) - digits.size(), '0');
  // At least one digit stays before the point, so "007" becomes "7" and "000" becomes "0". Zeros
  // at the end of a fraction are kept.
  size_t leading = std::min(digits.find_first_not_of('0'), size_t(place) - 1);
  Decimal result;
  result._text = (negative ? "-" : "") + digits.substr(leading, size_t(place) - leading);
  if (size_t(place) < digits.size()) result._text += "." + digits.substr(size_t(place));
  return result;
}

std::strong_ordering Decimal::operator<=>(const Decimal& other) const {
  struct Parts {
    explicit Parts(std::string text) {
      // A zero with a minus counts as not negative, so "-0.0" equals "0".
      negative = text.starts_with('-') && text.find_first_of("123456789") != text.npos;
      if (text.starts_with('-')) text.erase(0, 1);
      size_t point = std::min(text.find('.'), text.size());
      whole = text.substr(0, point);
      fraction = point < text.size() ? text.substr(point + 1) : "";
      while (fraction.ends_with('0')) fraction.pop_back();
    }
    std::string whole, fraction;
    bool negative;
  };
  const Parts mine(_text), theirs(other._text);
  if (mine.negative != theirs.negative) return theirs.negative <=> mine.negative;
  // Without leading zeros the longer whole part is the larger one, so its size is compared first:
  // "10" beats "9", which it wouldn't as a text. Fractions compare rightly as texts, "25" before
  // "3", and without their last zeros "1.50" equals "1.5".
  auto size = std::make_tuple(mine.whole.size(), mine.whole, mine.fraction) <=>
              std::make_tuple(theirs.whole.size(), theirs.whole, theirs.fraction);
  // Comparing 0 with an ordering turns it round: of two negative numbers, the one with the larger
  // digits is the smaller.
  return mine.negative ? 0 <=> size : size;
}

}  // namespace Zorbel::Client
