/*
 * Turns a text into placed letters in two stages. `shape` does what does not depend on size: it
 * splits the text into paragraphs and these into runs of one face, direction and script, and has
 * HarfBuzz turn each run into pieces measured in em. `set` then breaks lines, puts each line's
 * runs in the order in which they are seen, and aligns them. It changes nothing in the shaped
 * text, so one `shape` serves many calls of `set` with other sizes or widths. UTF-8 is read and
 * written here as well.
 */
#include "engine/text/text_layout.h"

#include <fribidi.h>

#include <algorithm>

std::u32string readUtf8(std::string_view text) {
  std::u32string result;
  readUtf8(text, result);
  return result;
}

void readUtf8(std::string_view text, std::u32string& result) {
  result.clear();
  result.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    auto first = (unsigned char)text[i];
    // C0 and C1 could only begin overlong forms and F5 upwards lies beyond the last character, so
    // they count as broken, like a stray following byte.
    int length = first < 0x80                    ? 1
                 : first >= 0xC2 && first < 0xE0 ? 2
                 : first >= 0xE0 && first < 0xF0 ? 3
                 : first >= 0xF0 && first < 0xF5 ? 4
                                                 : 0;
    // The mask leaves the first byte's own bits: of E2 82 AC it keeps 2, and the two other bytes
    // make it 0x20AC.
    char32_t character = length == 1 ? first : first & (0x7F >> length);
    bool whole = length > 0 && i + size_t(length) <= text.size();
    for (int k = 1; whole && k < length; ++k) {
      auto next = (unsigned char)text[i + size_t(k)];
      whole = (next & 0xC0) == 0x80;
      character = character << 6 | (next & 0x3F);
    }
    // Two bytes cannot be overlong here, since C2 already starts at 0x80.
    bool overlong = whole && ((length == 3 && character < 0x800) || (length == 4 && character < 0x10000));
    if (!whole || overlong || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) {
      result.push_back(0xFFFD);
      // Only one byte is passed over, so an intact character right behind a broken one is still
      // read: E2 41 gives the mark and an A.
      ++i;
    } else {
      result.push_back(character);
      i += size_t(length);
    }
  }
}

// Expects characters as `readUtf8` yields them. Half of a surrogate pair would be written as three
// bytes that `readUtf8` refuses.
std::string writeUtf8(std::u32string_view text) {
  std::string result;
  for (char32_t c : text) {
    if (c < 0x80) {
      result += char(c);
    } else if (c < 0x800) {
      result += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
    } else if (c < 0x10000) {
      result += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
    } else {
      result +=
          {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
    }
  }
  return result;
}

namespace {

/// Hebrew is the first script that runs from the right.
bool mayRunFromTheRight(std::u32string_view text) {
  // A rough test that spares Latin and Cyrillic the work. Thai or Japanese pass it too and merely
  // come out with even levels.
  return std::any_of(text.begin(), text.end(), [](char32_t c) { return c >= 0x590; });
}

/// Has no shape of its own: it stays in the face of the letters around it.
bool followsNeighbours(char32_t c, hb_script_t script) {
  // An accent from another face would land in another run and be shaped apart from its letter.
  return c == ' ' || c == 0xA0 || c == 0x202F || script == HB_SCRIPT_INHERITED || (c >= 0x200B && c <= 0x200F) ||
         (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069) || (c >= 0xFE00 && c <= 0xFE0F);
}

}  // namespace

void ShapedText::shape(const Font& font, std::u32string_view text) {
  _text = text.substr(0, Longest);
  _paragraphs.clear();
  _runs.clear();
  _pieces.clear();
  // Without paragraphs `set` yields no letters, but still the height of one line.
  if (font.faces() == 0) return;
  for (char32_t& character : _text) {
    // Done before the line ends are sought, so that a tab counts as a space there. The line feed
    // stays, as it parts the paragraphs.
    if (character < ' ' && character != '\n') character = ' ';
  }
  findLineEnds(_text, _lineEnds);
  // With `<=` an empty text has one paragraph and a final line feed opens another, empty one,
  // which takes up a line.
  for (size_t begin = 0; begin <= _text.size();) {
    size_t end = std::min(_text.find(U'\n', begin), _text.size());
    addParagraph(font, begin, end);
    begin = end + 1;
  }
}

void ShapedText::addParagraph(const Font& font, size_t begin, size_t end) {
  const size_t firstRun = _runs.size();
  findRuns(font, begin, end);
  for (size_t run = firstRun; run < _runs.size(); ++run) shape(font, _runs[run]);
  _paragraphs.push_back({begin, end, firstRun, _runs.size()});
}

void ShapedText::findRuns(const Font& font, size_t begin, size_t end) {
  const size_t length = end - begin, firstRun = _runs.size();
  thread_local std::vector<FriBidiLevel> levels;
  // Even levels run from the left, odd ones from the right.
  levels.assign(length, 0);
  if (mayRunFromTheRight(std::u32string_view(_text).substr(begin, length))) {
    std::vector<FriBidiChar> characters(_text.begin() + std::ptrdiff_t(begin), _text.begin() + std::ptrdiff_t(end));
    std::vector<FriBidiCharType> types(length);
    std::vector<FriBidiBracketType> brackets(length);
    auto count = FriBidiStrIndex(length);
    fribidi_get_bidi_types(characters.data(), count, types.data());
    fribidi_get_bracket_types(characters.data(), count, types.data(), brackets.data());
    // The paragraph takes its direction from its first letter that has one.
    FriBidiParType direction = FRIBIDI_PAR_ON;
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, levels.data())) {
      std::fill(levels.begin(), levels.end(), 0);  // only without memory: then everything runs left to right
    }
  }

  auto* functions = hb_unicode_funcs_get_default();
  int lastFace = 0;
  for (size_t i = begin; i < end; ++i) {
    char32_t character = _text[i];
    hb_script_t script = hb_unicode_script(functions, character);
    bool neutral = script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
    int face = followsNeighbours(character, script) ? lastFace : font.faceOf(character);
    if (face < 0) face = lastFace;  // drawn as that face's mark for what is missing
    lastFace = face;
    const int level = levels[i - begin];
    // The first character of a paragraph must not join the last run of the one before.
    Run* run = _runs.size() == firstRun ? nullptr : &_runs.back();
    // Signs and digits belong to no script and join any run. A run that begins with them takes the
    // script of the first letter that has one, so the bracket and the word in "(a" are shaped
    // together.
    bool joins = run && run->face == face && run->level == level &&
                 (neutral || run->script == HB_SCRIPT_COMMON || run->script == script);
    if (!joins) run = &_runs.emplace_back(Run{i, i, face, level, HB_SCRIPT_COMMON, 0, 0});
    run->end = i + 1;
    if (!neutral) run->script = script;
  }
}

void ShapedText::shape(const Font& font, Run& run) {
  thread_local hb_buffer_t* buffer = hb_buffer_create();
  hb_buffer_clear_contents(buffer);
  // HarfBuzz gets the whole text and the run's place in it: it sees the neighbours beyond the run,
  // which Arabic letters need to join, and its clusters are indices into `_text`.
  hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(_text.data()), int(_text.size()), unsigned(run.begin),
                      int(run.end - run.begin));
  hb_buffer_set_direction(buffer, run.level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  hb_buffer_set_script(buffer, run.script);
  hb_buffer_set_language(buffer, hb_language_get_default());
  hb_shape(font.shaper(run.face), buffer, nullptr, 0);
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
  const float em = font.unitsPerEm(run.face);
  run.firstPiece = _pieces.size();
  for (unsigned i = 0; i < count; ++i) {
    // After shaping, `codepoint` is the glyph's number in the face. Marks without an advance get
    // no letter spacing, or they would push the next letter away, and neither does Arabic, whose
    // joined letters would be torn apart.
    _pieces.push_back({infos[i].codepoint, infos[i].cluster, float(places[i].x_advance) / em,
                       glm::vec2(places[i].x_offset, places[i].y_offset) / em,
                       places[i].x_advance != 0 && run.script != HB_SCRIPT_ARABIC});
  }
  run.endPiece = _pieces.size();
}

// Spacing is in hundredths of the size: at size 40, a piece of 0.5 em with a letter spacing of 5
// takes 22. A space gets both the letter and the word spacing.
float ShapedText::advance(const Piece& piece, const TextSetting& setting) const {
  float hundredths = piece.spaced ? setting.letterSpacing : 0;
  if (_text[piece.character] == ' ') hundredths += setting.wordSpacing;
  return setting.size * (piece.advance + hundredths / 100);
}

/// Fills lines with as many words as fit. `widths` are those of the characters. With `phrases` a line may end earlier
/// where a phrase does.
void ShapedText::breakLines(const std::vector<float>& widths, float room, bool phrases, Lines& lines) const {
  // A place where the line could end: the character that would begin the next line, and the width
  // used up to there.
  struct Stop {
    size_t character;
    float used;
  };
  lines.clear();
  for (const Paragraph& paragraph : _paragraphs) {
    size_t lineBegin = paragraph.begin;
    Stop last{lineBegin, 0}, lastGood = last;
    float used = 0;
    // A room of 0 means no breaking: each paragraph becomes one line.
    for (size_t i = paragraph.begin; i < paragraph.end && room > 0; ++i) {
      // A word with no stop before it in its line runs over the edge rather than being cut. A
      // space does not start a new line, as it takes no room at the end.
      if (used + widths[i] > room + 0.5f && last.character > lineBegin && _text[i] != ' ') {
        // In a room of 100 a phrase that ends at 45 wins over a later, poorer place at 95; one
        // that ends at 35 would leave the line too empty.
        const Stop stop = phrases && lastGood.character > lineBegin && lastGood.used > room * 0.4f ? lastGood : last;
        lines.push_back({&paragraph, lineBegin, stop.character});
        lineBegin = stop.character;
        // What stands behind the stop moves to the new line: with 90 used and a stop at 70, it
        // starts with 20. `lastGood` keeps its old width, but is not looked at again until it lies
        // beyond the new `lineBegin`.
        used -= stop.used;
        last.used -= stop.used;
      }
      used += widths[i];
      if (_lineEnds[i] != LineEnd::None) last = {i + 1, used};
      if (_lineEnds[i] == LineEnd::Good) lastGood = last;
    }
    lines.push_back({&paragraph, lineBegin, paragraph.end});
  }
}

/// As few lines as can be, with as few of them as can be cut inside a phrase, and then of like length.
void ShapedText::findLines(const std::vector<float>& widths, const TextSetting& setting, Lines& lines) const {
  // Filling each line as far as it goes gives the count that the tries below must not exceed. If
  // no paragraph was broken, there is nothing to improve.
  breakLines(widths, setting.width, false, lines);
  if (lines.size() == _paragraphs.size()) return;
  auto cuts = [this](const Lines& lines) {
    return std::count_if(lines.begin(), lines.end(),
                         [this](const Line& line) { return line.end > 0 && _lineEnds[line.end - 1] == LineEnd::Poor; });
  };
  const size_t count = lines.size();
  auto fewest = cuts(lines);
  thread_local Lines tried;
  // Balanced lines are tried in ever narrower rooms, down to half the width; others get a single
  // try with phrases at full width.
  for (float share = 1; share >= (setting.balanced ? 0.5f : 1); share -= 0.05f) {
    breakLines(widths, setting.width * share, true, tried);
    if (tried.size() > count) break;
    // An equal count of cuts wins too, so the narrowest room that needs no more lines or cuts is
    // kept, and that evens out the lines.
    if (auto now = cuts(tried); now <= fewest) fewest = now, lines.swap(tried);
  }
}

/// Adds a line's letters, its start at x = 0. Returns the line's width.
float ShapedText::place(const Line& line, const TextSetting& setting, std::vector<SetLetter>& letters) const {
  const size_t begin = line.begin;
  size_t end = line.end;
  while (end > begin && _text[end - 1] == ' ') --end;  // spaces at a line's end take no room
  thread_local std::vector<const Run*> runs;
  runs.clear();
  // Without a run from the right, `lowestOdd` stays above every level and nothing is turned round.
  int highest = 0, lowestOdd = 127;
  for (size_t i = line.paragraph->firstRun; i < line.paragraph->endRun; ++i) {
    const Run& run = _runs[i];
    if (run.end <= begin || run.begin >= end) continue;
    runs.push_back(&run);
    highest = std::max(highest, run.level);
    if (run.level % 2) lowestOdd = std::min(lowestOdd, run.level);
  }
  // The bidirectional algorithm's rule: from the highest level down to the lowest odd one, each
  // stretch of runs at or above it is reversed. Levels 1, 2, 1 for word, number, word end up as
  // second word, number, first word.
  for (int level = highest; level >= lowestOdd; --level) {
    for (size_t first = 0; first < runs.size(); ++first) {
      size_t last = first;
      while (last < runs.size() && runs[last]->level >= level) ++last;
      std::reverse(runs.begin() + std::ptrdiff_t(first), runs.begin() + std::ptrdiff_t(last));
      first = last;
    }
  }
  float x = 0;
  for (const Run* run : runs) {
    const bool backwards = run->level % 2;  // its last characters stand first
    const auto runEnd = _pieces.begin() + std::ptrdiff_t(run->endPiece);
    // A run may go on over several lines. Its pieces are sorted by character, falling when it runs
    // from the right, so the line's first piece is found by halving.
    auto piece = std::partition_point(
        _pieces.begin() + std::ptrdiff_t(run->firstPiece), runEnd,
        [&](const Piece& piece) { return backwards ? piece.character >= end : piece.character < begin; });
    for (; piece != runEnd && piece->character >= begin && piece->character < end; ++piece) {
      // The offset moves only the picture; `left` and `right` keep the room that the letter takes
      // in its line.
      const float left = std::exchange(x, x + advance(*piece, setting));
      letters.push_back({run->face, piece->glyph, piece->character, left + piece->offset.x * setting.size,
                         piece->offset.y * setting.size, left, x, backwards});
    }
  }
  return x;
}

void ShapedText::set(const TextSetting& setting, SetText& result) const {
  thread_local std::vector<float> widths, lineWidths;
  thread_local std::vector<size_t> lineEnds;  // how many letters there are up to each line's end
  thread_local Lines lines;
  widths.assign(_text.size(), 0);
  // Several pieces of one character add up; a character that went into a ligature with an earlier
  // one keeps 0.
  for (const Piece& piece : _pieces) widths[piece.character] += advance(piece, setting);
  findLines(widths, setting, lines);

  result.letters.clear();
  result.size = {0, 0};
  result.lines = int(lines.size());
  lineWidths.clear();
  lineEnds.clear();
  const float lineStep = setting.size * (Font::LineHeight + setting.lineSpacing / 100);
  for (size_t line = 0; line < lines.size(); ++line) {
    size_t first = result.letters.size();
    lineWidths.push_back(place(lines[line], setting, result.letters));
    lineEnds.push_back(result.letters.size());
    // Heights grow upwards, so later lines lie at lower values.
    for (size_t i = first; i < result.letters.size(); ++i) result.letters[i].baseline -= float(line) * lineStep;
    result.size.x = std::max(result.size.x, lineWidths.back());
  }
  // The widest line is known only now, hence a second pass. Lines are aligned within the width
  // asked for, or within the widest line if that is wider: in 100, a centred line of 60 moves by
  // 20.
  const float room = std::max(setting.width, result.size.x);
  size_t letter = 0;
  for (size_t line = 0; line < lines.size(); ++line) {
    const float indent = (room - lineWidths[line]) * setting.align;
    for (; letter < lineEnds[line]; ++letter) {
      SetLetter& moved = result.letters[letter];
      moved.x += indent, moved.left += indent, moved.right += indent;
    }
  }
  // From the top of the first line's capitals to the last baseline: three lines at size 40 without
  // extra spacing are 28 + 2 * 50 = 128 high.
  result.size.y = setting.size * Font::CapHeight + float(std::max(0, result.lines - 1)) * lineStep;
}

SetText ShapedText::set(const TextSetting& setting) const {
  SetText result;
  set(setting, result);
  return result;
}
