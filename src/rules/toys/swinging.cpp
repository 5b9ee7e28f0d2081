#include <algorithm>
#include <glm/gtc/quaternion.hpp>

#include "rules/toys/toy.h"

namespace {

bool lies(glm::vec3 point, const Solid& solid) {
  return std::ranges::all_of(solid.planes,
                             [&](glm::vec4 plane) { return glm::dot(glm::vec3(plane), point) < plane.w; });
}

/// What share of a piece lies in others that are still there when it swings, after a turn about a screw.
float sunkShare(const Toy& toy, const ToyPiece& piece, const ToyScrew& screw, float degrees) {
  const glm::quat turn = glm::angleAxis(glm::radians(degrees), screw.up);
  int sunk = 0;
  for (glm::vec3 corner : piece.solid.corners) {
    const glm::vec3 point = screw.place + turn * (corner - screw.place);
    sunk += std::ranges::any_of(
        toy.pieces, [&](const ToyPiece& other) { return other.order > piece.order && lies(point, other.solid); });
  }
  return float(sunk) / float(piece.solid.corners.size());
}

/// Gravity turns it about its last screw until it hangs below that.
float turnToHang(const ToyPiece& piece, const ToyScrew& screw) {
  const glm::vec3 down = glm::vec3(0, -1, 0) + screw.up * screw.up.y;
  glm::vec3 arm = piece.solid.middle - screw.place;
  arm -= screw.up * glm::dot(arm, screw.up);
  if (glm::length(down) < 0.2f || glm::length(arm) < 0.05f) return 0;  // it lies flat, or hangs on its middle
  return glm::degrees(std::atan2(glm::dot(glm::cross(arm, down), screw.up), glm::dot(arm, down)));
}

bool wouldSink(const Toy& toy, const ToyPiece& piece) {
  constexpr float More = 0.25f;
  return std::ranges::any_of(piece.screws, [&](const ToyScrew& screw) {
    if (screw.isHidden) return false;  // something still lies over it: it stays
    const float turn = turnToHang(piece, screw), before = sunkShare(toy, piece, screw, 0);
    return std::ranges::any_of(std::array{0.25f, 0.5f, 0.75f, 1.0f},
                               [&](float share) { return sunkShare(toy, piece, screw, turn * share) > before + More; });
  });
}

}  // namespace

/// A piece swings on its last screw, unless it would sink into its neighbours.
void settleSwinging(Toy& toy) {
  for (ToyPiece& piece : toy.pieces) piece.maySwing = !wouldSink(toy, piece);
}
