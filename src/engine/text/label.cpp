/*
 * Sets a text into its object's rectangle and draws its letters as quads from the font's pages.
 * The setters mostly only mark the layout as stale; the work waits for `rebuild`, which `letters`
 * and `paint` call themselves. `layOut` shapes the text once, sets it at smaller and smaller sizes
 * until it fits, and keeps for each letter its corners and, at the same index, its piece of
 * texture. Whoever bends a text asks `rebuild` whether the letters are new, takes them from
 * `letters` and hands them back through `setLetters`.
 */
#include "engine/text/label.h"

#include "engine/bundles/bundle.h"
#include "engine/object/component_class.h"
#include "engine/object/world.h"
#include "engine/text/same_letters.h"

namespace {

/// Parts of a distance field's reach for a share of the letter's size.
constexpr float fieldShare(float em) { return em * Font::Em / Font::Spread; }

// Static inside the function, so that looks can be added while other globals are still being set
// up.
std::map<std::string, LabelLook>& looks() {
  static std::map<std::string, LabelLook> looks;
  return looks;
}

// With 40 texels to the em and a reach of 8, a share of the em counts five times in the field:
// 0.022 em give a dilation of 0.11, a rim of 0.05 em an outline of 0.25.
LetterStyle styleOf(const LabelLook& look) {
  LetterStyle style;
  style.dilation = fieldShare(0.022f);
  if (look.rim > 0) {
    style.outlineWidth = style.underlayDilation = fieldShare(look.rim);
    style.outlineColour = style.underlayColour = look.rimColour;
    style.underlayOffset = {0, -fieldShare(0.03f)};
  }
  return style;
}

}  // namespace

void addLabelLook(const std::string& name, const LabelLook& look) { looks()[name] = look; }

// The look only fills in what still has its default value. A label that names the default colour
// outright therefore gets the look's colour all the same.
void Label::created() {
  auto found = looks().find(_look);
  const LabelLook look = found == looks().end() ? LabelLook() : found->second;
  if (_style == LetterStyle()) _style = styleOf(look);
  if (_colour == Colour()) _colour = look.colour;
}

const Font* Label::font() const { return _font ? _font.get() : defaultFont().get(); }

// Zero stands for "not given", so a label cannot ask for no spacing where the default has some.
// The default spacing goes with the default font; a label with its own font starts from none.
TextSpacing Label::spacing() const {
  const TextSpacing usual = _font ? TextSpacing() : defaultSpacing();
  return {_letterSpacing != 0 ? _letterSpacing : usual.letter, _wordSpacing != 0 ? _wordSpacing : usual.word,
          _lineSpacing != 0 ? _lineSpacing : usual.line};
}

// Another text or size may change `preferredSize` too, so the world hears of it when the object is
// a rectangle.
void Label::touch() {
  _valid = false;
  if (object().isRectangle()) world().noteLayout(object());
}

void Label::setText(std::string text) {
  if (text == _text) return;
  _text = std::move(text);
  touch();
}
void Label::setSize(float size) { _size = size, touch(); }
// The limit plays no part in `preferredSize`, so the letters are set anew but no layout is noted,
// unlike in `touch`.
void Label::setLargest(float size) {
  if (size != std::exchange(_largest, size)) _valid = false;
}
void Label::setSmallest(float share) {
  if (share != std::exchange(_smallest, share)) _valid = false;
}
void Label::setFont(std::shared_ptr<const Font> font) { _font = std::move(font), touch(); }
void Label::setWraps(bool wraps) { _wraps = wraps, touch(); }
void Label::setSpacing(float letter, float word, float line) {
  _letterSpacing = letter, _wordSpacing = word, _lineSpacing = line;
  touch();
}

// Only the dilation enters the letter spacing in `setting`. The rest of the style is first read in
// `paint`, so a new outline leaves the letters, bent or not, where they are.
void Label::setStyle(const LetterStyle& style) {
  if (style.dilation != _style.dilation) touch();
  _style = style;
}

// A dilation of 0.11 is 0.022 em at each edge and adds 3.3 hundredths between letters. Lines are
// balanced only when the text is centred.
TextSetting Label::setting(float size, float width) const {
  const float fatter = _style.dilation * Font::Spread / Font::Em;  // letters that grow keep their distance
  const TextSpacing between = spacing();
  return {.size = size,
          .width = width,
          .letterSpacing = between.letter + fatter * 150,
          .wordSpacing = between.word,
          .lineSpacing = between.line,
          .align = _align.x,
          .balanced = _align.x == 0.5f};
}

namespace {

/// Only while a label is laid out; the memory serves them all, since some change in every frame.
const ShapedText& shaped(const Font& font, const std::string& text) {
  // The result is overwritten by the next call on the same thread, so it must be used up before
  // another label is shaped.
  thread_local std::u32string characters;
  thread_local ShapedText shaped;
  readUtf8(text, characters);
  shaped.shape(font, characters);
  return shaped;
}

}  // namespace

// Reckons with the full size, without any shrinking. The width is rounded up so that the text does
// not break when it is given just that much. One line at size 36 is 25.2 high from its baseline to
// the top of its capitals; 19.8 more make the 45 of a whole line.
glm::vec2 Label::preferredSize(float width) const {
  const Font* font = this->font();
  if (!font) return {0, _size};
  const SetText set = shaped(*font, _text).set(setting(_size, _wraps ? width : 0));
  return {std::ceil(set.size.x), set.size.y + _size * (Font::LineHeight - Font::CapHeight)};
}

glm::vec2 Label::room() const { return object().isRectangle() ? object().size() : glm::vec2(0); }

// The default font, its spacing, the font's version and the rectangle can change without a call to
// this label, so they are compared with what the last layout used.
bool Label::isSettled() const {
  const Font* font = this->font();
  return _valid && room() == _laidOutFor && _laidOutWith == (font ? font->version() : 0) &&
         _laidOutSpacing == spacing();
}

// `layOut` reads its room from `_laidOutFor`, which therefore has to be set first. The flag is
// cleared by asking, so a second call without a change returns false.
bool Label::rebuild() {
  if (!isSettled()) {
    _laidOutFor = room();
    layOut();
    _changedForBending = true;
  }
  return std::exchange(_changedForBending, false);
}

void Label::layOut() {
  const Font* font = this->font();
  _valid = true;
  // Noted before any glyph is fetched: one that the worker finishes meanwhile changes the version,
  // and the label is laid out again.
  _laidOutWith = font ? font->version() : 0;
  _laidOutSpacing = spacing();
  _letters.clear();
  _quads.clear();
  if (!font || _text.empty()) return;

  const ShapedText& text = shaped(*font, _text);
  const glm::vec2 room = _laidOutFor;
  thread_local SetText best;
  // Leaves its try in `_shrunkTo` and `best`, so the last one is used even if it does not fit. A
  // room of zero takes everything. A rectangle lower than the text's size still accepts one line,
  // and half a unit is allowed for rounding.
  auto fitsAt = [&](float share) {
    _shrunkTo = share;
    text.set(setting(_size * share, _wraps ? room.x : 0), best);
    float hanging = _size * share * 0.25f;  // letters reach below the last baseline
    return room == glm::vec2(0) ||
           (best.size.x <= room.x + 0.5f && best.size.y + hanging <= std::max(room.y, _size) + 0.5f);
  };
  // Goes from 1 in steps of 0.05 down to `_smallest`; the 0.001 keeps rounding from adding one
  // more try. A limit of 24 on a size of 36 starts at 0.67, which is below 0.7 already and is not
  // lowered further.
  _fits = fitsAt(_largest > 0 ? std::min(1.0f, _largest / _size) : 1);
  while (!_fits && _shrinks && _shrunkTo > _smallest + 0.001f) _fits = fitsAt(std::max(_smallest, _shrunkTo - 0.05f));

  const float size = _size * _shrunkTo, scale = size / Font::Em;
  Rectangle area = object().rectangle();
  // The letters are already aligned within this width, so only the difference to the room is left
  // to share out. An unwrapped, centred line of 60 in a room of 100 starts 20 from the left; one
  // of 140 sticks out by 20 on both sides.
  float lineRoom = std::max(_wraps ? room.x : 0, best.size.x);
  float left = area.min.x + (room.x - lineRoom) * _align.x;
  // The set height runs from the top of the first capitals to the last baseline. Aligned to the
  // bottom, that baseline lies on the rectangle's lower edge and tails hang below it.
  float firstBaseline = area.max.y - (room.y - best.size.y) * (1 - _align.y) - size * Font::CapHeight;
  for (const SetLetter& letter : best.letters) {
    const Glyph* glyph = font->glyph(letter.face, letter.glyph);
    LabelLetter& out = _letters.emplace_back();
    out.character = letter.character;
    out.baseline = firstBaseline + letter.baseline;
    out.left = left + letter.left, out.right = left + letter.right;
    out.backwards = letter.backwards;
    out.visible = glyph && glyph->page >= 0;
    // Letters without a picture get an entry as well, or the indices of `_quads` and `_letters`
    // would drift apart.
    Quad& quad = _quads.emplace_back(Quad{-1, {}, {}});
    if (!out.visible) continue;
    quad = {glyph->page, glyph->textureMin, glyph->textureMax};
    glm::vec2 origin(left + letter.x, out.baseline), low = origin + glyph->low * scale,
                                                     high = origin + glyph->high * scale;
    out.corners[0] = {low, 0};
    out.corners[1] = {low.x, high.y, 0};
    out.corners[2] = {high, 0};
    out.corners[3] = {high.x, low.y, 0};
  }
}

// This takes the news of a change with it: whoever needs it has to call `rebuild` first.
const std::vector<LabelLetter>& Label::letters() {
  rebuild();
  return _letters;
}

// Letters taken before the text changed may no longer match the quads, so another count is
// ignored. Bent corners last until the next layout.
void Label::setLetters(const std::vector<LabelLetter>& letters) {
  if (letters.size() == _letters.size()) _letters = letters;
}

void Label::paint(Painter& painter, float alpha) {
  if (rebuild()) _changedForBending = true;  // whoever bends it still has to know
  const Font* font = this->font();
  if (!font || _letters.empty()) return;
  // One memory for all labels, so painting belongs on one thread.
  static std::vector<PaintVertex> corners;
  const glm::mat4& place = object().worldMatrix();
  const uint32_t colour = _colour.withAlpha(_colour.a * alpha).packed();
  // Each round draws one stretch of letters from the same page and leaves `next` at the first
  // letter of another. Pages 0, 0, 1, 0 make three calls, which keeps the letters in their order.
  // Where only unseen letters are left, `page` stays -1 and nothing is drawn.
  for (size_t next = 0; next < _letters.size();) {
    corners.clear();
    int page = -1;
    for (; next < _letters.size(); ++next) {
      const Quad& quad = _quads[next];
      if (quad.page < 0 || !_letters[next].visible) continue;
      if (page >= 0 && quad.page != page) break;
      page = quad.page;
      // In the order of a letter's corners: bottom left, top left, top right, bottom right.
      const glm::vec2 textures[4] = {quad.textureMin,
                                     {quad.textureMin.x, quad.textureMax.y},
                                     quad.textureMax,
                                     {quad.textureMax.x, quad.textureMin.y}};
      for (int corner = 0; corner < 4; ++corner) {
        corners.push_back({glm::vec3(place * glm::vec4(_letters[next].corners[corner], 1)), textures[corner], colour});
      }
    }
    if (page >= 0) painter.letters(font->page(page), corners.data(), corners.size(), _style);
  }
}

void registerText() {
  componentClasses().add<Label>("Label");
  componentClasses().add<SameLetters>("SameLetters");
  addAssetReader("font", [](std::string_view bytes, Bundle&) { return std::make_shared<const Font>(bytes); });
}
