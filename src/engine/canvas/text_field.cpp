#include "engine/canvas/text_field.h"

#include "engine/canvas/canvas.h"
#include "engine/drawing/painter.h"
#include "engine/input/input.h"

namespace {
Ref<TextField> edited;  // the one that has the keyboard
}

bool TextField::isEditing() const { return edited.get() == this; }

void TextField::setText(const std::string& text) {
  std::u32string characters = readUtf8(text);
  if (_limit > 0 && characters.size() > size_t(_limit)) characters.resize(size_t(_limit));
  _text = writeUtf8(characters);
  if (_label) _label->setText(_text);
  if (_hint) _hint->setActive(_text.empty());
}

void TextField::edit() {
  if (isEditing()) return;
  if (edited) edited->finish();
  edited = this;
}

void TextField::finish() {
  if (!isEditing()) return;
  edited = nullptr;
  onFinished(_text);
}

void TextField::disabled() {
  if (isEditing()) edited = nullptr;  // nobody is told: whoever asked may be closing
  Graphic::disabled();
}

void TextField::update() {
  if (!isEditing()) return;
  std::u32string characters = readUtf8(_text);
  bool over = input().wentDown() && !isHitAt(screenToLocal(object(), input().position()));
  for (char32_t typed : readUtf8(input().typed())) {
    if (typed == U'\n') over = true;
    if (typed == U'\b' && !characters.empty()) characters.pop_back();
    if (typed >= U' ') characters.push_back(typed);
  }
  if (std::string before = _text, text = writeUtf8(characters); text != before) {
    setText(text);
    if (_text != before) onChanged(_text);
  }
  if (over) finish();
}

/// A cursor behind the last letter.
void TextField::paint(Painter& painter, float alpha) {
  if (!isEditing() || !_label) return;
  constexpr float Wide = 0.07f, Below = 0.2f, Above = 0.85f, Space = 0.27f;  // shares of the letters' size
  const float size = _label->size() * _label->shrunkTo();
  const Rectangle area = _label->object().rectangle();
  const glm::vec2 spare = area.size() - glm::vec2(0, size * Font::CapHeight);
  glm::vec2 place = area.min + spare * _label->align();
  for (const LabelLetter& letter : _label->letters()) {
    if (letter.visible) place = {letter.corners[2].x + size * Wide, letter.baseline};
  }
  size_t lastLetter = _text.find_last_not_of(' ');  // spaces at a line's end take no room in a label
  place.x += size * Space * float(_text.size() - (lastLetter == std::string::npos ? 0 : lastLetter + 1));

  const uint32_t colour = _colour.withAlpha(_colour.a * alpha).packed();
  const glm::vec2 low = place - glm::vec2(0, size * Below), high = place + glm::vec2(size * Wide, size * Above);
  const glm::vec2 ends[4] = {low, {low.x, high.y}, high, {high.x, low.y}};
  PaintVertex corners[4];
  for (int i = 0; i < 4; ++i) corners[i] = {_label->object().toWorld({ends[i], 0}), {0, 0}, colour};
  painter.quad(nullptr, corners);
}
