/*
 * Hands out the game clock's frame, unscaled frame and step times as functions, each built on
 * first use and reading the clock anew at every call.
 */
#include "foundation/time_helper.h"

#include "engine/time/clock.h"

const TimeHelper::Source& TimeHelper::DeltaTimeFunc() {
  static const Source source = [] { return float(gameClock().frameTime()); };
  return source;
}
const TimeHelper::Source& TimeHelper::UnscaledDeltaTimeFunc() {
  static const Source source = [] { return float(gameClock().unscaledFrameTime()); };
  return source;
}
const TimeHelper::Source& TimeHelper::FixedDeltaTimeFunc() {
  static const Source source = [] { return float(gameClock().stepTime()); };
  return source;
}
