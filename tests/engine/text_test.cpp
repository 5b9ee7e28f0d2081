/*
 * Checks how text becomes lines of placed glyphs and how labels fit them into their rectangles. A
 * test packs a small font in memory with packFont(), then either shapes a string directly with
 * ShapedText, or has makeLabel() build a Label in the world and reads its letters and its
 * shrinking. The direct way needs no frames, while labels that depend on each other, or on letters
 * that arrive later, need step(). SetLetter::character leads from a glyph back to its place in the
 * text, which is how order and line breaks are checked.
 */
#include <chrono>
#include <thread>

#include "engine/canvas/canvas.h"
#include "engine/text/same_letters.h"
#include "packer/font_builder.h"
#include "test_world.h"

namespace {

/// The game's own faces, with the few letters that a test needs.
std::string packFont(const std::u32string& characters, const std::string& others = "[]") {
  // `others` is spliced in as raw JSON, so it has to be a whole array and not just a file name.
  Json recipe = parseJson(R"({ "faces": [
    { "file": "quicksand/Quicksand-Bold.ttf" }, { "file": "noto/NotoKufiArabic-Bold.ttf" },
    { "file": "noto/NotoSansThai-Bold.ttf" }, { "file": "nanum/NanumSquareRoundB.ttf" },
    { "file": "noto/NotoSansCJK-Bold.ttc", "index": 0 } ], "others": )" +
                          others + "}");
  std::vector<std::string> problems;
  std::string packed = buildFont(recipe, characters, problems);
  // A problem fails the test, yet the bytes are still returned. A missing file among the others
  // must not be reported here, since one test below names one.
  EXPECT_EQ(problems, std::vector<std::string>());
  return packed;
}

SetText setLine(const Font& font, const std::string& text) {
  // No width is given, so a lack of room cannot break the line.
  return ShapedText(font, readUtf8(text)).set({.size = 100});
}

class TextTest : public TestWorld {
 protected:
  Label& makeLabel(const std::shared_ptr<const Font>& font, glm::vec2 size, const std::string& text) {
    Object& canvas = world().create("canvas");
    canvas.add<Canvas>();
    Object& object = world().create("label", &canvas);
    object.setSize(size);
    Label& label = object.add<Label>();
    label.setFont(font);
    label.setText(text);
    // Built at once, so that letters and shrinking can be read without a step.
    label.rebuild();
    return label;
  }
};

}  // namespace

TEST_F(TextTest, LinesEndWhereReadersExpectIt) {
  struct Case {
    const char* text;
    float room;  // in letters of full width
    std::vector<std::string> lines;
  };
  const Case cases[] = {
      {"one two  three", 4.5f, {"one two", "three"}},
      {"Unbreakable word", 3, {"Unbreakable", "word"}},
      {"Drill extra holes: 2", 8.5, {"Drill extra", "holes: 2"}},  // a number stays with its colon
      {"first\n\nthird", 20, {"first", "", "third"}},
      {"다음 상자를 열어요", 6, {"다음 상자를", "열어요"}},       // Korean words stay whole
      {"ที่นี่สวยมาก", 2.6f, {"ที่นี่", "สวย", "มาก"}},                   // Thai words, found without spaces
      {"次の箱を開けよう", 5, {"次の箱を", "開けよう"}},          // small words stay with theirs
      {"みんなチームに入る", 6, {"みんな", "チームに入る"}},      // a long vowel ends no phrase
      {"タップで受け取れます", 7, {"タップで", "受け取れます"}},  // nor does the bend of a verb
      {"貯金はボーナス貯金にたまります", 9, {"貯金はボーナス", "貯金にたまります"}},  // two words made one may part
      {"プライバシーポリシー", 6, {"プライバシーポリシー"}},  // a word is too long rather than cut
      {"打开箱子吧。好的", 5, {"打开箱子", "吧。好的"}},      // no line begins with a full stop
      {"打开「箱子」吧了", 3, {"打开", "「箱子」", "吧了"}},  // nor ends with an opening bracket
  };
  std::u32string all;
  for (const Case& test : cases) all += readUtf8(test.text);
  // A line feed only ends a line, so the font needs no glyph for it.
  std::erase(all, U'\n');
  const Font font(packFont(all));
  for (const Case& test : cases) {
    const std::u32string text = readUtf8(test.text);
    // At size 100 a letter of full width takes 100 units, so room for 4.5 letters is a width of
    // 450.
    const SetText set = ShapedText(font, text).set({.size = 100, .width = test.room * 100});
    EXPECT_EQ(set.lines, int(test.lines.size())) << test.text;
    std::map<float, std::set<uint32_t>, std::greater<>> characters;  // by baseline, from the top
    // Rounding puts letters with slightly different baselines on one line: -120 and -130 both give
    // -1. The greatest key comes first because y grows upwards.
    for (const SetLetter& letter : set.letters) characters[std::round(letter.baseline / 125)].insert(letter.character);
    auto line = characters.begin();
    for (const std::string& expected : test.lines) {
      // An empty line has no letters and so no entry in the map. "first", "", "third" gives two
      // entries, while the count above still asks for three lines.
      if (expected.empty()) continue;
      ASSERT_NE(line, characters.end()) << test.text;
      // The lowest index on a line is where its text starts. In "one two  three" the second line
      // must start at 9; a space carried over from the break would make it 7 or 8.
      EXPECT_EQ(writeUtf8(text.substr(*line->second.begin(), readUtf8(expected).size())), expected);
      ++line;
    }
    EXPECT_EQ(line, characters.end()) << test.text;
  }
}

// The vowel in this Thai syllable is one character but is drawn as a ring above and a stroke
// behind, so two characters give three letters.
TEST_F(TextTest, LettersThatAreSetInTwoPiecesHaveBoth) {
  const Font font(packFont(U"ทำ"));
  const SetText set = setLine(font, "ทำ");
  EXPECT_EQ(set.letters.size(), 3);
  for (const SetLetter& letter : set.letters) EXPECT_NE(letter.glyph, 0);  // 0 is the mark for what is missing
}

TEST_F(TextTest, ArabicJoinsAndRunsFromTheRightAroundNumbers) {
  const Font font(packFont(U"بيت المستوى 12!"));
  const SetText word = setLine(font, "بيت"), alone = setLine(font, "ب");
  ASSERT_EQ(word.letters.size(), 3u);
  EXPECT_EQ(word.letters[0].character, 2u);  // its last letter stands at the left
  // At the start of a word the letter takes its joining form, which is another glyph than the one
  // it has when it stands alone.
  EXPECT_NE(word.letters[2].glyph, alone.letters[0].glyph);
  EXPECT_GT(word.letters[2].x, word.letters[0].x);

  const SetText level = setLine(font, "المستوى 12!");  // seen from the left: ! 1 2, then the word
  ASSERT_GE(level.letters.size(), 4u);
  // Letters are stored from left to right, while `character` counts in reading order: the word is
  // 0 to 6, the space 7, the digits 8 and 9, the exclamation mark 10.
  EXPECT_EQ(level.letters[0].character, 10u);
  EXPECT_EQ(level.letters[1].character, 8u);
  EXPECT_EQ(level.letters[2].character, 9u);
  EXPECT_EQ(level.letters.back().character, 0u);
}

// Each byte that belongs to no valid sequence gives a mark of its own: a three-byte character cut
// after two bytes gives two marks, an encoded surrogate three.
TEST_F(TextTest, BrokenBytesBecomeMarksAndTheRestStays) {
  const std::pair<const char*, std::u32string> cases[] = {
      {"caf\xC3\xA9", U"café"},
      {"a\xC3", U"a\uFFFD"},
      {"\xE2\x82x", U"\uFFFD\uFFFDx"},
      {"\xC0\x80", U"\uFFFD\uFFFD"},
      {"\xED\xA0\x80!", U"\uFFFD\uFFFD\uFFFD!"},
      {"\xF0\x9F\x98\x80", U"\U0001F600"},
      {"\xFF\xFE", U"\uFFFD\uFFFD"},
  };
  const Font font(packFont(U"caféx!"));
  for (const auto& [bytes, expected] : cases) {
    EXPECT_EQ(readUtf8(bytes), expected);
    // The font has neither the mark nor the emoji, so this also sets characters that were never
    // packed. Only getting through it counts.
    setLine(font, bytes);
  }
}

TEST_F(TextTest, WordsOnButtonsSideBySideHaveLettersOfOneSize) {
  auto font = std::make_shared<const Font>(packFont(U"abcdefghijklmnopqrstuvwxyz "));
  Label& word = makeLabel(font, {200, 60}, "go");
  Label& longer = makeLabel(font, {200, 60}, "just too long");
  auto& row = world().create("row").add<SameLetters>();
  row.labels = {&word, &longer};
  // The size that is really drawn, after shrinking.
  auto sizes = [&] { return std::pair(word.size() * word.shrunkTo(), longer.size() * longer.shrunkTo()); };
  step();
  EXPECT_EQ(sizes().first, sizes().second);
  EXPECT_LT(sizes().first, word.size());
  longer.setText("stop");
  step();
  EXPECT_EQ(sizes(), std::pair(word.size(), longer.size())) << "there is room for both again";
  longer.setText("just too long");
  longer.object().setActive(false);
  step();
  EXPECT_EQ(sizes().first, word.size()) << "it stands alone";
}

TEST_F(TextTest, LabelShrinksToItsRectangleButNotBelowSeventyPercent) {
  auto font = std::make_shared<const Font>(packFont(U"abcdefghijklmnopqrstuvwxyz "));
  struct Case {
    glm::vec2 room;
    const char* text;
    float least, most;
    bool fits;
  };
  const Case cases[] = {
      {{400, 60}, "short", 1, 1, true},
      {{200, 60}, "just too long", 0.71f, 0.95f, true},
      {{100, 60}, "never fits into this", 0.7f, 0.7f, false},
      {{200, 120}, "one two three four five", 0.7f, 1, true},
  };
  for (const Case& test : cases) {
    Label& label = makeLabel(font, test.room, test.text);
    EXPECT_EQ(label.fits(), test.fits) << test.text;
    EXPECT_GE(label.shrunkTo(), test.least - 0.001f) << test.text;
    EXPECT_LE(label.shrunkTo(), test.most + 0.001f) << test.text;
    // Corners are measured from the middle of the label, hence half the width, with 20 to spare
    // for the edges of a glyph.
    for (const LabelLetter& letter : label.letters()) {
      if (test.fits) EXPECT_LT(std::abs(letter.corners[0].x), test.room.x / 2 + 20);
    }
    EXPECT_FALSE(label.rebuild());  // nothing has changed since
    label.setText("other");
    EXPECT_TRUE(label.rebuild());
  }
}

TEST_F(TextTest, LettersOfAStrangeNameAppearWhenTheyAreDrawn) {
  auto font = std::make_shared<const Font>(
      packFont(U"abc", R"([{ "file": "noto/NotoSans-Bold.ttf" }, { "file": "missing.ttf" }])"));
  Label& label = makeLabel(font, {400, 60}, "aΩb\U000F0000");
  // Letters whose glyphs are not there yet already have their places in the line.
  ASSERT_EQ(label.letters().size(), 4u);
  EXPECT_TRUE(label.letters()[0].visible);
  // Waits in real time, for five seconds at most, and stops as soon as the letter shows.
  for (int i = 0; i < 500 && !label.letters()[1].visible; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    step();
  }
  EXPECT_TRUE(label.letters()[1].visible);
}

TEST_F(TextTest, DamagedFontsAreRefusedOrHarmless) {
  const std::string whole = packFont(U"aب");
  const Font none(PackedFont().write());
  EXPECT_TRUE(setLine(none, "text").letters.empty());
  // The stride keeps this to 400 places at most, however large the font: a million bytes are
  // visited every 2501.
  for (size_t place = 0; place < whole.size(); place += 1 + whole.size() / 400) {
    std::string flipped = whole;
    flipped[place] = char(~flipped[place]);
    // One copy has all bits of a single byte turned over, the other ends just before that byte.
    // Either may throw a std::exception or work, and asking for the glyphs reads their data too.
    for (const std::string& bytes : {flipped, whole.substr(0, place)}) {
      try {
        const Font font(bytes);
        for (const SetLetter& letter : setLine(font, "aب a").letters) font.glyph(letter.face, letter.glyph);
      } catch (const std::exception&) {
      }
    }
  }
}
