#pragma once

#include <atomic>
#include <cstdint>

/// The one answer to "what time is it". It runs in real time for a player, or by fixed frames as fast as the machine
/// goes for tests and the level-playing bot; then the calendar and the real seconds move by those frames, too.
class Clock {
 public:
  static constexpr double FixedFrame = 1.0 / 60;
  static constexpr double LongestFrame = 0.1;

  Clock();

  double frameTime() const { return _frameTime * _scale; }  ///< seconds that this frame covers, scaled
  double unscaledFrameTime() const { return _frameTime; }
  /// What moves slowly and for ever, for looks alone, moves some thirty times a second: the time since it last did, or
  /// 0 in the frames between, in which a screen at rest then need not be painted.
  double calmFrameTime() const { return _calmFrameTime; }
  static constexpr double stepTime() { return 0.02; }  ///< of one physics step
  /// How many steps this frame owes, and how far the time after the last of them has come, 0 to 1.
  int takeSteps();
  double stepShare() const { return _owedSteps; }
  double gameSeconds() const { return _gameSeconds; }  ///< of this world, scaled
  double realSeconds() const;                          ///< since the start, never stopped; also from other threads
  int64_t utcMilliseconds() const;                     ///< also from other threads
  /// Seconds to add to UTC for the player's local time at that moment.
  int64_t localOffsetSeconds(int64_t utcSeconds) const;
  uint64_t frame() const { return _frame; }

  double scale() const { return _scale; }
  void setScale(double scale) { _scale = scale < 0 ? 0 : scale; }

  bool isStepped() const { return _stepped; }
  void setStepped(bool stepped);
  /// Tests move the calendar; event windows and daily rewards follow.
  void setUtcMilliseconds(int64_t milliseconds);
  /// Tests let hours go by without a frame, as when the machine sleeps.
  void skip(double steppedSeconds) { _steppedSeconds += steppedSeconds; }

  /// Each world has its own time, at the usual pace, and owes nothing of the last one. The calendar goes on.
  void beginWorld();
  void beginFrame(bool away = false);  ///< only the frame function calls these
  void skipSuspendedTime();            ///< time spent in the background is no frame time

 private:
  double systemSeconds() const;

  std::atomic<bool> _stepped = false;
  double _scale = 1;
  double _frameTime = 0;
  double _calmFrameTime = 0, _sinceCalmFrame = 0;
  double _gameSeconds = 0;
  double _owedSteps = 0;
  std::atomic<double> _steppedSeconds = 0;
  double _lastFrameAt = 0;
  double _startedAt = 0;
  std::atomic<int64_t> _utcOffset = 0;
  std::atomic<int64_t> _steppedUtcStart = 0;
  uint64_t _frame = 0;
};

Clock& gameClock();
