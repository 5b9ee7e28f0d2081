#include "engine/drawing/sprite_renderer.h"

#include "engine/drawing/painter.h"

void SpriteRenderer::paint(Painter& painter, float alpha) {
  if (!sprite) return;
  glm::vec2 half = sprite->size * 0.005f, low = sprite->textureMin, high = sprite->textureMax;
  uint32_t colour = _colour.withAlpha(_colour.a * alpha).packed();
  PaintVertex corners[4] = {{object().toWorld({-half.x, -half.y, 0}), low, colour},
                            {object().toWorld({-half.x, half.y, 0}), {low.x, high.y}, colour},
                            {object().toWorld({half, 0}), high, colour},
                            {object().toWorld({half.x, -half.y, 0}), {high.x, low.y}, colour}};
  painter.quad(sprite->texture, corners, material);
}
