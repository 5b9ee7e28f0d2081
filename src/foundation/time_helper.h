#pragma once

#include <functional>

/// The time sources that waiting routines measure with.
struct TimeHelper {
  using Source = std::function<float()>;
  static const Source& DeltaTimeFunc();

  // --- not called by this game, but open to whoever builds on it ---
  static const Source& UnscaledDeltaTimeFunc();
  static const Source& FixedDeltaTimeFunc();
};
