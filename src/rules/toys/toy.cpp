/*
 * Answers where a toy's surface lies and runs the steps that make a toy. Points of the surface,
 * normals and the corners of solids all come from reach. For a cover, reach asks ground, which
 * asks reach again for what is below, so this ends only if no cover lies on itself by way of
 * others. The solids that touch compares are stored, and go stale until measure is run again.
 */
#include "rules/toys/toy.h"

#include <algorithm>
#include <cmath>

#include "rules/toys/flat_measures.h"

namespace {

constexpr float Sunk = 0.02f;  // how deep a cover lies in what is below it

}  // namespace

bool ToyPiece::isUpright() const { return std::abs(std::sin(glm::radians(plan.turn))) < 0.05f; }

void ToyPiece::move(glm::vec2 way) {
  // The solid stays where it was, so measure must follow before it is used again.
  plan.pos += way, middle += way;
  for (glm::vec2& point : outline) point += way;
}

/// A quarter of a circle, or of something squarer. Straight edges would be seen as creases up to the middle, so the
/// nearer to that, the more it goes by the disc.
float ToyPiece::swelling(glm::vec2 point) const {
  const float edges = outwardShare(outline, middle, point);
  if (edges >= 1) return 0;
  // Halfway to the edge the outline counts for only 0.5^4, about 6%, and the disc for the rest; at
  // the edge it is all outline, so that the swelling ends exactly there.
  const float outwards = glm::mix(glm::length(disc * (point - middle)), edges, std::pow(edges, 4.0f));
  // At 0.6 of the way out, squareness 2 gives 0.8 and squareness 4 about 0.97. The max keeps the
  // root from a negative number where the disc reaches beyond 1.
  return std::pow(std::max(0.0f, 1 - std::pow(outwards, squareness)), 1 / squareness);
}

float Toy::reach(int index, glm::vec2 point, float side) const {
  const ToyPiece& piece = (*this)[index];
  if (piece.isTurned) {
    const Span across = spanAcross(piece.outline, point.y);
    const float aside = point.x - across.middle();
    // A cut through it at this height is an ellipse: as wide as the outline there, and `half`
    // times as deep.
    return side * piece.height + piece.half * std::sqrt(std::max(0.0f, across.half() * across.half() - aside * aside));
  }
  // Its underside, seen from the other side, hence the minus: over ground at 0.5 this is -0.48,
  // which is 0.02 below that surface.
  if (piece.isCover && side != piece.side) return Sunk - ground(piece, point);
  const float swells = piece.half * piece.swelling(point);
  return swells + (piece.isCover ? ground(piece, point) : side * piece.height);
}

float Toy::ground(const ToyPiece& cover, glm::vec2 point) const {
  // A cover with nothing below it gets minus infinity, so `below` must be filled before a cover is
  // measured.
  float highest = -std::numeric_limits<float>::infinity();
  for (int other : cover.below) highest = std::max(highest, reach(other, point, cover.side));
  return highest;
}

glm::vec3 Toy::normal(int piece, glm::vec2 point, float side) const {
  constexpr float Step = 0.02f;
  auto slope = [&](glm::vec2 step) {
    return (reach(piece, point + step, side) - reach(piece, point - step, side)) / (2 * Step);
  };
  return glm::normalize(glm::vec3(-slope({Step, 0}), -slope({0, Step}), -side));
}

std::vector<glm::vec3> Toy::corners(int index) const {
  constexpr size_t Around = 12;
  const ToyPiece& piece = (*this)[index];
  std::vector<glm::vec3> corners;
  for (float side : {Front, Back}) {
    // Not quite 1, since both sides of a body meet at its edge: a little inside, they still stand
    // apart and give the solid some thickness there.
    for (float outwards : {0.99f, 0.8f, 0.45f}) {
      for (size_t i = 0; i < Around; ++i) {
        const glm::vec2 edge = piece.outline[i * piece.outline.size() / Around];
        corners.push_back(surface(index, glm::mix(piece.middle, edge, outwards), side));
      }
    }
    corners.push_back(surface(index, piece.middle, side));
  }
  return corners;
}

void Toy::measure() {
  for (size_t i = 0; i < size(); ++i) pieces[i].solid = Solid::hull(corners(int(i)));
}

/// No face of either parts them.
bool Toy::touch(int a, int b) const {
  constexpr float Near = 0.03f;
  const Solid &one = (*this)[a].solid, &other = (*this)[b].solid;
  auto parts = [&](const Solid& solid, const Solid& points) {
    return std::ranges::any_of(solid.planes, [&](glm::vec4 plane) {
      return std::ranges::all_of(points.corners,
                                 [&](glm::vec3 corner) { return glm::dot(glm::vec3(plane), corner) > plane.w + Near; });
    });
  };
  // The boxes are compared first, as that is cheap. Gaps of less than 0.03 still count as
  // touching.
  return glm::all(glm::lessThan(one.min, other.max + Near)) && glm::all(glm::lessThan(other.min, one.max + Near)) &&
         !parts(one, other) && !parts(other, one);
}

size_t Toy::countScrews() const {
  size_t count = 0;
  for (const ToyPiece& piece : pieces) count += piece.screws.size();
  return count;
}

Toy makeToy(const LevelPlan& plan) {
  // Each step works on what the earlier ones left in the toy. settleSwinging, for one, reads the
  // order, the solids and the screws, so it has to come last.
  Toy toy = layOutPieces(plan);
  turnShapes(toy);
  standAside(toy);
  joinPieces(toy);
  orderPieces(toy);
  placeScrews(toy, plan);
  settleSwinging(toy);
  return toy;
}
