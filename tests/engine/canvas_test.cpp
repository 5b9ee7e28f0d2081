/*
 * Checks how canvases size themselves, place their children, answer what lies under a point and
 * paint. Most tests describe a small tree as JSON, hang it into the canvas with show() and compare
 * rectangles or names in canvas units measured from the canvas's middle. Painting is watched
 * through two painters: one that writes down opacities and clips as text, and the real batch
 * painter, whose elements are counted. Many checks come straight after a change with no step
 * between, because sizes, hits and order must be right at once.
 */
#include "canvas_world.h"
#include "engine/canvas/fade.h"
#include "engine/canvas/layout.h"
#include "engine/drawing/batch_painter.h"
#include "engine/drawing/painter.h"

namespace {

using Names = std::vector<std::string>;

class CanvasTest : public CanvasWorld {
 protected:
  /// A rectangle in canvas units, seen from the canvas's middle: left, bottom, right, top.
  glm::vec4 placeOf(const Object& object) {
    // Corner 0 is the lower left and corner 2 the upper right; dividing by the world scale turns
    // world units back into canvas units.
    glm::vec3 corners[4];
    object.worldCorners(corners);
    return glm::vec4(glm::vec2(corners[0]), glm::vec2(corners[2])) / Canvas::worldScale();
  }
  void expectPlace(const Object& object, glm::vec4 expected) {
    glm::vec4 place = placeOf(object);
    for (int i = 0; i < 4; ++i) EXPECT_NEAR(place[i], expected[i], 0.01f) << object.name << ", side " << i;
  }
  Names namesAt(glm::vec2 canvasPoint) {
    Names names;
    // Goes from canvas units through the world to screen pixels, as a real touch would be given.
    // The uppermost element comes first.
    for (Object* element : elementsAt(canvasToScreen(canvas->toWorld({canvasPoint, 0}))))
      names.push_back(element->name);
    return names;
  }
};

TEST_F(CanvasTest, FillsTheScreenOfEveryShape) {
  struct Case {
    glm::ivec2 screen;
    float height, unitsInWorldUnit;
  };
  // The width is 768 units on each screen and the height follows from the shape: 1280 * 768 / 720
  // = 1365.33, and 2400 * 768 / 1080 = 1706.67.
  for (const Case& c : {Case{{720, 1280}, 1365.33f, 100}, {{1080, 2400}, 1706.67f, 100}, {{768, 1024}, 1024, 75.07f}}) {
    setScreenSize(c.screen);
    resetWorld();
    Object& shown = world().create("canvas");
    shown.add<Canvas>();
    EXPECT_NEAR(shown.size().x, 768, 0.01f);
    EXPECT_NEAR(shown.size().y, c.height, 0.01f);
    EXPECT_NEAR(1 / shown.worldScale().x, c.unitsInWorldUnit, 0.01f);
    glm::vec3 corners[4];
    shown.worldCorners(corners);
    EXPECT_NEAR(glm::distance(canvasToScreen(corners[0]), glm::vec2(0)), 0, 0.01f);
    EXPECT_NEAR(glm::distance(canvasToScreen(corners[2]), glm::vec2(c.screen)), 0, 0.01f);
    EXPECT_NEAR(glm::distance(screenToCanvas(c.screen), corners[2]), 0, 1e-4f);
  }
}

TEST_F(CanvasTest, RectanglesFollowTheirParents) {
  Ref<Object> box = show(R"({"name": "box", "size": [400, 200], "pos": [0, 100], "children": [
    {"name": "corner", "anchor": [1, 1], "pivot": [1, 1], "size": [50, 40], "pos": [-10, -20]},
    {"name": "stretched", "anchorMin": [0, 0], "anchorMax": [1, 1], "insets": [10, 20, 30, 40]},
    {"name": "half", "anchorMin": [0, 0], "anchorMax": [0.5, 0], "pivot": [0.5, 0], "size": [0, 60]}]})");
  // The box spans -200 to 200 and 0 to 200. Its upper right corner (200, 200) moved by (-10, -20)
  // gives the child's upper right (190, 180), and its size of 50 by 40 gives the rest.
  expectPlace(*box->child(0), {140, 140, 190, 180});
  // Insets count inwards in the order left, bottom, right, top: -200 + 10, 0 + 20, 200 - 30, 200 -
  // 40.
  expectPlace(*box->child(1), {-190, 20, 170, 160});
  // Between anchors 0 and 0.5 the parent gives 200 units of width, to which the size's 0 adds
  // nothing.
  expectPlace(*box->child(2), {-200, 0, 0, 60});

  box->setSize({600, 100});
  expectPlace(*box->child(0), {240, 90, 290, 130});
  expectPlace(*box->child(1), {-290, 70, 270, 110});

  box->setPivot({0, 0.5f});  // the pivot stays, the rectangle shifts
  expectPlace(*box, {0, 50, 600, 150});
  // For a stretched child too, setSize means the size it ends up with, not what is added to the
  // span of its anchors.
  box->child(1)->setSize({100, 100});
  EXPECT_NEAR(box->child(1)->size().x, 100, 0.01f);
}

TEST_F(CanvasTest, LayoutsAreRightWheneverSomebodyAsks) {
  Ref<Object> list = show(R"({"name": "list", "size": [300, 0], "pivot": [0.5, 1],
    "Layout": {"fitHeight": true, "spacing": [0, 10], "padding": [0, 5, 0, 15]}, "children": [
      {"name": "a", "size": [100, 40]}, {"name": "hidden", "size": [100, 999], "active": false},
      {"name": "row", "size": [0, 30], "Layout": {"kind": "horizontal", "fitWidth": true, "spacing": [20, 0]},
        "children": [{"name": "left", "size": [10, 10]}, {"name": "right", "size": [30, 10]}]}]})");
  // Bottom padding 5, a 40, spacing 10, row 30 and top padding 15 make 100. The hidden child takes
  // neither its 999 nor a spacing.
  EXPECT_FLOAT_EQ(list->size().y, 100);
  expectPlace(*list->child(0), {-50, -55, 50, -15});
  // The row is 10 + 20 + 30 = 60 wide and so runs from -30 to 30. It lies from -95 to -65, and its
  // children, 10 high, sit in the middle of that.
  expectPlace(*list->find("row/left"), {-30, -85, -20, -75});
  expectPlace(*list->find("row/right"), {0, -85, 30, -75});

  Object& added = world().create("added", list.get());
  added.setSize({100, 50});
  EXPECT_FLOAT_EQ(list->size().y, 160);
  destroy(&added);  // no longer counts, although it still hangs there
  EXPECT_FLOAT_EQ(list->size().y, 100);

  Object* row = list->find("row");
  row->setActive(false);
  // The row must notice this although it is inactive: once shown again it measures 10 + 20 + 70 =
  // 100.
  row->child(1)->setWidth(70);  // changes while nobody sees it
  step();
  row->setActive(true);
  EXPECT_FLOAT_EQ(row->size().x, 100);
}

TEST_F(CanvasTest, GridsFillTheirRowsFromTheTopLeft) {
  Ref<Object> grid = show(R"({"name": "grid", "size": [500, 500],
    "Layout": {"kind": "grid", "columns": 2, "cell": [100, 80], "spacing": [10, 20], "align": [0, 1], "fitHeight": true},
    "children": [{"name": "a", "size": [100, 80]}, {"name": "b", "size": [50, 80]}, {"name": "c", "size": [100, 80]}]})");
  // Three children in two columns need two rows: 80 + 20 + 80 = 180, whatever height was given.
  EXPECT_FLOAT_EQ(grid->size().y, 180);
  expectPlace(*grid->child(0), {-250, 10, -150, 90});
  // The second cell runs from -140 to -40, and b, only 50 wide, sits in its middle. The alignment
  // to the left moves the cells as a whole, not an element within its cell.
  expectPlace(*grid->child(1), {-115, 10, -65, 90});
  expectPlace(*grid->child(2), {-250, -90, -150, -10});
}

TEST_F(CanvasTest, TellsWhatLiesUnderAPoint) {
  Ref<Object> panel = show(R"({"name": "panel", "size": [400, 400], "Image": {"hits": true}, "children": [
    {"name": "picture", "size": [400, 400], "Image": {}},
    {"name": "clear", "size": [100, 100], "pos": [-100, 0], "Image": {"hits": true, "colour": "#ffffff00"}},
    {"name": "view", "size": [100, 100], "pos": [100, 0], "RectangleMask": {}, "children": [
      {"name": "long", "size": [100, 300], "Image": {"hits": true}}]},
    {"name": "ghost", "size": [400, 50], "pos": [0, 150], "CanvasGroup": {"blocksHits": false}, "children": [
      {"name": "inner", "size": [400, 50], "Image": {"hits": true}}]}]})");
  struct Case {
    glm::vec2 point;
    Names expected;
  };
  // The picture is never named, as it doesn't ask for hits, while the clear one is, despite its
  // alpha of 0. At (100, 100) the mask, which ends at y 50, cuts the long one off, and at (0, 150)
  // the ghost's group keeps inner from answering.
  for (const Case& c : {Case{{0, 0}, {"panel"}},
                        {{-100, 0}, {"clear", "panel"}},
                        {{100, 20}, {"long", "panel"}},
                        {{100, 100}, {"panel"}},
                        {{0, 150}, {"panel"}},
                        {{300, 0}, {}}}) {
    EXPECT_EQ(namesAt(c.point), c.expected) << c.point.x << ", " << c.point.y;
  }
  panel->find("view")->get<RectangleMask>()->setEnabled(false);
  EXPECT_EQ(namesAt({100, 100}), (Names{"long", "panel"}));
  panel->get<Image>()->hitFilter = [](glm::vec2 point) { return point.x < 0; };
  EXPECT_EQ(namesAt({0, 0}), Names{});
  destroy(panel);
  // The clear image has no filter of its own and would still be found here, so the empty answer
  // comes from the destruction, which counts before any step.
  EXPECT_EQ(namesAt({-100, 0}), Names{});
}

TEST_F(CanvasTest, CanvasesLieInTheOrderOfTheTree) {
  show(R"({"name": "below", "size": [100, 100], "Image": {"hits": true}})");
  Object& second = world().create("second canvas");
  second.add<Canvas>();
  show(R"({"name": "above", "size": [100, 100], "Image": {"hits": true}})", &second);
  EXPECT_EQ(namesAt({0, 0}), (Names{"above", "below"}));
  // Switching a canvas off and on must not bring it to the front: its place among its siblings
  // decides, not when it was activated.
  canvas->setActive(false);
  canvas->setActive(true);
  EXPECT_EQ(namesAt({0, 0}), (Names{"above", "below"}));
  canvas->setLastSibling();
  EXPECT_EQ(namesAt({0, 0}), (Names{"below", "above"}));
}

/// Writes down what would be drawn, by opacity.
struct RecordingPainter : Painter {
  void quad(const std::shared_ptr<const Texture>& t, const PaintVertex corners[4],
            const std::shared_ptr<const Material>& m) override {
    quads(t, corners, 4, m);
  }
  void quads(const std::shared_ptr<const Texture>&, const PaintVertex* corners, size_t,
             const std::shared_ptr<const Material>&) override {
    // The top byte of the colour is the opacity: 0xcc is 204, and 204 / 2.55 gives 80%. The first
    // corner speaks for the whole call.
    story.push_back(fmt::format("{:.0f}%", float(corners[0].colour >> 24) / 2.55f));
  }
  void letters(const std::shared_ptr<const Texture>&, const PaintVertex*, size_t, const LetterStyle&) override {}
  void pushClip(glm::vec2 min, glm::vec2 max) override {
    story.push_back(fmt::format("clip {:.0f}", (max.x - min.x) / Canvas::worldScale()));
  }
  void popClip() override { story.push_back("end"); }
  void pushScale(glm::vec2, float) override {}
  void popScale() override {}
  Names story;
};

TEST_F(CanvasTest, GroupsFadeAndMasksCutWhatHangsBelow) {
  Ref<Object> group = show(R"({"name": "group", "size": [200, 200], "CanvasGroup": {"alpha": 0.5},
    "Image": {"colour": "#ffffffcc"}, "children": [
      {"name": "view", "size": [100, 100], "RectangleMask": {}, "children": [
        {"name": "inner", "size": [50, 50], "CanvasGroup": {"alpha": 0.5}, "Image": {}}]},
      {"name": "last", "size": [50, 50], "Image": {}}]})");
  auto painted = [] {
    RecordingPainter painter;
    paintCanvases(painter);
    return painter.story;
  };
  // Opacities multiply down the tree: 0.5 * 0.8 = 40% for the group's own image and 0.5 * 0.5 =
  // 25% for inner. The last one lies outside the inner group and the mask, so it has 50% and comes
  // after the end of the clip.
  EXPECT_EQ(painted(), (Names{"40%", "clip 100", "25%", "end", "50%"}));
  fadeGroup(group->get<CanvasGroup>(), 1, 0.1);
  runFor(0.2);
  EXPECT_EQ(painted(), (Names{"80%", "clip 100", "50%", "end", "100%"}));
  group->get<CanvasGroup>()->alpha = 0;
  // What can't be seen is not painted, but the clip is still opened and closed as a pair.
  EXPECT_EQ(painted(), (Names{"clip 100", "end"}));
}

/// Whether the scene is hidden, and how much is painted.
std::pair<bool, size_t> paintedElements() {
  BatchPainter painter;
  painter.begin(canvasMatrix());
  const bool hidesScene = paintCanvases(painter);
  return {hidesScene, painter.elements().size()};
}

TEST_F(CanvasTest, WhatAnOpaquePictureOverTheWholeScreenHidesIsNotPainted) {
  show(R"({"name": "below", "size": [100, 100], "Image": {}})");
  Ref<Object> cover = show(R"({"name": "cover", "anchorMin": [0, 0], "anchorMax": [1, 1], "Image": {}})");
  show(R"({"name": "above", "size": [100, 100], "Image": {}})");
  // The cover hides the image below it and the scene, which leaves itself and the one above.
  EXPECT_EQ(paintedElements(), std::pair(true, size_t(2)));

  Image& image = *cover->get<Image>();
  // Each of these alone must stop the cover from hiding anything, so all three images are painted.
  // The loop undoes each change before the next. The group's fading is never undone and therefore
  // has to stay last.
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"see-through", [&] { image.setAlpha(0.9f); }},
      {"smaller", [&] { cover->setLocalScale(0.9f); }},
      {"turned", [&] { cover->setLocalAngles({0, 0, 10}); }},
      {"another shader", [&] { image.material = std::make_shared<Material>(); }},
      {"faded by its group", [&] { canvas->add<CanvasGroup>().alpha = 0.5f; }},
  };
  for (const auto& [what, change] : changes) {
    change();
    step();
    EXPECT_EQ(paintedElements(), std::pair(false, size_t(3))) << what;
    image.setAlpha(1);
    image.material = nullptr;
    cover->setLocalScale(1.0f);
    cover->setLocalAngles({0, 0, 0});
    step();
  }
}

TEST_F(CanvasTest, SkyAndSeaHideTogetherWhatLiesBelowBoth) {
  show(R"({"name": "below", "size": [100, 100], "Image": {}})");
  Ref<Object> sea = show(R"({"name": "sea", "anchorMin": [0, 0], "anchorMax": [1, 0.5], "Image": {}})");
  show(R"({"name": "ship", "size": [100, 100], "Image": {}})");
  show(R"({"name": "sky", "anchorMin": [0, 0.4], "anchorMax": [1, 1], "Image": {}})");
  // The sea reaches up to 0.5 and the sky down to 0.4, so only together do they fill the screen.
  // What lies under both goes; sea, ship and sky remain.
  EXPECT_EQ(paintedElements(), std::pair(true, size_t(3)));
  // Halved about its middle, the sea covers only 0.125 to 0.375 of the height, which leaves a
  // strip open below the sky's 0.4.
  sea->setLocalScale({1, 0.5f, 1});
  EXPECT_EQ(paintedElements(), std::pair(false, size_t(4))) << "there is a gap between them";
}

}  // namespace
