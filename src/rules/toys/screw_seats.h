#pragma once

#include "rules/out_degree.h"
#include "rules/toys/toy.h"

/// A place on a piece where a screw can be.
struct ScrewSeat {
  ToyScrew screw;
  std::vector<int> under;  ///< pieces that must go first
  float covered = 0;       ///< share of its head that nobody sees
  float openness = 0;      ///< share of the ways by which it can be looked at
  float support = 0;       ///< share of its washer that lies on something
};

/// All that there is room for. Of a piece that has none, `tightly` also those near its edge.
std::vector<ScrewSeat> findSeats(const Toy& toy, int piece, bool tightly);
std::optional<ScrewSeat> seatAt(const Toy& toy, int piece, const ToyScrew& screw);

/// A long screw comes out far, and what it passes must be gone by then.
bool canBeLong(const Toy& toy, int piece, const ToyScrew& screw, const std::vector<int>& carriers);

ScrewPlace placeOf(const ToyScrew& screw);
/// Turned so that what is cut into its head stands upright. In degrees, as objects have them.
glm::vec3 anglesOf(const ToyScrew& screw);
