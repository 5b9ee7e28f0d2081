/*
 * Edits a text from keyboard input, for one field at a time: the one in writtenIn. Its update()
 * feeds typed characters to _edited, and showText() copies the result to _text and, with the
 * unfinished composition put in at the caret, to the label. Touches become character places
 * through placeAt(), which compares them with the caret points that footAt() reads from the
 * label's letters. Each frame late() shifts the label to keep the caret inside, and paint() draws
 * selection, composition and caret from the same letters.
 */
#include "engine/canvas/text_field.h"

#include <cmath>

#include "engine/canvas/canvas.h"
#include "engine/drawing/painter.h"
#include "engine/input/input.h"
#include "engine/time/clock.h"

namespace {

Ref<TextField> writtenIn;  // the one that has the keyboard

constexpr double LongPress = 0.5, DoubleTap = 0.35, Blink = 1.06;  // seconds
constexpr float CaretWidth = 0.07f, Below = 0.22f, Above = 0.86f;  // shares of the letters' size

double now() { return gameClock().realSeconds(); }

}  // namespace

// --- the text ---

void TextField::created() {
  // late() adds its shift to this place, so it has to be read before the label is first shifted.
  if (_label) _labelPlace = _label->object().anchoredPosition();
  setLimit(_limit);
}

void TextField::setText(const std::string& text) {
  _edited.setText(readUtf8(text));
  showText();
}

void TextField::setLimit(int characters) {
  _limit = characters;
  // The text goes in again before the limit is set; this also fills _edited from _text when
  // created() calls.
  _edited.setText(readUtf8(_text));
  _edited.setLimit(characters);
  showText();
}

/// Spaces stay as wide at a line's end as elsewhere, or the caret would not move with them.
void TextField::showText() {
  // _text holds only what is really entered; the composition goes to the label alone.
  _text = writeUtf8(_edited.text());
  std::u32string shown = _edited.text();
  shown.insert(_edited.caret(), readUtf8(_composed));
  std::replace(shown.begin(), shown.end(), U' ', U'\u00A0');
  if (_label) _label->setText(writeUtf8(shown));
  if (_hint) _hint->setActive(shown.empty() && !isEditing());  // the caret would stand in it
  // Restarts the blink, so the caret shows right after a change.
  _changedAt = now();
}

// --- the keyboard ---

bool TextField::isEditing() const { return writtenIn.get() == this; }

void TextField::edit() {
  if (isEditing()) return;
  // The other field has to finish first: its leave() clears writtenIn and closes the keyboard,
  // which would undo the lines below.
  if (writtenIn) writtenIn->finish();
  writtenIn = this;
  _edited.moveTo(_edited.text().size());
  showText();
  openKeyboard(canvasToScreen(object().position()));
}

void TextField::leave() {
  // Cleared before showText(), which shows the hint of an empty field only when nobody is editing
  // it.
  writtenIn = nullptr;
  closeKeyboard();
  _composed.clear();
  _edited.moveTo(_edited.text().size());
  showText();
}

void TextField::finish() {
  if (!isEditing()) return;
  leave();
  // Comes last, so a listener finds the field already left, and another finish() from there does
  // nothing.
  onFinished(_text);
}

void TextField::disabled() {
  if (isEditing()) leave();  // nobody is told: whoever asked may be closing
  Graphic::disabled();
}

void TextField::take(char32_t typed) {
  // The Selecting key is a prefix: it holds for the one key that follows, and any key uses it up.
  const bool selects = std::exchange(_selects, false);
  const std::string selected = writeUtf8(_edited.selected());
  auto step = [&](int letters) {  // to where the arrow points, whichever way the text runs there
    bool backwards = false;
    for (const LabelLetter& letter : _label ? _label->letters() : std::vector<LabelLetter>()) {
      // Looks for the character that the caret stands behind: with the caret at 3 that is
      // character 2, and at 0 the first one stands in.
      if (letter.character + 1 == std::max(_edited.caret(), size_t(1))) backwards = letter.backwards;
    }
    _edited.moveBy(backwards ? -letters : letters, selects);
  };
  switch (typed) {
    case TextKey::Selecting:
      _selects = true;
      break;
    case TextKey::Left:
      return step(-1);
    case TextKey::Right:
      return step(1);
    case TextKey::Home:
      return _edited.moveTo(0, selects);
    case TextKey::End:
      return _edited.moveTo(_edited.text().size(), selects);
    case TextKey::SelectAll:
      return _edited.select(0, _edited.text().size());
    case TextKey::Erase:
      return _edited.erase();
    case TextKey::EraseNext:
      return _edited.erase(true);
    case TextKey::Copy:
    case TextKey::Cut:
      // Without a selection, copying leaves the clipboard as it was.
      if (selected.empty()) return;
      copyText(selected);
      if (typed == TextKey::Cut) _edited.erase();
      return;
    default:
      _edited.type({&typed, 1});
  }
}

void TextField::update() {
  if (!isEditing()) return;
  if (_isHeld && now() - _pressedAt >= LongPress) {
    // With _isTap cleared, lifting the finger after a long press is no click, which would move the
    // caret and lose the selected word.
    _isHeld = _isTap = false;
    _edited.selectWord(placeAt(_pressedPoint));
  }
  // A press outside ends the editing and drops this frame's characters; an Enter drops only those
  // after it.
  bool over = input().wentDown() && !isHitAt(screenToLocal(object(), input().position()));
  for (char32_t typed : readUtf8(input().typed())) {
    if (typed == TextKey::Enter) over = true;
    if (!over) take(typed);
  }
  // A moved caret or a changed composition needs a new picture as well, but onChanged is called
  // only when the entered text differs.
  if (!input().typed().empty() || _composed != input().composed()) {
    _composed = input().composed();
    const std::string before = _text;
    showText();
    if (_text != before) onChanged(_text);
  }
  if (over) finish();
}

// --- fingers ---

void TextField::pressed(const PointerEvent& event) {
  _pressedAt = now();
  _pressedPoint = event.position;
  _isHeld = _isTap = true;
}

void TextField::clicked(const PointerEvent& event) {
  if (!_isTap) return;
  // Has to come before the caret is placed, as it moves the caret to the text's end.
  edit();
  // _tappedAt takes this tap's time as the previous one is read: a gap of 0.2 seconds selects the
  // word, one of 0.5 moves the caret.
  const bool again = now() - std::exchange(_tappedAt, now()) < DoubleTap;
  const size_t place = placeAt(event.position);
  again ? _edited.selectWord(place) : _edited.moveTo(place);
  _changedAt = now();
}

void TextField::beginDrag(const PointerEvent& event) {
  _isHeld = _isTap = false;
  if (!_edited.isAnySelected()) return;
  const size_t begin = _edited.begin(), end = _edited.end();
  // Compares with the selection's middle without halving: from 2 to 8, a press at 4 gives 8 < 10
  // and takes the beginning. The press point counts, because the finger has already moved on when
  // a drag begins.
  const bool nearBegin = placeAt(event.pressPosition) * 2 < begin + end;
  nearBegin ? _edited.select(end, begin) : _edited.select(begin, end);  // the caret is the end that moves
}

void TextField::drag(const PointerEvent& event) {
  const size_t place = placeAt(event.position);
  const bool selects = _edited.isAnySelected();
  // An empty selection would count as none, and the rest of the drag would move a bare caret.
  if (selects && (place == _edited.begin() || place == _edited.end())) return;  // the ends never meet
  _edited.moveTo(place, selects);
  _changedAt = now();
}

// --- where letters lie ---

glm::vec2 TextField::footAt(size_t place) const {
  // Gives the caret's point on the baseline in the label's own space; callers make sure that there
  // is a label.
  const std::vector<LabelLetter>& letters = _label->letters();
  const size_t last = std::max(place, size_t(1)) - 1;  // the character that the caret stands behind, or the first one
  const LabelLetter* beside = nullptr;
  for (const LabelLetter& letter : letters) {
    // A character without a letter of its own falls back to the nearest one before it.
    if (letter.character <= last && (!beside || letter.character > beside->character)) beside = &letter;
  }
  if (!beside) {
    const Rectangle area = _label->object().rectangle();
    // With no letter to stand beside, the label's alignment places the caret, leaving room for a
    // capital's height.
    return area.min + (area.size() - glm::vec2(0, letterSize() * Font::CapHeight)) * _label->align();
  }
  // One picture may stand for several characters, and one character have several.
  size_t next = _edited.text().size() + readUtf8(_composed).size();
  float left = beside->left, right = beside->right;
  for (const LabelLetter& letter : letters) {
    if (letter.character > beside->character) next = std::min(next, size_t(letter.character));
    if (letter.character == beside->character)
      left = std::min(left, letter.left), right = std::max(right, letter.right);
  }
  // If one picture stands for characters 4 to 6, next is 7, and place 5 lies a third of the way
  // across it. Place 0 gives a share of 0, the first letter's leading edge.
  const float share = float(place - beside->character) / float(next - beside->character);
  return {beside->backwards ? glm::mix(right, left, share) : glm::mix(left, right, share), beside->baseline};
}

size_t TextField::placeAt(glm::vec2 screenPoint) const {
  if (!_label) return 0;
  // Only the horizontal distance counts; of two places equally near, the earlier one wins, and an
  // empty text gives 0.
  const float x = screenToLocal(_label->object(), screenPoint).x;
  size_t nearest = 0;
  for (size_t place = 1; place <= _edited.text().size(); ++place) {
    if (std::abs(footAt(place).x - x) < std::abs(footAt(nearest).x - x)) nearest = place;
  }
  return nearest;
}

/// A text that is longer than its field moves along with the caret.
void TextField::late() {
  if (!_label) return;
  float shift = 0;
  _label->letters();  // as they are now
  if (!_label->fits()) {
    const Rectangle area = _label->object().rectangle();
    // While nobody edits, the text's start is what stays in view.
    const float x = footAt(isEditing() ? _edited.caret() : 0).x;
    // Starts from the last shift, so the text moves no further than the caret needs: in an area
    // from 0 to 200, a caret at 260 turns a shift of 0 into -60, and a text that fits goes back to
    // 0.
    shift = std::clamp(_shift, area.min.x - x, area.max.x - x);
  }
  if (shift != _shift) _label->object().setAnchoredPosition(_labelPlace + glm::vec2(_shift = shift, 0));
}

// --- the picture ---

namespace {

/// A round handle with a soft edge.
void paintDisc(Painter& painter, const Object& space, glm::vec2 middle, float radius, const Colour& colour) {
  constexpr int Corners = 20;
  const uint32_t full = colour.packed(), none = colour.withAlpha(0).packed();
  auto at = [&](int corner, float radius) {
    const float angle = float(corner) * 2 * glm::pi<float>() / Corners;
    return space.toWorld({middle + radius * glm::vec2(std::cos(angle), std::sin(angle)), 0});
  };
  std::vector<PaintVertex> quads;
  for (int corner = 0; corner < Corners; ++corner) {
    const glm::vec3 first = at(corner, radius), second = at(corner + 1, radius);
    quads.insert(quads.end(), {{space.toWorld({middle, 0}), {}, full}, {first, {}, full}, {second, {}, full}});
    // Repeating the third corner turns this quad into one triangular slice of the disc.
    quads.push_back(quads.back());
    // The soft edge: a ring 1.5 units wide that fades from the full colour to none.
    quads.insert(quads.end(), {{first, {}, full},
                               {at(corner, radius + 1.5f), {}, none},
                               {at(corner + 1, radius + 1.5f), {}, none},
                               {second, {}, full}});
  }
  painter.quads(nullptr, quads.data(), quads.size());
}

}  // namespace

void TextField::paint(Painter& painter, float alpha) {
  if (!isEditing() || !_label) return;
  const float size = letterSize();
  const Object& space = _label->object();
  const Colour colour = _colour.withAlpha(_colour.a * alpha);
  auto slab = [&](glm::vec2 low, glm::vec2 high, const Colour& colour) {
    const glm::vec2 ends[4] = {low, {low.x, high.y}, high, {high.x, low.y}};
    PaintVertex corners[4];
    for (int i = 0; i < 4; ++i) corners[i] = {space.toWorld({ends[i], 0}), {0, 0}, colour.packed()};
    painter.quad(nullptr, corners);
  };
  // Draws the upright line at a place and returns its foot, from which a selection's handle is
  // hung.
  auto stem = [&](size_t place) {
    const glm::vec2 foot = footAt(place);
    slab(foot - size * glm::vec2(CaretWidth / 2, Below), foot + size * glm::vec2(CaretWidth / 2, Above), colour);
    return foot;
  };

  const size_t composed = readUtf8(_composed).size(), begin = _edited.begin(), end = _edited.end();
  for (const LabelLetter& letter : _label->letters()) {
    const glm::vec2 low(letter.left, letter.baseline), high(letter.right, letter.baseline);
    // With nothing selected, begin equals end and this never holds, so the letters of the
    // composition get their underline below. With the caret at 3 and two composed characters,
    // letters 3 and 4 are underlined and the caret stands at 5.
    if (letter.character >= begin && letter.character < end) {
      slab(low - glm::vec2(0, size * Below), high + glm::vec2(0, size * Above), colour.withAlpha(colour.a * 0.25f));
    } else if (letter.character >= begin && letter.character < begin + composed) {
      slab(low - glm::vec2(0, size * 0.16f), high - glm::vec2(0, size * 0.11f), colour);
    }
  }
  if (_edited.isAnySelected()) {
    for (size_t place : {begin, end}) {
      // The disc's middle lies 0.36 of the letters' size below the baseline and its top at 0.19,
      // so it overlaps the stem, which ends at 0.22.
      paintDisc(painter, space, stem(place) - glm::vec2(0, size * (Below + 0.14f)), size * 0.17f, colour);
    }
  } else if (std::fmod(now() - _changedAt, Blink) < Blink / 2) {
    stem(begin + composed);
  }
}
