#pragma once

#include <glm/glm.hpp>
#include <memory>
#include <vector>

#include "engine/object/asset_kind.h"

/// A box around something, along the axes.
struct Bounds {
  glm::vec3 min{1e30f}, max{-1e30f};

  bool isEmpty() const { return min.x > max.x; }
  glm::vec3 centre() const { return (min + max) * 0.5f; }
  glm::vec3 size() const { return isEmpty() ? glm::vec3(0) : max - min; }
  void add(glm::vec3 point) { min = glm::min(min, point), max = glm::max(max, point); }
  void add(const Bounds& other) { min = glm::min(min, other.min), max = glm::max(max, other.max); }
  Bounds placed(const glm::mat4& matrix) const;
};

struct MeshVertex {
  glm::vec3 position;
  glm::vec3 normal;
  float shade = 1;  ///< how open the place is to the sky, 0 to 1
};

/// Triangles in groups, one group a material slot.
struct Mesh {
  std::vector<MeshVertex> vertices;
  std::vector<std::vector<uint16_t>> slots;
  Bounds bounds;

  void measure();
  /// Adds another mesh as further triangles of a slot.
  void append(const Mesh& other, const glm::mat4& place, size_t slot = 0);
};

template <>
struct AssetKind<Mesh> {
  static constexpr const char* name = "mesh";
};
