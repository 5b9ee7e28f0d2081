#pragma once

#include "local_servers/game_server/people.h"

struct RaceRules {
  int goal = 8;  ///< levels to win
  int seconds = 48 * 3600;
};

/// Finds four rivals for a race, and answers with what each of them has won when: the game replays it by the clock.
/// They are about as fast as the player was in his last races, somewhat slower after a lost one.
Json matchRace(const RaceRequest& request, const People& people, const RaceRules& rules, int64_t now, Random& random);
