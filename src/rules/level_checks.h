#pragma once

#include <string>
#include <vector>

#include "engine/data/json.h"
#include "rules/out_degree.h"

/// Holds a finished model, as the game will see it, against the rules that keep a level winnable, and names the piece
/// that breaks one: full boxes, every piece held, every screw able to leave, nothing that is blocked by a hair.
void checkLevel(const Json& level, std::vector<std::string>& problems);
/// What stands in whose way in a finished model: enough to play it without a scene.
LevelGraph measureLevel(const Json& level);
