#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"
#include "engine/drawing/camera.h"
#include "engine/object/event.h"
#include "engine/time/routine.h"
#include "foundation/singleton.h"

/// Grey materials, and the ways between world, screen and canvas.
struct UIUtil {
  static std::shared_ptr<const Material> GetGrayMat();
  static void SetImageGray(Image& image) { image.material = GetGrayMat(); }
  static void RecoverGrayImage(Image& image) { image.material = nullptr; }

  static glm::vec3 WorldToUISpace(const Object& parentCanvas, glm::vec3 worldPos);
  static glm::vec3 ScreenToUISpace(const Object& parentCanvas, glm::vec3 screenPos);
  static Colour hexColorToColor(const std::string& hexColor);

  // --- not called by this game, but open to whoever builds on it ---
  static std::shared_ptr<const Material> getcardGrayMat();
  static void setImageCardGray(Image& image) { image.material = getcardGrayMat(); }
  /// Where a world point, seen through a camera, lies on the canvas's plane.
  static glm::vec3 WorldToUIPos(const Camera& fromCamera, glm::vec3 pos);
  static glm::vec2 RectTransformToScreenPoint(const Object& rectangle);
  static glm::vec3 fixPosByInPad(glm::vec3 worldPos);
  static void changeNodePosBlendableY(Object& node, float deltaY);
};

/// Tells a long press from a tap.
class ButtonExt : public Component, public PressHandler {
 public:
  Event<> longClickEvent, longClickCancelEvent;
  float longClickTime = 1;

  template <class F>
  void fields(F& f) {
    f("longClickTime", longClickTime);
  }
  void setLongClickTime(float time) { longClickTime = time; }

  void pressed(const PointerEvent&) override { pointDown = true; }
  void released(const PointerEvent&) override;
  void update() override;

 private:
  bool longClick = false, pointDown = false;
  float _dt = 0;
};

/// Keeps routines under a name: starting another of the same name stops the first.
class CoroutineProvider : public SingletonPersistent<CoroutineProvider> {
 public:
  RoutineHandle StartCoroutine(const std::string& routineName, Routine routine);
  RoutineHandle StartCoroutine(Routine routine) { return run(this, std::move(routine)); }
  void StopCoroutine(const std::string& routineName);

  // --- not called by this game, but open to whoever builds on it ---
  void OnCoroutineFinish(const std::string& routineName) { _coroutines.erase(routineName); }

 private:
  std::map<std::string, RoutineHandle> _coroutines;
};
