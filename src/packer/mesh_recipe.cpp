/*
 * Turns a list of solids in JSON into one mesh. An entry is read into a Solid, whose defaults
 * stand for what it leaves out; its shape picks the builder, and the part is turned, moved and
 * appended under its slot. A screw is returned at once, alone. Complaints go to the caller's list,
 * and building goes on.
 */
#include "packer/mesh_recipe.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/data/fields.h"
#include "engine/drawing/shapes.h"
#include "rules/screw_shape.h"

namespace {

struct Solid {
  std::string shape, outline = "box";
  glm::vec3 size{1}, pos{0}, rot{0};
  float radius = 0.5f, top = 0, height = 1, bevel = 0.05f, corner = 0.1f, length = 0.22f;
  int slot = 0;
  std::vector<glm::vec2> points;

  template <class F>
  void fields(F& f) {
    f("shape", shape), f("outline", outline), f("size", size), f("pos", pos), f("rot", rot), f("radius", radius);
    f("top", top), f("height", height), f("bevel", bevel), f("corner", corner), f("length", length), f("slot", slot);
    f("points", points);
  }

  // Points win over a named outline, and a name that matches no case gives a box.
  Outline makeOutline() const {
    if (!points.empty()) return roundOutline(points, corner);
    if (outline == "circle") return circleOutline(radius);
    if (outline == "ellipse") return ellipseOutline(glm::vec2(size));
    // The second radius is 0.55 of the first: 0.5 gives 0.275.
    if (outline == "star") return roundOutline(starOutline(5, radius, radius * 0.55f), corner, 3);
    return boxOutline(glm::vec2(size), corner);
  }
};

}  // namespace

Mesh buildMesh(const Json& recipe, std::vector<std::string>& problems) {
  Mesh mesh;
  for (const Json& given : memberOf(recipe, "solids")) {
    auto solid = readAs<Solid>(given);
    Mesh part;
    if (solid.shape == "plate")
      part = plateMesh(solid.makeOutline(), solid.size.z, solid.bevel);
    else if (solid.shape == "box")
      part = boxMesh(solid.size, solid.bevel);
    else if (solid.shape == "ball")
      part = ballMesh(solid.size);
    else if (solid.shape == "drum")
      part = drumMesh(solid.radius, solid.height, solid.bevel);
    else if (solid.shape == "cone")
      part = coneMesh(solid.radius, solid.top, solid.height, solid.bevel);
    else if (solid.shape == "screw")
      return screwMesh(solid.length);
    else
      problems.push_back("no such shape: " + solid.shape);
    glm::mat4 place = glm::translate(glm::mat4(1), solid.pos);
    // Rotations multiply on the right, so a point is turned about z first, then x, then y, and
    // moved to pos last. Another order here would tilt solids that have two angles differently.
    for (auto [axis, angle] : {std::pair(glm::vec3(0, 1, 0), solid.rot.y),
                               {glm::vec3(1, 0, 0), solid.rot.x},
                               {glm::vec3(0, 0, 1), solid.rot.z}}) {
      place = glm::rotate(place, glm::radians(angle), axis);
    }
    mesh.append(part, place, size_t(solid.slot));
  }
  if (mesh.vertices.empty()) problems.push_back("an empty mesh");
  return mesh;
}
