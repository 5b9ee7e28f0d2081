#pragma once

#include "engine/lifetime/world_value.h"

/// Whether the level in play has a box that the pass would unlock. The program joins it, since levels stand above.
inline WorldValue<std::function<bool()>> levelHasExtraBox([] { return false; });
