#pragma once

#include "engine/drawing/shapes.h"

// Measures of convex outlines, which go round counter-clockwise.

float areaOf(const Outline& outline);
float lengthAround(const Outline& outline);
glm::vec2 middleOf(const Outline& outline);

/// 0 in the middle of an outline, 1 on its edge, more outside.
float outwardShare(const Outline& outline, glm::vec2 middle, glm::vec2 point);

/// The ellipse that is spread as an outline is, as what makes a disc of radius 1 of it.
glm::mat2 discOf(const Outline& outline, glm::vec2 middle);

/// From where to where an outline goes along a line through it. Empty where the line passes it by.
struct Span {
  float low = 0, high = 0;
  float half() const { return (high - low) / 2; }
  float middle() const { return (high + low) / 2; }
  bool isEmpty() const { return high <= low; }
};
Span spanAcross(const Outline& outline, float y);  ///< along the level line at y
Span spanUpwards(const Outline& outline, float x);
Span widthOf(const Outline& outline);  ///< of the whole, from left to right
