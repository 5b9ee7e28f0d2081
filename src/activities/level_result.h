#pragma once

#include <map>
#include <vector>

/// A level that has just been won, as every event hears of it. The player has not gone on to the next one yet.
struct WonLevel {
  int level = 0, difficulty = 0;
  int revives = 0;
  int coins = 0;                      ///< what the level itself pays
  int keys = 0;                       ///< gathered for the hunt
  std::vector<int> mergePieces = {};  ///< gathered for the merge board, by id
  std::map<int, int> screws = {};     ///< how many of each colour it had
};

/// How a level that had begun ended without a win.
enum class LevelLoss {
  Failed,     ///< no hole was left, and the player did not go on
  Left,       ///< for the home screen
  Restarted,  ///< from its beginning
  Forgotten,  ///< the game ended in it, and it could not be gone on with
};
