#pragma once

#include "engine/drawing/colour.h"
#include "engine/object/object.h"

class Painter;
struct Material;

/// Base of what a canvas shows: images and labels.
class Graphic : public Component {
 public:
  const Colour& colour() const { return _colour; }
  void setColour(const Colour& colour) { _colour = colour, changed(); }
  float alpha() const { return _colour.a; }
  void setAlpha(float alpha) { _colour.a = alpha, changed(); }

  bool takesHits = false;                    ///< a press on it is not passed on to what lies behind; also at alpha 0
  std::shared_ptr<const Material> material;  ///< none: the default one

  /// Draws it with `alpha` from the canvas groups above it.
  virtual void paint(Painter& painter, float alpha) = 0;

 protected:
  virtual void changed() {}
  Colour _colour;
};
