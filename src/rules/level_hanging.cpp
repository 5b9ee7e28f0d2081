/*
 * Plays a level several times by taking out random free screws, and returns the share of moments
 * at which the pieces still there don't hang together. The graph tells which screws are free and
 * which pieces are still held, while Neighbours tells from the drawn corners which pieces touch.
 * Both go by the same piece index, so the tree must be walked here in the order that the level
 * checks use.
 */
#include "rules/level_hanging.h"

#include <algorithm>
#include <numeric>

#include "engine/drawing/assets.h"
#include "engine/physics/solid.h"
#include "engine/random/random.h"
#include "rules/level_checks.h"
#include "rules/level_objects.h"

namespace {

using Shape = std::vector<glm::vec3>;  ///< all corners of what is drawn

/// Pieces in the order in which the level counts them, as they are seen.
void collectShapes(const Json& object, const Placed& parent, Bundle& bundle, int piece, std::vector<Shape>& shapes) {
  const Placed place = parent.below(object);
  if (object.contains("Part") || object.contains("PartCube")) {
    piece = int(shapes.size());
    // Added even if nothing is drawn for the piece, or later indices would slip against the
    // graph's.
    shapes.emplace_back();
  }
  if (object.contains("MeshRenderer") && piece >= 0) {
    for (const MeshVertex& vertex : bundle.find<Mesh>(readText(object["MeshRenderer"], "mesh"))->vertices)
      shapes[size_t(piece)].push_back(place.matrix * glm::vec4(vertex.position, 1));
  }
  for (const Json& child : memberOf(object, "children")) collectShapes(child, place, bundle, piece, shapes);
}

/// Which pieces touch which.
class Neighbours {
 public:
  explicit Neighbours(const std::vector<Shape>& shapes) : _touching(shapes.size()) {
    constexpr float Crack = 0.03f;  // nobody sees a narrower one
    for (size_t i = 0; i < shapes.size(); ++i) {
      for (size_t j = 0; j < i; ++j) {
        // Stored both ways, so the search can cross a contact from either side.
        if (distanceBetween(shapes[i], shapes[j]) > Crack) continue;
        _touching[i].push_back(j);
        _touching[j].push_back(i);
      }
    }
  }

  /// True when not all pieces that are there hold together.
  bool isTornApart(const std::vector<char>& there) const {
    const size_t first = size_t(std::ranges::find(there, true) - there.begin());
    // With no piece left there is nothing to tear.
    if (first == there.size()) return false;
    std::vector<char> reached(there.size());
    std::vector<size_t> open{first};
    reached[first] = true;
    while (!open.empty()) {
      const size_t piece = open.back();
      open.pop_back();
      for (size_t next : _touching[piece]) {
        if (there[next] && !reached[next]) reached[next] = true, open.push_back(next);
      }
    }
    // Just pieces that are there get reached, so any difference is one cut off from the first.
    return reached != there;
  }

 private:
  std::vector<std::vector<size_t>> _touching;
};

}  // namespace

float measureHanging(Bundle& level, const std::string& name, int games) {
  const Json model = parseJson(level.bytesOf("template", name));
  std::vector<Shape> shapes;
  collectShapes(model, Placed(), level, -1, shapes);
  const Neighbours neighbours(shapes);
  const LevelGraph whole = measureLevel(model);
  // A fixed seed makes the result repeatable for the same level and number of games.
  Random luck(1);
  int moments = 0, torn = 0;
  for (int game = 0; game < games; ++game) {
    // Taking screws out changes the graph, so each game starts from a fresh copy.
    LevelGraph graph = whole;
    std::vector<int> screws(graph.countScrews());
    std::iota(screws.begin(), screws.end(), 0);
    while (!screws.empty()) {
      std::vector<char> there;
      for (int piece = 0; piece < int(shapes.size()); ++piece) there.push_back(!graph.holders(piece).empty());
      // Counted before a screw is taken: a game of 3 screws gives 3 moments, from the whole toy to
      // the last screw.
      ++moments, torn += neighbours.isTornApart(there);
      std::vector<int> free;
      std::ranges::copy_if(screws, std::back_inserter(free), [&](int screw) { return graph.isFree(screw); });
      // Screws that block one another would otherwise keep the loop from ending.
      if (free.empty()) break;
      const int taken = free[size_t(luck.integer(0, int(free.size())))];
      graph.removeScrew(taken);
      std::erase(screws, taken);
    }
  }
  // With no games or no screws this gives 0 instead of dividing by zero.
  return float(torn) / float(std::max(1, moments));
}
