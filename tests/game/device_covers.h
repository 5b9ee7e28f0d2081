#pragma once

#include <string>
#include <vector>

struct Pixels;

/// Draws what the device itself covers of its screen: a camera above, the home indicator below.
void drawDevice(Pixels& picture);

/// What the player reads or presses on the foremost screen, and the device covers. What scrolls may pass there.
std::vector<std::string> coveredByDevice();
