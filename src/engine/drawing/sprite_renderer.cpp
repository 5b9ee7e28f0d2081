/*
 * Turns a sprite into one quad around its object's pivot and hands it to the painter. Asking the
 * sprite for its part is what brings its pixels into a texture, so nothing is loaded before this.
 */
#include "engine/drawing/sprite_renderer.h"

#include "engine/drawing/painter.h"

void SpriteRenderer::paint(Painter& painter, float alpha) {
  if (!sprite) return;
  const glm::vec4& bleed = sprite->bleed;
  // Half the size at 100 units to one: 200 wide with a left bleed of 10 starts at -1.1.
  glm::vec2 min = -sprite->size * 0.005f - glm::vec2(bleed) * 0.01f;
  glm::vec2 max = sprite->size * 0.005f + glm::vec2(bleed.z, bleed.w) * 0.01f;
  const auto [texture, low, high] = sprite->part();
  uint32_t colour = _colour.withAlpha(_colour.a * alpha).packed();
  PaintVertex corners[4] = {{object().toWorld({min, 0}), low, colour},
                            {object().toWorld({min.x, max.y, 0}), {low.x, high.y}, colour},
                            {object().toWorld({max, 0}), high, colour},
                            {object().toWorld({max.x, min.y, 0}), {high.x, low.y}, colour}};
  painter.quad(texture, corners, material);
}
