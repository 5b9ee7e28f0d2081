#pragma once

#include <functional>

#include "engine/lifetime/world_value.h"

/// How a level was left for the home screen.
enum class LevelEnd { GivenUp, Failed, Won, NotRestored };

/// The way out of a level. The program joins it, since the home screen stands above the level.
inline WorldValue<std::function<void(LevelEnd)>> leaveLevel;
