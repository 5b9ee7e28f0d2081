#pragma once

#include <string>
#include <vector>

#include "engine/text/font.h"
#include "engine/text/line_ends.h"

/// How a text is set. Sizes are in canvas units, spacings in hundredths of an em.
struct TextSetting {
  float size = 36;
  float width = 0;  ///< lines are broken at it; 0: never
  float letterSpacing = 0, wordSpacing = 0, lineSpacing = 0;
  float align = 0.5f;     ///< of each line: 0 left, 1 right
  bool balanced = false;  ///< lines of like length, so that no word is left alone on the last one
};

/// One letter in its place, seen from the start of the first baseline's line box.
struct SetLetter {
  int face = 0;
  uint32_t glyph = 0;
  uint32_t character = 0;  ///< its place in the text
  float x = 0, baseline = 0;
  float left = 0, right = 0;  ///< the room that it takes in its line
  bool backwards = false;     ///< the text runs from the right here
};

struct SetText {
  std::vector<SetLetter> letters;
  glm::vec2 size{0};  ///< widest line, and from the capitals' top of the first line to the last baseline
  int lines = 0;
};

/// UTF-8 to characters; broken bytes become the replacement mark.
std::u32string readUtf8(std::string_view text);
void readUtf8(std::string_view text, std::u32string& result);
std::string writeUtf8(std::u32string_view text);

/// A text in reading order, shaped once: mixed directions, joined scripts. Its lines can then be set for any size and
/// width. One that takes text after text needs no new memory.
class ShapedText {
 public:
  static constexpr size_t Longest = 20000;  ///< characters; the rest is not shown

  ShapedText() = default;
  ShapedText(const Font& font, std::u32string_view text) { shape(font, text); }
  void shape(const Font& font, std::u32string_view text);

  void set(const TextSetting& setting, SetText& result) const;
  SetText set(const TextSetting& setting) const;

 private:
  struct Piece {  // a letter of a face; measures in em
    uint32_t glyph, character;
    float advance;
    glm::vec2 offset;
    bool spaced;  // neither a mark on another letter nor joined to the next one
  };
  struct Run {  // one face, one direction, one script; its pieces stand from left to right
    size_t begin, end;
    int face, level;
    hb_script_t script;
    size_t firstPiece, endPiece;
  };
  struct Paragraph {
    size_t begin, end;
    size_t firstRun, endRun;
  };
  struct Line {
    const Paragraph* paragraph;
    size_t begin, end;
  };
  using Lines = std::vector<Line>;

  void addParagraph(const Font& font, size_t begin, size_t end);
  void findRuns(const Font& font, size_t begin, size_t end);
  void shape(const Font& font, Run& run);
  float advance(const Piece& piece, const TextSetting& setting) const;
  void breakLines(const std::vector<float>& widths, float room, bool phrases, Lines& lines) const;
  void findLines(const std::vector<float>& widths, const TextSetting& setting, Lines& lines) const;
  float place(const Line& line, const TextSetting& setting, std::vector<SetLetter>& letters) const;

  std::u32string _text;
  std::vector<LineEnd> _lineEnds;  // after each character
  std::vector<Paragraph> _paragraphs;
  std::vector<Run> _runs;
  std::vector<Piece> _pieces;
};
