/*
 * Turns raw touches into presses, clicks, pinches and model turns, once a frame through update. A
 * press picks what the finger is on and, if that is no screw, remembers the nearest visible one
 * beside it. The release then decides which of the two is clicked, or neither when the model was
 * turned. Two fingers cancel the press and move the zoom through an event. A tap on a screw box is
 * settled at the press and never reaches the release.
 */
#include "puzzle/model_touch.h"

#include <algorithm>
#include <utility>

#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer.h"
#include "engine/drawing/camera.h"
#include "engine/physics/collider.h"
#include "engine/time/clock.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "puzzle/rotate_object.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screens/game_ui_scroll_bar.h"
#include "puzzle/screw.h"
#include "puzzle/screw_box.h"
#include "puzzle/screw_level.h"
#include "rules/screw_shape.h"
#include "ui/core/ui_manager.h"

namespace {

constexpr float Farthest = 1000;

bool isScrew(const Ref<TouchObj>& touched) { return dynamic_cast<Screw*>(touched.get()) != nullptr; }

/// The screw or piece that a ray meets first. What has left the model is on none of these layers.
Ref<TouchObj> touchedBy(const Ray& ray) {
  // Looked up at the first call and kept for all later ones.
  static const LayerMask layers =
      layerMask(layerNamed("Screw")) | layerMask(layerNamed("Part")) | layerMask(layerNamed("PartCube"));
  auto hit = castRay(ray, Farthest, layers);
  return hit ? hit->object->get<TouchObj>() : nullptr;
}

/// Some of its head can be seen.
bool isInSight(const Screw& screw, const Camera& camera) {
  constexpr float Rim = ScrewShape::HeadRadius * 0.8f;
  constexpr glm::vec2 Places[] = {{0, 0}, {Rim, 0}, {-Rim, 0}, {0, Rim}, {0, -Rim}};
  // Casts rays at the middle of the head and at four points 0.8 of its radius out. One that meets
  // this very screw first is enough, so a head half under a piece still counts.
  return std::ranges::any_of(Places, [&](glm::vec2 place) {
    const glm::vec3 point = screw.object().toWorld({place.x, ScrewShape::HeadHeight, place.y});
    return touchedBy(camera.ray(glm::vec2(camera.toScreen(point)))).get() == &screw;
  });
}

/// What the finger is on. For a moment the player still sees a gliding model where it was; afterwards a screw's old
/// place counts where there is no other.
Ref<TouchObj> touchedAt(glm::vec2 finger, const Ref<RotateObject>& turning) {
  constexpr double EyesAreLate = 0.2;
  const Camera* camera = Camera::ofScene();
  if (!camera) return nullptr;
  const Ray ray = camera->ray(finger);
  Ref<TouchObj> now = touchedBy(ray);
  // Say the model glides. After 0.1 seconds a screw at the old place wins even over a screw that
  // is there now; after 0.5 seconds it wins only if the finger is now on a piece or on nothing.
  if (!turning || !turning->isGliding() || (isScrew(now) && turning->secondsOfGlide() > EyesAreLate)) return now;
  Ref<TouchObj> before = touchedBy(turning->beforeGlide(ray));
  return isScrew(before) ? before : now;
}

}  // namespace

void ModelTouch::update() {
  const std::vector<Touch>& touches = input().touches();
  auto turning = _level.GetRotateObject();
  if (touches.size() == 2) {
    if (turning) turning->beginAnew();
    return pinch(touches);
  }
  _isPinching = false;
  if (turning) turning->Rotate();
  if (input().wentDown()) return press();
  // _touchMoved lets OnTouchMoved come once for a press, however far the finger goes on.
  if (input().isHeld() && _touchObj && !_touchMoved &&
      glm::distance(input().position(), _lastTouchPos) > _level.TouchMoveInterval) {
    _touchMoved = true;
    _touchObj->OnTouchMoved();
  }
  if (input().wentUp()) release();
  // A release has already emptied _touchObj, so OnCancel comes from here only when a press
  // vanishes without having gone up.
  if (touches.empty()) cancel();
}

void ModelTouch::cancel() {
  if (_touchObj) _touchObj->OnCancel();
  _touchObj = nullptr;
  _besideFinger = nullptr;
  _touchMoved = false;
}

// --- two fingers ---

void ModelTouch::pinch(const std::vector<Touch>& touches) {
  constexpr float SmallestStep = 0.01f;
  cancel();
  // Leaving in the frame where the pinch begins keeps _isPinching false, so a pinch begun on an
  // element doesn't zoom as it goes on.
  if (!UIManager::Instance()->canTouchPanel() || isElementAt(input().position())) return;
  float distance = glm::distance(touches[0].position, touches[1].position);
  auto either = [&](TouchPhase phase) { return touches[0].phase == phase || touches[1].phase == phase; };
  if (either(TouchPhase::Began)) {
    _initialTouchDistance = distance;
    _isPinching = true;
  } else if (_isPinching && either(TouchPhase::Moved)) {
    float change = (distance - _initialTouchDistance) * ScrewLevel::ZoomSpeed;
    // The old distance is kept here, so slow movements add up until they make a step.
    if (std::abs(change) < SmallestStep) return;
    // The next event then carries only the change since this one.
    _initialTouchDistance = distance;
    ScrollScaleChangeWithPinch wish;
    wish.value = hud().gameUIScrollBar->getCurrentValue() + change;
    EventManager::Instance().TriggerEvent(EventKeys::ScrollScaleChangeWithPinch, wish);
  }
}

// --- one finger ---

void ModelTouch::press() {
  cancel();
  const glm::vec2 finger = input().position();
  if (!UIManager::Instance()->canTouchPanel() || isElementAt(finger)) return;
  const Camera* camera = Camera::ofScene();
  if (!camera) return;
  // This ray sees only the box layer, so a box is clicked even where the model lies in front of
  // it.
  if (auto slot = castRay(camera->ray(finger), Farthest, layerMask(layerNamed("ScrewBox")))) {
    if (auto* box = slot->object->get<ScrewBox>()) return box->ClickBox();
  }
  _lastTouchPos = finger;
  _pressSeconds = gameClock().gameSeconds();
  _touchObj = touchedAt(finger, _level.GetRotateObject());
  if (!isScrew(_touchObj)) _besideFinger = nearestScrew(finger);
  if (_touchObj) _touchObj->OnTouchDown();
}

/// Within a fingertip's reach, and in sight.
Ref<Screw> ModelTouch::nearestScrew(glm::vec2 finger) const {
  constexpr float Millimetres = 4, PointsInMillimetre = 160 / 25.4f;
  const Camera* camera = Camera::ofScene();
  // 4 mm at 160 points to the inch are about 25 points, here turned into pixels.
  float reach = DeviceHelper::Instance()->Point2Pixel(Millimetres * PointsInMillimetre);
  Ref<Screw> nearest;
  for (const Ref<Screw>& screw : _level.GetScrewList()) {
    if (!camera || !screw || screw->isMoving()) continue;
    const float distance = glm::distance(glm::vec2(camera->toScreen(screw->object().position())), finger);
    // reach shrinks to the best distance so far, so a later screw must be nearer. The distance is
    // tested first because isInSight may cast five rays.
    if (distance > reach || !isInSight(*screw, *camera)) continue;
    nearest = screw;
    reach = distance;
  }
  return nearest;
}

/// A press that has turned the model is no click, whatever it ends on.
void ModelTouch::release() {
  constexpr double QuickTap = 0.3;  // who presses longer looks through a piece
  // Both are emptied before any callback, so the cancel at the end of update finds nothing to take
  // away.
  Ref<TouchObj> held = std::exchange(_touchObj, nullptr);
  Ref<Screw> beside = std::exchange(_besideFinger, nullptr);
  _touchMoved = false;
  const auto turning = _level.GetRotateObject();
  const bool turned = turning && turning->HasRotated();
  const bool stayed = glm::distance(input().position(), _lastTouchPos) <= DragThreshold;  // what buttons forgive
  const bool isQuick = stayed && gameClock().gameSeconds() - _pressSeconds < QuickTap;
  // A tap of 0.2 seconds on a piece near a head clicks the screw; one of 0.4 seconds clicks the
  // piece. With a booster in use the neighbour doesn't count, so the hammer gets the piece under
  // the finger.
  if (beside && isQuick && !turned && hud().useBoosterType == ItemType::None) {
    beside->OnClicked();
  } else if (held && !turned && (stayed || touchedAt(input().position(), turning) == held)) {
    held->OnClicked();
  }
  // Follows the click, and also comes when there was none, so a piece that became transparent is
  // made opaque again.
  if (held) held->OnTouchUp();
}
