#pragma once

#include "engine/animation/animator.h"
#include "engine/text/label.h"

/// Bends the label on its object along a curve.
class CurvedText : public Component {
 public:
  Curve VertexCurve{{{0, 0, 0, 0}, {0.5f, 2, 0, 0}, {1, 0, 0, 0}}};
  float CurveScale = 1;

  template <class F>
  void fields(F& f) {
    f("VertexCurve", VertexCurve), f("CurveScale", CurveScale);
  }
  void created() override { m_TextComponent = object().get<Label>(); }
  void enabled() override { m_forceUpdate = true; }
  void late() override;
  void WarpText();
  bool ParametersHaveChanged();
  static bool FloatEqual(float a, float b, float precision) { return std::abs(a - b) < precision; }

 private:
  Ref<Label> m_TextComponent;
  bool m_forceUpdate = false;
  float _curveScaleUsed = 0, _oldCurveScale = 3.4028235e38f;
};

/// Lays its active children out on a centred grid, once.
class CustomLayoutGroup : public Component {
 public:
  int itemWidth = 0, itemHeight = 0, column = 0, topOffset = 0;
  template <class F>
  void fields(F& f) {
    f("itemWidth", itemWidth), f("itemHeight", itemHeight), f("column", column), f("topOffset", topOffset);
  }
  void start() override { Layout(); }
  void Layout();
};

/// Holds an animator back for a while each time it is enabled.
class AnimatorDelay : public Component {
 public:
  Ref<Animator> animator;
  float delay = 0;
  template <class F>
  void fields(F& f) {
    f("animator", animator), f("delay", delay);
  }
  void enabled() override;
};

struct CustomCurve {
  std::string curveName;
  std::optional<Curve> curve;
  template <class F>
  void fields(F& f) {
    f("curveName", curveName), f("curve", curve);
  }
};

/// Curves that code asks for by name.
struct AnimCurve {
  std::vector<CustomCurve> curveList;
  template <class F>
  void fields(F& f) {
    f("curveList", curveList);
  }
};

/// What an avatar's moving picture needs.
struct SkeletonAnimData {
  std::shared_ptr<const ClipSet> skeletonData;
  std::shared_ptr<const Material> skeletonMaterial;
};

/// Component classes of this room that templates name.
void registerFoundation();
