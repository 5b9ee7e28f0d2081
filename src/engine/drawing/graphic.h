#pragma once

#include "engine/drawing/colour.h"
#include "engine/drawing/material.h"
#include "engine/object/object.h"

class Painter;

/// Paints the graphics below it by itself, first to last: a canvas does.
class PaintsItsTree {
 public:
  virtual ~PaintsItsTree() = default;
};

/// Base of everything flat: images and labels on a canvas, sprites and particles there and in the scene.
/// On a canvas the tree gives the order, in the scene `order` does.
class Graphic : public Component {
 public:
  const Colour& colour() const { return _colour; }
  void setColour(const Colour& colour) { _colour = colour, changed(); }
  float alpha() const { return _colour.a; }
  void setAlpha(float alpha) { _colour.a = alpha, changed(); }

  int order = 0;
  bool takesHits = false;                    ///< a press on it is not passed on to what lies behind; also at alpha 0
  std::shared_ptr<const Material> material;  ///< none: the default one

  /// Draws it with `alpha` from the canvas groups above it.
  virtual void paint(Painter& painter, float alpha) = 0;

  /// Whether a point, seen from its object's pivot, lies on it.
  virtual bool isHitAt(glm::vec2 point) const { return object().rectangle().contains(point); }

  /// The part of the canvas, in the world, through which nothing shows: what lies below it need not be painted.
  virtual std::optional<Rectangle> hiddenPart() const { return std::nullopt; }

  /// False for what hangs in the scene.
  bool isOnCanvas() const { return object().getInParents<PaintsItsTree>() != nullptr; }

  void enabled() override;
  void disabled() override;

 protected:
  virtual void changed() {}
  Colour _colour;
};

/// Draws what hangs outside every canvas: by order, then from far to near.
void paintScene(Painter& painter, const glm::vec3& eye, const glm::vec3& forward);
