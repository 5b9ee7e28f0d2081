/*
 * Decides after which characters a line may end. Each character is first judged together with the
 * one after it: by spaces and hyphens, by signs that must not stand at a line's start or end, and,
 * between full-width characters, by the rules for Japanese or as a poor place. Then stretches of
 * Thai go through a dictionary, whose word ends are written over the first result.
 */
#include "engine/text/line_ends.h"

#include <thai/thbrk.h>
#include <thai/thwbrk.h>

#include <algorithm>

namespace {

bool isOneOf(std::u32string_view characters, char32_t c) { return characters.find(c) != std::u32string_view::npos; }

bool isHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
// The long mark lies outside the range and is named on its own; the middle dot between them is
// left to the closing signs.
bool isKatakana(char32_t c) { return (c >= 0x30A1 && c <= 0x30FA) || c == U'ー'; }
bool isHan(char32_t c) { return (c >= 0x3400 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF) || c == U'々'; }
// Hangul syllables are in none of these ranges, so two of them side by side are not parted.
bool isFullWidth(char32_t c) {
  return isHiragana(c) || isKatakana(c) || isHan(c) || (c >= 0x3000 && c <= 0x30FF) || (c >= 0xFF00 && c <= 0xFF60);
}
bool isThai(char32_t c) { return c >= 0x0E01 && c <= 0x0E5B; }

bool isClosingSign(char32_t c) { return isOneOf(U"、。，．！？：；」』）】〕〉》・…”’!?,.:;)%~", c); }
bool isOpeningSign(char32_t c) { return isOneOf(U"「『（【〔〈《“‘(", c); }
// The space is among them so that a line ends after it and not before it.
bool keepsOffLineStart(char32_t c) {
  return c == ' ' || isClosingSign(c) || isOneOf(U"ー々ぁぃぅぇぉっゃゅょァィゥェォッャュョ", c);
}

// --- Japanese ---

/// Words that begin a phrase and are written in the same letters as the end of the phrase before them.
constexpr std::u32string_view Beginnings[] = {
    U"あと",     U"あります", U"ありません", U"いい",     U"いかが",     U"いっぱい", U"おなか", U"おもちゃ",
    U"かも",     U"きっと",   U"きれい",     U"ください", U"ここ",       U"こちら",   U"こっち", U"この",
    U"これ",     U"こんな",   U"ごほうび",   U"さあ",     U"さようなら", U"しまい",   U"すぐに", U"すごい",
    U"その",     U"それ",     U"たまり",     U"だれ",     U"ついて",     U"できる",   U"どうぞ", U"どっち",
    U"なくなり", U"ひととき", U"ふわふわ",   U"ほか",     U"また",       U"まだ",     U"まず",   U"みんな",
    U"もう",     U"もっと",   U"もの",       U"もらえ",   U"もらおう",   U"わかり"};

/// A phrase is a word and the small ones that follow it. It ends where their round letters give way to others, but for
/// those that only bend a verb; a word in square letters is never cut.
LineEnd endInJapanese(std::u32string_view text, size_t place) {
  // Tells the ends of small words. い is missing because before a square letter it is no end;
  // before round letters it is let through further down.
  constexpr std::u32string_view SmallWordsEnd = U"はがをにでもとのへてたるらなばうだやか";
  const char32_t here = text[place], next = text[place + 1];
  const std::u32string_view rest = text.substr(place + 1);
  if (!isHiragana(here)) {
    auto isCompound = [](std::u32string_view end) { return end.size() > 1 && isHan(end[0]) && isHan(end[1]); };
    // Katakana beside two square letters may be parted from them at need, as in ゲーム|開始. Anything
    // else that is not hiragana stays with what follows.
    const bool joins = (isKatakana(here) && isCompound(rest.substr(0, 2))) ||
                       (isKatakana(next) && place > 0 && isCompound(text.substr(place - 1, 2)));
    return joins ? LineEnd::Poor : LineEnd::None;
  }
  // These lean on the next letter: a polite prefix or a doubled consonant.
  if (isOneOf(U"おごっ", here)) return LineEnd::None;
  // は before 学 ends a phrase, but べ in 食べ物 does not.
  if (isHan(next)) return isOneOf(SmallWordsEnd, here) ? LineEnd::Good : LineEnd::None;
  if (!isHiragana(next)) return LineEnd::Good;
  if (here == U'を') return LineEnd::Good;
  // From here on both letters are round, and only a known beginning shows the border: in これはもっと
  // the line may end after は because もっと is in the list. お or ご before a square letter counts as
  // well, as in 私は|お茶.
  if (!isOneOf(SmallWordsEnd, here) && here != U'い') return LineEnd::None;
  const bool isPolite = isOneOf(U"おご", next) && rest.size() > 1 && isHan(rest[1]);
  const bool begins = std::ranges::any_of(Beginnings, [&](std::u32string_view word) { return rest.starts_with(word); });
  return isPolite || begins ? LineEnd::Good : LineEnd::None;
}

// --- all others ---

/// "Holes to drill: 2" would leave its number alone.
bool isBeforeItsNumber(std::u32string_view text, size_t space) {
  // Needs a character after the space; `findLineEnds` asks only where there is one.
  const char32_t next = text[space + 1];
  return space > 0 && text[space - 1] == ':' && next >= '0' && next <= '9';
}

// The order of the tests matters. The number after a colon comes before the general rule for
// spaces, and the signs come before the rules for phrases, so that no phrase ends in front of a 。
// or behind a 「.
LineEnd endAfter(std::u32string_view text, size_t place, bool isJapanese) {
  const char32_t here = text[place], next = text[place + 1];
  if (here == ' ' && isBeforeItsNumber(text, place)) return LineEnd::Poor;
  // Of several spaces only the last one offers an end, so the next line does not begin with a
  // space.
  if (here == ' ' || here == 0x200B || here == '-') return next == ' ' ? LineEnd::None : LineEnd::Good;
  if ((!isFullWidth(here) && !isFullWidth(next)) || keepsOffLineStart(next) || isOpeningSign(here)) {
    return LineEnd::None;
  }
  if (isClosingSign(here) || isOpeningSign(next)) return LineEnd::Good;
  // Without kana, as in Chinese, nothing here tells words apart: any such place will do, but only
  // as a poor one.
  return isJapanese ? endInJapanese(text, place) : LineEnd::Poor;
}

/// Thai words are found with a dictionary.
void findThaiWords(std::u32string_view text, std::vector<LineEnd>& ends) {
  for (size_t begin = 0; begin < text.size(); ++begin) {
    if (!isThai(text[begin])) continue;
    size_t end = begin;
    std::vector<thwchar_t> words;
    while (end < text.size() && isThai(text[end])) words.push_back(thwchar_t(text[end++]));
    // The library is given no length and finds the end by this zero.
    words.push_back(0);
    std::vector<int> places(words.size());
    // Made once and kept. If it cannot be made, the stretch keeps the ends it already has.
    static ThBrk* breaker = th_brk_new(nullptr);
    int count = breaker ? th_brk_wc_find_breaks(breaker, words.data(), places.data(), places.size()) : 0;
    for (int i = 0; i < count; ++i) {
      // A place is the index of the character that begins a word, so the end belongs to the one
      // before: place 3 in a stretch from 10 marks character 12. Place 0 would fall before the
      // stretch.
      if (places[size_t(i)] > 0) ends[begin + size_t(places[size_t(i)]) - 1] = LineEnd::Good;
    }
    begin = end;
  }
}

}  // namespace

// A single kana makes the whole text Japanese, its square letters included. The last character has
// no neighbour and is not judged by `endAfter`.
void findLineEnds(std::u32string_view text, std::vector<LineEnd>& ends) {
  ends.assign(text.size(), LineEnd::None);
  const bool isJapanese = std::ranges::any_of(text, [](char32_t c) { return isHiragana(c) || isKatakana(c); });
  for (size_t i = 0; i + 1 < text.size(); ++i) ends[i] = endAfter(text, i, isJapanese);
  findThaiWords(text, ends);
}
