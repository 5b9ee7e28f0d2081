#pragma once

#include "engine/canvas/image.h"
#include "engine/drawing/material.h"

/// Darkens everything but up to four areas. A finger reaches what lies below them, and nothing else.
class ShaderGuideMask : public Component {
 public:
  float maskAlpha = 0.8f;
  std::vector<Ref<Object>> highlightAreas;
  template <class F>
  void fields(F& f) {
    f("maskAlpha", maskAlpha), f("highlightAreas", highlightAreas);
  }
  void start() override;
  void late() override;

  /// Whether a point, seen from its pivot, lies in one of the areas.
  bool isClearAt(glm::vec2 point) const;

 private:
  void updateMask();
  glm::vec4 windowOf(const Object& area) const;
  std::shared_ptr<Material> _material;
  uint32_t _places = 0;  // grows whenever an area moves
};

/// Shows once how the lever is pulled: a hand does it again and again, until the player does.
class PinballGuide : public ShaderGuideMask {
 public:
  Ref<Image> img_hand;
  Ref<Object> node_text;
  template <class F>
  void fields(F& f) {
    ShaderGuideMask::fields(f);
    f("img_hand", img_hand), f("node_text", node_text);
  }
  template <class F>
  void methods(F& f) {
    f("ballCallback", &PinballGuide::ballCallback);
  }
  void start() override;
  void ballCallback() { object().setActive(false); }

 private:
  void playHand();
  glm::vec3 leverPlace() const { return object().toLocal(highlightAreas.at(0)->position()); }
};
