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

/// Touching counts. With a way to go, anything met on it counts as well.
bool meets(const OrientedBox& box, const Solid& solid, glm::vec3 way = glm::vec3(0));

/// Where a ray enters, as a distance from its origin, and the face that it enters by. An origin inside enters at 0.
struct Entry {
  float distance = 0;
  glm::vec3 normal{0};
};
std::optional<Entry> enters(glm::vec3 origin, glm::vec3 direction, float longest, const Solid& solid);
