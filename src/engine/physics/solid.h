#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>
#include <optional>
#include <vector>

// Questions about convex shapes: plain data in, answers out. The game, its level builder, the level-playing bot and the
// tests ask the same code.

/// A convex shape in the world.
struct Solid {
  std::vector<glm::vec3> corners;
  std::vector<glm::vec4> planes;  ///< outward normal, and its distance from the origin
  std::vector<glm::vec3> edges;   ///< directions, each once
  glm::vec3 min{0}, max{0};
  glm::vec3 middle{0};
  float radius = 0;  ///< of the ball around `middle` that holds all corners

  static Solid box(glm::vec3 centre, glm::vec3 size);
  /// The hull around some points. Empty when they lie in one plane.
  static Solid hull(const std::vector<glm::vec3>& points);
  /// The same shape seen through a matrix; scales may differ from axis to axis.
  Solid placed(const glm::mat4& place) const;
};

struct OrientedBox {
  glm::vec3 centre{0}, half{0.5f};
  glm::quat rotation{1, 0, 0, 0};
};

/// A box with the way that it goes, ready to be held against many solids.
struct MovingBox {
  explicit MovingBox(const OrientedBox& box, glm::vec3 way = glm::vec3(0));

  glm::vec3 start, way;
  glm::vec3 centre, reach;  ///< of the bounds of all that it passes through
  glm::vec3 bars[4];        ///< which that is the sum of
  int count = 3;
};

bool meetsWithinBounds(const MovingBox& box, const Solid& solid);

/// Touching counts. With a way to go, anything met on it counts as well.
inline bool meets(const MovingBox& box, const Solid& solid) {
  glm::vec3 low = box.centre - box.reach, high = box.centre + box.reach;
  return low.x <= solid.max.x && low.y <= solid.max.y && low.z <= solid.max.z && high.x >= solid.min.x &&
         high.y >= solid.min.y && high.z >= solid.min.z && meetsWithinBounds(box, solid);
}
inline bool meets(const OrientedBox& box, const Solid& solid, glm::vec3 way = glm::vec3(0)) {
  return meets(MovingBox(box, way), solid);
}

/// Where a ray enters, as a distance from its origin, and the face that it enters by. An origin inside enters at 0.
struct Entry {
  float distance = 0;
  glm::vec3 normal{0};
};
std::optional<Entry> enters(glm::vec3 origin, glm::vec3 direction, float longest, const Solid& solid);

/// Between the hulls around two sets of points; 0 where they meet.
float distanceBetween(const std::vector<glm::vec3>& one, const std::vector<glm::vec3>& other);
