// Shows models side by side, each from the front and from behind: level_sheet PICTURE.png LEVEL.json...

#include <cmath>
#include <cstdio>
#include <filesystem>

#include "engine/drawing/backend.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/draw_frame.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/drawing/shapes.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "engine/time/clock.h"
#include "engine/window/window.h"
#include "game/components.h"
#include "rules/level_builder.h"
#include "rules/screw_shape.h"

namespace {

/// Only what is seen: places, meshes and screws of all colours.
void show(const Json& place, Object& parent, Bundle& bundle) {
  static const char* const ScrewColours[] = {"#dd3028", "#f58410", "#ffc91f", "#5acb4e", "#1f70f8", "#7434c7"};
  static int screws = 0;
  Object& object = world().create(readText(place, "name"), &parent);
  glm::vec3 position(0), angles(0), scale(1);
  readValue(memberOf(place, "pos"), position);
  if (!place.contains("RotateObject")) readValue(memberOf(place, "rot"), angles);  // the sheet turns it
  if (place.contains("scale")) readValue(place["scale"], scale);
  object.setLocalPosition(position);
  object.setLocalAngles(angles);
  object.setLocalScale(scale);
  if (place.contains("MeshRenderer")) {
    auto& renderer = object.add<MeshRenderer>();
    renderer.setMesh(bundle.find<Mesh>(readText(place["MeshRenderer"], "mesh")));
    std::vector<Colour> colours;
    readValue(memberOf(place["MeshRenderer"], "colours"), colours);
    renderer.setColours(colours);
  }
  if (place.contains("Screw")) {
    static auto mesh = std::make_shared<const Mesh>(screwMesh(0.22f));
    auto& renderer = object.add<MeshRenderer>();
    renderer.setMesh(mesh);
    renderer.setColours({Colour::fromText(ScrewColours[screws++ % 6])});
  }
  for (const Json& child : memberOf(place, "children")) show(child, object, bundle);
}

}  // namespace

int main(int count, char** arguments) {
  constexpr int Most = 40;
  if (count < 3 || count > 2 + Most)
    return std::fprintf(stderr, "usage: level_sheet PICTURE.png LEVEL.json... (up to %d levels)\n", Most), 2;
  constexpr float Cell = 5.3f;
  const int cells = (count - 2) * 2, columns = std::max(2, int(std::ceil(std::sqrt(float(cells)) / 2)) * 2);
  const int rows = (cells + columns - 1) / columns, pixels = std::clamp(2400 / columns, 160, 400);
  gameClock().setStepped(true);
  auto window = std::make_shared<Window>(WindowOptions{.size = {columns * pixels, rows * pixels}, .visible = false});
  useDrawingBackend(makeOpenGlBackend(window));
  registerComponents();
  Object& camera = world().create("camera");
  constexpr float Away = 90;  // so that all are seen straight from before
  camera.setLocalPosition({0, 0, -Away});
  auto& lens = camera.add<Camera>();
  lens.distance = Away;
  lens.far = Away * 2;
  lens.height = float(rows) * Cell;

  bool whole = true;
  for (int i = 2; i < count; ++i) {
    std::string name = std::filesystem::path(arguments[i]).stem().string();
    std::vector<std::string> problems;
    BundleWriter writer;
    auto plan = LevelPlan::read(readFile(arguments[i]).value_or(""), problems);
    if (plan) buildLevel(name, *plan, writer, problems);
    for (const std::string& problem : problems) std::fprintf(stderr, "%s: %s\n", arguments[i], problem.c_str());
    whole = whole && problems.empty();
    if (!plan) continue;
    auto bundle = Bundle::read(writer.write(), name);
    std::string text = bundle->bytesOf("template", name);
    size_t screws = 0;
    for (size_t at = 0; (at = text.find("\"Screw\":", at)) != std::string::npos; ++at) ++screws;
    std::printf("%s: %zu screws\n", name.c_str(), screws);
    Json level = parseJson(text);
    for (int side = 0; side < 2; ++side) {
      int cell = (i - 2) * 2 + side;
      Object& stand = world().create(name);
      stand.setLocalPosition({(float(cell % columns) - float(columns - 1) / 2) * Cell,
                              (float(rows - 1) / 2 - float(cell / columns)) * Cell, 0});
      stand.setLocalAngles({-14, side ? 205.0f : 25.0f, 0});
      stand.setLocalScale(0.8f);
      show(level, stand, *bundle);
    }
  }
  step(2);
  return writePicture(arguments[1]) && whole ? 0 : 1;
}
