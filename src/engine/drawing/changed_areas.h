#pragma once

#include <cstdint>
#include <glm/glm.hpp>
#include <span>
#include <vector>

/// A rectangle of the picture, from -1 to 1; it has no size until something is added.
struct PictureArea {
  glm::vec2 min{2}, max{-2};

  static PictureArea everything() { return {glm::vec2(-1), glm::vec2(1)}; }
  bool isEmpty() const { return min.x >= max.x || min.y >= max.y; }
  float size() const { return isEmpty() ? 0 : (max.x - min.x) * (max.y - min.y); }
  PictureArea within(const PictureArea& o) const { return {glm::max(min, o.min), glm::min(max, o.max)}; }
  void add(glm::vec2 point) { min = glm::min(min, point), max = glm::max(max, point); }
  void add(const PictureArea& o) {
    if (!o.isEmpty()) add(o.min), add(o.max);
  }
  /// A box of the world as a camera shows it; everything when it reaches behind the eye.
  static PictureArea of(const glm::vec3& low, const glm::vec3& high, const glm::mat4& camera);
  bool operator==(const PictureArea&) const = default;
};

/// One thing that was painted: a fingerprint of its corners and its look, and where it lies.
struct PaintedElement {
  uint64_t print;
  PictureArea area;
};

/// A few rectangles that hold everything in which two pictures differ; both list their elements from back to front.
std::vector<PictureArea> changedAreas(std::span<const PaintedElement> before, std::span<const PaintedElement> now);

/// How much is painted when these areas are drawn again, in screens full.
float paintedIn(const std::vector<PictureArea>& areas, std::span<const PaintedElement> elements);

/// Adds a rectangle to a few others: close ones become one.
void addArea(std::vector<PictureArea>& areas, PictureArea added);
