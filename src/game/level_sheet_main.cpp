// Shows models side by side, each from four sides: level_sheet PICTURE.png LEVEL.json...

#include <cmath>
#include <cstdio>
#include <filesystem>

#include "engine/drawing/backend.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/drawing/shapes.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "engine/picture/draw_frame.h"
#include "engine/time/clock.h"
#include "engine/window/window.h"
#include "game/components.h"
#include "rules/level_builder.h"
#include "rules/screw_shape.h"

namespace {

/// Only what is seen: places, meshes and screws of all colours.
void show(const Json& place, Object& parent, Bundle& bundle) {
  // Colours are dealt out by a running count, not by what the level says: the seventh screw gets
  // the first colour again, as 6 % 6 is 0.
  static const char* const ScrewColours[] = {"#dd3028", "#f58410", "#ffc91f", "#5acb4e", "#1f70f8", "#7434c7"};
  static int screws = 0;
  Object& object = world().create(readText(place, "name"), &parent);
  // These stand for what the level leaves out: at the parent's place, not turned and in its own
  // size.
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
    // Built at the first screw and shared by all later ones, so a sheet with many screws keeps a
    // single mesh of them.
    static const auto mesh = [] {
      Mesh screw = screwMesh(0.22f);
      addWasher(screw);
      return std::make_shared<const Mesh>(std::move(screw));
    }();
    auto& renderer = object.add<MeshRenderer>();
    renderer.setMesh(mesh);
    const Colour steel = Colour::fromText("#c4cade");
    renderer.setColours({Colour::fromText(ScrewColours[screws++ % 6]), Colour::fromText("#fff3d6"), steel,
                         Colour::fromText("#fff3d6"), Colour::fromText("#4a3a5e")});
  }
  // Children are made under this object, so their places, angles and scales count from it, as in
  // the level.
  for (const Json& child : memberOf(place, "children")) show(child, object, bundle);
}

constexpr float Turns[] = {8, 50, 90, 188};  // seen from the front, a corner, the side and from behind
constexpr int Sides = std::size(Turns);
// The distance between neighbouring sides and also the camera's height. Both must change together,
// or the sides no longer fill their squares.
constexpr float Cell = 5.3f;

size_t countScrews(const Json& object) {
  // True counts as 1 and false as 0; the screws of all children are added to that.
  size_t screws = object.contains("Screw");
  for (const Json& child : memberOf(object, "children")) screws += countScrews(child);
  return screws;
}

/// One toy from all sides.
Pixels pictureOf(const std::string& name, Bundle& bundle) {
  const Json level = parseJson(bundle.bytesOf("template", name));
  std::printf("%s: %zu screws\n", name.c_str(), countScrews(level));
  Object& toy = world().create(name);
  for (int side = 0; side < Sides; ++side) {
    Object& stand = world().create("stand", &toy);
    // Centres the four sides on the camera's axis: with 5.3 between them they stand at -7.95,
    // -2.65, 2.65 and 7.95.
    stand.setLocalPosition({(float(side) - float(Sides - 1) / 2) * Cell, 0, 0});
    stand.setLocalAngles({-9, 0, 0});
    stand.setLocalScale(0.8f);
    // The turn has an object of its own inside the tilted stand. So the toy turns about its own
    // upright axis first and is tilted afterwards, and each side leans the same way towards the
    // camera.
    Object& turned = world().create("turned", &stand);
    turned.setLocalAngles({0, Turns[side], 0});
    show(level, turned, bundle);
  }
  step(2);
  // A copy is taken before the toy goes.
  Pixels picture = lastPicture();
  // Every toy is made at the same place, so this one must be gone before the next is drawn, or
  // both would be in one picture.
  destroyNow(&toy);
  return picture;
}

/// The toy in the file, unless it can't be read; what is wrong with it is told.
std::shared_ptr<Bundle> build(const std::string& file, const std::string& name, bool& isSound) {
  std::vector<std::string> problems;
  BundleWriter writer;
  const auto text = readFile(file);
  if (!text) problems.push_back("there is no such file");
  auto plan = text ? LevelPlan::read(*text, problems) : std::nullopt;
  // A plan that could be read is built even if problems were noted. Such a toy still appears on
  // the sheet, though the program then ends with 1.
  if (plan) buildLevel(name, *plan, writer, problems);
  for (const std::string& problem : problems) std::fprintf(stderr, "%s: %s\n", file.c_str(), problem.c_str());
  // Only ever goes from true to false, so one faulty file is remembered through all that follow.
  isSound = isSound && problems.empty();
  return plan ? Bundle::read(writer.write(), name) : nullptr;
}

/// Pixels begin with the lowest row.
void paste(const Pixels& part, Pixels& sheet, int left, int bottom) {
  for (int y = 0; y < part.height; ++y) {
    // Four values make a pixel. Rows are copied one by one, because a row of the sheet is longer
    // than one of the part; the part must lie wholly inside the sheet.
    const auto* from = part.levels[0].data() + size_t(y) * size_t(part.width) * 4;
    std::copy(from, from + part.width * 4, &sheet.levels[0][(size_t(bottom + y) * size_t(sheet.width) + left) * 4]);
  }
}

}  // namespace

int main(int count, char** arguments) {
  const int toys = count - 2;
  if (toys < 1) return std::fprintf(stderr, "usage: level_sheet PICTURE.png LEVEL.json...\n"), 2;
  // A toy's picture is four times as wide as high, so there are fewer columns than rows. Ten toys
  // give the root of 5, rounded up to 3 columns, and (10 + 2) / 3 = 4 rows.
  const int columns = std::clamp(int(std::ceil(std::sqrt(float(toys) / 2))), 1, 4);
  const int rows = (toys + columns - 1) / columns, pixels = toys > 40 ? 200 : 300;
  // Keeps whatever the engine writes out of the player's own folder.
  setDataFolder(std::filesystem::temp_directory_path());
  gameClock().setStepped(true);
  auto window = std::make_shared<Window>(WindowOptions{.size = {Sides * pixels, pixels}, .visible = false});
  useDrawingBackend(makeOpenGlBackend(window));
  registerComponents();
  Object& camera = world().create("camera");
  constexpr float Away = 90;  // so that all are seen straight from before
  camera.setLocalPosition({0, 0, -Away});
  auto& lens = camera.add<Camera>();
  lens.distance = Away;
  // The toys stand at distance 90, midway to the far plane at 180, so no part of them is cut off
  // behind.
  lens.far = Away * 2;
  lens.height = Cell;

  Pixels sheet{PixelFormat::Colour, columns * Sides * pixels, rows * pixels, {{}}};
  sheet.levels[0].resize(size_t(sheet.width) * size_t(sheet.height) * 4);
  bool isSound = true;
  for (int toy = 0; toy < toys; ++toy) {
    const std::string file = arguments[toy + 2], name = std::filesystem::path(file).stem().string();
    // A file without a plan leaves its place on the sheet as zeros. Toys run from the upper left,
    // and as rows count from below the row is turned round: with 3 columns, 4 rows and 300 pixels,
    // toy 4 goes to left 1200 and bottom (4 - 1 - 1) * 300 = 600.
    if (auto bundle = build(file, name, isSound))
      paste(pictureOf(name, *bundle), sheet, toy % columns * Sides * pixels, (rows - 1 - toy / columns) * pixels);
  }
  // The picture is written first, whatever `isSound` says, so a sheet with faulty levels can still
  // be looked at.
  return writePicture(arguments[1], sheet) && isSound ? 0 : 1;
}
