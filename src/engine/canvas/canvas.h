#pragma once

#include <vector>

#include "engine/drawing/camera.h"
#include "engine/drawing/graphic.h"

/// The root of everything flat: 768 units wide and as high as the screen's shape asks, centred on the world's origin.
/// 100 units are one world unit on every screen at least as long as 768 x 1364; on shorter ones a little less.
class Canvas : public Component, public PaintsItsTree {
 public:
  static constexpr float Width = 768;
  static constexpr float DesignHeight = 1364;
  static float height();      ///< in canvas units
  static float worldScale();  ///< world units for one canvas unit

  void created() override;
  void enabled() override;
  void disabled() override;

  /// Draws the tree below, first to last; of what lies below that step only masks and the like.
  void paint(Painter& painter, size_t first = 0);
  /// A step that, with those after it, hides all before it.
  std::optional<size_t> findCover();

 private:
  friend struct CanvasHits;
  struct Step {
    enum class Kind {
      Paint,
      OpenGroup,
      CloseGroup,
      OpenMask,
      CloseMask,
      OpenButton,
      CloseButton,
      OpenShine,
      CloseShine,
      List  ///< a scroll view's window
    } kind;
    Component* component;
  };
  const std::vector<Step>& steps();
  void collect(Object& object);

  std::vector<Step> _steps;  // valid for one version of the tree
  uint64_t _treeVersion = 0;
};

/// The camera that shows the canvases; without one in the tree, the one that fits `Canvas` exactly.
glm::mat4 canvasMatrix();
/// True when they hide the scene.
bool paintCanvases(Painter& painter);

/// Fades everything below, and can keep it from taking input.
class CanvasGroup : public Component {
 public:
  float alpha = 1;
  bool takesInput = true;
  bool blocksHits = true;
  template <class F>
  void fields(F& f) {
    f("alpha", alpha), f("takesInput", takesInput), f("blocksHits", blocksHits);
  }
};

/// The element itself, or the nearest object above every canvas group that keeps input away from it.
Object* firstTakingInput(Object* element);

/// Cuts what hangs below to its rectangle; switched off it cuts nothing.
class RectangleMask : public Component {
 public:
  void corners(glm::vec2& min, glm::vec2& max) const;
};

// --- points ---

/// The world point on the canvas under a screen point.
glm::vec3 screenToCanvas(glm::vec2 screenPoint);
glm::vec2 canvasToScreen(glm::vec3 worldPoint);
/// A screen point seen from a rectangle's pivot, whether it lies inside or not.
glm::vec2 screenToLocal(const Object& rectangle, glm::vec2 screenPoint);

/// Elements under a screen point that take hits, front to back.
std::vector<Object*> elementsAt(glm::vec2 screenPoint);
bool isElementAt(glm::vec2 screenPoint);
/// What a drag from there moves: the foremost of these elements and of the windows of lists, which are dragged at any
/// place, also where nothing in them takes hits.
Object* draggedAt(glm::vec2 screenPoint);

void registerCanvasComponents();
