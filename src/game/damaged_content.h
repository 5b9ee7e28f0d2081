#pragma once

#include <string>

/// From now on a missing or damaged file of the game's own ends it in order: what was going on stops, the player is
/// told once which file it is, and the game quits.
void watchContent();
/// From now on a disk that keeps nothing more of what is played is told to the player, and asked again until it does.
void watchProgress();
/// In place of a game that can't be played, because its progress can't be kept: tells the player why, and quits.
void refuseToPlay(const std::string& contentFolder, const std::string& why);

/// How the content is enciphered. Without that it counts as damaged.
void readCipher(const std::string& contentFolder);

/// What the player was told, in English; empty while all is well.
const std::string& contentDamage();
