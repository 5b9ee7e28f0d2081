/*
 * Measures outlines as polygons by walking their edges, the last point joined to the first. Areas
 * and middles are sums of signed triangles, which come out positive because of the
 * counter-clockwise order; middleOf and discOf divide by such a sum, so they need an outline with
 * some area. The spans along either axis share one routine that cuts the outline with a line.
 * Nothing is kept between calls.
 */
#include "rules/toys/flat_measures.h"

#include <algorithm>
#include <cfloat>

namespace {

/// Where the line `along = at` cuts an outline; the other direction is answered.
Span cut(const Outline& outline, int along, float at) {
  Span span{FLT_MAX, -FLT_MAX};
  auto add = [&](float place) { span = {std::min(span.low, place), std::max(span.high, place)}; };
  const int other = 1 - along;
  for (size_t i = 0; i < outline.size(); ++i) {
    const glm::vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    if (std::min(a[along], b[along]) > at || std::max(a[along], b[along]) < at) continue;
    const float rise = b[along] - a[along];
    // An edge along the line has no single crossing, so both its ends count; this also keeps the
    // division below away from 0.
    if (std::abs(rise) < 1e-6f) {
      add(a[other]), add(b[other]);
    } else {
      // The edge from (0, 0) to (2, 4), cut at y = 1, has risen by a quarter, which gives x = 0.5.
      add(glm::mix(a[other], b[other], (at - a[along]) / rise));
    }
  }
  // A line that misses, or touches just one point, gives the plain 0 to 0 instead of the huge
  // starting values.
  return span.isEmpty() ? Span() : span;
}

}  // namespace

float areaOf(const Outline& outline) {
  float area = 0;
  for (size_t i = 0; i < outline.size(); ++i) {
    const glm::vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    area += (a.x * b.y - a.y * b.x) / 2;
  }
  return area;
}

float lengthAround(const Outline& outline) {
  float length = 0;
  for (size_t i = 0; i < outline.size(); ++i) length += glm::distance(outline[i], outline[(i + 1) % outline.size()]);
  return length;
}

glm::vec2 middleOf(const Outline& outline) {
  glm::vec2 sum(0);
  for (size_t i = 0; i < outline.size(); ++i) {
    const glm::vec2 a = outline[i], b = outline[(i + 1) % outline.size()];
    // A triangle from the origin has its middle at (a + b) / 3 and half the cross product as area;
    // hence the 6 below.
    sum += (a + b) * (a.x * b.y - a.y * b.x);
  }
  return sum / (6 * areaOf(outline));
}

float outwardShare(const Outline& outline, glm::vec2 middle, glm::vec2 point) {
  float most = 0;
  for (size_t i = 0; i < outline.size(); ++i) {
    // An edge turned clockwise by a right angle points out of a counter-clockwise outline.
    const glm::vec2 a = outline[i], edge = outline[(i + 1) % outline.size()] - a, outwards(edge.y, -edge.x);
    const float whole = glm::dot(a - middle, outwards);
    // In a square that reaches 1 to each side, a point 0.5 right of the middle gets 0.5 from the
    // right edge. Edges that pass through the middle are left out, as they would divide by 0.
    if (whole > 1e-7f) most = std::max(most, glm::dot(point - middle, outwards) / whole);
  }
  return most;
}

glm::mat2 discOf(const Outline& outline, glm::vec2 middle) {
  float xx = 0, xy = 0, yy = 0, area = 0;  // second moments, of one triangle after the other
  for (size_t i = 0; i < outline.size(); ++i) {
    const glm::vec2 a = outline[i] - middle, b = outline[(i + 1) % outline.size()] - middle, both = a + b;
    const float part = (a.x * b.y - a.y * b.x) / 2;
    xx += part / 12 * (both.x * both.x + a.x * a.x + b.x * b.x);
    xy += part / 12 * (both.x * both.y + a.x * a.y + b.x * b.y);
    yy += part / 12 * (both.y * both.y + a.y * a.y + b.y * b.y);
    area += part;
  }
  // A filled ellipse has a second moment of area * r * r / 4 along a half axis r.
  const glm::mat2 squares = glm::mat2(xx, xy, xy, yy) * (4 / area);  // of the ellipse's half axes
  // The root of the inverse, by the formula for matrices of two rows.
  const glm::mat2 inverse = glm::inverse(squares);
  const float root = std::sqrt(glm::determinant(inverse));
  // Half axes of 2 and 1 give an inverse with 0.25 and 1 and a root of 0.5; so 0.75 and 1.5 are
  // divided by 1.5, which leaves the scales 0.5 and 1.
  return (inverse + glm::mat2(root)) / std::sqrt(inverse[0][0] + inverse[1][1] + 2 * root);
}

Span spanAcross(const Outline& outline, float y) { return cut(outline, 1, y); }
Span spanUpwards(const Outline& outline, float x) { return cut(outline, 0, x); }

Span widthOf(const Outline& outline) {
  // The outline must have at least one point.
  const auto [left, right] = std::ranges::minmax(outline, {}, &glm::vec2::x);
  return {left.x, right.x};
}
