/*
 * Builds a handful of solid meshes and a screw in each color, then walks their triangles to check
 * that the order of the corners, the stored normals and the enclosed volume agree on which side is
 * outside.
 */
#include "engine/drawing/shapes.h"
#include "rules/screw_shape.h"

#include <gtest/gtest.h>

namespace {

struct Solid {
  const char* name;
  Mesh mesh;
};

std::vector<Solid> solids() {
  return {{"plate", plateMesh(boxOutline({2, 1}, 0.2f), 0.3f, 0.1f)},
          {"star", plateMesh(roundOutline(starOutline(5, 1, 0.5f), 0.1f), 0.3f, 0.05f)},
          {"ball", ballMesh({1, 2, 1})},
          {"drum", drumMesh(1, 0.5f, 0.1f)},
          {"cone", coneMesh(1, 0, 2, 0.1f)}};
}

/// A triangle that faces inwards would be a hole on the screen, and one whose light comes from behind a dark spot.
TEST(Shapes, EveryTriangleFacesOutwardsAndAgreesWithItsLight) {
  std::vector<Solid> all = solids();
  for (int color = 1; color <= ScrewColorCount; ++color)
    all.push_back({nameOf(ScrewColor(color)), screwMesh(0.3f, ScrewColor(color))});
  for (const auto& [name, mesh] : all) {
    float volume = 0;
    for (const auto& slot : mesh.slots) {
      // Three indices in a row make one triangle, and they point into the vertices that all slots
      // share.
      for (size_t i = 0; i < slot.size(); i += 3) {
        const MeshVertex &a = mesh.vertices[slot[i]], &b = mesh.vertices[slot[i + 1]], &c = mesh.vertices[slot[i + 2]];
        glm::vec3 face = glm::cross(b.position - a.position, c.position - a.position);
        ASSERT_GT(glm::length(face), 0) << name << " has an empty triangle at " << i;
        ASSERT_GT(glm::dot(face, a.normal + b.normal + c.normal), 0) << name << ", triangle at " << i;
        // This is six times the signed volume between the triangle and the origin. It is summed
        // over all slots, since only together do they close the surface.
        volume += glm::dot(face, a.position);
      }
    }
    EXPECT_GT(volume, 0) << name << " is inside out";
  }
}

}  // namespace
