#pragma once

#include <string>

#include "assets/level_tables.h"

/// How some quick games of a level went.
struct LevelHardness {
  size_t screws = 0, pieces = 0;
  float won = 0;     ///< share of the games, without any help
  float parked = 0;  ///< extra holes taken at the worst moment, on average
};

/// `plan` is the level's file.
LevelHardness measureHardness(const std::string& plan, const TableLevelItem& row, const TableDiffcultConfig& difficulty,
                              int games);
