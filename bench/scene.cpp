/*
 * Builds the scenes that benchmarks measure, and counts the allocations of the whole program.
 * Popup, HUD, list and row are described as JSON and read into templates, with a source that makes
 * up a small sprite for each name; the model is put together from meshes directly.
 * `startBenchmark` empties the world that the builders fill, so it has to run before them.
 * `buildHud` and `buildListView` also set the default font and make a canvas to stand under.
 */
#include "scene.h"

#include <filesystem>

#include <atomic>
#include <cstdlib>
#include <new>

#include "engine/canvas/canvas.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/drawing/shapes.h"
#include "engine/drawing/sprite.h"
#include "engine/files/files.h"
#include "engine/frame/frame.h"
#include "engine/frame/register_engine.h"
#include "engine/object/world.h"
#include "engine/text/font.h"
#include "engine/time/clock.h"
#include "packer/font_builder.h"
#include "rules/screw_shape.h"

namespace {

// Set to zero before any constructor of a global runs, so allocations made during static
// initialisation are counted too.
std::atomic<size_t> allocations;

/// Gives every template the same few sprites, whatever it asks for.
struct PlainSource : TemplateSource {
  std::shared_ptr<const void> asset(const char*, const std::string& name) override {
    // The first request for a name leaves an empty entry here, which is filled below. Later
    // requests get the same sprite, so images of one name share one picture.
    auto& sprite = _sprites[name];
    if (sprite) return sprite;
    auto made = std::make_shared<Sprite>();
    // Three levels, each half as wide as the one before, at four bytes a pixel: 4 x 4 x 4 = 64, 2
    // x 2 x 4 = 16 and 1 x 1 x 4 = 4.
    made->picture = std::make_shared<const SpritePicture>(
        Pixels{PixelFormat::Colour, 4, 4, {std::vector<uint8_t>(64, 9), std::vector<uint8_t>(16, 9), {9, 9, 9, 9}}});
    made->size = {100, 100};
    // "shop/slab" and "hud/slab" get a border of 20 on all four sides, "hud/badge" gets none.
    made->border = glm::vec4(name.ends_with("slab") ? 20 : 0);
    sprite = made;
    return sprite;
  }
  // A template that can't be read as written ends the run, instead of giving the time of a smaller
  // scene.
  void problem(const std::string& text) override { throw std::runtime_error(text); }

 private:
  std::map<std::string, std::shared_ptr<const Sprite>> _sprites;
};

}  // namespace

// Counted here, for all measurements of this program.
void* operator new(size_t size) {
  // Threads may allocate at the same time, so the count is atomic. No other memory depends on its
  // order, so relaxed is enough.
  allocations.fetch_add(1, std::memory_order_relaxed);
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
// Memory comes from `malloc` above, so both forms of `delete` have to give it to `free`. The
// default array forms call these operators, so arrays are counted as well.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

size_t countAllocations() { return allocations; }

void startBenchmark() {
  setDataFolder((std::filesystem::temp_directory_path() / "spindlewick-bench").string());
  // Benchmarks call this function again and again in one process; the static lets the engine be
  // registered only the first time.
  static bool registered = (registerEngine(), true);
  (void)registered;
  gameClock().setStepped(true);
  resetWorld();
}

std::shared_ptr<const Template> popupOfRows() {
  Json rows = Json::array();
  for (int row = 0; row < 25; ++row) {
    // Rows 40 high stand 40 apart, so they touch without overlapping: the first at 500, the last
    // at 500 - 40 * 24 = -460. With three children each they make 25 * 4 objects, and the popup is
    // the 101st.
    float y = 500.0f - 40 * float(row);
    rows.push_back({{"name", "row"},
                    {"pos", {0, y}},
                    {"size", {600, 40}},
                    {"children",
                     {{{"name", "icon"}, {"pos", {-260, 0}}, {"size", {36, 36}}, {"Image", {{"sprite", "shop/coin"}}}},
                      {{"name", "text"}, {"size", {300, 40}}, {"Label", {{"text", "A fine row"}, {"size", 30}}}},
                      {{"name", "buy"},
                       {"pos", {220, 0}},
                       {"size", {120, 38}},
                       {"Image", {{"sprite", "shop/slab"}, {"hits", true}}},
                       {"Button", Json::object()}}}}});
  }
  PlainSource source;
  return Template::read({{"name", "Popup"}, {"size", {768, 1364}}, {"children", rows}}, source);
}

Object& buildModel(int screws, int pieces) {
  world().create("camera").add<Camera>().object().setLocalPosition({0, 0, -30});
  // Plates and screws all hang below this object and the camera doesn't, so turning it moves the
  // whole level before a camera that stays.
  Object& model = world().create("model");
  auto add = [&](const std::shared_ptr<const Mesh>& mesh, glm::vec3 place) -> MeshRenderer& {
    Object& object = world().create("solid", &model);
    object.setLocalPosition(place);
    auto& renderer = object.add<MeshRenderer>();
    renderer.setMesh(mesh);
    return renderer;
  };
  for (int i = 0; i < pieces; ++i) {
    float width = 1.0f + 0.1f * float(i % 7);  // no two neighbours alike, as in a level
    // Five to a row, in three depths. Piece 8 is 1.1 wide and stands at x = 1, y = -3, z = 0.5.
    // Each plate makes a mesh of its own, even where the width repeats.
    add(std::make_shared<Mesh>(plateMesh(boxOutline({width, 0.8f}, 0.2f), 0.2f, 0.05f)),
        {float(i % 5) - 2, float(i / 5) - 4, 0.25f * float(i % 3)});
  }
  // One mesh for all screws, unlike the plates.
  auto screw = std::make_shared<Mesh>(screwMesh(0.3f));
  for (int i = 0; i < screws; ++i) {
    // Six to a row, 0.8 apart: screw 8 stands at x = -0.4, y = -3.2. At z = -0.2 they are nearer
    // to the camera, which is at -30, than the centres of the plates.
    auto& renderer = add(screw, {float(i % 6) * 0.8f - 2, float(i / 6) * 0.8f - 4, -0.2f});
    renderer.object().setLocalAngles({-90, 0, 0});
    for (size_t slot = 0; slot < 3; ++slot) renderer.setColour({0.2f, 0.3f * float(slot), 1}, slot);
  }
  return model;
}

namespace {

void loadFont() {
  // Built at the first call and kept for the rest of the program; later calls only set it as the
  // default again.
  static const auto font = [] {
    std::vector<std::string> problems;
    Json recipe = parseJson(R"({"faces": [{"file": "quicksand/Quicksand-Bold.ttf"}]})");
    std::u32string letters;
    // From the space to the tilde, the last printable ASCII character; 0x7f itself is a control
    // character.
    for (char32_t letter = U' '; letter < 0x7f; ++letter) letters += letter;
    return std::make_shared<const Font>(buildFont(recipe, letters, problems));
  }();
  setDefaultFont(font);
}

}  // namespace

Object& buildHud() {
  loadFont();
  // 30 cells of a slab, an icon, a badge with a number and the button around them.
  static constexpr float Sizes[] = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f};
  Json cells = Json::array();
  for (int i = 0; i < 30; ++i) {
    // Style and column both follow from `i % 6`, so each column has one outline width and each
    // width serves five cells. Cell 8 gets 0.3, the number 296 and the position (-64, 490).
    Json style = {{"dilation", 0.1f}, {"outlineWidth", Sizes[i % 6]}};
    Json count = {{"text", std::to_string(i * 37)}, {"size", 30}, {"style", style}};
    cells.push_back({{"name", "cell"},
                     {"pos", {-320 + 128 * (i % 6), 600 - 110 * (i / 6)}},
                     {"size", {120, 100}},
                     {"Image", {{"sprite", "hud/slab"}, {"hits", true}}},
                     {"Button", Json::object()},
                     {"children",
                      {{{"name", "icon"}, {"size", {60, 60}}, {"Image", {{"sprite", "items/icon"}}}},
                       {{"name", "badge"},
                        {"pos", {40, -35}},
                        {"size", {40, 40}},
                        {"Image", {{"sprite", "hud/badge"}}},
                        {"children", {{{"name", "count"}, {"size", {90, 40}}, {"Label", count}}}}},
                       {{"name", "frame"}, {"size", {110, 90}}, {"Image", {{"sprite", "hud/frame"}}}}}}});
  }
  Object& canvas = world().create("canvas");
  canvas.add<Canvas>();
  PlainSource source;
  // The result is the HUD's own root, not the canvas above it.
  return Template::read({{"name", "Hud"}, {"size", {768, 1364}}, {"children", cells}}, source)->instantiate(&canvas);
}

Object& buildListView(const std::string& listClass) {
  loadFont();
  Object& canvas = world().create("canvas");
  canvas.add<Canvas>();
  PlainSource source;
  Json view = parseJson(R"({"name": "view", "size": [768, 1000], "Image": {"hits": true}, "RectangleMask": {},
    "children": [{"name": "content", "size": [768, 0]}]})");
  // The class name becomes a key of the view beside "Image", so one description serves different
  // list classes, as long as they take a "content" field that names the child.
  view[listClass] = {{"content", "content"}};
  return Template::read(view, source)->instantiate(&canvas);
}

std::shared_ptr<const Template> rowOfRanking() {
  PlainSource source;
  // The three labels have a size but no text, unlike those of `popupOfRows`; a measurement that
  // wants letters has to fill them in.
  return Template::read(parseJson(R"({"name": "row", "size": [720, 100], "Image": {"sprite": "list/slab"}, "children": [
    {"name": "picture", "pos": [-200, 0], "size": [80, 80], "Image": {"sprite": "list/face"}},
    {"name": "rank", "pos": [-300, 0], "size": [100, 60], "Label": {"size": 36}},
    {"name": "name", "pos": [0, 0], "size": [300, 60], "Label": {"size": 36}},
    {"name": "level", "pos": [280, 0], "size": [120, 60], "Label": {"size": 36}}]})"),
                        source);
}
