#pragma once

#include <string>

/// Makes the first scene: the camera, the screens' layers and the loading screen, which starts everything else.
/// `contentFolder` holds the packed content.
void startGame(const std::string& contentFolder);
