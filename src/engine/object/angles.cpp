#include "engine/object/angles.h"

#include <algorithm>
#include <cmath>

glm::quat fromAngles(glm::vec3 degrees) {
  glm::vec3 radians = glm::radians(degrees);
  return glm::angleAxis(radians.y, glm::vec3(0, 1, 0)) * glm::angleAxis(radians.x, glm::vec3(1, 0, 0)) *
         glm::angleAxis(radians.z, glm::vec3(0, 0, 1));
}

glm::vec3 toAngles(glm::quat rotation) {
  glm::mat3 m = glm::mat3_cast(rotation);  // m[column][row]
  float sine = std::clamp(-m[2][1], -1.0f, 1.0f);
  glm::vec3 angles;
  angles.x = std::asin(sine);
  if (std::abs(sine) < 0.99999f) {
    angles.y = std::atan2(m[2][0], m[2][2]);
    angles.z = std::atan2(m[0][1], m[1][1]);
  } else {  // looking straight up or down: turns about y and z are the same, so all of it goes to y
    angles.y = std::atan2(-m[0][2], m[0][0]);
    angles.z = 0;
  }
  return glm::degrees(angles);
}
