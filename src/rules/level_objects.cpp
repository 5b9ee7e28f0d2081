/*
 * Writes values for a level's template and reads places back from it. To place a nested object,
 * `Placed::below` is chained from parent to child.
 */
#include "rules/level_objects.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/object/angles.h"
#include "rules/level_plan.h"

Json screwJson(glm::vec3 place, glm::vec3 angles) {
  return {{"name", "screw"},
          {"layer", "Screw"},
          {"pos", writeValue(place)},
          {"rot", writeValue(angles)},
          {"Screw", Json::object()}};
}

std::string colourText(const std::string& name, std::vector<std::string>& problems) {
  bool known = false;
  Colour colour = modelColour(name, known);
  if (!known) problems.push_back("no colour " + name);
  return colour.toText();
}

Placed Placed::below(const Json& object) const {
  glm::vec3 position(0), angles(0), scale(1);
  readValue(memberOf(object, "pos"), position);
  readValue(memberOf(object, "rot"), angles);
  if (object.contains("scale")) readValue(object["scale"], scale);
  const glm::quat turn = fromAngles(angles);
  // The scale goes into the matrix alone; `rotation` collects pure turns, so a child can multiply
  // its own on.
  return {glm::scale(glm::translate(matrix, position) * glm::mat4_cast(turn), scale), rotation * turn};
}
