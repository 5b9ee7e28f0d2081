#pragma once

#include <glm/glm.hpp>

#include "engine/object/object.h"

/// What a finger does to an element of a canvas.
struct PointerEvent {
  int touch = 0;
  glm::vec2 position{0};       ///< screen point
  glm::vec2 pressPosition{0};  ///< where the finger went down
  glm::vec2 delta{0};          ///< since the last frame
  glm::vec3 world{0};          ///< the point on the canvas
  Ref<Object> element;         ///< what was hit
  bool isLost = false;         ///< the game has left below the finger: what it held goes back, and nothing comes of it
};

/// Components take pointer events by deriving from these. The topmost element that takes hits is found, and the nearest
/// object from it upwards that handles the event gets it, with all of its components that do.
class PressHandler {
 public:
  virtual ~PressHandler() = default;
  virtual void pressed(const PointerEvent&) {}
  /// Comes to whoever took the press, wherever the finger is by then.
  virtual void released(const PointerEvent&) {}
};

class ClickHandler {
 public:
  virtual ~ClickHandler() = default;
  virtual void clicked(const PointerEvent& event) = 0;
};

class DragHandler {
 public:
  virtual ~DragHandler() = default;
  virtual bool takesDrags() const { return true; }  ///< if not, the next one upwards is asked
  virtual void beginDrag(const PointerEvent&) {}
  virtual void drag(const PointerEvent& event) = 0;
  virtual void endDrag(const PointerEvent&) {}
};

/// A drag begins once the finger has moved this many screen points.
inline constexpr float DragThreshold = 10;

/// Hands this frame's touches to the canvases; the frame calls it.
void runPointerEvents();
void clearPointers();
