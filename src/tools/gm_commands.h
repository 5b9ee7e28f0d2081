#pragma once

#include <vector>

#include "tools/gm_panel.h"

/// A button of the developers' panel.
struct GMCommand {
  enum Then { Stays, Closes };
  const char* name;
  const char* caption;
  Then then;  ///< what becomes of the panel afterwards
  void (*run)(GMPanel& panel);
};

struct GMCommandGroup {
  const char* title;
  std::vector<GMCommand> commands;
};

const std::vector<GMCommandGroup>& gmCommands();

/// What the bot and the checker shall go through. "6,8,1" is levels 6 to 8 once; "[3,9,12];2" just these, twice.
struct LevelList {
  std::vector<int> levels;
  int loopTimes = 0;
  static LevelList read(const std::string& text);
  static std::vector<int> FillIntermediateNumbers(const std::vector<int>& ends);
};
