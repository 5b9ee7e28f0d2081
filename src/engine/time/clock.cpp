/*
 * Tells the time in two ways: from the machine's boot clock, or from seconds that grow by a fixed
 * amount each frame. `beginFrame` sets the length of a frame; `takeSteps` then turns that length
 * into whole physics steps and keeps the remainder for later frames. What other threads may ask
 * for, the real seconds and the calendar, changes only in atomics.
 */
#include "engine/time/clock.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>
#include <utility>

#include "engine/lifetime/world_value.h"

namespace {

int64_t systemUtcMilliseconds() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

}  // namespace

Clock::Clock() : _startedAt(systemSeconds()) { _lastFrameAt = _startedAt; }

/// It goes on while the machine sleeps, and nobody can turn it.
double Clock::systemSeconds() const {
  timespec sinceBoot{};
  clock_gettime(CLOCK_BOOTTIME, &sinceBoot);
  return double(sinceBoot.tv_sec) + double(sinceBoot.tv_nsec) / 1e9;
}

double Clock::realSeconds() const { return _stepped ? _steppedSeconds.load() : systemSeconds() - _startedAt; }

int64_t Clock::utcMilliseconds() const {
  return _utcOffset + (_stepped ? _steppedUtcStart + int64_t(_steppedSeconds * 1000 + 0.5) : systemUtcMilliseconds());
}

int64_t Clock::localOffsetSeconds(int64_t utcSeconds) const {
  std::time_t moment = utcSeconds;
  std::tm local{};
  localtime_r(&moment, &local);
  return local.tm_gmtoff;
}

void Clock::setStepped(bool stepped) {
  if (stepped && !_stepped) {
    // From 12.3 seconds the clock goes on at 13. Both values are stored before the flag below, so
    // a thread that sees the clock stepped finds them set.
    _steppedSeconds = std::ceil(realSeconds());  // from a whole one on, the same steps show the same milliseconds
    _steppedUtcStart = systemUtcMilliseconds() - int64_t(_steppedSeconds * 1000);
  }
  _stepped = stepped;
}

void Clock::beginWorld() {
  _scale = 1;
  _frameTime = _calmFrameTime = _sinceCalmFrame = _gameSeconds = _owedSteps = 0;
}

// The present time already contains the old offset, so only the difference is added to it.
void Clock::setUtcMilliseconds(int64_t milliseconds) { _utcOffset += milliseconds - utcMilliseconds(); }

void Clock::beginFrame(bool away) {
  ++_frame;
  if (_stepped) {
    _frameTime = FixedFrame;
    _steppedSeconds += FixedFrame;
  } else {
    double now = systemSeconds();
    _frameTime = std::clamp(now - _lastFrameAt, 0.0, LongestFrame);
    _lastFrameAt = now;
  }
  if (away) return;
  _gameSeconds += frameTime();
  constexpr double CalmFrame = 0.9 / 30;  // a little less, so that two frames of 60 are always enough
  // At 60 frames a second the first frame brings this to 0.0167 and yields 0, the second to 0.0333
  // and yields all of it.
  _sinceCalmFrame += _frameTime;
  _calmFrameTime = _sinceCalmFrame < CalmFrame ? 0 : std::exchange(_sinceCalmFrame, 0) * _scale;
}

void Clock::skipSuspendedTime() { _lastFrameAt = systemSeconds(); }

Clock& gameClock() {
  static Clock clock;
  [[maybe_unused]] static const bool isListening = [] {
    onWorldReset([] { clock.beginWorld(); });
    onDeviceReset([] { clock.setUtcMilliseconds(systemUtcMilliseconds()); });
    return true;
  }();
  return clock;
}

int Clock::takeSteps() {
  _owedSteps += frameTime() / stepTime();
  // Frames of 1/60 s owe 0.833 steps each: the first runs none, the second one, with 0.667 left.
  // The tiny addition saves a step that rounding left just short of whole.
  int steps = int(_owedSteps + 1e-9);
  _owedSteps = std::max(0.0, _owedSteps - steps);
  return steps;
}
