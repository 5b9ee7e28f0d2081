/*
 * Turns the letters of a level plan into the objects of a model. BlockToy decides which blocks
 * stay and where each screw goes; buildBlocks then centres the result and writes a block object
 * for each place, with its look as a child. Letters makes each look once and adds its mesh to the
 * bundle at the first use. Faults of the plan are collected in problems while building goes on, so
 * one run can report several.
 */
#include "rules/block_builder.h"

#include <algorithm>
#include <cfloat>
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <set>

#include "engine/drawing/assets.h"
#include "rules/block_toy.h"
#include "rules/level_objects.h"
#include "rules/toys/toy.h"

namespace {

using Place = BlockToy::Place;

constexpr float Size = 1;

glm::vec3 at(const Place& place) { return {place[0], place[1], place[2]}; }

// Undoes the signs that BlockToy gives to y and z, so the name shows the indices of the plan: {2,
// -1, -3} becomes "block 2 1 3". Screws refer to their carrier by this name.
std::string nameOf(const Place& place) { return fmt::format("block {} {} {}", place[0], -place[1], -place[2]); }

// Expects a unit vector along one axis. A screw that isn't turned points up; {1, 0, 0} gives -90
// degrees about z, and {0, 0, -1} gives -90 about x.
glm::vec3 anglesOf(glm::vec3 outward) {
  if (outward.z != 0) return {outward.z * 90, 0, 0};
  if (outward.x != 0) return {0, 0, -outward.x * 90};
  return {outward.y > 0 ? 0 : 180, 0, 0};
}

/// Marks are painted on its front or its back; later ones lie over earlier ones.
Mesh blockMesh(const std::vector<ShapePlan>& marks, bool behind) {
  constexpr float Bevel = 0.1f, Height = 0.022f, Each = 0.007f;
  Mesh mesh = boxMesh(glm::vec3(Size), Bevel);
  const glm::mat4 side = glm::rotate(glm::mat4(1), behind ? glm::pi<float>() : 0, glm::vec3(0, 1, 0));
  for (size_t i = 0; i < marks.size(); ++i) {
    const float height = Height + Each * float(i);
    // The heights run 0.022, 0.029, 0.036 and so on, which keeps the surfaces of overlapping marks
    // apart. Index 0 belongs to the box, so mark i takes i + 1, its place in the colours that
    // look() lists.
    mesh.append(plateMesh(marks[i].outline(), height * 2, Height), glm::translate(side, glm::vec3(0, 0, -Size / 2)),
                i + 1);
  }
  return mesh;
}

/// Blocks as the letters of a plan have them.
class Letters {
 public:
  Letters(const LevelPlan& plan, BundleWriter& writer, std::vector<std::string>& problems)
      : _plan(plan), _writer(writer), _problems(problems) {}

  /// How a block looks. Those without marks share a mesh.
  const Json& look(char letter) {
    // A null entry means that the letter has not been built yet. As the result is kept, a missing
    // colour is reported once for each letter, not for each block.
    Json& look = _looks[letter];
    if (!look.is_null()) return look;
    // The colour goes by the small letter, the marks by the letter as written: "A" and "a" share a
    // colour, but can have different faces.
    auto colour = _plan.colours.find(std::string(1, char(std::tolower(letter))));
    if (colour == _plan.colours.end()) _problems.push_back(std::string("no colour for the letter ") + letter);
    Json colours{colourText(colour == _plan.colours.end() ? "cream" : colour->second, _problems)};
    const bool behind = _plan.backs.contains(std::string(1, letter));
    const auto& painted = behind ? _plan.backs : _plan.faces;
    auto face = painted.find(std::string(1, letter));
    const std::vector<ShapePlan> marks = face == painted.end() ? std::vector<ShapePlan>() : face->second;
    for (const ShapePlan& mark : marks) colours.push_back(colourText(mark.colour, _problems));
    const std::string mesh = marks.empty() ? "block" : std::string("block ") + letter;
    if (_meshes.insert(mesh).second) _writer.add("mesh", mesh, packMesh(blockMesh(marks, behind)));
    return look = {{"name", "look"}, {"MeshRenderer", {{"mesh", mesh}, {"colours", colours}}}};
  }

 private:
  const LevelPlan& _plan;
  BundleWriter& _writer;
  std::vector<std::string>& _problems;
  std::map<char, Json> _looks;
  std::set<std::string> _meshes;
};

}  // namespace

Json buildBlocks(const LevelPlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
  constexpr float Collider = 0.95f;  // a little smaller, so that they fall freely
  const BlockToy toy(plan);
  for (const Place& place : toy.apart) problems.push_back(nameOf(place) + " doesn't touch the others");
  glm::vec3 low(FLT_MAX), high(-FLT_MAX);
  for (const auto& [place, block] : toy.blocks) low = glm::min(low, at(place)), high = glm::max(high, at(place));
  // Puts the model's centre at the origin: with blocks from x = 0 to 3 the middle is 1.5, and the
  // first lands at -1.5. Without blocks the two limits cancel out to 0.
  const glm::vec3 middle = (low + high) / 2.0f;

  Letters letters(plan, writer, problems);
  Json children = Json::array(), screws = Json::array();
  for (const auto& [place, block] : toy.blocks) {
    children.push_back({{"name", nameOf(place)},
                        {"layer", "PartCube"},
                        {"pos", writeValue(at(place) - middle)},
                        {"PartCube", Json::object()},
                        {"Body", Json::object()},
                        {"BoxCollider", {{"size", writeValue(glm::vec3(Collider))}}},
                        {"children", Json::array({letters.look(block.letter)})}});
    for (const auto& [way, carrier] : block.screws) {
      Json screw = screwJson(at(place) - middle + at(way) * (Size / 2), anglesOf(at(way)));
      if (carrier) screw["Screw"] = {{"length", ToyScrew::LongLength}, {"also", {nameOf(*carrier)}}};
      const auto below = toy.blocks.find({place[0], place[1] - 1, place[2]});
      // Has to follow the line for the carrier, which replaces the whole "Screw" entry and would
      // drop this flag.
      if (below != toy.blocks.end() && below->second.painted == way) screw["Screw"]["isAboveFace"] = true;
      screws.push_back(std::move(screw));
    }
  }
  for (Json& screw : screws) children.push_back(std::move(screw));
  return children;
}
