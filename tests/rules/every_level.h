#pragma once

#include <gtest/gtest.h>

#include "packer/built_levels.h"

/// The levels of the game as their files have them, without a scene.
inline std::vector<LevelSetting> everyLevel(int only = 0) {
  std::vector<std::string> problems;
  std::vector<LevelSetting> levels;
  for (BuiltLevel& level : builtLevels(CONTENT_FOLDER, problems, only)) levels.push_back(std::move(level.setting));
  EXPECT_EQ(problems, std::vector<std::string>());
  return levels;
}
