/*
 * Finds the black marks painted on a toy's pieces and measures how far a screw sits from them. The
 * constructor does the searching once: it gathers the marks of each piece per side, drops those
 * under a cover, and stores the rest with a box around them. The distance methods then go through
 * that list and count just the faces on the screw's side and near its depth. The toy is held by
 * reference and must outlive this object, while the marks are copies that don't follow a piece
 * moved later.
 */
#include "rules/toys/faces.h"

#include <algorithm>
#include <cfloat>

#include "rules/toys/flat_measures.h"

namespace {

/// Eyes and mouths, with the white around a pupil.
std::vector<Outline> featuresOf(const PiecePlan& plan) {
  constexpr float MuchWider = 2.8f;
  std::vector<Outline> features;
  for (const ShapePlan& mark : plan.marks) {
    if (mark.colour != "black") continue;
    for (const ShapePlan& around : plan.marks) {
      // A shape that contains the pupil's middle is its white if it is less than 2.8 times as
      // wide. Around a pupil of width 0.1, one of 0.25 counts and one of 0.3 doesn't.
      const bool isWhiteOfIt = around.size.x < mark.size.x * MuchWider && depthIn(around.outline(), mark.pos) > 0;
      if (&around == &mark || isWhiteOfIt) features.push_back(around.outline());
    }
  }
  for (Outline& feature : features) {
    for (glm::vec2& point : feature) point += plan.pos;
  }
  return features;
}

/// Another piece may lie over what is painted: a dial, a bib.
bool isCoveredUp(const Toy& toy, int piece, float side, const Outline& feature) {
  // The middle of a feature decides: one that is half hidden stays if its middle is in sight.
  return std::ranges::any_of(toy.pieces, [&](const ToyPiece& other) {
    return other.isCover && other.side == side && std::ranges::count(other.below, piece) > 0 &&
           depthIn(other.outline, middleOf(feature)) > 0;
  });
}

Outline boxAround(const std::vector<Outline>& outlines) {
  // The corners start inside out, so that the first point sets both.
  glm::vec2 low(FLT_MAX), high(-FLT_MAX);
  for (const Outline& outline : outlines) {
    for (glm::vec2 point : outline) low = glm::min(low, point), high = glm::max(high, point);
  }
  return {low, {high.x, low.y}, high, {low.x, high.y}};
}

}  // namespace

Faces::Faces(const Toy& toy) : _toy(toy) {
  for (int i = 0; i < int(toy.size()); ++i) {
    const ToyPiece& piece = toy[i];
    for (float side : {Front, Back}) {
      // A cover has its marks on its own side, a piece with a planned face in front. Other pieces
      // have them on both sides and may give two entries.
      if ((piece.isCover || piece.plan.face) && side != (piece.isCover ? piece.side : Front)) continue;
      Face face{i, side, featuresOf(piece.plan), {}};
      std::erase_if(face.features, [&](const Outline& feature) { return isCoveredUp(toy, i, side, feature); });
      if (face.features.empty()) continue;
      face.whole = boxAround(face.features);
      _faces.push_back(std::move(face));
    }
  }
}

/// A screw on what stands before a face is on it as well; but not one on the rim of the piece, or far below it.
bool Faces::isOn(const Face& face, const ToyScrew& screw) const {
  constexpr float OnTheRim = 0.2f, Below = 0.15f;
  const float side = screw.isBehind ? Back : Front;
  // Heights are negative z, so -side * z grows outwards on either side.
  return std::abs(screw.up.z) > OnTheRim && face.side == side &&
         -side * screw.place.z > _toy.reach(face.piece, screw.place, side) - Below;
}

float Faces::distanceToFeature(const ToyScrew& screw) const {
  float distance = FLT_MAX;
  for (const Face& face : _faces) {
    if (!isOn(face, screw)) continue;
    for (const Outline& feature : face.features) distance = std::min(distance, -depthIn(feature, screw.place));
  }
  return distance;
}

float Faces::distanceToFace(const ToyScrew& screw) const {
  float distance = FLT_MAX;
  for (const Face& face : _faces) {
    // Measured to the box, so a screw between two eyes is on the face though it touches neither.
    if (isOn(face, screw)) distance = std::min(distance, -depthIn(face.whole, screw.place));
  }
  return distance;
}

bool Faces::isAboveFeature(const ToyScrew& screw) const {
  constexpr float KeyLength = 0.83f, KeyWidth = 0.36f, Step = 0.1f;
  // Probes at 0.1 to 0.8 below the screw. Each reaches 0.18 around itself, more than a step, so
  // nothing slips between two of them.
  for (float down = Step; down < KeyLength; down += Step) {
    ToyScrew below = screw;
    below.place.y -= down;
    if (distanceToFeature(below) < KeyWidth / 2) return true;
  }
  return false;
}
