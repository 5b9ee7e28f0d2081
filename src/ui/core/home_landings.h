#pragma once

#include <map>

#include "engine/lifetime/world_value.h"
#include "engine/object/object.h"
#include "foundation/item.h"

/// Where rewards land on the home screen, while no popup shows a bar of its own. The home screen says it.
struct HomeLandings {
  Ref<Object> coins, energy, avatar, goods;
};
inline WorldValue<HomeLandings> homeLandings;

/// In a level each tool lands on its own button.
inline WorldValue<std::map<ItemType, Ref<Object>>> toolLandings;
