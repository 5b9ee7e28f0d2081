#pragma once

#include "engine/drawing/graphic.h"
#include "engine/drawing/sprite.h"

/// Shows a sprite in the scene, 100 of its units to one of the world, around its object's place.
class SpriteRenderer : public Graphic {
 public:
  template <class F>
  void fields(F& f) {
    f("sprite", sprite), f("colour", _colour), f("order", order), f("material", material);
  }
  std::shared_ptr<const Sprite> sprite;
  void paint(Painter& painter, float alpha) override;
};
