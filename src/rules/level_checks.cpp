/*
 * Reads a model's tree into solids and screws in the model's space, then looks for what would
 * spoil the level and adds a line of text for each finding. Both entry points go through read,
 * which collects first and then binds screws to the pieces they hold. Pieces are known by their
 * index in tree order, and all later tests and the graph rely on it. The order of taking apart is
 * examined last, and just for a model without other problems.
 */
#include "rules/level_checks.h"

#include <algorithm>

#include "engine/data/fields.h"
#include "rules/level_objects.h"
#include "rules/out_degree.h"

namespace {

// names and pieces share one index, and so do screws and carriers; entries must be added to both
// at once.
struct CheckedLevel {
  std::vector<std::string> names;  ///< of the pieces
  std::vector<std::vector<Solid>> pieces;
  std::vector<ScrewPlace> screws;
  std::vector<std::vector<std::string>> carriers;  ///< what each screw holds besides its own piece
  bool ofBlocks = false;

  // The front piece counts as the owner, so binding must put it there. The fallback is static
  // because a reference is returned.
  const std::string& ownerOf(size_t screw) const {
    static const std::string Nobody = "no piece";
    return screws[screw].pieces.empty() ? Nobody : names[size_t(screws[screw].pieces.front())];
  }
};

void collect(const Json& object, const Placed& parent, int piece, CheckedLevel& level) {
  Placed place = parent.below(object);
  if (object.contains("Part") || object.contains("PartCube")) {
    // The index is a copy handed down to the children, so a screw belongs to the nearest piece
    // above it, and siblings aren't affected.
    piece = int(level.pieces.size());
    level.names.push_back(readText(object, "name"));
    glm::vec3 size(1);
    std::vector<glm::vec3> points;
    readValue(memberOf(memberOf(object, "BoxCollider"), "size"), size);
    readValue(memberOf(memberOf(object, "HullCollider"), "points"), points);
    // Hull points win over a box; with neither, the piece is a cube of side 1.
    Solid solid = points.empty() ? Solid::box(glm::vec3(0), size) : Solid::hull(points);
    level.pieces.push_back({solid.placed(place.matrix)});
  }
  if (object.contains("Screw")) {
    ScrewPlace& screw = level.screws.emplace_back();
    screw.position = place.matrix[3];
    screw.rotation = place.rotation;
    // Taken from the length of one axis, so it stands for the whole scale only where that is
    // uniform.
    screw.levelScale = glm::length(glm::vec3(place.matrix[0]));
    screw.scale = glm::vec3(screw.levelScale);
    // A screw with no piece above it stays without one here; in a level of blocks, bindToBlocks
    // finds it.
    if (piece >= 0) screw.pieces = {piece};
    const Json& own = memberOf(object, "Screw");
    if (own.contains("length")) readValue(own["length"], screw.length);
    // Adds an entry even when the screw names no carriers, which keeps the two lists in step.
    readValue(memberOf(own, "also"), level.carriers.emplace_back());
  }
  for (const Json& child : memberOf(object, "children")) collect(child, place, piece, level);
}

/// A long screw goes on into what its own piece stands on.
void bindToCarriers(CheckedLevel& level, std::vector<std::string>& problems) {
  // Runs after the whole tree is read, since a carrier may come later in it than the screw. Of
  // several pieces with one name, the first is taken.
  for (size_t i = 0; i < level.screws.size(); ++i) {
    for (const std::string& name : level.carriers[i]) {
      auto carrier = std::ranges::find(level.names, name);
      if (carrier == level.names.end()) {
        problems.push_back(fmt::format("a screw of {} holds {}, which isn't there", level.ownerOf(i), name));
      } else {
        level.screws[i].pieces.push_back(int(carrier - level.names.begin()));
      }
    }
  }
}

/// A loose screw holds the block that its tip is in.
void bindToBlocks(CheckedLevel& level, std::vector<std::string>& problems) {
  if (!level.ofBlocks) return;
  for (ScrewPlace& screw : level.screws) {
    const OrientedBox tip = screw.detector(false);
    std::vector<int> own;
    for (size_t piece = 0; piece < level.pieces.size(); ++piece) {
      if (meets(tip, level.pieces[piece].front())) own.push_back(int(piece));
    }
    if (own.size() != 1) problems.push_back(fmt::format("a loose screw holds {} blocks", own.size()));
    // Goes in front of the carriers bound before, as the front piece is the owner. A wrong number
    // of blocks is reported, but they are bound all the same.
    screw.pieces.insert(screw.pieces.begin(), own.begin(), own.end());
  }
}

/// True when one runs into the other deeper than where they just touch.
bool runInto(const Solid& one, const Solid& other) {
  constexpr float Touching = 0.04f;
  auto apart = [&](glm::vec3 axis) {
    // Parallel edges have a cross product of zero, which gives no direction to measure along.
    if (glm::length(axis) < 1e-4f) return false;
    axis = glm::normalize(axis);
    auto reach = [&](const Solid& solid) {
      glm::vec2 range(1e9f, -1e9f);
      for (glm::vec3 corner : solid.corners) {
        float along = glm::dot(corner, axis);
        range = {std::min(range.x, along), std::max(range.y, along)};
      }
      return range;
    };
    glm::vec2 a = reach(one), b = reach(other);
    // A shallow overlap passes as a gap: shadows that share 0.03 are apart, those that share 0.05
    // are not.
    return a.y - b.x < Touching || b.y - a.x < Touching;
  };
  auto byFaces = [&](const Solid& solid) {
    return std::ranges::any_of(solid.planes, [&](glm::vec4 plane) { return apart(glm::vec3(plane)); });
  };
  if (byFaces(one) || byFaces(other)) return false;
  for (glm::vec3 a : one.edges) {
    if (std::ranges::any_of(other.edges, [&](glm::vec3 b) { return apart(glm::cross(a, b)); })) return false;
  }
  return true;
}

void checkPieces(const CheckedLevel& level, std::vector<std::string>& problems) {
  constexpr float Farthest = 3.7f;  // from the middle: a turned model must not reach what stands before it
  for (size_t i = 0; i < level.pieces.size(); ++i) {
    const Solid& solid = level.pieces[i].front();
    if (std::ranges::none_of(level.screws, [&](auto& screw) { return std::ranges::count(screw.pieces, int(i)) > 0; }))
      problems.push_back(level.names[i] + " is held by no screw");
    if (std::ranges::any_of(solid.corners, [](glm::vec3 corner) { return glm::length(corner) > Farthest; }))
      problems.push_back(level.names[i] + " lies too far out");
    // Stopping before i tests each pair once and no piece against itself.
    for (size_t j = 0; level.ofBlocks && j < i; ++j) {  // other toys are of pieces set into each other
      if (runInto(solid, level.pieces[j].front())) problems.push_back(level.names[i] + " runs into " + level.names[j]);
    }
  }
}

/// Screens scale a model a little: what is just in the way on one must not be just out of it on another.
void checkWaysOut(const CheckedLevel& level, std::vector<std::string>& problems) {
  constexpr float Doubt = 0.05f;
  for (size_t i = 0; i < level.screws.size(); ++i) {
    const ScrewPlace& screw = level.screws[i];
    for (size_t piece = 0; piece < level.pieces.size(); ++piece) {
      if (std::ranges::count(screw.pieces, int(piece))) continue;
      const Solid& solid = level.pieces[piece].front();
      auto blocks = [&](float part) { return meets(screw.block(), solid, screw.up() * screw.outLength() * part); };
      // Tries the way out at 95 and at 105 percent of its length. Different answers mean that the
      // piece stands right at the end of the way, where a small change of scale would decide.
      if (blocks(1 - Doubt) != blocks(1 + Doubt))
        problems.push_back(
            fmt::format("a screw of {} is blocked by {} by a hair", level.ownerOf(i), level.names[piece]));
    }
  }
}

void checkOrder(const CheckedLevel& level, std::vector<std::string>& problems) {
  LevelGraph graph = LevelGraph::measure(level.screws, level.pieces);
  std::vector<ScrewPreferenceVo> states(level.screws.size());
  // The states start out without ids, and the graph knows a screw by its place in the list, so
  // both must agree.
  for (size_t i = 0; i < states.size(); ++i) states[i].id = int(i);
  for (int screw : CalculateScrewOutDegrees(states, graph))
    problems.push_back(fmt::format("a screw of {} can never leave", level.ownerOf(size_t(screw))));
  for (size_t i = 0; i < states.size(); ++i) {
    if (graph.isSurrounded(int(i))) problems.push_back("a screw is surrounded by its own piece, " + level.ownerOf(i));
  }
}

CheckedLevel read(const Json& model, std::vector<std::string>& problems) {
  CheckedLevel level;
  // Must be set before bindToBlocks, which does nothing without it.
  level.ofBlocks = toInteger(memberOf(memberOf(model, "ScrewLevel"), "levelType")) == 1;
  collect(model, Placed(), -1, level);
  bindToCarriers(level, problems);
  bindToBlocks(level, problems);
  return level;
}

}  // namespace

LevelGraph measureLevel(const Json& model) {
  // Problems are dropped here; the caller gets a graph even of a model that breaks the rules.
  std::vector<std::string> told;
  CheckedLevel level = read(model, told);
  return LevelGraph::measure(level.screws, level.pieces);
}

void checkLevel(const Json& model, std::vector<std::string>& problems) {
  CheckedLevel level = read(model, problems);
  // No screws at all would pass the remainder test, since 0 divides evenly, so that case is asked
  // for by itself.
  if (level.screws.empty() || level.screws.size() % ScrewsInBox != 0)
    problems.push_back(fmt::format("{} screws do not fill boxes of {}", level.screws.size(), ScrewsInBox));
  checkPieces(level, problems);
  checkWaysOut(level, problems);
  // The list may already hold problems from the caller, and those hold this step back too. Screws
  // bound to wrong pieces would make its findings meaningless.
  if (problems.empty()) checkOrder(level, problems);
}
