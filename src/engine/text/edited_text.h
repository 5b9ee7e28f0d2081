#pragma once

#include <cstddef>
#include <string>

/// A line of text under a player's hands: what it says, where the caret stands and what is selected. Places lie between
/// characters and are counted from the start; none lies inside what a reader takes for one letter.
class EditedText {
 public:
  const std::u32string& text() const { return _text; }
  void setText(std::u32string text);  ///< the caret goes to its end
  void setLimit(int characters);      ///< 0: any number

  size_t caret() const { return _caret; }
  size_t begin() const { return std::min(_caret, _other); }  ///< of what is selected
  size_t end() const { return std::max(_caret, _other); }
  bool isAnySelected() const { return _caret != _other; }
  std::u32string selected() const { return _text.substr(begin(), end() - begin()); }

  void moveTo(size_t place, bool selects = false);  ///< selecting takes along all that lies between
  void moveBy(int letters, bool selects = false);
  void select(size_t begin, size_t end) { moveTo(begin), moveTo(end, true); }
  void selectWord(size_t place);

  /// Takes the place of what is selected, as far as the limit allows.
  void type(std::u32string_view text);
  /// What is selected, else the letter before the caret, or the one after it.
  void erase(bool forwards = false);

 private:
  bool isBetweenLetters(size_t place) const;
  size_t lettersAway(size_t place, int letters) const;

  std::u32string _text;
  size_t _caret = 0, _other = 0;  // the selection's other end; the same while nothing is selected
  size_t _limit = 0;
};
