#include "assets/price_text.h"

#include <cstdint>
#include <string_view>

#include "engine/text/text_layout.h"

namespace {

constexpr std::u32string_view Separators = U".,' \u2019\u00a0\u202f\u066b\u066c";
constexpr std::u32string_view OnlyBetweenThousands = U"' \u2019\u00a0\u202f\u066c";
constexpr char32_t ArabicPoint = U'\u066b';

bool isSeparator(char32_t letter) { return Separators.find(letter) != std::u32string_view::npos; }

/// The zero of the script in which a digit is written; 0 for what is none.
char32_t zeroOf(char32_t letter) {
  for (char32_t zero : U"0\u0660\u06f0\u0966\u09e6\u0e50\uff10") {
    if (zero != 0 && letter >= zero && letter < zero + 10) return zero;
  }
  return 0;
}

struct Amount {
  size_t begin = 0, end = 0;  ///< its place in the text
  char32_t zero = 0, point = 0, comma = 0;
  int decimals = 0;
  int64_t units = 0;  ///< of the last decimal
};

/// Behind a point stand two digits, or one. With three of them it parts thousands, unless another sign does that or
/// nothing but a zero stands before it.
bool isPoint(char32_t last, char32_t earlier, int digitsBehind, bool beginsWithZero) {
  if (OnlyBetweenThousands.find(last) != std::u32string_view::npos || last == earlier) return false;
  return last == ArabicPoint || digitsBehind != 3 || earlier != 0 || beginsWithZero;
}

Amount readAmount(std::u32string_view text) {
  constexpr int Longest = 15;
  Amount amount;
  while (amount.begin < text.size() && zeroOf(text[amount.begin]) == 0) ++amount.begin;
  if (amount.begin == text.size()) return amount;
  amount.zero = zeroOf(text[amount.begin]);
  char32_t last = 0;
  int digits = 0, digitsBehind = 0;
  auto isDigit = [&](size_t at) { return at < text.size() && zeroOf(text[at]) == amount.zero; };
  for (amount.end = amount.begin; digits < Longest; ++amount.end) {
    if (isDigit(amount.end)) {
      amount.units = 10 * amount.units + int64_t(text[amount.end] - amount.zero);
      ++digits, ++digitsBehind;
    } else if (amount.end < text.size() && isSeparator(text[amount.end]) && isDigit(amount.end + 1)) {
      if (last != 0) amount.comma = last;
      last = text[amount.end];
      digitsBehind = 0;
    } else {
      break;
    }
  }
  if (last == 0) return amount;
  if (isPoint(last, amount.comma, digitsBehind, text[amount.begin] == amount.zero)) {
    amount.point = last;
    amount.decimals = digitsBehind;
  } else {
    amount.comma = last;
  }
  return amount;
}

std::u32string write(const Amount& amount) {
  std::u32string text;  // from the last digit to the first
  int64_t left = amount.units;
  for (int digit = 0; left > 0 || digit <= amount.decimals; ++digit, left /= 10) {
    const int whole = digit - amount.decimals;
    if (amount.decimals > 0 && whole == 0) text += amount.point;
    if (amount.comma != 0 && whole > 0 && whole % 3 == 0) text += amount.comma;
    text += amount.zero + char32_t(left % 10);
  }
  return {text.rbegin(), text.rend()};
}

}  // namespace

std::string raisePrice(const std::string& price, int percent) {
  std::u32string text = readUtf8(price);
  Amount amount = readAmount(text);
  if (amount.zero == 0) return {};
  amount.units = (amount.units * (100 + percent) + 50) / 100;
  return writeUtf8(text.replace(amount.begin, amount.end - amount.begin, write(amount)));
}
