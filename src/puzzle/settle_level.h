#pragma once

#include "activities/level_result.h"

/// What a won level was worth. Screens show it, and change nothing.
struct LevelWorth {
  WonLevel won;
  std::map<int, int> eventGains = {};  ///< by the event's id
};

// The moments of a level that change anything outside it. Each tells everybody within one call, so that all of it is
// kept or nothing, whatever the screens do about it.

/// The first screw has moved: from now on the level costs its energy, and events win or lose by it.
void beginLevel();
LevelWorth settleWonLevel(const WonLevel& won);
/// Whichever way a level ends without a win. One that had not begun costs nobody anything.
void settleLostLevel(LevelLoss how);
