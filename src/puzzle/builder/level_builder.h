#pragma once

#include "engine/bundles/bundle.h"
#include "puzzle/builder/level_plan.h"

/// Makes a level's bundle out of its plan: lays the pieces one before the other, finds places for the screws, and
/// refuses a model that can't be taken apart.
void buildLevel(const std::string& name, const LevelPlan& plan, BundleWriter& writer,
                std::vector<std::string>& problems);
