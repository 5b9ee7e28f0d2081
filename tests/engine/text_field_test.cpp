/*
 * Tests the editing of text at two levels. EditedText is driven directly with typed signs and
 * keys, to check limits, selection and letters made of several code points. TextField is then
 * driven through taps, drags, keys and composed input on a canvas, where the label shows the text
 * and the hint stands in while there is none. The field tests find their touch points from the
 * places of the letters that the label has laid out.
 */
#include "engine/canvas/text_field.h"
#include "canvas_world.h"
#include "engine/input/input.h"
#include "packer/font_builder.h"

namespace {

TEST(EditedTextTest, NoLetterIsEverCutInHalf) {
  struct Case {
    const char* what;
    // Counted in code points, and 0 means no limit.
    int limit;
    std::vector<std::u32string> steps;  // typed, or one key each
    std::u32string text;
    size_t caret;
  };
  // Each key is a text of one sign, so the loop below can tell it from typed text by comparing.
  const std::u32string back(1, U'\b'), next(1, char32_t(TextKey::EraseNext)), left(1, char32_t(TextKey::Left)),
      right(1, char32_t(TextKey::Right)), all(1, char32_t(TextKey::SelectAll));
  // Positions count code points, but steps go by whole letters. In the accent case the text has
  // six code points; left goes from 6 to 5, and erasing back takes both the accent and its e,
  // which leaves the caret at 3. With a limit of 3 the second flag would need four code points, so
  // it stays out whole.
  const Case cases[] = {
      {"plain", 0, {U"Zoe", left, U"i"}, U"Zoie", 3},
      {"an accent goes with its letter", 0, {U"cafe\u0301s", left, back}, U"cafs", 3},
      {"so does a vowel sign", 0, {U"ที่", back}, U"", 0},
      {"a family is one picture", 0, {U"a👩\u200D👩\u200D👧", left, back}, U"👩\u200D👩\u200D👧", 0},
      {"two letters are one flag", 0, {U"🇫🇷🇩🇪", left, next}, U"🇫🇷", 2},
      {"a flag that doesn't fit stays out", 3, {U"🇫🇷🇩🇪"}, U"🇫🇷", 2},
      {"the limit holds in the middle, too", 4, {U"abcd", left, left, U"xy"}, U"abcd", 2},
      {"typing takes the place of what is selected", 4, {U"abcd", all, U"xyz"}, U"xyz", 3},
      {"an arrow leaves a selection at its end", 0, {U"abcd", left, all, right, U"!"}, U"abcd!", 5},
      {"signs without a picture stay out", 0, {U"a\tb\n"}, U"ab", 2},
  };
  for (const Case& c : cases) {
    EditedText text;
    text.setLimit(c.limit);
    for (const std::u32string& step : c.steps) {
      if (step == back || step == next) {
        text.erase(step == next);
      } else if (step == left || step == right) {
        text.moveBy(step == left ? -1 : 1);
      } else if (step == all) {
        text.select(0, text.text().size());
      } else {
        text.type(step);
      }
    }
    EXPECT_EQ(text.text(), c.text) << c.what;
    EXPECT_EQ(text.caret(), c.caret) << c.what;
  }
}

class TextFieldTest : public CanvasWorld {
 protected:
  void SetUp() override {
    CanvasWorld::SetUp();
    // Built at the first test that needs it and shared by the rest, as it is the same for all.
    static const auto font = [] {
      std::vector<std::string> problems;
      Json recipe = parseJson(
          R"({"faces": [{"file": "quicksand/Quicksand-Bold.ttf"}, {"file": "noto/NotoKufiArabic-Bold.ttf"}]})");
      return std::make_shared<const Font>(buildFont(recipe, U"Captain Rubyoe!xبيت12", problems));
    }();
    setDefaultFont(font);
    object = show(R"({"name": "field", "size": [460, 80], "TextField": {"label": "label", "hint": "hint"},
      "children": [{"name": "label", "size": [440, 60], "Label": {"wraps": false}}, {"name": "hint"}]})");
    field = object->get<TextField>();
  }
  void TearDown() override {
    // The default font is global and must not stay set for other tests.
    setDefaultFont(nullptr);
    CanvasWorld::TearDown();
  }
  /// The screen point between two letters, a little above the line.
  glm::vec2 between(size_t place) {
    const auto& letters = object->find("label")->get<Label>()->letters();
    // Either neighbor of the gap will do. The one before it ends there and the one after it begins
    // there; for a letter that runs backwards, left and right change places. In "Captain Ruby"
    // place 7 is the right edge of the n or the left edge of the space.
    for (const LabelLetter& letter : letters) {
      const bool after = letter.character == place;
      if (!after && letter.character + 1 != place) continue;
      const float x = after == letter.backwards ? letter.right : letter.left;
      return canvasToScreen(object->find("label")->toWorld({x, letter.baseline + 5, 0}));
    }
    // Without a letter beside the place, a point of the field itself has to do.
    return screenPointOf(*object);
  }
  std::string selected() { return writeUtf8(field->edited().selected()); }

  Ref<Object> object;
  Ref<TextField> field;
};

TEST_F(TextFieldTest, FingersPlaceTheCaretAndSelect) {
  field->setText("Captain Ruby");
  tap(between(7));
  EXPECT_TRUE(field->isEditing());
  typeText("!");
  EXPECT_EQ(field->text(), "Captain! Ruby");
  typeText("\b");
  // Enough time passes that the earlier tap doesn't count together with the next two.
  runFor(1);

  tap(between(10));  // twice: the word
  tap(between(10));
  EXPECT_EQ(selected(), "Ruby");
  // "Ruby" spans 8 to 12, and the finger lands at 9, nearer to its start. That end moves to 5,
  // while the 12 stays.
  drag(between(9), between(5));  // its nearer end follows the finger
  EXPECT_EQ(selected(), "in Ruby");
  // Now 11 is nearer to the end at 12, which moves to 10 and leaves 5 to 10 selected.
  drag(between(11), between(10));
  EXPECT_EQ(selected(), "in Ru");
  // Typing replaces those five signs, so "Capta" and "by" close around the x.
  typeText("x");
  EXPECT_EQ(field->text(), "Captaxby");

  runFor(1);
  input().down(1, between(2));  // so does a long press
  runFor(0.6);
  input().up(1, between(2));
  step();
  EXPECT_EQ(selected(), "Captaxby");
  // Home gives up the selection and goes to the front. After Selecting the arrow extends a
  // selection instead of just moving, so Cut takes the C.
  typeText({TextKey::Home, TextKey::Selecting, TextKey::Right, TextKey::Cut});
  EXPECT_EQ(field->text(), "aptaxby");
}

TEST_F(TextFieldTest, ArrowsFollowTheEyeWhereATextRunsFromTheRight) {
  field->setText("بيت");
  // The end of this text is its left edge, so the right arrow leads back towards its start, from 3
  // to 2.
  tap(between(3));
  EXPECT_EQ(field->edited().caret(), 3u);
  typeText({TextKey::Right});
  EXPECT_EQ(field->edited().caret(), 2u);
  typeText({TextKey::Left});
  EXPECT_EQ(field->edited().caret(), 3u);
  EXPECT_LT(between(3).x, between(0).x);
}

TEST_F(TextFieldTest, SignsThatAreStillComposedAreShownButNotTakenYet) {
  tap(object);
  input().compose("ni");
  step();
  EXPECT_EQ(field->text(), "");
  EXPECT_EQ(object->find("label")->get<Label>()->text(), "ni");
  // The hint has to go as soon as something is shown, though the text itself is still empty.
  EXPECT_FALSE(object->find("hint")->isActive());
  // The composed signs are withdrawn before the finished one is typed, or both would be shown.
  input().compose("");
  typeText("你");
  EXPECT_EQ(field->text(), "你");
}

TEST_F(TextFieldTest, ALongTextMovesAlongWithItsCaret) {
  field->setText(std::string(60, 'a'));
  tap(object);
  const Ref<Object> label = object->find("label");
  // The label stands far to the left when the caret is at the end and far to the right when it is
  // at the start. The second End checks that it also finds its way back.
  for (char key : {TextKey::End, TextKey::Home, TextKey::End}) {
    typeText({key});
    const float place = object->toLocal(label->toWorld({0, 0, 0})).x;
    EXPECT_EQ(place < -100, key == TextKey::End) << place;
    EXPECT_GT(std::abs(place), 100);
  }
  field->setText("a");
  step();
  // A text that fits needs no shift, so nothing of the long one's may remain.
  EXPECT_EQ(label->anchoredPosition().x, 0);
}

}  // namespace
