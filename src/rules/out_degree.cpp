/*
 * Finds which screws must leave before a given one can come out and be reached.
 * LevelGraph::measure does the geometry once, and removeScrew then only shortens the holder lists,
 * so a piece without holders counts as gone in later queries. A Pass goes from a screw to the
 * pieces in its way, from these to their holders, and so on, and keeps each result that it could
 * resolve. Ids of screws and pieces are indexes throughout, so the screws given to a pass must
 * stand in the order in which they were measured.
 */
#include "rules/out_degree.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// The straight ray and five rings of 24 make 121 directions.
constexpr int RayCount = 24;
constexpr float RayAngles[] = {0, 15, 30, 45, 60, 75};
constexpr float RayLength = 6;

/// All rays of the cone, the straight one first.
const std::vector<glm::vec3>& cone() {
  static const std::vector<glm::vec3> directions = [] {
    std::vector<glm::vec3> all;
    for (float angle : RayAngles) {
      for (glm::vec3 direction : GetUniform3DVectors(angle > 0 ? RayCount : 1, angle)) all.push_back(direction);
    }
    return all;
  }();
  return directions;
}

bool holdsAll(const std::vector<int>& set, const std::vector<int>& part) {
  return std::ranges::all_of(part, [&](int one) { return std::ranges::count(set, one) > 0; });
}

// Keeps the first place of a repeated screw. Every path lists what must leave first before what it
// sets free, so joined paths still have a usable order.
void appendOnce(std::vector<int>& path, const std::vector<int>& more) {
  for (int screw : more) {
    if (!std::ranges::count(path, screw)) path.push_back(screw);
  }
}

}  // namespace

// With 24 directions the steps around the axis are 15 degrees. At angle 0 they would all be the
// same straight one, so the cone asks for just one there.
std::vector<glm::vec3> GetUniform3DVectors(int n, float yAngle) {
  std::vector<glm::vec3> directions;
  float a = glm::radians(yAngle);
  for (int i = 0; i < n; ++i) {
    float around = glm::radians(360.0f / float(n) * float(i));
    directions.push_back(
        glm::normalize(glm::vec3(std::sin(a) * std::cos(around), std::cos(a), std::sin(a) * std::sin(around))));
  }
  return directions;
}

// A free screw's own tap is not counted: OutDegree 1 gives 0, and Unresolved gives 999, as for a
// screw that has already gone.
int ScrewPreferenceVo::Difficulty() const {
  switch (status) {
    case eScrewStatus::Free:
      return OutDegree - 1;
    case eScrewStatus::Hole:
      return -1;
    case eScrewStatus::Cache:
      return 0;
    default:
      return 999;
  }
}

// The box wants half sizes, hence the 0.5, and a mirrored scale must not make them negative. The
// default block reaches from y 0 to 0.08 before scaling.
OrientedBox ScrewPlace::block() const {
  return {position + rotation * (blockCenter * scale), blockSize * 0.5f * glm::abs(scale), rotation};
}

// Before scaling, the short one reaches from y -0.175 to 0.075, the long one from -0.35 to -0.15.
OrientedBox ScrewPlace::detector(bool isShort) const {
  ScrewPlace below = *this;
  below.blockCenter = isShort ? glm::vec3(0, -0.05f, 0) : glm::vec3(0, -0.25f, 0);
  below.blockSize = isShort ? glm::vec3(0.1f, 0.25f, 0.1f) : glm::vec3(0.1f, 0.2f, 0.1f);
  return below.block();
}

// --- what stands in the way ---

LevelGraph LevelGraph::measure(const std::vector<ScrewPlace>& screws, const std::vector<std::vector<Solid>>& pieces) {
  LevelGraph graph;
  graph._holders.resize(pieces.size());
  for (size_t screw = 0; screw < screws.size(); ++screw) {
    const ScrewPlace& place = screws[screw];
    graph._pieces.push_back(place.pieces);
    for (int piece : place.pieces) graph._holders[size_t(piece)].push_back(int(screw));
    auto isOwn = [&](size_t piece) { return std::ranges::count(place.pieces, int(piece)) > 0; };

    std::vector<int> blockers;
    // The block is swept along the way out: with the default length and scale by 0.22 - 0.08 =
    // 0.14. The screw's own pieces are left out below, as it sits in them from the start.
    const MovingBox box(place.block(), place.up() * place.outLength());
    for (size_t piece = 0; piece < pieces.size(); ++piece) {
      if (!isOwn(piece) && std::ranges::any_of(pieces[piece], [&](const Solid& s) { return meets(box, s); }))
        blockers.push_back(int(piece));
    }

    // Rays from the top of the head: the first clear one ends the search. Blocked screws need them as well: once their
    // way out is free, other pieces may still hide them.
    std::vector<std::vector<int>> lists;
    // A ray that meets an own piece is dropped, whatever else it meets. One ray without such a hit
    // is enough to clear `surrounded`, even if other pieces block it.
    bool reachable = false, surrounded = true;
    glm::vec3 origin = place.position + place.rotation * (glm::vec3(0, ScrewPlace::CapLength, 0) * place.scale);
    for (const glm::vec3& direction : cone()) {
      glm::vec3 ray = place.rotation * direction;
      std::vector<std::pair<float, int>> met;
      bool ownMet = false;
      for (size_t piece = 0; piece < pieces.size() && !ownMet; ++piece) {
        std::optional<float> nearest;
        for (const Solid& solid : pieces[piece]) {
          if (auto entry = enters(origin, ray, RayLength, solid); entry && (!nearest || entry->distance < *nearest))
            nearest = entry->distance;
        }
        if (!nearest) continue;
        ownMet = isOwn(piece);
        met.push_back({*nearest, int(piece)});
      }
      if (ownMet) continue;
      surrounded = false;
      if (met.empty()) {
        reachable = true;
        break;
      }
      // Sorted by distance, nearest first. The order stays in the list, and through() later visits
      // the pieces in it.
      std::ranges::sort(met);
      std::vector<int> list;
      for (auto [distance, piece] : met) list.push_back(piece);
      if (!std::ranges::count(lists, list)) lists.push_back(std::move(list));
    }
    // A list that contains all of a shorter one can't be the cheaper choice: {3, 5} rules out {3,
    // 5, 8}. After a clear ray nothing is stored at all.
    std::vector<std::vector<int>> smallest;
    if (!reachable) {
      for (const auto& list : lists) {
        bool larger = std::ranges::any_of(
            lists, [&](const auto& other) { return other.size() < list.size() && holdsAll(list, other); });
        if (!larger) smallest.push_back(list);
      }
    }
    // A surrounded screw has no lists either, so GetRayPartsSubSet answers the same as for one in
    // sight; only this flag tells them apart.
    graph._surrounded.push_back(surrounded);
    graph._wayOut.push_back(std::move(blockers));
    graph._rays.push_back(std::move(smallest));
  }
  return graph;
}

// The measured blockers and rays stay as they are, because the queries skip pieces without
// holders. Removing a screw twice changes nothing.
void LevelGraph::removeScrew(int screw) {
  for (int piece : _pieces[size_t(screw)]) std::erase(_holders[size_t(piece)], screw);
}

std::vector<int> LevelGraph::GetPartsBlockScrew(int screw) const {
  std::vector<int> left;
  for (int piece : _wayOut[size_t(screw)]) {
    if (!holders(piece).empty()) left.push_back(piece);
  }
  return left;
}

std::vector<std::vector<int>> LevelGraph::GetRayPartsSubSet(int screw) const {
  std::vector<std::vector<int>> result;
  for (const auto& list : _rays[size_t(screw)]) {
    std::vector<int> left;
    for (int piece : list) {
      if (!holders(piece).empty()) left.push_back(piece);
    }
    if (left.empty()) return {};  // a ray is clear now
    result.push_back(std::move(left));
  }
  return result;
}

// --- the pass ---

namespace {

struct Way {
  int count = 0;
  std::vector<int> path;
};

/// One pass. Screws and pieces that are being worked out are marked, so that a ring of them is seen.
class Pass {
 public:
  Pass(std::vector<ScrewPreferenceVo>& screws, const LevelGraph& graph)
      : _screws(screws),
        _graph(graph),
        _screwWays(graph.countScrews()),
        _pieceWays(graph.countPieces()),
        _marks{std::vector<char>(graph.countScrews()), std::vector<char>(graph.countPieces())} {}

  // Screws that are not free cost nothing and have an empty path. Results go into the caller's
  // list as well as into the cache. An unresolved result is not cached, since it may come only
  // from the marks set on the way here; another start may still resolve it.
  Way CalculateOutDegree(int screw) {
    if (auto& known = _screwWays[size_t(screw)]) return *known;
    // Far above Unresolved, so that one screw met again on its own way spoils each sum that it
    // enters.
    if (_marks.screws[size_t(screw)]) return {10000, {}};
    _marks.screws[size_t(screw)] = true;
    Way way;
    if (_screws[size_t(screw)].status == eScrewStatus::Free) way = wayOf(screw);
    _marks.screws[size_t(screw)] = false;
    if (way.count >= ScrewPreferenceVo::Unresolved) return way;
    way.count = int(way.path.size());
    _screws[size_t(screw)].OutPathScrews = way.path;
    _screws[size_t(screw)].OutDegree = way.count;
    _screwWays[size_t(screw)] = way;
    return way;
  }

 private:
  struct Marks {
    std::vector<char> screws, pieces;
  };

  // Blockers of the way out come first, and rays count only when there are none. Among the ray
  // lists the lowest count wins, the earlier one on a tie, and each is tried with the same marks.
  Way wayOf(int screw) {
    Way best;
    if (std::vector<int> blockers = _graph.GetPartsBlockScrew(screw); !blockers.empty()) {
      best = through(blockers);
    } else if (auto lists = _graph.GetRayPartsSubSet(screw); !lists.empty()) {
      best.count = INT_MAX;
      const Marks marks = _marks;
      Marks marksOfBest = _marks;
      for (const auto& list : lists) {
        _marks = marks;
        Way way = through(list);
        if (way.count >= best.count) continue;
        best = std::move(way);
        marksOfBest = _marks;
      }
      _marks = std::move(marksOfBest);
    }
    appendOnce(best.path, {screw});
    // A failure must not turn into a path length, or it would look like a short way.
    best.count = best.count >= ScrewPreferenceVo::Unresolved ? best.count + 1 : int(best.path.size());
    return best;
  }

  /// All of these pieces must go.
  Way through(const std::vector<int>& pieces) {
    Way sum;
    for (int piece : pieces) {
      Way way = CalculatePartOutDegree(piece);
      sum.count += way.count;
      appendOnce(sum.path, way.path);
      if (sum.count >= ScrewPreferenceVo::Unresolved) return sum;
    }
    // The running sum counts shared screws twice: ways {4} and {4, 7} add up to 3, but the joined
    // path has 2 screws.
    sum.count = int(sum.path.size());
    return sum;
  }

  // A piece falls only when all its holders have left, so their ways are joined, not compared.
  // Without holders it costs 0.
  Way CalculatePartOutDegree(int piece) {
    if (auto& known = _pieceWays[size_t(piece)]) return *known;
    if (_marks.pieces[size_t(piece)]) return {ScrewPreferenceVo::Unresolved, {}};
    _marks.pieces[size_t(piece)] = true;
    Way sum;
    for (int screw : _graph.holders(piece)) {
      Way way = CalculateOutDegree(screw);
      sum.count += way.count;
      if (sum.count >= ScrewPreferenceVo::Unresolved) break;
      appendOnce(sum.path, way.path);
    }
    _marks.pieces[size_t(piece)] = false;
    if (sum.count >= ScrewPreferenceVo::Unresolved) return sum;
    sum.count = int(sum.path.size());
    _pieceWays[size_t(piece)] = sum;
    return sum;
  }

  std::vector<ScrewPreferenceVo>& _screws;
  const LevelGraph& _graph;
  std::vector<std::optional<Way>> _screwWays, _pieceWays;
  Marks _marks;
};

}  // namespace

std::vector<int> CalculateScrewOutDegrees(std::vector<ScrewPreferenceVo>& screws, const LevelGraph& graph) {
  Pass pass(screws, graph);
  std::vector<int> failed;
  for (const ScrewPreferenceVo& screw : screws) {
    if (screw.status == eScrewStatus::Free) pass.CalculateOutDegree(screw.id);
  }
  for (ScrewPreferenceVo& screw : screws) {
    if (screw.status != eScrewStatus::Free) continue;
    if (screw.OutDegree >= 1 && screw.OutDegree < ScrewPreferenceVo::Unresolved) continue;
    // Unresolved keeps isAvailable() false for a free screw, and the path is emptied so that
    // nobody follows it.
    screw.OutDegree = ScrewPreferenceVo::Unresolved;
    screw.OutPathScrews.clear();
    failed.push_back(screw.id);
  }
  return failed;
}
