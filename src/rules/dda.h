#pragma once

#include "assets/level_tables.h"

/// Makes a level's boxes easier for players who keep losing it.
struct DDA {
  /// -1: switched off; 0 to 3: how much help.
  static int Level(int levelId, int failCount);
  static const TableDiffcultConfig::Section& Apply(const TableLevelItem& levelItem, int failCount);
  static const TableDiffcultConfig::Section& sectionOf(const TableDiffcultConfig& table, int levelId, int failCount);
  /// Whether a lost game counts: one that was hardly begun doesn't.
  static bool isCounted(float screwsLeft, float screws);
};
