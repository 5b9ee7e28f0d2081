#pragma once

#include "rules/toys/toy.h"

/// Points all over a piece are asked what they lie on; the outer ones stand for more of it.
struct Sounding {
  glm::vec2 point{0};
  float weight = 1;
  bool isOnRim = false;

  bool liesOver(const ToyPiece& piece) const { return depthIn(piece.outline, point) > 0; }
};

std::vector<Sounding> soundingsOf(const ToyPiece& piece);
