/*
 * Moves a wheel's angle through a state machine that step drives with the time passed. start
 * leaves the idle state, stopAt stores a target that is taken up only at steady speed, and step
 * returns true when the result has been shown.
 */
#include "shop/daily/wheel_motion.h"

#include <cmath>

namespace {
constexpr float Turn = 360, Sector = Turn / WheelMotion::gridCount;
}

void WheelMotion::start(double resultSeconds) {
  _state = WAIT_TO_ROTATE;
  _speed = 0;
  _resultSeconds = resultSeconds;
  _stopWanted = false;
}

void WheelMotion::stopAt(int sector) {
  if (sector < 0) return;
  // The middle of the sector is mirrored, as the wheel turns towards the pointer: sector 0 gives
  // 360 and sector 6 gives 90.
  _target = Turn - (originOffset + Sector * float(sector) + Sector / 2);
  _stopWanted = true;
}

void WheelMotion::turn(double seconds, bool endless) {
  _angle += _speed * float(seconds);
  if (endless && _angle >= Turn) _angle = std::fmod(_angle, Turn);
}

bool WheelMotion::step(double seconds) {
  _justStopped = false;
  switch (_state) {
    case READY:
      _speed = idleRotateSpeed;
      turn(seconds, true);
      return false;
    case WAIT_TO_ROTATE:
      _state = ACCELERATE_ROTATE;
      return false;
    case ACCELERATE_ROTATE:
      _speed += ROTATE_ACCELERATION * float(seconds);
      turn(seconds, true);
      if (_speed < ROTATE_STEADY_SPEED) return false;
      _speed = ROTATE_STEADY_SPEED;
      _state = STEADY_ROTATE;
      return false;
    case STEADY_ROTATE:
      turn(seconds, true);
      if (!_stopWanted) return false;
      _stopWanted = false;
      if (_target < _angle) _target += Turn;
      _target += 2 * Turn;
      // This is v²/2d, with the distance cut by the crept degrees. From angle 100 to target 90,
      // the target becomes 1170 and the braking 660² / (2 * 1040), about 209.
      _deceleration = _speed * _speed / ((_target - _angle - ROTATE_SLOW_DIS) * 2);
      _state = DECELERATE_ROTATE;
      return false;
    case DECELERATE_ROTATE:
      _speed -= _deceleration * float(seconds);
      if (_speed < ROTATE_MIN_SPEED) _speed = ROTATE_MIN_SPEED, _deceleration = 0;
      // The angle must not wrap here, because the target lies beyond 360.
      turn(seconds, false);
      if (_angle < _target) return false;
      _angle = _target;
      _justStopped = true;
      _state = SHOW_RESULT;
      return false;
    case SHOW_RESULT:
      _resultSeconds -= seconds;
      if (_resultSeconds > 0) return false;
      _angle = std::fmod(_angle, Turn);
      _state = READY;
      return true;
  }
  return false;
}

// Angle 90 gives 270 / 45 = 6, and angle 0 gives 8.
int WheelMotion::sectorBelowPointer() const { return int(std::ceil((Turn - std::fmod(_angle, Turn)) / Sector)); }
