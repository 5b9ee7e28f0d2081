#pragma once

/// How the lucky wheel turns, as plain numbers. It idles, speeds up, runs until it hears where to stop, turns twice
/// more and creeps the last degrees. It ends exactly on that sector, however long its steps are.
class WheelMotion {
 public:
  static constexpr int gridCount = 8;
  static constexpr float ROTATE_ACCELERATION = 1500;  ///< degrees per second squared
  static constexpr float ROTATE_STEADY_SPEED = 660;   ///< degrees per second
  static constexpr float ROTATE_MIN_SPEED = 90;
  static constexpr float ROTATE_SLOW_DIS = 30;  ///< degrees that are crept
  static constexpr float originOffset = -22.5f;
  static constexpr float idleRotateSpeed = 14;

  enum ROTARYSTATE { READY, WAIT_TO_ROTATE, ACCELERATE_ROTATE, STEADY_ROTATE, DECELERATE_ROTATE, SHOW_RESULT };

  void start(double resultSeconds);  ///< how long the result is looked at
  void stopAt(int sector);
  /// True once, when the result has been looked at.
  bool step(double seconds);

  ROTARYSTATE state() const { return _state; }
  bool isTurning() const { return _state >= ACCELERATE_ROTATE && _state <= DECELERATE_ROTATE; }
  bool hasJustStopped() const { return _justStopped; }
  float angle() const { return _angle; }  ///< degrees, clockwise
  /// The sector below the pointer, 1 to 8; each change of it is a tick.
  int sectorBelowPointer() const;

 private:
  void turn(double seconds, bool endless);

  ROTARYSTATE _state = READY;
  float _angle = 0, _speed = 0, _deceleration = 0, _target = 0;
  double _resultSeconds = 0;
  bool _stopWanted = false, _justStopped = false;
};
