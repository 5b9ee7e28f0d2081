/*
 * Draws scenes and canvases with the real OpenGL back end into a hidden window and judges the
 * result by single pixels or whole pictures. A test places boxes and images, calls step() to draw
 * a frame, and turns world or canvas points into screen points to read the colour there. Much of
 * it concerns what is kept from one frame to the next, and shader programs kept on disk from one
 * back end to the next: a changed scene has to look as if it had been drawn from nothing.
 */
#include <filesystem>
#include <random>

#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/canvas/shine.h"
#include "engine/drawing/backend.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/game_shaders.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/drawing/shapes.h"
#include "engine/files/files.h"
#include "engine/object/resting.h"
#include "engine/picture/draw_frame.h"
#include "hidden_window.h"
#include "test_world.h"
#include "ui/guide/guide_shaders.h"

namespace {

/// Draws for real, without a screen, and looks at single pixels.
class Picture : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    useDrawingBackend(makeOpenGlBackend(openHiddenWindow()));
    setScreenSize({180, 320});
    addGuideShaders();
    camera().object().setLocalPosition({0, 0, -30});
  }
  void TearDown() override {
    // The world goes first, while the back end that its meshes and pictures were made with is
    // still in place. Other suites then get the plain one back.
    TestWorld::TearDown();
    useDrawingBackend(std::make_unique<DrawingBackend>());
  }

  Camera& camera() {
    // Made on the first call, in SetUp(), and found again by later ones, so a test has one camera.
    if (Camera* camera = Camera::ofScene()) return *camera;
    return world().create("camera").add<Camera>();
  }
  MeshRenderer& box(glm::vec3 place, Colour colour) {
    Object& object = world().create("box");
    object.setLocalPosition(place);
    auto& renderer = object.add<MeshRenderer>();
    renderer.setMesh(std::make_shared<Mesh>(boxMesh({2, 2, 0.5f}, 0.1f)));
    renderer.setColour(colour);
    return renderer;
  }
  Image& image(glm::vec2 place, glm::vec2 size, Colour colour) {
    // The images of a test share one canvas, and a later one is drawn over an earlier one.
    if (!_canvas) _canvas = &world().create("canvas").add<Canvas>().object();
    Object& object = world().create("image", _canvas.get());
    object.setSize(size);
    object.setAnchoredPosition(place);
    auto& image = object.add<Image>();
    image.setColour(colour);
    return image;
  }
  // Reads the whole picture back for one pixel, four bytes each with alpha left out. The point has
  // to lie on the picture, as nothing checks it.
  glm::ivec3 pixel(glm::vec2 screenPoint) {
    Pixels all = drawingBackend().readPicture();
    const uint8_t* found = &all.levels[0][(size_t(screenPoint.y) * all.width + size_t(screenPoint.x)) * 4];
    return {found[0], found[1], found[2]};
  }
  /// The letter of the strongest channel; "-" when none is twice the others, as in the sky.
  char tone(glm::vec3 worldPoint) {
    glm::ivec3 colour = pixel(glm::vec2(camera().toScreen(worldPoint)));
    for (int channel = 0; channel < 3; ++channel) {
      // A clear tone needs more than twice the stronger of the other two: (200, 90, 40) is 'r',
      // (200, 120, 40) is '-'.
      int others = std::max(colour[(channel + 1) % 3], colour[(channel + 2) % 3]);
      if (colour[channel] > others * 2) return "rgb"[channel];
    }
    return '-';
  }

  DriverMemory _driver;
  Ref<Object> _canvas;
};

const Colour Red{0.9f, 0.1f, 0.1f}, Green{0.1f, 0.8f, 0.1f}, Blue{0.1f, 0.1f, 0.9f};

TEST_F(Picture, LosesNothingWhenPicturesOfAnEarlierBackEndGo) {
  useDrawingBackend(std::make_unique<DrawingBackend>());
  std::vector<std::unique_ptr<Texture>> old;
  for (int i = 0; i < 40; ++i)
    old.push_back(std::make_unique<Texture>(Pixels{PixelFormat::Colour, 1, 1, {{255, 255, 255, 255}}}));
  useDrawingBackend(makeOpenGlBackend(openHiddenWindow()));
  Object& object = box({0, 0, 0}, Red).object();
  step();
  // These textures belong to the plain back end. If letting them go reached the new one, it could
  // take away pictures that are in use there. Moving the box makes the next frame draw it again.
  old.clear();
  object.setLocalPosition({0, 1, 0});
  step();
  EXPECT_EQ(tone({0, 1, 0}), 'r');
}

TEST_F(Picture, ShowsTheSceneAsItStandsInEachFrame) {
  box({0, 0, 2}, Red);
  MeshRenderer& near = box({1.5f, 0, -2}, Green);  // further right, and towards the viewer
  Object& high = box({0, 3, 0}, Blue).object();
  step();
  EXPECT_EQ(tone({-0.5f, 0, 2}), 'r');
  // Both boxes cover this point, the red one from -1 to 1 and the green one from 0.5 to 2.5.
  EXPECT_EQ(tone({0.8f, 0, -2}), 'g') << "the nearer one covers the other";
  EXPECT_EQ(tone({0, 3, 0}), 'b');
  EXPECT_EQ(tone({0, -3, 0}), '-');

  near.setColour(Blue);
  high.setLocalPosition({0, -3, 0});
  step();
  EXPECT_EQ(tone({0.8f, 0, -2}), 'b');
  EXPECT_EQ(tone({0, 3, 0}), '-');
  EXPECT_EQ(tone({0, -3, 0}), 'b');

  near.object().setActive(false);
  destroy(&high);
  step();
  EXPECT_EQ(tone({0.8f, 0, 2}), 'r') << "what was covered shows again";
  EXPECT_EQ(tone({0, -3, 0}), '-');
}

TEST_F(Picture, ANewSkyIsSeenAtOnceThoughNothingMoves) {
  constexpr const char* OneColour = "uniform vec3 air; out vec4 colour; void main() { colour = vec4(air, 1.0); }";
  box({0, 0, 0}, Blue);
  for (glm::vec3 air : {glm::vec3(1, 0, 0), {0, 1, 0}}) {
    setSky({OneColour, {{"air", air}}});
    step();
    // The sky's shader writes its colour straight out, so the pixel has to match exactly. The box
    // is left alone in both rounds, so the sky itself has to cause the new drawing.
    EXPECT_EQ(pixel({90, 300}), glm::ivec3(air * 255.0f));
    EXPECT_EQ(tone({0, 0, 0}), 'b');
  }
}

TEST_F(Picture, ACameraTakesTheSceneWithoutTheScreensInFrontOfIt) {
  box({0, 0, 0}, Red);
  image({0, 0}, {768, 1400}, Blue);
  step();
  EXPECT_EQ(tone({0, 0, 0}), 'b');
  glm::vec2 middle(camera().toScreen({0, 0, 0}));
  // One pixel wide and two high, at four bytes a pixel, makes the 8 bytes expected below.
  Pixels part = cutOut(pictureOf(camera()), {middle, middle + glm::vec2(1, 2)});
  ASSERT_EQ(part.levels.at(0).size(), 8u);
  EXPECT_GT(part.levels[0][0], part.levels[0][2] * 2) << "the box";
  // Of the 7 by 8 pixels asked for, 2 by 3 lie on the picture, and 6 times 4 bytes are 24.
  EXPECT_EQ(cutOut(lastPicture(), {{-5, -5}, {2, 3}}).levels.at(0).size(), 24u) << "only what is on the picture";
  // Taking the camera's picture must leave nothing behind: the next frame shows the canvas in
  // front again.
  step();
  EXPECT_EQ(tone({0, 0, 0}), 'b');
}

TEST_F(Picture, OutlinesAndSeeThroughPiecesShowWhatIsBehind) {
  box({0, 0, 2}, Red);
  MeshRenderer& front = box({0, 0, -2}, Green.withAlpha(0.2f));
  step();
  EXPECT_EQ(tone({0, 0, -2}), 'r');
  front.setColour(Green);
  step();
  EXPECT_EQ(tone({0, 0, -2}), 'g');

  auto marked = std::make_shared<Material>();
  marked->setColour("_OutlineColor", Blue);
  front.setMaterial(marked);
  front.setOwn("_Outline", 4);
  step();
  // The right edge of the front side: half the width of 2, and half the depth of 0.5 nearer than
  // the centre at -2. Two pixels further is within the outline of four.
  glm::vec2 edge = glm::vec2(camera().toScreen({1, 0, -2.25f}));
  glm::ivec3 beside = pixel(edge + glm::vec2(2, 0));
  EXPECT_GT(beside.b, std::max(beside.r, beside.g) + 60) << "four pixels around it, and nothing on it";
  EXPECT_EQ(tone({0, 0, -2}), 'g');
}

TEST_F(Picture, CanvasColoursAreShownAsGivenAndBlendInLinearLight) {
  image({0, 0}, {768, 1400}, {0, 0, 0});
  // Canvas units differ from world units: the image at -200 is looked up at -2 in the world below.
  image({-200, 0}, {200, 200}, Colour::fromText("#4fbf3a"));
  image({200, 0}, {200, 200}, {1, 1, 1, 0.5f});
  step();
  glm::ivec3 given = pixel(canvasToScreen({-2, 0, 0})), half = pixel(canvasToScreen({2, 0, 0}));
  EXPECT_LE(glm::length(glm::vec3(given - glm::ivec3(0x4f, 0xbf, 0x3a))), 2);
  EXPECT_NEAR(half.r, 188, 2);  // half of white's light, not half of its number
  EXPECT_EQ(pixel(canvasToScreen({0, 0, 0})), glm::ivec3(0));
}

TEST_F(Picture, MasksCutAndGuideHolesLetThrough) {
  image({0, 0}, {768, 1400}, {1, 1, 1});
  auto hole = std::make_shared<Material>();
  hole->shader = "GuideHole";
  hole->setVector("_Center", {100, 0, 0, 0});
  hole->setVector("_Canvas", {0, 0, Canvas::worldScale(), 0});
  hole->setNumber("_MaskType", -2);
  hole->setNumber("_Slider", 80);
  image({0, 0}, {768, 1400}, {0, 0, 0}).material = hole;
  // An image that is fully transparent still cuts its children. The red child is 400 wide, but
  // shows only within 50 units either side of the mask's centre.
  Object& mask = image({0, 300}, {100, 100}, {1, 1, 1, 0}).object();
  mask.add<RectangleMask>();
  Object& cut = world().create("cut", &mask);
  cut.setSize({400, 400});
  cut.add<Image>().setColour(Red);
  step();
  auto at = [&](float x, float y) { return pixel(canvasToScreen(glm::vec3(x, y, 0) * Canvas::worldScale())); };
  EXPECT_EQ(at(100, 0), glm::ivec3(255));
  EXPECT_EQ(at(-100, 0), glm::ivec3(0));
  // The image shares this material, so changing it here is enough for the next frame to move the
  // hole.
  hole->setNumber("_MaskType", 0);
  hole->setVector("_Origin", {-100, 0, 80, 0});
  hole->setVector("_TopOri", {-100, -300, 80, 0});
  step();
  EXPECT_EQ(at(100, 0), glm::ivec3(0));
  EXPECT_EQ(at(-100, 0), glm::ivec3(255));
  EXPECT_EQ(at(-100, -300), glm::ivec3(255));
  EXPECT_GT(at(0, 300).r, 200);
  EXPECT_EQ(at(100, 300), glm::ivec3(0)) << "beyond the mask";
}

TEST_F(Picture, WindowsInAMaskAreClearAndShineRunsAcross) {
  image({0, 0}, {768, 1400}, {0.4f, 0.4f, 0.4f});
  Shine& shine = image({0, 300}, {400, 100}, {0.4f, 0.4f, 0.4f}).object().add<Shine>();
  auto windows = std::make_shared<Material>();
  windows->shader = "ClearWindows";
  windows->setColour("_Color", {0, 0, 0, 1});
  // Places are fractions of the image: canvas x of -100 lies 100 units into a width of 400, which
  // is 0.25, so the grey below shows there. At 100 it is 0.75, outside the window, and black.
  windows->setVector("_Area1", {0.25f, 0.5f, 0.2f, 0.2f});
  // Far outside the range from 0 to 1, so these windows open nowhere on the image.
  for (const char* unused : {"_Area2", "_Area3", "_Area4"}) windows->setVector(unused, {-10, -10, 0, 0});
  image({0, -300}, {400, 400}, {1, 1, 1}).material = windows;
  step();
  auto at = [&](float x, float y) { return pixel(canvasToScreen(glm::vec3(x, y, 0) * Canvas::worldScale())).r; };
  EXPECT_EQ(at(100, -300), 0);
  EXPECT_NEAR(at(-100, -300), 102, 1);
  EXPECT_NEAR(at(0, 300), 102, 1);
  runFor(Shine::Pass / 2);
  EXPECT_GT(at(0, 300), 180);
  EXPECT_NEAR(at(150, 300), 102, 1) << "only the band";
  runFor(Shine::Pass);
  EXPECT_NEAR(at(0, 300), 102, 1) << "until the next one";
  // Half a pass and a whole one have gone by, so this leads to one period plus half a pass, when
  // the next band is in the middle.
  runFor(shine.period - Shine::Pass);
  EXPECT_GT(at(0, 300), 180);
}

TEST_F(Picture, ProgramsAreBuiltOnceAndAnewWhenWhatWasKeptIsDamaged) {
  const std::filesystem::path folder = dataFolder() + "/programs";
  // Without kept programs the first start has to build them, whatever earlier runs have left.
  std::filesystem::remove_all(folder);
  auto start = [&] {
    useDrawingBackend(makeOpenGlBackend(openHiddenWindow()));
    Object& object = box({0, 0, 0}, Red).object();
    step();
    EXPECT_EQ(tone({0, 0, 0}), 'r');
    destroy(&object);
    std::map<std::string, std::string> kept;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
      kept[file.path()] = readFile(file.path()).value_or("");
    }
    return kept;
  };
  const auto first = start();
  ASSERT_FALSE(first.empty());
  // A second start that finds good files must not write them again, so the time of the first file
  // stays the same.
  const auto written = std::filesystem::last_write_time(first.begin()->first);
  start();
  EXPECT_EQ(std::filesystem::last_write_time(first.begin()->first), written) << "built again";
  auto damaged = first;
  // Two kinds of damage: the first file is emptied, the others have one bit flipped in the middle.
  for (auto& [file, bytes] : damaged) {
    &bytes == &damaged.begin()->second ? bytes.clear() : void(bytes[bytes.size() / 2] ^= 1);
    writeFile(file, bytes);
  }
  // A file that differs from its damaged bytes has been written anew. The start itself also checks
  // that the box still comes out red.
  for (const auto& [file, bytes] : start()) EXPECT_TRUE(bytes != damaged.at(file)) << file;
}

/// Only what has changed is drawn again, and what rests below a darkness is kept; it must come out as if everything had
/// been drawn.
TEST_F(Picture, APictureThatWasChangedBitByBitIsLikeOneDrawnAnew) {
  // The fixed seed gives the same numbers in every run, so a failure at a certain change can be
  // reached again.
  std::minstd_rand random(4);
  auto between = [&](float low, float high) { return low + (high - low) * float(random() % 1000) / 1000; };
  auto colour = [&] { return Colour{between(0, 1), between(0, 1), between(0, 1), random() % 3 ? 1 : 0.5f}; };
  std::vector<Ref<Object>> things;
  for (int change = 0; change < 160; ++change) {
    if (random() % 16 == 0) setScreenSize({180, 280 + random() % 2 * 40});
    // Reaches three past the end, so new things can always come, and an empty list does not divide
    // by zero. A slot whose thing was destroyed also leads to a new one, which goes to the end of
    // the list.
    const size_t which = random() % (things.size() + 3);
    if (which >= things.size() || !things[which]) {
      const glm::vec2 place = glm::round(glm::vec2(between(-3, 3), between(-6, 6))) * 100.0f;
      const glm::vec2 size(98 + random() % 3 * 200, 98 + random() % 3 * 200);  // less than a pixel from the next one
      things.emplace_back(random() % 2 ? &box({place * 0.008f, between(-2, 2)}, colour()).object()
                                       : &image(place, size, colour()).object());
      auto* shown = things.back()->get<Image>();
      if (shown && random() % 2) shown->material = std::make_shared<Material>();  // drawn alone
      if (shown && random() % 40 == 0) shown->object().setSize({4000, 4000});     // may hide the scene
    } else if (Ref<Object> thing = things[which]; random() % 3 == 0) {
      destroy(thing);
    } else if (auto* shown = thing->get<Image>()) {
      const int what = random() % 3;
      what == 0 ? shown->setColour(colour()) : what == 1 ? restBelow(*thing) : wakeBelow(*thing);
    } else {
      thing->setLocalAngles({between(0, 90), between(0, 90), 0});
    }
    step();
    // Compares after every eighth change, so that several changes pile up on what was kept.
    if (change % 8) continue;
    step(80);  // the soft shadow on the ground glides to its place
    const Pixels kept = lastPicture();
    // Nothing may rest while the picture to compare with is drawn, or it would come from the same
    // kept parts.
    for (const Ref<Object>& thing : things) {
      if (thing) wakeBelow(*thing);
    }
    pictureOf(camera());  // draws over what was kept
    // Draws without step(), so that no time passes and both pictures show the same moment.
    drawFrame();
    ASSERT_TRUE(kept.levels == lastPicture().levels) << "after change " << change;
  }
}

}  // namespace
