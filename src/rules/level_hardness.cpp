/*
 * Lets the `Players` play quick games and averages the results: the share of games won and the
 * extra holes taken, or the number of games until a win when the losses before it choose the
 * boxes.
 */
#include "rules/level_hardness.h"

#include <numeric>

#include "rules/dda.h"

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

float countTries(LevelSetting level, const TableDiffcultConfig& difficulty, const Player& player, int lives) {
  constexpr int Patience = 50;
  int tries = 0;
  for (int life = 0; life < lives; ++life) {
    // `counted` starts at 0 in each life, so help doesn't carry over. A life without a win ends
    // after 50 games, and all 50 count as tries.
    for (int counted = 0, game = 0; game < Patience; ++game) {
      level.boxes = DDA::sectionOf(difficulty, level.level, counted);
      const QuickGame played = playQuickly(level, player);
      ++tries;
      if (played.won) break;
      counted += DDA::isCounted(float(played.left), float(level.graph.countScrews()));
    }
  }
  return float(tries) / float(lives);
}
