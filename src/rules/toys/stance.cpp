#include <algorithm>

#include "rules/toys/soundings.h"

namespace {

/// Finds how high the bodies stand that are not in the middle plane, in the order in which they were painted.
class Stance {
 public:
  explicit Stance(Toy& toy) : _toy(toy) {}

  void settle(int index) {
    ToyPiece& piece = _toy[index];
    const auto soundings = soundingsOf(piece);
    if (piece.height != 0) {
      const float half = _toy.reach(index, piece.middle, piece.side) - piece.side * piece.height;
      float height = piece.plan.isTwin ? std::max(half * 1.02f, besideItsBody(piece, soundings, half)) : 0;
      if (piece.sitsOn >= 0) height = std::max(height, flankOf(piece, soundings));
      piece.height = piece.side * height;
    }
    comeForward(piece, soundings);
  }

 private:
  /// How high the body is on which it sits, on average.
  float flankOf(const ToyPiece& piece, const std::vector<Sounding>& soundings) const {
    float height = 0, count = 0;
    for (const Sounding& sounding : soundings) {
      if (sounding.liesOver(_toy[piece.sitsOn]))
        height += _toy.reach(piece.sitsOn, sounding.point, piece.side), ++count;
    }
    return count > 0 ? height / count : 0;
  }

  /// Wheels and legs stand apart, flush with the sides of what they carry, as far as they still hold on to it.
  float besideItsBody(const ToyPiece& limb, const std::vector<Sounding>& soundings, float half) const {
    constexpr float Flush = 0.94f, HoldsOn = 0.35f;
    float widest = 0;
    for (size_t i = 0; i < _toy.size(); ++i) {
      const ToyPiece& body = _toy.pieces[i];
      if (body.isCover || body.height != 0 || body.area < limb.area || body.middle.y < limb.middle.y) continue;
      float seam = 0;
      for (const Sounding& sounding : soundings) {
        if (sounding.liesOver(body)) seam = std::max(seam, _toy.reach(int(i), sounding.point, limb.side));
      }
      const float side = _toy.reach(int(i), body.middle, limb.side);
      if (seam > 0) widest = std::max(widest, std::min(side * Flush - half, seam + half * HoldsOn));
    }
    return widest;
  }

  /// What was painted over much of another body must not vanish in it.
  void comeForward(ToyPiece& piece, const std::vector<Sounding>& soundings) const {
    constexpr float Shown = 0.06f;
    if (piece.isTurned || piece.isCover) return;
    for (int below : piece.paintedOver) {
      const ToyPiece& other = _toy[below];
      const bool inOnePlane = piece.height == 0 && other.height == 0;
      if (inOnePlane || other.height * piece.side < 0) continue;
      float missing = 0;
      for (const Sounding& sounding : soundings) {
        if (sounding.isOnRim || !sounding.liesOver(other)) continue;
        const float own = piece.side * piece.height + piece.half * piece.swelling(sounding.point);
        missing = std::max(missing, _toy.reach(below, sounding.point, piece.side) + Shown - own);
      }
      piece.height += piece.side * missing;
    }
  }

  Toy& _toy;
};

}  // namespace

void standAside(Toy& toy) {
  Stance stance(toy);
  for (size_t i = 0; i < toy.size(); ++i) stance.settle(int(i));
}
