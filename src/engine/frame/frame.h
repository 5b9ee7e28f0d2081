#pragma once

#include <functional>

/// Runs one whole frame, all its stages in their order.
void runFrame();
/// Frames until the game quits; the frame limiter paces them for a player.
void runUntilQuit();

/// Frames on the stepped clock, for tests, the bot and pictures.
void step(int frames = 1);
void runFor(double seconds);

/// The game goes to the background: frames and sound stop after one `paused` notice, and what it earned is on disk.
void suspend();
void resume();
bool isSuspended();
/// What still happens in each frame in which the game is away.
void whileAway(std::function<void()> happens);
void changeFocus(bool focused);

/// Ends the game: the quit notice, a last commit, then the tree dies.
void requestQuit();
bool isQuitRequested();
void quitNow();

void setFrameLimit(int framesPerSecond);
int frameLimit();

/// Empties the tree and brings back every `WorldValue`, managers and services among them, so that one process can run
/// many tests, each from a first start.
void resetWorld();
