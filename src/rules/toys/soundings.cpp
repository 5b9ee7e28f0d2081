/*
 * Spreads 49 weighted points over a piece: its middle and three rings of 16 that keep the shape of
 * its outline.
 */
#include "rules/toys/soundings.h"

std::vector<Sounding> soundingsOf(const ToyPiece& piece) {
  struct Ring {
    float outwards, weight;
  };
  constexpr Ring Rings[] = {{0.35f, 0.6f}, {0.65f, 1}, {0.95f, 1.4f}};
  constexpr size_t Around = 16;
  std::vector<Sounding> soundings{{piece.middle, 2}};
  for (const Ring& ring : Rings) {
    for (size_t i = 0; i < Around; ++i) {
      // Multiplied first, as whole numbers round down: of 40 points, i = 5 takes number 12.
      const glm::vec2 edge = piece.outline[i * piece.outline.size() / Around];
      soundings.push_back({glm::mix(piece.middle, edge, ring.outwards), ring.weight, ring.outwards > 0.9f});
    }
  }
  return soundings;
}
