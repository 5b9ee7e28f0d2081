#include "rules/block_builder.h"

#include <algorithm>
#include <cfloat>

#include "engine/drawing/assets.h"
#include "rules/level_objects.h"
#include "rules/screw_color.h"

namespace {

class BlockBuilder {
 public:
  BlockBuilder(const LevelPlan& plan, BundleWriter& writer, std::vector<std::string>& problems)
      : _plan(plan), _writer(writer), _problems(problems) {
    for (int y = 0; y < int(plan.blocks.size()); ++y) {
      for (int z = 0; z < int(plan.blocks[size_t(y)].size()); ++z) {
        const std::string& row = plan.blocks[size_t(y)][size_t(z)];
        for (int x = 0; x < int(row.size()); ++x) {
          if (row[size_t(x)] != '.' && row[size_t(x)] != ' ') _blocks[{x, -y, -z}] = row[size_t(x)];
        }
      }
    }
  }

  Json build() {
    constexpr float Size = 0.95f, Bevel = 0.09f;
    _writer.add("mesh", "block", packMesh(boxMesh(glm::vec3(Size), Bevel)));
    glm::vec3 low(FLT_MAX), high(-FLT_MAX);
    for (const auto& [place, letter] : _blocks) {
      low = glm::min(low, at(place)), high = glm::max(high, at(place));
    }
    glm::vec3 middle = (low + high) / 2.0f;
    rank();
    Json children = Json::array(), screws = Json::array();
    std::map<Place, std::vector<Place>> taken;
    auto addScrew = [&](const Place& place) {
      for (const Place& way : waysOf(place)) {
        auto& own = taken[place];
        if (std::ranges::count(own, way)) continue;
        own.push_back(way);
        glm::vec3 outward = at(way);
        screws.push_back(screwJson(at(place) - middle + outward * (Size / 2), anglesOf(outward)));
        return true;
      }
      return false;
    };
    for (const auto& [place, letter] : _blocks) {
      auto colour = _plan.colours.find(std::string(1, letter));
      if (colour == _plan.colours.end()) _problems.push_back(std::string("no colour for the letter ") + letter);
      children.push_back(
          {{"name", "block"},
           {"layer", "PartCube"},
           {"pos", writeValue(at(place) - middle)},
           {"PartCube", Json::object()},
           {"Body", Json::object()},
           {"BoxCollider", {{"size", writeValue(glm::vec3(Size))}}},
           {"children",
            Json::array({{{"name", "look"},
                          {"MeshRenderer",
                           {{"mesh", "block"},
                            {"colours",
                             {colourText(colour == _plan.colours.end() ? "cream" : colour->second, _problems)}}}}}})}});
      addScrew(place);
    }
    auto enough = [&] { return int(screws.size()) >= _plan.screws && screws.size() % ScrewsInBox == 0; };
    for (size_t before = 0; !enough() && before != screws.size();) {  // until no block has another free side
      before = screws.size();
      for (auto block = _blocks.begin(); !enough() && block != _blocks.end(); ++block) addScrew(block->first);
    }
    for (Json& screw : screws) children.push_back(std::move(screw));
    return children;
  }

 private:
  using Place = std::array<int, 3>;
  static glm::vec3 at(const Place& place) { return {place[0], place[1], place[2]}; }
  static Place beside(const Place& place, const Place& way) {
    return {place[0] + way[0], place[1] + way[1], place[2] + way[2]};
  }
  static constexpr Place Ways[] = {{0, 0, -1}, {1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, -1, 0}};

  static glm::vec3 anglesOf(glm::vec3 outward) {
    if (outward.z != 0) return {outward.z * 90, 0, 0};
    if (outward.x != 0) return {0, 0, -outward.x * 90};
    return {outward.y > 0 ? 0 : 180, 0, 0};
  }

  /// How many blocks deep each lies: outer ones leave first.
  void rank() {
    for (int depth = 0; _rank.size() < _blocks.size(); ++depth) {
      std::vector<Place> found;
      for (const auto& [place, letter] : _blocks) {
        if (_rank.contains(place)) continue;
        for (const Place& way : Ways) {
          Place next = beside(place, way);
          if (_blocks.contains(next) && !_rank.contains(next)) continue;
          found.push_back(place);
          break;
        }
      }
      for (const Place& place : found) _rank[place] = depth;
    }
  }

  /// Looks like chance, but is the same in every build.
  static uint32_t mixed(const Place& place) {
    uint32_t value = uint32_t(place[0]) * 73856093 ^ uint32_t(place[1]) * 19349663 ^ uint32_t(place[2]) * 83492791;
    value = (value ^ (value >> 13)) * 1274126177u;
    return value ^ (value >> 16);
  }
  bool leavesBefore(const Place& one, const Place& other) const {
    return std::tuple(_rank.at(one), mixed(one), one) < std::tuple(_rank.at(other), mixed(other), other);
  }

  /// Sides that its screws can leave by: free ones, and towards blocks that go before it. Those come first where a
  /// screw is to be hidden.
  std::vector<Place> waysOf(const Place& place) const {
    std::vector<Place> free, later;
    size_t first = size_t(std::abs(place[0] * 7 + place[1] * 3 + place[2] * 5)) % std::size(Ways);
    for (size_t i = 0; i < std::size(Ways); ++i) {  // not all on the same side
      const Place& way = Ways[(first + i) % std::size(Ways)];
      Place next = beside(place, way);
      if (!_blocks.contains(next)) {
        free.push_back(way);
      } else if (leavesBefore(next, place)) {
        later.push_back(way);
      }
    }
    if (float(mixed(place) % 100) < _plan.hidden.value_or(0.3f) * 100) std::swap(free, later);
    free.insert(free.end(), later.begin(), later.end());
    return free;
  }

  const LevelPlan& _plan;
  BundleWriter& _writer;
  std::vector<std::string>& _problems;
  std::map<Place, char> _blocks;
  std::map<Place, int> _rank;
};

}  // namespace

Json buildBlocks(const LevelPlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
  return BlockBuilder(plan, writer, problems).build();
}
