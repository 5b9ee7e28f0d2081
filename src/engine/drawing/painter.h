#pragma once

#include <glm/glm.hpp>
#include <memory>

#include "engine/drawing/colour.h"

class Texture;
struct Material;

/// How distance-field letters look: everything that one label's letters share. Widths are in parts of the field's
/// spread, -1 to 1.
struct LetterStyle {
  float dilation = 0;  ///< makes the face fatter
  float outlineWidth = 0;
  Colour outlineColour{0, 0, 0, 1};
  glm::vec2 underlayOffset{0};
  float underlayDilation = 0;
  Colour underlayColour{0, 0, 0, 0};  ///< transparent: no underlay
  bool operator==(const LetterStyle&) const = default;
  template <class F>
  void fields(F& f) {
    f("dilation", dilation), f("outlineWidth", outlineWidth), f("outlineColour", outlineColour);
    f("underlayOffset", underlayOffset), f("underlayDilation", underlayDilation), f("underlayColour", underlayColour);
  }
};

/// A band of light in the world's xy plane.
struct ShineBand {
  glm::vec2 across{0};  ///< its direction, as long as it takes for half its width to count as 1
  float place = 0;      ///< of its middle, along `across`
  float softness = 0;   ///< 0: there is none; 1: fades from its middle on
  glm::vec3 light{0};   ///< added at its brightest
  bool operator==(const ShineBand&) const = default;
};

struct PaintVertex {
  glm::vec3 position;  ///< in the world
  glm::vec2 texture;
  uint32_t colour;  ///< Colour::packed
};

/// Collects what the canvas draws, in its order, and joins it into as few draw calls as it can.
class Painter {
 public:
  virtual ~Painter() = default;
  /// Corners: bottom left, top left, top right, bottom right. No texture: plain colour. No material: the default one.
  virtual void quad(const std::shared_ptr<const Texture>& texture, const PaintVertex corners[4],
                    const std::shared_ptr<const Material>& material = nullptr) = 0;
  /// Any number of such quads, four corners each.
  virtual void quads(const std::shared_ptr<const Texture>& texture, const PaintVertex* corners, size_t count,
                     const std::shared_ptr<const Material>& material = nullptr) = 0;
  /// Letters from a distance-field texture, four corners each.
  virtual void letters(const std::shared_ptr<const Texture>& field, const PaintVertex* corners, size_t count,
                       const LetterStyle& style) = 0;
  /// What follows is cut to a rectangle in the world's xy plane, until `popClip`; clips inside clips intersect.
  virtual void pushClip(glm::vec2 min, glm::vec2 max) = 0;
  virtual void popClip() = 0;
  /// What follows is drawn larger or smaller around a middle in the world's xy plane, until `popScale`: a pressed
  /// button gives under the finger without being moved.
  virtual void pushScale(glm::vec2 middle, float factor) = 0;
  virtual void popScale() = 0;
  /// What was painted so far lies below a darkness, and is kept as a picture.
  virtual void restSoFar() {}
  /// Runs across what follows, until it is set anew; the default is none.
  virtual void setShine(const ShineBand&) {}
};
