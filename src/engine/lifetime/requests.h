#pragma once

#include <optional>

/// What the window, the device or a button asks of the running game. The next frame answers it.
struct Requests {
  bool away = false;  ///< the game is to be in the background
  bool quit = false;
  std::optional<bool> focus;
};
Requests& requests();

/// The game goes to the background: frames and sound stop after one `paused` notice, and what it earned is on disk.
void suspend();
void resume();
void changeFocus(bool focused);
void requestQuit();
bool isQuitRequested();
