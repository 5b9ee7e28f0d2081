/*
 * Measures boxes and joins meshes, with a mesh's bounds brought up to date after each join.
 */
#include "engine/drawing/mesh.h"

Bounds Bounds::placed(const glm::mat4& matrix) const {
  // An empty box has a size of 0 and its centre at 0, so it would turn into a point that no longer
  // counts as empty.
  if (isEmpty()) return *this;
  glm::vec3 middle = glm::vec3(matrix * glm::vec4(centre(), 1)), half = size() * 0.5f, reach(0);
  // Half sizes of (1, 2, 0) turned by 90 degrees about z reach (2, 1, 0).
  for (int axis = 0; axis < 3; ++axis) reach += glm::abs(glm::vec3(matrix[axis])) * half[axis];
  return {middle - reach, middle + reach};
}

void Mesh::measure() {
  bounds = Bounds();
  for (const MeshVertex& vertex : vertices) bounds.add(vertex.position);
}

void Mesh::append(const Mesh& other, const glm::mat4& place, size_t slot) {
  if (slots.size() <= slot) slots.resize(slot + 1);
  // Indices have 16 bits, so the joined mesh may hold at most 65536 vertices.
  uint16_t first = uint16_t(vertices.size());
  // Normals need the inverse transpose, or a place that scales unevenly would tilt them off their
  // surface.
  glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
  for (const MeshVertex& vertex : other.vertices) {
    vertices.push_back(
        {glm::vec3(place * glm::vec4(vertex.position, 1)), glm::normalize(turn * vertex.normal), vertex.shade});
  }
  for (const auto& indices : other.slots) {
    for (uint16_t index : indices) slots[slot].push_back(first + index);
  }
  measure();
}
