#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"
#include "engine/object/event.h"
#include "engine/physics/collider.h"
#include "engine/text/label.h"
#include "engine/time/tween.h"

// What developers see above the game. Nothing here is needed for play.

/// Puts the way to the developers' panel, and what belongs to it, above the game.
void showDeveloperTools();

/// Tells the frame rate, and opens the panel.
class DebugButton : public Component {
 public:
  Ref<Label> fpsLabel;
  template <class F>
  void fields(F& f) {
    f("fpsLabel", fpsLabel);
  }
  template <class F>
  void methods(F& f) {
    f("onClick", &DebugButton::onClick);
  }
  static std::string rateText(double frameSeconds);
  void update() override;
  void onClick();

 private:
  float _currentFPS = 0;
};

/// How hard each colour of the level is at this moment, and what has become of its pieces.
class BoxAnalysisScript : public Component {
 public:
  static const std::array<const char*, 12> ColorHex;  ///< of the screws, red to grey

  void created() override;
  void enabled() override;

 private:
  void showAsWished();
  void onValues();
  void onBlockGone();
  void refreshBlocks();

  int _allBlocks = 0, _clearBlocks = 0;
  float _averageBlocks = 0;
  bool _isFirst = true;
};

/// Tries out a curved flight: the ends and the two points that bend it can be dragged.
class BezierCurvePanel : public Component, public DragHandler {
 public:
  Ref<Object> starNode, endNode, c1Node, c2Node, moveNode;
  template <class F>
  void fields(F& f) {
    f("starNode", starNode), f("endNode", endNode), f("c1Node", c1Node), f("c2Node", c2Node), f("moveNode", moveNode);
  }
  template <class F>
  void methods(F& f) {
    f("onDraw", &BezierCurvePanel::onDraw), f("OnClose", &BezierCurvePanel::OnClose);
  }
  void onDraw();
  void OnClose();
  void beginDrag(const PointerEvent& event) override;
  void drag(const PointerEvent& event) override;
  void endDrag(const PointerEvent&) override;

 private:
  Ref<Object> dragGo;
  bool dragFlag = false;
  Tween _flight;
};

/// Tells what lies along a line from its object, whenever it is asked to look. The nearer, the stronger the signal.
class RaySensor : public Component {
 public:
  struct Signal {
    Ref<Object> object;
    float strength = 0;  ///< 1 at the sensor, 0 at the end of the line
  };
  glm::vec3 direction{0, 1, 0};
  float length = 6;
  Event<const Signal&> onDetection;  ///< for each object that a pulse has met
  template <class F>
  void fields(F& f) {
    f("direction", direction), f("length", length);
  }
  void pulse();
  const std::vector<Signal>& signals() const { return _signals; }  ///< nearest first
  std::vector<Ref<Object>> detectedColliders() const;
  Signal strongestSignal() const { return _signals.empty() ? Signal() : _signals.front(); }
  Ref<Object> strongestDetection() const { return strongestSignal().object; }

 private:
  std::vector<Signal> _signals;
};

/// Tries out the sensor beside it.
class TestScript : public Component {
 public:
  void start() override;
  void onChange();

  // --- not called by this game, but open to whoever builds on it ---
  void getOppositeEnemy();
};
