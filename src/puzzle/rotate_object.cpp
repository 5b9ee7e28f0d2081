/*
 * Drags and idle time write a wanted rotation, and update() brings the object's real rotation
 * nearer to it by a share each frame. Recentring works one level below: InitAutoAlignCenter hangs
 * the children under a new root, and shifting that root inside the object puts the centre of the
 * remaining pieces on the pivot. Events about gone pieces shorten the list and may start a glide.
 * InitAutoAlignCenter must come first, since measuring needs that root.
 */
#include "puzzle/rotate_object.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/pointer.h"
#include "engine/drawing/game_shaders.h"
#include "engine/input/input.h"
#include "engine/object/world.h"
#include "engine/time/clock.h"
#include "engine/time/tween.h"
#include "engine/window/screen.h"
#include "foundation/event_params.h"
#include "puzzle/part.h"
#include "puzzle/screw_game.h"
#include "ui/core/ui_manager.h"

// --- in the middle ---

void RotateObject::InitAutoAlignCenter() {
  _targetRotation = object().rotation();
  _pieces.clear();
  for (PartInterface* piece : object().allBelow<PartInterface>()) _pieces.push_back(&piece->object());
  // The children are listed before the new root is made, or the root would be among them and
  // become its own parent.
  std::vector<Object*> children = object().children();
  _modelRoot = &world().create("ModelRoot", &object());
  for (Object* child : children) child->setParent(_modelRoot.get());
  _modelRoot->setFirstSibling();

  ComputeLocalGeometryCenter();
  _originL = glm::length(_currentBounds.size());
  _initialRadius = glm::length(_currentBounds.size() * 0.5f * object().worldScale());
  _initialPos = object().position();
  _lastCenter = _currentBounds.centre();
  RecenterModel(false, 0.2f);
  EventManager& events = EventManager::Instance();
  events.AddListener(EventKeys::BlockInvalid, this, &RotateObject::onBlockInvalid);
  events.AddListener(EventKeys::BlockInvalidOnly, this, &RotateObject::onBlockInvalidOnly);
  events.AddListener(EventKeys::BlockRecalculation, this, &RotateObject::onBlockRecalculation);
}

void RotateObject::raise(float by) {
  // The remembered place moves along, because RecenterModel starts from it and would otherwise
  // undo the raise.
  _initialPos.y += by;
  object().setPosition(object().position() + glm::vec3(0, by, 0));
}

void RotateObject::forget(const BlockInvalid& gone, bool recalculate) {
  if (!IsAutoAdjustRotationCenter) return;
  if (std::erase(_pieces, gone.block) > 0 && recalculate) Recalculation();
}

void RotateObject::Recalculation() {
  if (_pieces.empty() || !IsAutoAdjustRotationCenter) return;
  ComputeLocalGeometryCenter();
  // Measured against the diagonal of the whole model: with a diagonal of 10 and a threshold of
  // 0.1, the centre must be more than 1 away. _lastCenter changes only on recentring, so small
  // shifts add up.
  if (glm::distance(_lastCenter, _currentBounds.centre()) / _originL > AutoAlignCenterThreshold)
    RecenterModel(true, 0.8f);
}

void RotateObject::ComputeLocalGeometryCenter() {
  Bounds all;
  glm::mat4 toRoot = glm::inverse(_modelRoot->worldMatrix());
  for (const Ref<Object>& piece : _pieces) {
    auto* renderer = piece ? piece->getBelow<MeshRenderer>(true) : nullptr;
    if (renderer && renderer->mesh())
      all.add(renderer->mesh()->bounds.placed(toRoot * renderer->object().worldMatrix()));
  }
  _currentBounds = all.isEmpty() ? Bounds{glm::vec3(0), glm::vec3(0)} : all;
}

/// What is left sits on the pivot; a smaller rest comes nearer.
void RotateObject::RecenterModel(bool smooth, float duration) {
  float radius = glm::length(_currentBounds.size() * 0.5f * object().worldScale());
  const Camera* camera = Camera::ofScene();
  glm::vec3 away = camera ? camera->object().forward() : glm::vec3(0, 0, 1);
  // The lost radius is taken off against the view direction: when it shrinks from 5 to 3, the
  // model comes 2 nearer.
  glm::vec3 place = _initialPos - (_initialRadius - radius) * away, centre = _currentBounds.centre();
  if (smooth) {
    _placeBeforeGlide = _modelRoot->worldMatrix();
    _glideSince = gameClock().gameSeconds();
    _glide = move(&object(), place, duration).ease(sineOut);
    moveLocal(_modelRoot, -centre, duration).ease(sineOut);
  } else {
    object().setPosition(place);
    _modelRoot->setLocalPosition(-centre);
  }
  _lastCenter = centre;
}

bool RotateObject::isGliding() const { return _glide.isRunning(); }
double RotateObject::secondsOfGlide() const { return gameClock().gameSeconds() - _glideSince; }

Ray RotateObject::beforeGlide(const Ray& ray) const {
  // Carries a point from where the root stood to where it is now: after a glide of 1 upwards the
  // origin is lifted by 1. The direction has w = 0, so a mere shift leaves it alone.
  const glm::mat4 since = _modelRoot->worldMatrix() * glm::inverse(_placeBeforeGlide);
  return {glm::vec3(since * glm::vec4(ray.origin, 1)), glm::normalize(glm::vec3(since * glm::vec4(ray.direction, 0)))};
}

// --- under the finger ---

void RotateObject::Rotate() {
  const std::vector<Touch>& touches = input().touches();
  if (touches.size() != 1) {
    _rotateFlag = _beginsAnew = false;
    if (!touches.empty()) _dt = 0;
    return;
  }
  const Touch& touch = touches.front();
  // The exchange stands first, so the flag is used up on a Began touch too. A finger left over
  // from a zoom brings no new Began.
  if (std::exchange(_beginsAnew, false) || touch.phase == TouchPhase::Began) return beginDrag(touch.position);
  if (!_rotateFlag) return;
  if (touch.phase == TouchPhase::Moved) UpdateDrag(touch.position);
  if (touch.phase == TouchPhase::Ended) EndDrag(touch.position);
}

void RotateObject::beginDrag(glm::vec2 position) {
  accumulatedRotateAngle = 0;
  _rotateFlag =
      UIManager::Instance()->canTouchPanel() && !isElementAt(position) && ScrewGame::Instance()->GetGuideStep() != 1;
  lastTouchPos = position;
}

void RotateObject::UpdateDrag(glm::vec2 position) {
  if (!HasRotated() && glm::distance(position, lastTouchPos) <= DragThreshold) return;  // no finger is quite still
  // lastTouchPos stays put while a step is refused, so slow movement gathers until it is enough
  // for a turn.
  if (RotateByDelta(position - lastTouchPos)) lastTouchPos = position;
}

void RotateObject::EndDrag(glm::vec2 position) {
  if (HasRotated()) RotateByDelta(position - lastTouchPos);
  _rotateFlag = false;
  _dt = 0;
}

float RotateObject::CalculateRotateAngle(glm::vec2 delta) {
  // The full screen width is worth 360 degrees before the cap: on 1000 pixels, 25 give 9 degrees,
  // while 100 would give 36 and are cut to 20.
  return std::min<float>(glm::length(delta) / float(screen().size.x) * 360, maxRotateSpeed);
}

bool RotateObject::RotateByDelta(glm::vec2 delta) {
  float angle = CalculateRotateAngle(delta);
  if (angle < minRotateSpeed) return false;
  accumulatedRotateAngle += angle;
  if (accumulatedRotateAngle < dragThresholdAngle) return false;
  ScrewGame::Instance()->GuideText();
  // The axis is at right angles to the drag: (10, 0) gives (0, -1, 0). Multiplying from the left
  // turns about fixed axes, not the model's own.
  glm::vec3 axis = glm::normalize(glm::vec3(delta.y, -delta.x, 0));
  _targetRotation = glm::normalize(glm::angleAxis(glm::radians(angle), axis) * _targetRotation);
  return true;
}

void RotateObject::update() {
  if (!_modelRoot) return;
  const bool turnsByItself = !_rotateFlag && _dt > waitTime;  // so slowly that not every frame need show it
  const double seconds = turnsByItself ? gameClock().calmFrameTime() : gameClock().frameTime();
  if (seconds == 0) return;
  HandleAutoRotation(float(seconds));
  ApplyRotate(float(seconds));
}

void RotateObject::HandleAutoRotation(float seconds) {
  if (_rotateFlag) {
    _dt = 0;
    return;
  }
  auto game = ScrewGame::Instance();
  int step = game->GetGuideStep();
  // Here and under a popup the idle time is held, not cleared.
  if (!game->enableAutoRotate || step == 1 || step == 2) return;
  if (UIManager::Instance()->getPopupCount() > 0) return;  // nobody looks at it
  _dt += seconds;
  if (_dt > waitTime) {
    _targetRotation =
        glm::normalize(glm::angleAxis(glm::radians(autoRotateSpeed * seconds), glm::vec3(0, 1, 0)) * _targetRotation);
  }
}

void RotateObject::ApplyRotate(float seconds) {
  glm::quat now = object().rotation();
  // The absolute value is needed because a quaternion and its negative are the same rotation.
  if (std::abs(glm::dot(now, _targetRotation)) > 0.9999999f) return;  // at rest nothing below needs to move
  if (_rotateFlag) hurryScene();
  // At 60 frames a second this is a sixth of what remains; the cap of 1 keeps a long frame from
  // shooting past the target.
  float share = std::min(1.0f, smoothFactor * seconds);
  object().setRotation(glm::slerp(now, _targetRotation, share));
}
