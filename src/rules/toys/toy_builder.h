#pragma once

#include "engine/bundles/bundle.h"
#include "rules/level_plan.h"

/// A toy's pieces as objects, each with its screws; their meshes go into the bundle.
struct BuiltToy {
  Json pieces = Json::array();
  glm::vec3 reach{0};  ///< how far it goes from its middle
};
BuiltToy buildToy(const LevelPlan& plan, BundleWriter& writer, std::vector<std::string>& problems);
