/*
 * Turns a level plan into objects: one for each piece, with its screws as children, while the
 * meshes go to the bundle writer. buildToy makes the whole toy first, since names, faces and
 * surfaces are looked up in it. Mesh, collider and screws are all given relative to the piece's
 * origin, which becomes the position of its object.
 */
#include "rules/toys/toy_builder.h"

#include "engine/drawing/assets.h"
#include "rules/level_objects.h"
#include "rules/toys/faces.h"
#include "rules/toys/screw_seats.h"
#include "rules/toys/toy_meshes.h"

namespace {

std::string nameOf(const Toy& toy, int index) {
  const PiecePlan& plan = toy[index].plan;
  // The index keeps names apart when colour and shape are the same. Long screws name their
  // carriers by this text, so both must be made here.
  return fmt::format("{} {} (piece{})", plan.colour, plan.points.empty() ? plan.shape : "plate", index);
}

Json screwObject(const Toy& toy, const Faces& faces, const ToyScrew& screw, const Mesh& piece, glm::vec3 origin) {
  const glm::vec3 seat = screw.place - origin;
  // The mesh lies about the same origin as `seat`, as sunkenBy needs. Its answer is from 0 to
  // 0.05, so a screw only ever moves outwards.
  Json object = screwJson(seat + screw.up * sunkenBy(piece, seat, screw), anglesOf(screw));
  if (screw.isFirm) object["Screw"]["isFirm"] = true;
  if (faces.isAboveFeature(screw)) object["Screw"]["isAboveFace"] = true;
  // Only a screw that holds other pieces is given a length and their names.
  if (screw.carriers.empty()) return object;
  std::vector<std::string> also;
  for (int carrier : screw.carriers) also.push_back(nameOf(toy, carrier));
  object["Screw"]["length"] = ToyScrew::LongLength;
  object["Screw"]["also"] = also;
  return object;
}

Json pieceObject(const Toy& toy, const Faces& faces, int index, BundleWriter& writer,
                 std::vector<std::string>& problems) {
  const ToyPiece& piece = toy[index];
  const std::string mesh = fmt::format("piece{}", index);
  const Mesh drawn = pieceMesh(toy, index);
  writer.add("mesh", mesh, packMesh(drawn));
  // The piece's own colour comes first, then those of its marks in order, because paint puts mark
  // i into slot i + 1 of the mesh.
  Json colours{colourText(piece.plan.colour, problems)};
  for (const ShapePlan& mark : piece.plan.marks) colours.push_back(colourText(mark.colour, problems));
  std::vector<glm::vec3> corners = piece.solid.corners;
  for (glm::vec3& corner : corners) corner -= piece.origin();
  Json screws = Json::array();
  for (const ToyScrew& screw : piece.screws) screws.push_back(screwObject(toy, faces, screw, drawn, piece.origin()));
  return {{"name", nameOf(toy, index)},
          {"layer", "Part"},
          {"pos", writeValue(piece.origin())},
          {"Part", Json::object()},
          {"PartMesh", Json::object()},
          {"MeshRenderer", {{"mesh", mesh}, {"colours", colours}}},
          {"Body", Json::object()},
          {"HullCollider", {{"points", writeValue(corners)}}},
          {"children", screws}};
}

}  // namespace

BuiltToy buildToy(const LevelPlan& plan, BundleWriter& writer, std::vector<std::string>& problems) {
  const Toy toy = makeToy(plan);
  const Faces faces(toy);
  BuiltToy built;
  for (size_t i = 0; i < toy.size(); ++i) {
    built.pieces.push_back(pieceObject(toy, faces, int(i), writer, problems));
    // Taken from corners in the toy's own coordinates, not from the shifted ones: a corner at (-2,
    // 1, 0.3) makes the reach at least 2 in x.
    for (glm::vec3 corner : toy.pieces[i].solid.corners) built.reach = glm::max(built.reach, glm::abs(corner));
  }
  return built;
}
