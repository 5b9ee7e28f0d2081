#pragma once

#include <string>
#include <vector>

#include "engine/text/font.h"

/// How a text is set. Sizes are in canvas units, spacings in hundredths of an em.
struct TextSetting {
  float size = 36;
  float width = 0;  ///< lines are broken at it; 0: never
  float letterSpacing = 0, wordSpacing = 0, lineSpacing = 0;
  float align = 0.5f;  ///< of each line: 0 left, 1 right
};

/// One letter in its place, seen from the start of the first baseline's line box.
struct SetLetter {
  int face = 0;
  uint32_t glyph = 0;
  uint32_t character = 0;  ///< its place in the text
  float x = 0, baseline = 0;
};

struct SetText {
  std::vector<SetLetter> letters;
  glm::vec2 size{0};  ///< widest line, and from the capitals' top of the first line to the last baseline
  int lines = 0;
};

/// UTF-8 to characters; broken bytes become the replacement mark.
std::u32string readUtf8(std::string_view text);
std::string writeUtf8(std::u32string_view text);

/// Places a text that is given in reading order: mixed directions, joined scripts, breaks between words, and between
/// characters where a script has no spaces.
SetText setText(const Font& font, std::u32string_view text, const TextSetting& setting);
