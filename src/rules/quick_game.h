#pragma once

#include "rules/level_play.h"

/// Somebody who plays by the rules alone, without boosters. All see which box waits for which colour.
struct Player {
  enum Search {
    Anywhere,  ///< where no screw in sight fits, any of them is parked
    Nearest,   ///< goes for the screw that has the fewest others in its way...
    Cheapest,  ///< ...or for which the fewest must be parked
  };
  const char* name;
  Search search;
  float slips;  ///< share of the taps that hit any screw in sight
};
inline constexpr Player Players[] = {{"careless", Player::Anywhere, 0.05f},
                                     {"fair", Player::Nearest, 0.15f},
                                     {"middling", Player::Nearest, 0.04f},
                                     {"good", Player::Cheapest, 0}};
/// Never slips, and needs no luck.
inline constexpr Player SensiblePlayer{"sensible", Player::Nearest, 0};

/// How a game of a level went.
struct QuickGame {
  bool won = false;
  int left = 0;        ///< screws that had not gone into a full box
  int mostParked = 0;  ///< in extra holes at one time
};

/// Plays a level without a scene or a clock. Who makes levels learns from some hundred games how hard one is.
QuickGame playQuickly(const LevelSetting& level, const Player& player);

/// One tap of the sensible player; false when there is nothing more to do.
bool playOneMove(LevelPlay& play, const Player& player = SensiblePlayer);
