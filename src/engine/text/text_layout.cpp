#include "engine/text/text_layout.h"

#include <fribidi.h>
#include <thai/thbrk.h>
#include <thai/thwbrk.h>

#include <algorithm>

std::u32string readUtf8(std::string_view text) {
  std::u32string result;
  result.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    auto first = (unsigned char)text[i];
    int length = first < 0x80                    ? 1
                 : first >= 0xC2 && first < 0xE0 ? 2
                 : first >= 0xE0 && first < 0xF0 ? 3
                 : first >= 0xF0 && first < 0xF5 ? 4
                                                 : 0;
    char32_t character = length == 1 ? first : first & (0x7F >> length);
    bool whole = length > 0 && i + size_t(length) <= text.size();
    for (int k = 1; whole && k < length; ++k) {
      auto next = (unsigned char)text[i + size_t(k)];
      whole = (next & 0xC0) == 0x80;
      character = character << 6 | (next & 0x3F);
    }
    bool overlong = whole && ((length == 3 && character < 0x800) || (length == 4 && character < 0x10000));
    if (!whole || overlong || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) {
      result.push_back(0xFFFD);
      ++i;
    } else {
      result.push_back(character);
      i += size_t(length);
    }
  }
  return result;
}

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

bool isIdeograph(char32_t c) {
  return (c >= 0x3040 && c <= 0x30FF) || (c >= 0x3400 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF) ||
         (c >= 0x3000 && c <= 0x303F) || (c >= 0xFF00 && c <= 0xFF60);
}
bool isThai(char32_t c) { return c >= 0x0E01 && c <= 0x0E5B; }
bool keepsOffLineStart(char32_t c) {
  return std::u32string_view(U"、。，．！？：；」』）】〕〉》ー々ぁぃぅぇぉっゃゅょァィゥェォッャュョ・…!?,.:;)%~")
             .find(c) != std::u32string_view::npos;
}
bool keepsOffLineEnd(char32_t c) {
  return std::u32string_view(U"「『（【〔〈《(").find(c) != std::u32string_view::npos;
}

/// After which characters a line may end.
std::vector<bool> findBreaks(std::u32string_view text) {
  std::vector<bool> breaks(text.size(), false);
  for (size_t i = 0; i + 1 < text.size(); ++i) {
    char32_t here = text[i], next = text[i + 1];
    if (here == ' ' || here == 0x200B || here == '-') breaks[i] = next != ' ';
    if ((isIdeograph(here) || isIdeograph(next)) && !keepsOffLineStart(next) && !keepsOffLineEnd(here) && next != ' ') {
      breaks[i] = true;
    }
  }
  for (size_t begin = 0; begin < text.size(); ++begin) {
    if (!isThai(text[begin])) continue;
    size_t end = begin;
    std::vector<thwchar_t> words;
    while (end < text.size() && isThai(text[end])) words.push_back(thwchar_t(text[end++]));
    words.push_back(0);
    std::vector<int> places(words.size());
    static ThBrk* breaker = th_brk_new(nullptr);
    int count = breaker ? th_brk_wc_find_breaks(breaker, words.data(), places.data(), places.size()) : 0;
    for (int i = 0; i < count; ++i) {
      if (places[size_t(i)] > 0) breaks[begin + size_t(places[size_t(i)]) - 1] = true;
    }
    begin = end;
  }
  return breaks;
}

/// Characters that are shaped together: one face, one direction, one script.
struct Run {
  size_t begin, end;
  int face;
  int level;
  hb_script_t script;
};

class Paragraph {
 public:
  Paragraph(const Font& font, std::u32string_view text, const TextSetting& setting)
      : _font(font), _text(text), _setting(setting), _levels(text.size(), 0) {
    std::vector<FriBidiChar> characters(text.begin(), text.end());
    std::vector<FriBidiCharType> types(text.size());
    std::vector<FriBidiBracketType> brackets(text.size());
    auto count = FriBidiStrIndex(text.size());
    fribidi_get_bidi_types(characters.data(), count, types.data());
    fribidi_get_bracket_types(characters.data(), count, types.data(), brackets.data());
    FriBidiParType direction = FRIBIDI_PAR_ON;
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &direction, _levels.data())) {
      std::fill(_levels.begin(), _levels.end(), 0);  // only without memory: then everything runs left to right
    }
    findRuns();
  }

  /// Sets the characters from begin to end as one line, its start at x = 0. Returns the line's width.
  float setLine(size_t begin, size_t end, std::vector<SetLetter>& letters) const {
    while (end > begin && _text[end - 1] == ' ') --end;  // spaces at a line's end take no room
    std::vector<Run> line;
    for (const Run& run : _runs) {
      Run part = run;
      part.begin = std::max(run.begin, begin);
      part.end = std::min(run.end, end);
      if (part.begin < part.end) line.push_back(part);
    }
    int highest = 0, lowestOdd = 127;
    for (const Run& run : line) {
      highest = std::max(highest, run.level);
      if (run.level % 2) lowestOdd = std::min(lowestOdd, run.level);
    }
    for (int level = highest; level >= lowestOdd; --level) {
      for (size_t first = 0; first < line.size(); ++first) {
        if (line[first].level < level) continue;
        size_t last = first;
        while (last + 1 < line.size() && line[last + 1].level >= level) ++last;
        std::reverse(line.begin() + std::ptrdiff_t(first), line.begin() + std::ptrdiff_t(last) + 1);
        first = last;
      }
    }
    float x = 0;
    for (const Run& run : line) shape(run, x, letters);
    return x;
  }

 private:
  void findRuns() {
    auto* functions = hb_unicode_funcs_get_default();
    int lastFace = 0;
    for (size_t i = 0; i < _text.size(); ++i) {
      char32_t character = _text[i];
      hb_script_t script = hb_unicode_script(functions, character);
      bool neutral = script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
      int face = _font.faceOf(character);
      if (face < 0) face = lastFace;  // drawn as the face's own "missing" mark
      // Marks and spaces stay with the letters before them, so that they can join.
      if (!_runs.empty() && neutral && (character == ' ' || script == HB_SCRIPT_INHERITED)) face = _runs.back().face;
      lastFace = face;
      Run* run = _runs.empty() ? nullptr : &_runs.back();
      bool joins = run && run->face == face && run->level == _levels[i] &&
                   (neutral || run->script == HB_SCRIPT_COMMON || run->script == script);
      if (!joins) {
        _runs.push_back({i, i + 1, face, _levels[i], neutral ? HB_SCRIPT_COMMON : script});
      } else {
        run->end = i + 1;
        if (!neutral) run->script = script;
      }
    }
  }

  void shape(const Run& run, float& x, std::vector<SetLetter>& letters) const {
    static hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(_text.data()), int(_text.size()), unsigned(run.begin),
                        int(run.end - run.begin));
    hb_buffer_set_direction(buffer, run.level % 2 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, run.script);
    hb_buffer_set_language(buffer, hb_language_get_default());
    hb_shape(_font.shaper(run.face), buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    const float unit = _setting.size / _font.unitsPerEm(run.face), hundredth = _setting.size / 100;
    for (unsigned i = 0; i < count; ++i) {
      letters.push_back({run.face, infos[i].codepoint, infos[i].cluster, x + float(places[i].x_offset) * unit,
                         float(places[i].y_offset) * unit});
      x += float(places[i].x_advance) * unit;
      if (places[i].x_advance != 0) x += _setting.letterSpacing * hundredth;
      if (_text[infos[i].cluster] == ' ') x += _setting.wordSpacing * hundredth;
    }
  }

  const Font& _font;
  std::u32string_view _text;
  const TextSetting& _setting;
  std::vector<FriBidiLevel> _levels;
  std::vector<Run> _runs;
};

}  // namespace

SetText setText(const Font& font, std::u32string_view text, const TextSetting& setting) {
  constexpr size_t Longest = 20000;
  text = text.substr(0, Longest);
  SetText result;
  const float lineStep = setting.size * (Font::LineHeight + setting.lineSpacing / 100);
  std::vector<std::pair<size_t, float>> lineEnds;  // letters so far, width
  auto addLine = [&](const Paragraph& paragraph, size_t begin, size_t end, uint32_t offset) {
    size_t first = result.letters.size();
    float width = paragraph.setLine(begin, end, result.letters);
    for (size_t i = first; i < result.letters.size(); ++i) {
      result.letters[i].character += offset;
      result.letters[i].baseline -= float(result.lines) * lineStep;
    }
    lineEnds.emplace_back(result.letters.size(), width);
    result.size.x = std::max(result.size.x, width);
    ++result.lines;
  };

  for (size_t begin = 0; begin <= text.size();) {
    size_t end = std::min(text.find(U'\n', begin), text.size());
    std::u32string_view part = text.substr(begin, end - begin);
    Paragraph paragraph(font, part, setting);
    std::vector<SetLetter> whole;
    float width = paragraph.setLine(0, part.size(), whole);
    if (setting.width <= 0 || width <= setting.width + 0.5f) {
      addLine(paragraph, 0, part.size(), uint32_t(begin));
    } else {
      // Widths of the characters as they stand in the whole line, then as many words a line as fit.
      std::vector<float> widths(part.size(), 0);
      for (size_t i = 0; i < whole.size(); ++i) {
        float next = i + 1 < whole.size() ? whole[i + 1].x : width;
        widths[whole[i].character] += std::max(0.0f, next - whole[i].x);
      }
      std::vector<bool> breaks = findBreaks(part);
      size_t lineBegin = 0, lastBreak = 0;
      float used = 0, usedAtBreak = 0;
      for (size_t i = 0; i < part.size(); ++i) {
        if (used + widths[i] > setting.width && lastBreak > lineBegin && part[i] != ' ') {
          addLine(paragraph, lineBegin, lastBreak, uint32_t(begin));
          used -= usedAtBreak;
          lineBegin = lastBreak;
        }
        used += widths[i];
        if (breaks[i]) lastBreak = i + 1, usedAtBreak = used;
      }
      addLine(paragraph, lineBegin, part.size(), uint32_t(begin));
    }
    begin = end + 1;
  }

  float room = std::max(setting.width, result.size.x);
  size_t letter = 0;
  for (auto& [end, width] : lineEnds) {
    for (; letter < end; ++letter) result.letters[letter].x += (room - width) * setting.align;
  }
  result.size.y = setting.size * Font::CapHeight + float(result.lines - 1) * lineStep;
  return result;
}
