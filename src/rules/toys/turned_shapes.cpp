#include <algorithm>

#include "rules/toys/flat_measures.h"
#include "rules/toys/toy.h"

namespace {

constexpr float Roundness = 0.78f;  // depth of a turned body for its width: whole circles look swollen

bool mayBeTurned(const ToyPiece& piece) {
  return !piece.isTurned && !piece.isCover && piece.height == 0 && piece.isUpright() && piece.plan.form != "flat";
}

void turn(ToyPiece& piece) {
  piece.isTurned = true;
  piece.half = Roundness;
}

/// How wide the seam is where one piece stands on another for most of its width; else 0.
float seamOf(const ToyPiece& one, const ToyPiece& other) {
  constexpr float MostOfIt = 0.62f, Near = 0.03f;
  constexpr int Steps = 10;
  const Span a = widthOf(one.outline), b = widthOf(other.outline);
  const float left = std::max(a.low, b.low), seam = std::min(a.high, b.high) - left;
  if (seam < MostOfIt * 2 * std::max(a.half(), b.half()) || std::abs(one.middle.y - other.middle.y) < 0.1f) return 0;
  int meeting = 0;
  for (int i = 1; i < Steps; ++i) {
    const float x = left + seam * float(i) / Steps;
    const Span upwards = spanUpwards(one.outline, x), others = spanUpwards(other.outline, x);
    if (upwards.low < others.high + Near && others.low < upwards.high + Near) ++meeting;
  }
  return meeting >= Steps / 2 ? seam : 0;
}

/// What stands on a turned body, or carries one, is turned as well.
void spread(Toy& toy) {
  for (bool isMore = true; isMore;) {
    isMore = false;
    for (ToyPiece& piece : toy.pieces) {
      if (!mayBeTurned(piece)) continue;
      if (std::ranges::none_of(toy.pieces, [&](auto& other) { return other.isTurned && seamOf(piece, other) > 0; }))
        continue;
      turn(piece);
      isMore = true;
    }
  }
}

/// A low box all across a turned body goes all around it.
bool isRingAround(const ToyPiece& ring, const ToyPiece& body) {
  const Span around = spanAcross(body.outline, ring.middle.y);
  return body.isTurned && widthOf(ring.outline).half() >= around.half() * 0.97f &&
         std::abs(ring.middle.x - around.middle()) <= 0.1f;
}

void makeRings(Toy& toy) {
  constexpr float Thickness = 0.05f;
  for (ToyPiece& piece : toy.pieces) {
    const PiecePlan& plan = piece.plan;
    const bool isLowBox = plan.shape == "box" && plan.points.empty() && plan.size.y <= plan.size.x * 0.4f;
    if (!piece.isCover || !isLowBox || !piece.isUpright() || plan.form == "flat") continue;
    auto body = std::ranges::find_if(piece.below, [&](int below) { return isRingAround(piece, toy[below]); });
    if (body == piece.below.end()) continue;
    turn(piece);
    piece.isCover = false;
    piece.half += 0.02f;
    const float own = spanAcross(piece.outline, piece.middle.y).half();
    for (float share : {-0.48f, -0.3f, 0.0f, 0.3f, 0.48f}) {
      const float inside = spanAcross(toy[*body].outline, piece.middle.y + share * plan.size.y).half();
      piece.half = std::max(piece.half, (toy[*body].half * inside + Thickness) / own);
    }
  }
}

/// What stands on something else for most of its width is nearly as deep as that.
void deepenStacks(Toy& toy) {
  constexpr int Storeys = 3;
  constexpr float Deepest = 0.92f;
  auto isPlain = [](const ToyPiece& piece) { return !piece.isCover && piece.height == 0; };
  for (int storey = 0; storey < Storeys; ++storey) {
    for (ToyPiece& piece : toy.pieces) {
      if (piece.isTurned || !isPlain(piece) || piece.plan.form == "flat" || piece.plan.depth > 0) continue;
      for (const ToyPiece& other : toy.pieces) {
        if (&other == &piece || !isPlain(other)) continue;
        const float seam = seamOf(piece, other);
        if (seam <= 0) continue;
        const float asDeep = other.isTurned ? 0 : other.half * Deepest;
        piece.half = std::max({piece.half, std::min(Deepest, seam * 0.33f), asDeep});
      }
    }
  }
}

}  // namespace

void turnShapes(Toy& toy) {
  for (ToyPiece& piece : toy.pieces) {
    if ((piece.plan.shape == "half" || piece.plan.form == "turned") && mayBeTurned(piece)) turn(piece);
  }
  spread(toy);
  makeRings(toy);
  deepenStacks(toy);
}
