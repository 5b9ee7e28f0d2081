#pragma once

#include "engine/bundles/bundle.h"
#include "rules/level_play.h"

/// A level as the game will have it, for whoever measures it without a scene.
struct BuiltLevel {
  LevelSetting setting;
  TableDiffcultConfig difficulty;  ///< how its boxes are drawn, also for those who keep losing
  std::shared_ptr<Bundle> bundle;
};

/// The levels of a content folder in the order of play, or the one with that number.
std::vector<BuiltLevel> builtLevels(const std::string& contentFolder, std::vector<std::string>& problems, int only = 0);
