#pragma once

#include <string>

/// From now on a damaged file of the game's own ends it in order: what was going on stops, the player is told once
/// which file it is, and the game quits.
void watchContent();

/// What the player was told; empty while all is well.
const std::string& contentDamage();
