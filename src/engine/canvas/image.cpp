/*
 * Draws a sprite or a plain colour as one quad, or as up to nine when the sprite stretches between
 * fixed borders. Painting first settles the area, then cuts it along x and y separately, trims the
 * cuts of one axis for a partial fill, and combines both axes into quads in world space. Hit tests
 * and the report of what the image hides are separate from painting and keep no state between
 * calls.
 */
#include "engine/canvas/image.h"

#include "engine/canvas/canvas.h"
#include "engine/drawing/painter.h"

// Text that names neither direction reads as None, so a typing error shows the whole image.
void JsonConverter<FillDirection>::read(const Json& json, FillDirection& value) {
  std::string text = toText(json);
  value = text == "horizontal" ? FillDirection::Horizontal
          : text == "vertical" ? FillDirection::Vertical
                               : FillDirection::None;
}
Json JsonConverter<FillDirection>::write(const FillDirection& value) {
  // Indexed by the enum's value, so the order has to follow the declaration of FillDirection.
  static constexpr const char* Names[] = {"none", "horizontal", "vertical"};
  return Names[int(value)];
}

// Happens once, at creation; setSprite leaves the size alone, so a later sprite of another size
// needs its own call to setNativeSize.
void Image::created() {
  if (_native) setNativeSize();
}

void Image::setNativeSize() {
  if (_sprite) object().setSize(_sprite->size);
}

bool Image::isHitAt(glm::vec2 point) const { return hitFilter ? hitFilter(point) : Graphic::isHitAt(point); }

std::optional<Rectangle> Image::hiddenPart() const {
  // Whatever could let something behind show through rules the image out, including a custom
  // material, whose output is not known here. The alpha of groups above is not considered.
  const bool isWhole = (!_sprite || _sprite->isOpaque) && _colour.a >= 1 && !material && !_keepShape &&
                       _direction == FillDirection::None;
  if (!isWhole) return std::nullopt;
  glm::vec3 corners[4];
  object().worldCorners(corners);
  // Exact comparison: the slightest tilt gives no rectangle, which costs some drawing but hides
  // nothing wrongly.
  const bool isUpright = corners[0].x == corners[1].x && corners[1].y == corners[2].y;
  if (!isUpright) return std::nullopt;
  return Rectangle{glm::vec2(corners[0]), glm::vec2(corners[2])};
}

namespace {

/// Cuts along one axis: places in the rectangle and in the texture, two for a plain sprite, four for a stretched one.
struct Cuts {
  float place[4], texture[4];
  int count;
};

// For places 0 to 100, texture 0 to 1, size 50 and borders of 10, the places are 0, 10, 90, 100
// and the texture 0, 0.2, 0.8, 1. With only 10 units of room, squeeze is 0.5 and the places become
// 0, 5, 5, 10.
Cuts cut(float low, float high, float textureLow, float textureHigh, float size, float lowBorder, float highBorder) {
  if (lowBorder + highBorder <= 0 || size <= 0) return {{low, high}, {textureLow, textureHigh}, 2};
  float perUnit = (textureHigh - textureLow) / size;
  float squeeze = std::min(1.0f, (high - low) / (lowBorder + highBorder));  // too small for its corners
  return {{low, low + lowBorder * squeeze, high - highBorder * squeeze, high},
          {textureLow, textureLow + lowBorder * perUnit, textureHigh - highBorder * perUnit, textureHigh},
          4};
}

// Works upwards, since each cut is measured from its already trimmed neighbour. Places 0, 10, 90,
// 100 at a share of 0.5 end at 50: the third cut moves to 50 with its texture halfway, and the
// fourth collapses onto it.
void keepUpTo(Cuts& cuts, float share) {
  float end = glm::mix(cuts.place[0], cuts.place[cuts.count - 1], share);
  for (int i = 1; i < cuts.count; ++i) {
    if (cuts.place[i] <= end) continue;
    float length = cuts.place[i] - cuts.place[i - 1];
    float part = length > 0 ? std::max(0.0f, end - cuts.place[i - 1]) / length : 0;
    cuts.texture[i] = glm::mix(cuts.texture[i - 1], cuts.texture[i], part);
    cuts.place[i] = std::max(end, cuts.place[i - 1]);
  }
}

}  // namespace

void Image::paint(Painter& painter, float alpha) {
  if (_direction != FillDirection::None && _fill <= 0) return;
  Rectangle area = object().rectangle();
  if (area.size().x <= 0 || area.size().y <= 0) return;
  static const Sprite plain;
  const Sprite& sprite = _sprite ? *_sprite : plain;
  if (_keepShape && sprite.size.x > 0 && sprite.size.y > 0) {
    // The smaller ratio wins, so the sprite fits both ways: 50 x 50 in 200 x 100 scales by 2 and
    // is centred as 100 x 100.
    glm::vec2 half = sprite.size * std::min(area.size().x / sprite.size.x, area.size().y / sprite.size.y) * 0.5f;
    area = {area.centre() - half, area.centre() + half};
  }
  // What reaches out keeps its size, like the corners of a sprite that stretches.
  const glm::vec4 bleed = sprite.stretches() ? sprite.bleed
                                             : sprite.bleed * glm::vec4(area.size(), area.size()) /
                                                   glm::max(glm::vec4(sprite.size, sprite.size), glm::vec4(1));
  // The cuts start outside the rectangle by the bleed, so the fixed edge has to span bleed and
  // border together.
  const glm::vec4 border = sprite.stretches() ? sprite.border + sprite.bleed : glm::vec4(0);
  const glm::vec2 whole = sprite.size + glm::vec2(sprite.bleed) + glm::vec2(sprite.bleed.z, sprite.bleed.w);
  const TexturePart part = sprite.part();
  Cuts x = cut(area.min.x - bleed.x, area.max.x + bleed.z, part.min.x, part.max.x, whole.x, border.x, border.z);
  Cuts y = cut(area.min.y - bleed.y, area.max.y + bleed.w, part.min.y, part.max.y, whole.y, border.y, border.w);
  if (_direction == FillDirection::Horizontal) keepUpTo(x, _fill);
  if (_direction == FillDirection::Vertical) keepUpTo(y, _fill);

  const glm::mat4& place = object().worldMatrix();
  uint32_t colour = _colour.withAlpha(_colour.a * alpha).packed();
  // Four cuts per axis give at most three by three cells, of four corners each.
  PaintVertex corners[9 * 4];
  size_t count = 0;
  auto add = [&](int column, int row) {
    glm::vec4 at = place[0] * x.place[column] + place[1] * y.place[row] + place[3];
    corners[count++] = {glm::vec3(at), {x.texture[column], y.texture[row]}, colour};
  };
  for (int row = 0; row + 1 < y.count; ++row) {
    for (int column = 0; column + 1 < x.count; ++column) {
      // Cells without extent come from squeezed borders, zero borders or a trimmed fill.
      if (x.place[column] >= x.place[column + 1] || y.place[row] >= y.place[row + 1]) continue;
      add(column, row), add(column, row + 1), add(column + 1, row + 1), add(column + 1, row);
    }
  }
  painter.quads(part.texture, corners, count, material);
}
