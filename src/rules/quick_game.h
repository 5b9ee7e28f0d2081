#pragma once

#include "rules/level_play.h"

/// How a game of a level went.
struct QuickGame {
  bool won = false;
  int left = 0;        ///< screws that had not gone into a full box
  int mostParked = 0;  ///< in extra holes at one time
};

/// Plays a level by the rules alone, without a scene or a clock: a sensible player, no boosters. Who makes levels
/// learns from some hundred games how hard one is.
QuickGame playQuickly(const LevelSetting& level);

/// One tap of that player; false when there is nothing more to do.
bool playOneMove(LevelPlay& play);
