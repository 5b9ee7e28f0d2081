/*
 * Turns a plan into a toy whose pieces know their thickness and what they lie on. Each piece is
 * sounded against those laid before it, then becomes either a thin cover over its carrier or a
 * body of its own. The links to other pieces are indexes of earlier ones, so the order of the
 * pieces must not change afterwards. Centring comes last, when all outlines are known.
 */
#include <algorithm>
#include <cfloat>

#include "rules/toys/flat_measures.h"
#include "rules/toys/soundings.h"

namespace {

/// Lays a plan's pieces one onto the other, from the back to the front, as they were painted.
class Layout {
 public:
  Toy layOut(const LevelPlan& plan) {
    for (const PiecePlan& given : plan.allPieces()) add(given);
    centre();
    // The toy is moved out, so a Layout serves for one plan.
    return std::move(_toy);
  }

 private:
  /// How much of the new piece lies on each earlier one.
  struct Support {
    // One share for each earlier piece, from 0 to 1. Where those overlap the shares can add up to
    // more than 1, while `all` counts each sounding once.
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
    // Gives the side of a square and the diameter of a circle; a strip of 10 by 1 gets about 1.8.
    piece.width = 4 * piece.area / lengthAround(piece.outline);
    piece.disc = discOf(piece.outline, piece.middle);
    piece.side = given.behind ? Back : Front;
    const bool isRound = given.isRound();
    piece.squareness = isRound ? 2.2f : given.roundness() > piece.width * 0.35f ? 2.8f : 4;
    if (given.form == "flat") piece.squareness = 5;

    const Support support = supportOf(piece);
    constexpr float OnOne = 0.8f;
    const bool isCarried = support.main >= 0 && support.byMain > OnOne;
    // The heap test looks up the main carrier, so it may run only after isCarried has shown that
    // there is one.
    if (isCarried && given.form != "turned" && !isOneOfAHeap(piece, support)) {
      makeCover(piece, support);
    } else {
      makeBody(piece, support);
    }
    _toy.pieces.push_back(std::move(piece));
  }

  Support supportOf(const ToyPiece& piece) const {
    constexpr float MuchSmaller = 0.8f;
    const auto soundings = soundingsOf(piece);
    Support support;
    support.shares.resize(_toy.size());
    float sum = 0;
    for (const Sounding& sounding : soundings) sum += sounding.weight;
    for (const Sounding& sounding : soundings) {
      bool liesOnAny = false;
      for (size_t i = 0; i < _toy.size(); ++i) {
        // Height 0 belongs to neither side, so such a piece can carry on both.
        const bool isOnTheOtherSide = _toy.pieces[i].height * piece.side < 0;
        if (isOnTheOtherSide || !sounding.liesOver(_toy.pieces[i])) continue;
        support.shares[i] += sounding.weight / sum;
        liesOnAny = true;
      }
      if (liesOnAny) support.all += sounding.weight / sum;
    }
    for (size_t i = 0; i < _toy.size(); ++i) {
      // A carrier needs more than 0.8 of the new piece's area: for an area of 10, more than 8. On
      // equal shares the earlier piece stays.
      if (support.shares[i] <= support.byMain || _toy.pieces[i].area <= piece.area * MuchSmaller) continue;
      support.byMain = support.shares[i], support.main = int(i);
    }
    return support;
  }

  /// Balls in a heap stay balls: as covers they would crumple over each other.
  bool isOneOfAHeap(const ToyPiece& piece, const Support& support) const {
    // The piece must be round and at most a quarter of its carrier, and must partly cover a round
    // one of similar size. Areas 2 and 3 are alike, as 2 is more than 0.6 * 3.
    constexpr float Least = 0.1f, Most = 0.85f, AsLarge = 0.6f, Small = 0.25f;
    if (!piece.plan.isRound() || piece.area > Small * _toy[support.main].area) return false;
    for (size_t i = 0; i < _toy.size(); ++i) {
      const ToyPiece& other = _toy.pieces[i];
      const auto [smaller, larger] = std::minmax(other.area, piece.area);
      const bool isAlike = other.plan.isRound() && smaller > AsLarge * larger;
      if (isAlike && support.shares[i] > Least && support.shares[i] < Most) return true;
    }
    return false;
  }

  void makeCover(ToyPiece& piece, const Support& support) const {
    constexpr float LeastShare = 0.12f;
    piece.isCover = true;
    // Without a depth in the plan, width 1 gives 0.21; the limits take over below width 0.5 and
    // above about 2.1.
    piece.half = piece.plan.depth > 0 ? piece.plan.depth : std::clamp(0.13f + piece.width * 0.08f, 0.17f, 0.3f);
    piece.squareness = std::max(piece.squareness, 3.0f);
    for (size_t i = 0; i < _toy.size(); ++i) {
      const ToyPiece& other = _toy.pieces[i];
      // Slight overlaps are ignored, and so are covers on the other side, which this one can't
      // rest on.
      if (support.shares[i] > LeastShare && !(other.isCover && other.side != piece.side)) piece.below.push_back(int(i));
    }
  }

  void makeBody(ToyPiece& piece, const Support& support) const {
    constexpr float SitsOnOne = 0.5f, SitsOnAll = 0.9f, Much = 0.3f;
    const PiecePlan& plan = piece.plan;
    // The limits are for the whole thickness, which is then halved: a round piece of width 1 gets
    // 0.41. The steps below go from general to special, so a depth in the plan overrides the flat
    // and wheel values.
    piece.half = std::clamp(piece.width * (plan.isRound() ? 0.82f : 0.64f), 0.3f, 2.3f) / 2;
    if (plan.form == "flat") piece.half = 0.25f;
    const bool isWheel = plan.isTwin && plan.isRound() && std::abs(plan.size.x - plan.size.y) < 0.1f * plan.size.x;
    if (isWheel) piece.half *= 0.5f, piece.squareness = 4;
    if (plan.depth > 0) piece.half = plan.depth / 2;
    if (plan.form != "turned") {
      // A twin takes its main carrier however small the share, and keeps -1 if it has none.
      if (plan.isTwin || support.byMain > SitsOnOne || support.all > SitsOnAll) piece.sitsOn = support.main;
      for (size_t i = 0; i < _toy.size(); ++i) {
        if (support.shares[i] >= Much && !_toy.pieces[i].isCover) piece.paintedOver.push_back(int(i));
      }
    }
    if (plan.isTwin || piece.sitsOn >= 0) piece.height = piece.side * piece.half;  // until all have their shapes
    keepApart(piece, support);
  }

  /// Two surfaces in the same place would flicker: the later one is a little deeper.
  void keepApart(ToyPiece& piece, const Support& support) const {
    constexpr float Apart = 0.04f;
    for (size_t i = 0; i < _toy.size(); ++i) {
      const ToyPiece& other = _toy.pieces[i];
      // With an earlier half of 0.5, a new 0.48 becomes 0.54. Covers are passed over, and so are
      // pieces that it doesn't touch.
      if (support.shares[i] > 0 && !other.isCover && std::abs(other.half - piece.half) < Apart)
        piece.half = other.half + Apart;
    }
  }

  void centre() {
    glm::vec2 low(FLT_MAX), high(-FLT_MAX);
    for (const ToyPiece& piece : _toy.pieces) {
      for (glm::vec2 point : piece.outline) low = glm::min(low, point), high = glm::max(high, point);
    }
    const glm::vec2 middle = (low + high) / 2.0f;
    for (ToyPiece& piece : _toy.pieces) piece.move(-middle);
    // Where the plan's x = 0 lies after the move: a plan from -2 to 6 has its middle at 2, so the
    // line is at -2.
    _toy.middleLine = -middle.x;
  }

  Toy _toy;
};

}  // namespace

Toy layOutPieces(const LevelPlan& plan) { return Layout().layOut(plan); }
