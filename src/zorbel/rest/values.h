#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Zorbel::Client {

/// An identifier of 128 bits, as in "3f2b1c9e-8a41-4d0b-9c57-0e6d2f7a1b34"; all zero while there is none.
struct Uuid {
  std::array<uint8_t, 16> bytes{};

  static std::optional<Uuid> parse(std::string_view text);
  std::string text() const;
  bool operator==(const Uuid&) const = default;
};

/// A moment in steps of 100 nanoseconds since the year 1, by the clocks of the zone that it was told in.
struct DateTime {
  int64_t ticks = 0;
  std::optional<int> offset = {};  ///< minutes ahead of UTC; none when no zone was told

  static DateTime fromUtcMilliseconds(int64_t milliseconds);
  static std::optional<DateTime> parse(std::string_view text);
  std::string text() const;  ///< ISO 8601 with the fraction digits that it needs
  /// "o" always has seven fraction digits; other forms as in "yyyy-MM-dd".
  std::string text(const std::string& form) const;
  bool operator==(const DateTime&) const = default;
};

/// A number of base 10, kept digit by digit as it was written.
class Decimal {
 public:
  Decimal() = default;
  Decimal(int number) : _text(std::to_string(number)) {}
  explicit Decimal(double number);  ///< the shortest one that reads as this number

  static std::optional<Decimal> parse(std::string_view number);  ///< also "1.5e-3"
  const std::string& text() const { return _text; }              ///< without exponent
  std::strong_ordering operator<=>(const Decimal& other) const;
  bool operator==(const Decimal& other) const { return *this <=> other == 0; }

 private:
  std::string _text = "0";
};

}  // namespace Zorbel::Client
