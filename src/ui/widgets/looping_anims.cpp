/*
 * Drives endless small movements in two ways: the wheels add a little to their angle in each
 * update, while the breathing ones start a looping Sequence once and keep it, so that it can be
 * killed later.
 */
#include "ui/widgets/looping_anims.h"

#include "engine/time/clock.h"
#include "foundation/view_extension_methods.h"

namespace {

void turnOn(Object& node, float anglePerSec, double seconds = gameClock().frameTime()) {
  // The remainder keeps the angle within one turn: 350 plus 18 gives 8.
  float angle = node.localAngles().z + anglePerSec * float(seconds);
  ViewExtensionMethods::setLocalRotationZ(node, std::fmod(angle, 360.0f));
}

/// Up and down twice, then a rest, without end.
Sequence pulses(Component& owner, glm::vec3 peak, double rest) {
  Ref<Object> node = &owner.object();
  Sequence breath = sequence(&owner);
  // Each pulse lasts half a second, so a rest of 0.25 makes a round of 1.25 seconds.
  for (int pulse = 0; pulse < 2; ++pulse) breath.append(scale(node, peak, 0.25)).append(scale(node, 1, 0.25));
  return breath.wait(rest).loops(Forever);
}

}  // namespace

void AdIconEffect::update() {
  if (loadingNode) turnOn(*loadingNode, anglePerSec);
}

void LoadingEffect::showLoading(bool show) {
  object().setActive(show);
  _animFlag = show;
}
void LoadingEffect::update() {
  if (_animFlag) turnOn(*animNode, anglePerSec);
}

void RotateEffect::update() { turnOn(object(), -360 / rotateTime, gameClock().calmFrameTime()); }

void QuickBreathAnim::start() { _sequence = pulses(*this, glm::vec3(1.07f), 0.25); }
void QuickBreathAnim::stopAnim() {
  // Killed first, or the running scale could overwrite the reset.
  _sequence.kill();
  object().setLocalScale(1);
}

void QuickVerticalBreathAnim::StartAnim() { _sequence = pulses(*this, {1, 1.05f, 1}, 0.25); }
void QuickVerticalBreathAnim::StopAnim() {
  _sequence.kill();
  object().setLocalScale(1);
}

void SlowBreathAnim::StartAnim() { _sequence = pulses(*this, glm::vec3(1.05f), 1.5); }
