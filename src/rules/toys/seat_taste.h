#pragma once

#include "rules/screw_shape.h"
#include "rules/toys/faces.h"
#include "rules/toys/screw_seats.h"

/// Tells where a toymaker would put a screw: on firm ground, beside the others, and never on a face.
class SeatTaste {
 public:
  static constexpr float WashersApart = 2 * ScrewShape::WasherRadius + 0.01f;  ///< from one screw's middle to the next
  static constexpr float HeadsApart = 2 * ScrewShape::HeadRadius + 0.05f;      ///< the same where it is crowded

  explicit SeatTaste(const Toy& toy) : _toy(toy), _faces(toy) {}

  float roomAt(const ToyScrew& screw) const;  ///< how far it is to the next one
  /// On something that is painted on the piece.
  bool isPainted(const ToyPiece& piece, const ScrewSeat& seat) const;
  /// On an eye or a mouth, or between them.
  bool spoilsFeature(const ScrewSeat& seat) const { return spoils(seat, _faces.distanceToFeature(seat.screw)); }
  bool spoilsFace(const ScrewSeat& seat) const { return spoils(seat, _faces.distanceToFace(seat.screw)); }

  /// How good a place in sight looks, for a piece with one screw or with several.
  float worthOf(const ToyPiece& piece, const ScrewSeat& seat, bool isOnlyOne) const;

 private:
  static bool spoils(const ScrewSeat& seat, float distance);
  static float distanceToMarks(const ToyPiece& piece, const ScrewSeat& seat, float largest);
  float balance(const ToyPiece& piece, glm::vec3 place) const;

  const Toy& _toy;
  Faces _faces;
};
