/*
 * Describes a ray; `at` counts in lengths of `direction`, so distances are true only for a unit
 * vector.
 */
#pragma once

#include <glm/glm.hpp>

struct Ray {
  glm::vec3 origin{0};
  glm::vec3 direction{0, 0, 1};
  glm::vec3 at(float distance) const { return origin + direction * distance; }
};
