#pragma once

#include "local_servers/game_server/people.h"

/// The best players of the world and of the player's country, and his own place among all of them: the members of a
/// JSON object.
std::string writeRankings(const People& people, size_t self, int64_t now);
