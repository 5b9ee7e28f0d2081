#pragma once

#include <functional>

/// The time sources that waiting routines measure with.
struct TimeHelper {
  using Source = std::function<float()>;
  static const Source& DeltaTimeFunc();
  static const Source& UnscaledDeltaTimeFunc();
  static const Source& FixedDeltaTimeFunc();
};
