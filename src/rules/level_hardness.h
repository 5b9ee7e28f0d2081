#pragma once

#include "rules/quick_game.h"

/// How some quick games of a level went, for each of the `Players`.
struct LevelHardness {
  float won[std::size(Players)]{};     ///< share of the games, without any help
  float parked[std::size(Players)]{};  ///< extra holes taken at the worst moment, on average

  /// What the level asks of the mean of all players: the share of the games that they lose.
  float asks() const;
};

LevelHardness measureHardness(const LevelSetting& level, int games);

/// Games that somebody plays until the level is won, with the help that losses bring: the mean of some lives.
float countTries(LevelSetting level, const TableDiffcultConfig& difficulty, const Player& player, int lives);
