#include "rules/level_hardness.h"

#include <numeric>

float LevelHardness::asks() const {
  return 1 - std::accumulate(std::begin(won), std::end(won), 0.0f) / float(std::size(won));
}

LevelHardness measureHardness(const LevelSetting& level, int games) {
  LevelHardness hardness;
  for (size_t player = 0; player < std::size(Players); ++player) {
    for (int i = 0; i < games; ++i) {
      const QuickGame game = playQuickly(level, Players[player]);
      hardness.won[player] += float(game.won) / float(games);
      hardness.parked[player] += float(game.mostParked) / float(games);
    }
  }
  return hardness;
}
