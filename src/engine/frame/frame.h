#pragma once

#include <functional>

#include "engine/lifetime/requests.h"

/// Runs one whole frame, all its stages in their order.
void runFrame();
/// Frames until the game quits; the frame limiter paces them for a player.
void runUntilQuit();

/// Frames on the stepped clock, for tests, the bot and pictures.
void step(int frames = 1);
void runFor(double seconds);

bool isSuspended();
/// What still happens in each frame in which the game is away.
void whileAway(std::function<void()> happens);

/// Ends the game: the quit notice, a last commit, then the tree dies.
void quitNow();

void setFrameLimit(int framesPerSecond);
int frameLimit();

/// Empties the tree and brings back every `WorldValue`, managers and services among them, so that one process can run
/// many tests, each from a first start.
void resetWorld();
