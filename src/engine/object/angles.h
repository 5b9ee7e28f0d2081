#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

// Angles as templates and objects write them, in degrees: first about z, then about x, then about y.

glm::quat fromAngles(glm::vec3 degrees);
glm::vec3 toAngles(glm::quat rotation);
