#pragma once

#include "engine/lifetime/world_value.h"
#include "engine/object/object.h"

/// Where rewards land on the home screen, while no popup shows a bar of its own. The home screen says it.
struct HomeLandings {
  Ref<Object> coins, energy, avatar, goods;
};
inline WorldValue<HomeLandings> homeLandings;
