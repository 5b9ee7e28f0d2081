#pragma once

#include <functional>

#include "engine/lifetime/world_value.h"

/// How a level was left for the home screen.
struct LevelEnd {
  enum class Way { GivenUp, Failed, Won, NotRestored };
  Way way = Way::GivenUp;
  int keyCount = 0;  ///< gathered in a won level
};

/// The way out of a level. The program joins it, since the home screen stands above the level.
inline WorldValue<std::function<void(const LevelEnd&)>> leaveLevel;
