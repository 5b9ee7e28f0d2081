/*
 * Edits a line of text by whole letters, where one letter may be several characters. Changes run
 * through typing: erasing selects a letter and types nothing over it, and setting the text or the
 * limit types everything anew. Caret moves end in moveTo, which steps back until the caret stands
 * between letters.
 */
#include "engine/text/edited_text.h"

#include <hb.h>

#include <algorithm>

namespace {

/// Belongs to the character before it: accents, vowel signs, the parts of one emoji.
bool joinsTheLast(char32_t character) {
  const auto category = hb_unicode_general_category(hb_unicode_funcs_get_default(), character);
  return category == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK ||
         category == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK ||
         category == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK || character == 0x200D ||
         (character >= 0x1F3FB && character <= 0x1F3FF) || (character >= 0xE0020 && character <= 0xE007F);
}
bool isFlagLetter(char32_t character) { return character >= 0x1F1E6 && character <= 0x1F1FF; }

}  // namespace

void EditedText::setText(std::u32string text) {
  _text.clear();
  _caret = _other = 0;
  type(text);
}

void EditedText::setLimit(int characters) {
  _limit = size_t(std::max(characters, 0));
  // Typing the text again cuts what is longer than the new limit.
  setText(std::exchange(_text, {}));
}

bool EditedText::isBetweenLetters(size_t place) const {
  if (place == 0 || place >= _text.size()) return true;
  const char32_t before = _text[place - 1], after = _text[place];
  // Flag letters pair up from the start of their run: with four from place 0, place 2 is a border,
  // but place 3 leaves a remainder of 1 and lies within the second flag.
  if (isFlagLetter(before) && isFlagLetter(after)) {  // two of them make one flag
    size_t first = place;
    while (first > 0 && isFlagLetter(_text[first - 1])) --first;
    return (place - first) % 2 == 0;
  }
  return !joinsTheLast(after) && before != 0x200D;
}

size_t EditedText::lettersAway(size_t place, int letters) const {
  const int step = letters < 0 ? -1 : 1;
  for (; letters != 0; letters -= step) {
    do {
      if (step < 0 ? place == 0 : place >= _text.size()) return place;
      place += size_t(step);
    } while (!isBetweenLetters(place));
  }
  return place;
}

void EditedText::moveTo(size_t place, bool selects) {
  _caret = std::min(place, _text.size());
  while (!isBetweenLetters(_caret)) --_caret;
  if (!selects) _other = _caret;
}

void EditedText::moveBy(int letters, bool selects) {
  if (isAnySelected() && !selects) return moveTo(letters < 0 ? begin() : end());
  moveTo(lettersAway(_caret, letters), selects);
}

void EditedText::selectWord(size_t place) {
  size_t begin = std::min(place, _text.size()), end = begin;
  while (begin > 0 && _text[begin - 1] != ' ') --begin;
  while (end < _text.size() && _text[end] != ' ') ++end;
  select(begin, end);
}

void EditedText::type(std::u32string_view text) {
  const size_t begin = this->begin(), after = _text.size() - end();
  // With a limit of 10 and 6 characters outside the selection, 4 fit. The inner min keeps the
  // unsigned difference from wrapping.
  size_t room = _limit ? _limit - std::min(_limit, begin + after) : text.size();
  std::u32string taken;
  for (char32_t character : text) {
    if (character >= U' ' && character != 0x7F) taken += character;
  }
  const bool cut = taken.size() > room;
  // All of it goes in before the surplus is erased, so that the check at the cut can see whether
  // the next character belongs to the last one kept.
  _text.replace(begin, end() - begin, taken);
  size_t place = begin + std::min(taken.size(), room);
  while (cut && place > begin && !isBetweenLetters(place)) --place;  // no half letters
  _text.erase(place, begin + taken.size() - place);
  moveTo(place);
}

void EditedText::erase(bool forwards) {
  // At either end of the text lettersAway stays where it is, so nothing is selected and nothing
  // erased.
  if (!isAnySelected()) _other = lettersAway(_caret, forwards ? 1 : -1);
  type({});
}
