#pragma once

#include "assets/level_tables.h"
#include "rules/out_degree.h"

/// How a game of a level went.
struct QuickGame {
  bool won = false;
  int left = 0;        ///< screws that had not gone into a full box
  int mostParked = 0;  ///< in extra holes at one time
};

/// Plays a level by the rules alone, without a scene or a clock: colours drawn as the game draws them, a sensible
/// player, no boosters. Who makes levels learns from some hundred games how hard one is.
QuickGame playQuickly(const LevelGraph& model, const TableLevelItem& level, const TableDiffcultConfig& difficulty,
                      int openBoxes = 2, int extraHoles = 5);
