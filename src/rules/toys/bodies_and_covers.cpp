#include <algorithm>
#include <cfloat>

#include "rules/toys/flat_measures.h"
#include "rules/toys/toy.h"

namespace {

/// Points all over a piece are asked what they lie on; the outer ones stand for more of it.
struct Sounding {
  glm::vec2 point{0};
  float weight = 1;
  bool isOnRim = false;
};

std::vector<Sounding> soundingsOf(const ToyPiece& piece) {
  struct Ring {
    float outwards, weight;
  };
  constexpr Ring Rings[] = {{0.35f, 0.6f}, {0.65f, 1}, {0.95f, 1.4f}};
  constexpr size_t Around = 16;
  std::vector<Sounding> soundings{{piece.middle, 2}};
  for (const Ring& ring : Rings) {
    for (size_t i = 0; i < Around; ++i) {
      const glm::vec2 edge = piece.outline[i * piece.outline.size() / Around];
      soundings.push_back({glm::mix(piece.middle, edge, ring.outwards), ring.weight, ring.outwards > 0.9f});
    }
  }
  return soundings;
}

/// Lays a plan's pieces one onto the other, from the back to the front, as they were painted.
class Layout {
 public:
  Toy layOut(const LevelPlan& plan) {
    for (const PiecePlan& given : plan.allPieces()) add(given);
    centre();
    return std::move(_toy);
  }

 private:
  /// How much of the new piece lies on each earlier one.
  struct Support {
    std::vector<float> shares;
    float all = 0;  ///< on any of them
    int main = -1;  ///< the one that carries most of it, if that is not much smaller
    float byMain = 0;
  };

  void add(const PiecePlan& given) {
    ToyPiece piece;
    piece.plan = given;
    piece.outline = given.outline();
    piece.middle = middleOf(piece.outline);
    piece.area = areaOf(piece.outline);
    piece.width = 4 * piece.area / lengthAround(piece.outline);
    piece.side = given.behind ? Back : Front;
    const bool isRound = given.isRound();
    piece.squareness = isRound ? 2.2f : given.roundness() > piece.width * 0.35f ? 2.8f : 4;
    if (given.form == "flat") piece.squareness = 5;

    const auto soundings = soundingsOf(piece);
    const Support support = supportOf(piece, soundings);
    constexpr float OnOne = 0.8f, OnAll = 0.9f;
    if (given.form != "turned" && support.main >= 0 && (support.byMain > OnOne || support.all > OnAll)) {
      makeCover(piece, support);
    } else {
      makeBody(piece, support, soundings);
    }
    _toy.pieces.push_back(std::move(piece));
  }

  Support supportOf(const ToyPiece& piece, const std::vector<Sounding>& soundings) const {
    constexpr float MuchSmaller = 0.8f;
    Support support;
    support.shares.resize(_toy.size());
    float sum = 0;
    for (const Sounding& sounding : soundings) sum += sounding.weight;
    for (const Sounding& sounding : soundings) {
      bool liesOnAny = false;
      for (size_t i = 0; i < _toy.size(); ++i) {
        if (!liesOver(_toy.pieces[i], sounding.point)) continue;
        support.shares[i] += sounding.weight / sum;
        liesOnAny = true;
      }
      if (liesOnAny) support.all += sounding.weight / sum;
    }
    for (size_t i = 0; i < _toy.size(); ++i) {
      if (support.shares[i] <= support.byMain || _toy.pieces[i].area <= piece.area * MuchSmaller) continue;
      support.byMain = support.shares[i], support.main = int(i);
    }
    return support;
  }

  static bool liesOver(const ToyPiece& below, glm::vec2 point) {
    return outwardShare(below.outline, below.middle, point) < 1;
  }

  void makeCover(ToyPiece& piece, const Support& support) const {
    constexpr float LeastShare = 0.12f;
    piece.isCover = true;
    piece.half = piece.plan.depth > 0 ? piece.plan.depth : std::clamp(0.13f + piece.width * 0.08f, 0.17f, 0.3f);
    piece.squareness = std::max(piece.squareness, 3.0f);
    for (size_t i = 0; i < _toy.size(); ++i) {
      const ToyPiece& other = _toy.pieces[i];
      if (support.shares[i] > LeastShare && !(other.isCover && other.side != piece.side)) piece.below.push_back(int(i));
    }
  }

  void makeBody(ToyPiece& piece, const Support& support, const std::vector<Sounding>& soundings) const {
    const PiecePlan& plan = piece.plan;
    piece.half = std::clamp(piece.width * (plan.isRound() ? 0.82f : 0.64f), 0.3f, 2.3f) / 2;
    if (plan.form == "flat") piece.half = 0.25f;
    const bool isWheel = plan.isTwin && plan.isRound() && std::max(plan.size.x, plan.size.y) < plan.size.x * 1.3f &&
                         std::max(plan.size.x, plan.size.y) < plan.size.y * 1.3f;
    if (isWheel) piece.half *= 0.5f, piece.squareness = 4;
    if (plan.depth > 0) piece.half = plan.depth / 2;

    const float besideTwin = plan.isTwin ? piece.half * 1.02f : 0;
    if (plan.form == "turned") {
      piece.height = piece.side * besideTwin;
      return keepApart(piece, support);
    }
    constexpr float SitsOn = 0.5f;
    if (support.main >= 0 && (plan.isTwin || support.byMain > SitsOn)) {
      piece.height = piece.side * std::max(flankOf(support.main, soundings, piece.side), besideTwin);
    } else {
      piece.height = piece.side * besideTwin;
    }
    comeForward(piece, support, soundings);
    keepApart(piece, support);
  }

  /// How high a body is below the points that lie on it, on average.
  float flankOf(int body, const std::vector<Sounding>& soundings, float side) const {
    float height = 0, count = 0;
    for (const Sounding& sounding : soundings) {
      if (liesOver(_toy[body], sounding.point)) height += _toy.reach(body, sounding.point, side), ++count;
    }
    return count > 0 ? height / count : 0;
  }

  /// What was painted over much of another body must not vanish in it.
  void comeForward(ToyPiece& piece, const Support& support, const std::vector<Sounding>& soundings) const {
    constexpr float Much = 0.3f, Shown = 0.06f;
    for (size_t i = 0; i < _toy.size(); ++i) {
      const ToyPiece& other = _toy.pieces[i];
      const bool inOnePlane = piece.height == 0 && other.height == 0;
      if (support.shares[i] < Much || other.isCover || inOnePlane || other.height * piece.side < 0) continue;
      float missing = 0;
      for (const Sounding& sounding : soundings) {
        if (sounding.isOnRim || !liesOver(other, sounding.point)) continue;
        missing =
            std::max(missing, _toy.reach(int(i), sounding.point, piece.side) + Shown - ownReach(piece, sounding.point));
      }
      piece.height += piece.side * missing;
    }
  }

  static float ownReach(const ToyPiece& piece, glm::vec2 point) {
    Toy alone;
    alone.pieces.push_back(piece);
    return alone.reach(0, point, piece.side);
  }

  /// Two surfaces in the same place would flicker: the later one is a little deeper.
  void keepApart(ToyPiece& piece, const Support& support) const {
    constexpr float Apart = 0.04f;
    for (size_t i = 0; i < _toy.size(); ++i) {
      const ToyPiece& other = _toy.pieces[i];
      if (support.shares[i] > 0 && !other.isCover && std::abs(other.half - piece.half) < Apart)
        piece.half = other.half + Apart;
    }
  }

  void centre() {
    glm::vec2 low(FLT_MAX), high(-FLT_MAX);
    for (const ToyPiece& piece : _toy.pieces) {
      for (glm::vec2 point : piece.outline) low = glm::min(low, point), high = glm::max(high, point);
    }
    for (ToyPiece& piece : _toy.pieces) piece.move(-(low + high) / 2.0f);
  }

  Toy _toy;
};

}  // namespace

Toy layOutPieces(const LevelPlan& plan) { return Layout().layOut(plan); }
