#pragma once

#include "ui/widgets/reward_items.h"

/// Lays rewards out around the middle of `parent`: few stand large in a row, many small in rows of four. Each has its
/// final size.
std::vector<Ref<RewardItemController>> layOutRewards(Object& parent, const std::vector<Item>& items,
                                                     int itemWidth = 220, int itemHeight = 240);
