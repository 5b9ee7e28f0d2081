/*
 * Chooses a grid by the number of rewards, then creates each icon and places it so that the whole
 * block is centred on the parent.
 */
#include "ui/widgets/reward_grid.h"

#include <climits>

std::vector<Ref<RewardItemController>> layOutRewards(Object& parent, const std::vector<Item>& items, int itemWidth,
                                                     int itemHeight) {
  struct Grid {
    int upTo, column, row, width, height;
    float scale;
  };
  int count = int(items.size());
  const Grid grids[] = {{1, 1, 1, itemWidth, itemHeight, 1},
                        {3, count, 1, itemWidth, itemHeight, 0.83f},
                        {4, 2, 2, 240, 250, 0.83f},
                        {6, 3, 2, 204, 250, 0.77f},
                        {INT_MAX, 4, (count + 3) / 4, 180, 240, 0.72f}};
  // The first grid with enough room wins, and INT_MAX makes sure that one is found.
  const Grid& grid = *std::ranges::find_if(grids, [&](const Grid& one) { return count <= one.upTo; });
  std::vector<Ref<RewardItemController>> rewards;
  for (int i = 0; i < count; ++i) {
    int line = i / grid.column, inLine = std::min(grid.column, count - line * grid.column);
    auto reward = RewardItemController::createRewardItem(parent, items[size_t(i)], "_big", true);
    if (!reward) continue;
    // Each line is centred by its own length. Five items use 3 columns: the second line holds two,
    // at x -102 and 102, and the lines stand at y 125 and -125.
    reward->object().setLocalPosition({(float(i % grid.column) - float(inLine) / 2 + 0.5f) * float(grid.width),
                                       (float(grid.row) / 2 - 0.5f - float(line)) * float(grid.height), 0});
    reward->object().setLocalScale(grid.scale);
    rewards.push_back(reward);
  }
  return rewards;
}
