/*
 * Scores places for a screw by adding up room, openness, support, direction and balance, and tells
 * which of them lie on paint. Distances are taken to screws that the toy's pieces already have and
 * to the piece's marks, so an answer may change as soon as another screw is put in.
 */
#include "rules/toys/seat_taste.h"

#include <algorithm>
#include <cfloat>

#include "rules/toys/flat_measures.h"

float SeatTaste::roomAt(const ToyScrew& screw) const {
  constexpr float Far = 3;
  // Room ends at 3, also for a toy without screws. A screw that is already in its piece would find
  // itself here at distance 0, so ask before it is put in.
  float room = Far;
  for (const ToyPiece& piece : _toy.pieces) {
    for (const ToyScrew& other : piece.screws) room = std::min(room, glm::distance(other.place, screw.place));
  }
  return room;
}

/// To marks that are no larger than `largest`. Those of a face are only on its front.
float SeatTaste::distanceToMarks(const ToyPiece& piece, const ScrewSeat& seat, float largest) {
  constexpr float OnTheRim = 0.2f;
  float distance = FLT_MAX;
  if (std::abs(seat.screw.up.z) < OnTheRim || (seat.screw.isBehind && piece.plan.face)) return distance;
  for (const ShapePlan& mark : piece.plan.marks) {
    // depthIn is positive inside an outline, so the distance is negative within a mark and grows
    // outwards.
    if (mark.size.x < largest)
      distance = std::min(distance, -depthIn(mark.outline(), glm::vec2(seat.screw.place) - piece.plan.pos));
  }
  return distance;
}

bool SeatTaste::isPainted(const ToyPiece& piece, const ScrewSeat& seat) const {
  return distanceToMarks(piece, seat, std::numeric_limits<float>::infinity()) < ScrewShape::HeadRadius * 0.85f;
}

/// What hides under other pieces does no harm.
bool SeatTaste::spoils(const ScrewSeat& seat, float distance) {
  return seat.under.empty() && distance < ScrewShape::WasherRadius * 0.9f;
}

/// Best like a screw on the other side of the toy, else in its middle.
float SeatTaste::balance(const ToyPiece& piece, glm::vec3 place) const {
  constexpr float Mirrored = 0.6f, InTheMiddle = 0.3f, Exactly = 0.03f;
  const glm::vec3 mirrored(2 * _toy.middleLine - place.x, place.y, place.z);
  for (const ToyPiece& other : _toy.pieces) {
    for (const ToyScrew& screw : other.screws) {
      // The mirrored place may be off by up to 0.06. A place on the middle line mirrors to itself,
      // so a screw close by counts as its partner.
      if (glm::distance(screw.place, mirrored) < 2 * Exactly) return Mirrored;
    }
  }
  auto isInTheMiddle = [&](float x) { return std::abs(x - _toy.middleLine) < Exactly; };
  return isInTheMiddle(place.x) && isInTheMiddle(piece.middle.x) ? InTheMiddle : 0;
}

float SeatTaste::worthOf(const ToyPiece& piece, const ScrewSeat& seat, bool isOnlyOne) const {
  constexpr float Eye = 1, Enough = 1.2f, Firm = 1.5f, OnAFace = 1.1f, Central = 0.6f;
  // Small marks press on the room: 0.3 is left at a mark's edge, none at 0.15 inside it, and from
  // 0.45 outside it the sum reaches 1.2, which is Enough.
  const float room = std::min(roomAt(seat.screw), 0.3f + distanceToMarks(piece, seat, Eye) * 2);
  // With several screws this stays 1, so the term for a central place adds nothing.
  const float outwards = isOnlyOne ? outwardShare(piece.outline, piece.middle, seat.screw.place) : 1;
  return std::min(room, Enough) + seat.openness + seat.support * Firm + std::abs(seat.screw.up.z) * OnAFace +
         (1 - std::min(outwards, 1.0f)) * Central + balance(piece, seat.screw.place);
}
