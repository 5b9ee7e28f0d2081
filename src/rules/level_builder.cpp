#include "rules/level_builder.h"

#include <algorithm>

#include "rules/block_builder.h"
#include "rules/level_checks.h"
#include "rules/toys/toy_builder.h"

namespace {

/// How far a toy of blocks goes from its middle.
glm::vec3 reachOf(const Json& blocks) {
  glm::vec3 reach(0);
  for (const Json& block : blocks) {
    glm::vec3 place(0);
    readValue(memberOf(block, "pos"), place);
    reach = glm::max(reach, glm::abs(place) + 0.5f);
  }
  return reach;
}

/// The largest that fits between the tray and the boosters from every side.
float scaleFor(glm::vec3 reach) {
  constexpr float Width = 5.3f, Height = 4.8f, Smallest = 0.6f, Largest = 1.4f;
  reach = glm::max(reach, 0.5f);
  const float across = glm::length(glm::vec2(reach.x, reach.z * 0.8f));
  return std::clamp(std::min(Width / 2 / across, Height / 2 / reach.y), Smallest, Largest);
}

}  // namespace

void buildLevel(const std::string& name, const LevelPlan& plan, BundleWriter& writer,
                std::vector<std::string>& problems) {
  const bool ofBlocks = !plan.blocks.empty();
  BuiltToy toy;
  if (ofBlocks) {
    toy.pieces = buildBlocks(plan, writer, problems);
    toy.reach = reachOf(toy.pieces);
  } else {
    toy = buildToy(plan, writer, problems);
  }
  // A first look that shows how thick things are: blocks from a corner, other toys nearly from the front.
  const glm::vec2 view = plan.view.value_or(ofBlocks ? glm::vec2(-22, 32) : glm::vec2(-6, 14));
  Json level{{"name", name},
             {"scale", writeValue(glm::vec3(scaleFor(toy.reach)))},
             {"ScrewLevel", {{"levelType", ofBlocks ? 1 : 0}}},
             {"children", Json::array({{{"name", "Rotate"},
                                        {"rot", writeValue(glm::vec3(view, 0))},
                                        {"RotateObject", Json::object()},
                                        {"children", toy.pieces}}})}};
  checkLevel(level, problems);
  writer.add("template", name, writeJson(level));
}
