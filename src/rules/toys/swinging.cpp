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

/// From a screw to the middle of its piece, as far as that can turn about it.
glm::vec3 armOf(const ToyPiece& piece, const ToyScrew& screw) {
  const glm::vec3 way = piece.solid.middle - screw.place;
  return way - screw.up * glm::dot(way, screw.up);
}

/// What is left of gravity across a screw.
glm::vec3 downAcross(const ToyScrew& screw) { return glm::vec3(0, -1, 0) + screw.up * screw.up.y; }

/// Gravity turns it about its last screw until it hangs below that.
float turnToHang(const ToyPiece& piece, const ToyScrew& screw) {
  const glm::vec3 down = downAcross(screw), arm = armOf(piece, screw);
  if (glm::length(down) < 0.2f || glm::length(arm) < 0.05f) return 0;  // it lies flat, or hangs on its middle
  return glm::degrees(std::atan2(glm::dot(glm::cross(arm, down), screw.up), glm::dot(arm, down)));
}

bool wouldSink(const Toy& toy, const ToyPiece& piece, const ToyScrew& screw) {
  constexpr float More = 0.25f;
  const float turn = turnToHang(piece, screw), before = sunkShare(toy, piece, screw, 0);
  return std::ranges::any_of(std::array{0.25f, 0.5f, 0.75f, 1.0f},
                             [&](float share) { return sunkShare(toy, piece, screw, turn * share) > before + More; });
}

/// Hung near its middle, or balanced on its last screw, a piece would turn for a minute. A heavy one wants to hang well
/// below it, a light one may also tip over.
bool restsSoon(const ToyPiece& piece, const ToyScrew& screw) {
  constexpr float Heavy = 1.5f, WellBelow = 0.25f, Level = -0.1f, FarOut = 0.4f;
  const float below = glm::dot(armOf(piece, screw), downAcross(screw)) / piece.solid.radius;
  const bool isFarOut = glm::length(armOf(piece, screw)) > FarOut * piece.solid.radius;
  return below > WellBelow || (piece.area < Heavy && below > Level && isFarOut);
}

}  // namespace

/// A piece swings on its last screw, unless it would sink into its neighbours or never come to rest.
void settleSwinging(Toy& toy) {
  for (ToyPiece& piece : toy.pieces) {
    for (ToyScrew& screw : piece.screws) screw.isFirm = !restsSoon(piece, screw) || wouldSink(toy, piece, screw);
  }
}
