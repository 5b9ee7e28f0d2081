#pragma once

#include <string>
#include <vector>

#include "engine/data/json.h"

/// Holds a finished model, as the game will see it, against the rules that keep a level winnable, and names the piece
/// that breaks one: full boxes, every piece held, every screw able to leave, nothing that is blocked by a hair.
void checkLevel(const Json& level, std::vector<std::string>& problems);
