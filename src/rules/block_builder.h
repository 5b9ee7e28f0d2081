#pragma once

#include "engine/bundles/bundle.h"
#include "rules/level_plan.h"

/// The blocks of a model and its screws, as objects; their mesh goes into the bundle.
Json buildBlocks(const LevelPlan& plan, BundleWriter& writer, std::vector<std::string>& problems);
