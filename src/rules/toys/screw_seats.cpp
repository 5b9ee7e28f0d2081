/*
 * Works out where on a piece a screw can sit and what must leave before it comes out. findSeats
 * spreads candidates over the piece and hands each to seatAt, which turns down those whose
 * blockers or head are a close call or that can hardly be seen; the rest carry figures for cover,
 * openness and support, by which a caller can choose. canBeLong puts the question of blockers
 * again for a screw that reaches into its carriers. The pieces need their order of leaving first,
 * as blockers are judged by it.
 */
#include "rules/toys/screw_seats.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/constants.hpp>

#include "engine/object/angles.h"
#include "rules/screw_shape.h"

namespace {

// Inside means behind all planes; a point right on one is outside. `more` pushes the planes
// outwards, or inwards when it is below 0.
bool holds(const Solid& solid, glm::vec3 point, float more = 0) {
  return std::ranges::all_of(solid.planes,
                             [&](glm::vec4 plane) { return glm::dot(glm::vec3(plane), point) < plane.w + more; });
}

/// What must leave before a screw can come out. Nothing is answered when that would hang on a hair, or when one of them
/// stays longer than the screw's own piece: then the two could hold each other.
std::optional<std::vector<int>> blockersOf(const Toy& toy, int piece, const ScrewPlace& place) {
  OrientedBox wide = place.block(), narrow = wide;
  // The way out is tried with a thicker, longer box and a thinner, shorter one. A half width of
  // 0.2 becomes 0.25 and 0.15: what the first meets and the second misses is too close to call.
  wide.half *= 1.25f, narrow.half *= 0.75f;
  const glm::vec3 way = place.up() * place.outLength();
  const MovingBox longer(wide, way * 1.08f), shorter(narrow, way * 0.92f);
  std::vector<int> blockers;
  for (size_t i = 0; i < toy.size(); ++i) {
    // What the screw itself goes through doesn't block it, so the caller must fill in place.pieces
    // first.
    if (std::ranges::count(place.pieces, int(i)) || !meets(longer, toy.pieces[i].solid)) continue;
    // No answer forbids the seat, while an empty list means that the way is free.
    if (!meets(shorter, toy.pieces[i].solid) || toy.pieces[i].order > toy[piece].order) return {};
    blockers.push_back(int(i));
  }
  return blockers;
}

/// The top of its head is in a piece or out of it, on every screen.
bool isHeadInDoubt(const Toy& toy, glm::vec3 head) {
  constexpr float Hair = 0.03f;
  return std::ranges::any_of(toy.pieces, [&](const ToyPiece& piece) {
    // In doubt is a head within the hair of a surface: the grown solid holds it and the shrunken
    // one doesn't.
    return holds(piece.solid, head, Hair) != holds(piece.solid, head, -Hair);
  });
}

/// From how many sides it can be seen once what lies over it is gone.
float opennessOf(const Toy& toy, int piece, const ScrewPlace& place, glm::vec3 head, const std::vector<int>& under) {
  // Made at the first call and kept for later ones. The rays are in the screw's own space, where y
  // points out along it, and are turned with the screw when used.
  static const std::vector<glm::vec3> Rays = [] {
    std::vector<glm::vec3> rays{{0, 1, 0}};
    for (float angle : {15.0f, 45.0f, 75.0f}) {
      for (glm::vec3 ray : GetUniform3DVectors(8, angle)) rays.push_back(ray);
    }
    return rays;
  }();
  constexpr float Far = 6, Near = 1;
  std::vector<const Solid*> there{&toy[piece].solid};
  for (size_t i = 0; i < toy.size(); ++i) {
    const Solid& solid = toy.pieces[i].solid;
    if (int(i) == piece || std::ranges::count(under, int(i))) continue;
    const bool staysLonger = toy.pieces[i].order > toy[piece].order;
    // What stays longer than the piece is always in the view. For a hidden screw, an earlier
    // leaver close above the head is left out even if it doesn't block; for one in the open it
    // counts.
    if (staysLonger || under.empty() || !enters(head, place.up(), Near, solid)) there.push_back(&solid);
  }
  const auto clear = std::ranges::count_if(Rays, [&](glm::vec3 ray) {
    const glm::vec3 direction = place.rotation * ray;
    return std::ranges::none_of(there,
                                [&](const Solid* solid) { return enters(head, direction, Far, *solid).has_value(); });
  });
  return float(clear) / float(Rays.size());
}

// Tests eight points in a ring just above the surface. Six of them inside other pieces give 0.75.
float coveredShare(const Toy& toy, int piece, const ScrewPlace& place) {
  constexpr int Around = 8;
  constexpr float Rim = 0.2f, Height = 0.05f;
  int covered = 0;
  for (int i = 0; i < Around; ++i) {
    const float angle = glm::two_pi<float>() * float(i) / Around;
    const glm::vec3 rim =
        place.position + place.rotation * glm::vec3(std::cos(angle) * Rim, Height, std::sin(angle) * Rim);
    for (size_t other = 0; other < toy.size(); ++other) {
      if (int(other) == piece || !holds(toy.pieces[other].solid, rim)) continue;
      ++covered;
      // A point under two pieces counts once, which keeps the share at 1 or less.
      break;
    }
  }
  return float(covered) / Around;
}

/// On the tip of an ear, most of a washer lies on air.
float supportOf(const Toy& toy, int piece, const ScrewPlace& place) {
  constexpr int Around = 8;
  constexpr float Rim = ScrewShape::WasherRadius * 0.85f, Deep = 0.09f;
  int supported = 0;
  for (int i = 0; i < Around; ++i) {
    const float angle = glm::two_pi<float>() * float(i) / Around;
    // The points lie a little under the washer's edge and must be within the piece itself; other
    // pieces below give no support.
    const glm::vec3 below(std::cos(angle) * Rim, -Deep, std::sin(angle) * Rim);
    supported += holds(toy[piece].solid, place.position + place.rotation * below);
  }
  return float(supported) / Around;
}

}  // namespace

glm::vec3 anglesOf(const ToyScrew& screw) {
  // Rounding can bring up.y just above 1, where acos has no answer, hence the clamp. A screw with
  // up = (0, 0, -1) gets a tilt of -90 and a turn of 0.
  const float tilt = -std::acos(std::clamp(screw.up.y, -1.0f, 1.0f));
  // Straight up or down, the direction of the turn has no meaning, so it is set to 0.
  const bool isLevel = glm::length(glm::vec2(screw.up.x, screw.up.z)) < 1e-4f;
  return glm::degrees(glm::vec3(tilt, isLevel ? 0 : std::atan2(-screw.up.x, -screw.up.z), 0));
}

ScrewPlace placeOf(const ToyScrew& screw) {
  ScrewPlace place;
  place.position = screw.place;
  place.rotation = fromAngles(anglesOf(screw));
  // Having carriers is what makes a screw long; canBeLong relies on this to try out the longer
  // block.
  if (!screw.carriers.empty()) place.length = ToyScrew::LongLength;
  return place;
}

std::optional<ScrewSeat> seatAt(const Toy& toy, int piece, const ToyScrew& screw) {
  ScrewPlace place = placeOf(screw);
  // Must come before blockersOf, or the piece would block its own screw.
  place.pieces = {piece};
  const glm::vec3 head = screw.place + screw.up * ScrewPlace::CapLength;
  auto under = blockersOf(toy, piece, place);
  if (!under || isHeadInDoubt(toy, head)) return {};
  constexpr float EasilyFound = 0.2f;
  const float openness = opennessOf(toy, piece, place, head, *under);
  // At least a fifth of the rays must be clear.
  if (openness < EasilyFound) return {};
  ScrewSeat seat{screw, std::move(*under), coveredShare(toy, piece, place), openness, supportOf(toy, piece, place)};
  // Whatever has to leave first makes the screw hidden, even if it covers little of the head.
  seat.screw.isHidden = !seat.under.empty();
  return seat;
}

bool canBeLong(const Toy& toy, int piece, const ToyScrew& screw, const std::vector<int>& carriers) {
  ToyScrew longer = screw;
  longer.carriers = carriers;
  ScrewPlace place = placeOf(longer);
  // The carriers count as the screw's own pieces, so they neither block it nor fail the test of
  // order, though they stay longer.
  place.pieces = carriers;
  place.pieces.push_back(piece);
  return blockersOf(toy, piece, place).has_value();
}

/// A grid that lies as the piece does, so that a slanted leg has them along its middle; and places around its rim.
std::vector<ScrewSeat> findSeats(const Toy& toy, int index, bool tightly) {
  const ToyPiece& piece = toy[index];
  std::vector<ScrewSeat> seats;
  auto tryAt = [&](const ToyScrew& screw) {
    if (auto seat = seatAt(toy, index, screw)) seats.push_back(std::move(*seat));
  };
  // The grid is finer on small pieces: an area of 1 gives steps of about 0.07, an area of 4 about
  // 0.14.
  const float step = std::clamp(std::sqrt(piece.area) / 14, 0.05f, 0.2f);
  // A share of the depth at the middle, so that narrow pieces keep some places: where that depth
  // is 0.1, the margin is 0.08, or 0.03 when tight.
  const float margin = std::min(0.17f, depthIn(piece.outline, piece.middle) * (tightly ? 0.3f : 0.8f));
  const float angle = glm::radians(piece.plan.turn);
  const glm::vec2 right(std::cos(angle), std::sin(angle)), up(-right.y, right.x);
  float reach = 0;
  for (glm::vec2 point : piece.outline) reach = std::max(reach, glm::distance(point, piece.middle));
  // Enough steps to reach the farthest point at any turn; grid points outside the outline fail the
  // margin test.
  const int steps = int(reach / step);
  for (int x = -steps; x <= steps; ++x) {
    for (int y = -steps; y <= steps; ++y) {
      const glm::vec2 point = piece.middle + (right * float(x) + up * float(y)) * step;
      if (depthIn(piece.outline, point) < margin) continue;
      for (float side : {Front, Back}) {
        if (!piece.isCover || side == piece.side)
          tryAt({toy.surface(index, point, side), toy.normal(index, point, side), side == Back});
      }
    }
  }
  constexpr float TooThin = 0.19f, Sunk = 0.04f;
  constexpr size_t Around = 24;
  // Covers get no screws on their rim, and neither do thin pieces that aren't turned, unless room
  // is tight.
  if (piece.isCover || (!piece.isTurned && piece.half < TooThin && !tightly)) return seats;
  const auto outwards = pointNormals(piece.outline);
  for (size_t i = 0; i < Around; ++i) {
    // Spread by index rather than by length: of 48 points each second one is taken. The index
    // stays below the number of points.
    const size_t edge = i * piece.outline.size() / Around;
    const glm::vec3 out(glm::normalize(outwards[edge]), 0);
    // Sits at the piece's own height and slightly sunk into the rim. Its direction has no z, so
    // Faces counts it as on no face.
    tryAt({glm::vec3(piece.outline[edge], -piece.height) - out * Sunk, out});
  }
  return seats;
}
