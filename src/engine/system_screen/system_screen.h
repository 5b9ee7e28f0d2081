#pragma once

#include <functional>
#include <string>

#include "engine/object/object.h"

/// A screen that is not the game's own: a full-screen ad, a purchase sheet, a consent form. While it is open the game
/// is away, as if the player had left it. The screen has a small tree of its own, drawn over the game's last picture,
/// which alone takes input.
struct SystemScreen {
  std::string name;  ///< by which a script knows what it answers
  /// Fills the screen below its canvas. Components there have all hooks; tweens, timers and routines stand still.
  std::function<void(Object& canvas)> build;
  /// Called on the main thread when the game is back, after its `resumed` notices.
  std::function<void(const std::string& answer)> answer;
};

/// Opens in the next frame; while another one is open, after it.
void openSystemScreen(SystemScreen screen);
/// Called by the open screen's own buttons.
void closeSystemScreen(const std::string& answer);
bool isSystemScreenOpen();

/// Answers in a player's place where there is no window: given a screen's name, says how it ends. None: the player
/// does.
void scriptSystemScreens(std::function<std::string(const std::string& name)> script);
/// The script's answer, or none without a script.
std::string scriptedAnswer(const std::string& name);

/// Runs the open screen's frame; only the frame function calls it.
void runSystemScreen();
void dropSystemScreens();
