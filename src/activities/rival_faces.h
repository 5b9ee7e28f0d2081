#pragma once

#include "engine/object/object.h"
#include "engine/text/label.h"

/// Faces of players in lists and races: an object with the pictures "icon" and "frame".
void showPortrait(Object& portrait, int avatarId, int frameId);
void showOwnPortrait(Object& portrait);

/// A name, golden for whoever has a pass. The player's own is the one that he has now.
void showPlayerName(Label& label, const std::string& name, int passId, bool isSelf);
