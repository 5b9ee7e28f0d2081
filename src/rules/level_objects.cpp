#include "rules/level_objects.h"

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
