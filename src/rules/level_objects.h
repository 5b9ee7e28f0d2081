#pragma once

#include <glm/gtc/quaternion.hpp>

#include "engine/data/fields.h"

// What toys of plates and of blocks have in common, as objects of a level's template.

/// A screw whose head looks along its own y axis.
Json screwJson(glm::vec3 place, glm::vec3 angles);

/// A colour of a level file, as templates write it.
std::string colourText(const std::string& name, std::vector<std::string>& problems);

/// Where an object of a template stands in the whole.
struct Placed {
  glm::mat4 matrix{1};
  glm::quat rotation{1, 0, 0, 0};

  Placed below(const Json& object) const;
};
