/*
 * Plays fingers, typing and the back key against canvases described in JSON, and checks what
 * buttons, lists and text fields make of them. Input is queued through input() or through helpers
 * such as tap() and drag(), and takes effect as frames pass, so a test steps or runs for a while
 * before it looks. Objects are held by Ref because some die during a test. In scrolling lists a
 * position of 1 is the top and 0 the end.
 */
#include "canvas_world.h"
#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/canvas/recycling_list.h"
#include "engine/canvas/text_field.h"
#include "engine/input/input.h"
#include "engine/system_screen/system_screen.h"

namespace {

// Gives the JSON something to call: "Clicked.onPress" finds the method by the name that methods()
// hands out.
class Clicked : public Component {
 public:
  int count = 0;
  template <class F>
  void methods(F& f) {
    f("onPress", &Clicked::onPress);
  }
  void onPress() { ++count; }
};

class TouchTest : public CanvasWorld {
 protected:
  void SetUp() override {
    CanvasWorld::SetUp();
    // Has to come before a test shows JSON that names the class.
    componentClasses().add<Clicked>("Clicked");
  }
};

TEST_F(TouchTest, AButtonIsClickedOnlyWhenThePlayerMeansIt) {
  struct Case {
    const char* what;
    std::function<void(Object&)> change;  // before the finger comes
    // Added to the middle of the button: a slide of 30 stays on its width of 200, one of 200
    // leaves it.
    glm::vec2 movesBy;
    int clicks;
  };
  auto none = [](Object&) {};
  const Case cases[] = {
      {"plain tap", none, {0, 0}, 1},
      {"slides a little and stays on it", none, {30, 10}, 1},
      {"two fingers", [](Object& panel) { input().down(2, screenPointOf(*panel.find("button"))); }, {0, 0}, 1},
      {"slides off", none, {200, 0}, 0},
      {"not interactable", [](Object& panel) { panel.find("button")->get<Button>()->setInteractable(false); }, {}, 0},
      {"switched off", [](Object& panel) { panel.find("button")->get<Button>()->setEnabled(false); }, {}, 0},
      {"its panel takes no input", [](Object& panel) { panel.get<CanvasGroup>()->takesInput = false; }, {}, 0},
      {"covered", [](Object& panel) { panel.find("cover")->setActive(true); }, {}, 0},
      {"dies under the finger", [](Object& panel) { destroy(&panel); }, {}, 0},
  };
  for (const Case& c : cases) {
    Ref<Object> panel = show(R"({"name": "panel", "Clicked": {}, "CanvasGroup": {}, "size": [400, 400], "children": [
      {"name": "button", "size": [200, 100], "Image": {"hits": true}, "Button": {"click": "Clicked.onPress"}},
      {"name": "cover", "active": false, "size": [400, 400], "Image": {"hits": true}}]})");
    // Counts the listener added in code, beside the one named in the JSON, since both have to hear
    // the same clicks.
    int coded = 0;
    panel->find("button")->get<Button>()->onClick.add([&] { ++coded; });
    // Taken before the change, because one case destroys the panel and others cover it or switch
    // things off.
    glm::vec2 point = screenPointOf(*panel->find("button"));
    input().down(1, point);
    c.change(*panel);
    // Fetched before the next step, as the panel may be gone after it. An empty reference then
    // counts as no clicks.
    Ref<Clicked> clicked = panel->get<Clicked>();
    step();
    input().move(1, point + c.movesBy);
    step();
    int clicks = clicked ? clicked->count : 0;
    EXPECT_EQ(clicks, 0) << c.what;  // only the release clicks
    // Finger 2 is lifted in every case although it only came down in one. Lifting a finger that is
    // not there must do nothing, and two fingers on one button still make a single click.
    for (int finger : {1, 2}) input().up(finger, point + c.movesBy);
    step();
    EXPECT_EQ(clicked ? clicked->count : 0, c.clicks) << c.what;
    EXPECT_EQ(coded, c.clicks) << c.what;
    // Cleared away so that no panel lies over the one of the next case.
    destroy(panel);
    step();
  }
}

TEST_F(TouchTest, EveryComponentOfTheObjectHearsAPress) {
  // Sits on the same object as the Button, so neither may keep the press from the other.
  class Presser : public Component, public PressHandler {
   public:
    int presses = 0, releases = 0;
    void pressed(const PointerEvent&) override { ++presses; }
    void released(const PointerEvent&) override { ++releases; }
  };
  Ref<Object> button = show(R"({"name": "b", "size": [200, 100], "Image": {"hits": true}, "Button": {}})");
  Presser& presser = button->add<Presser>();
  int clicks = 0;
  button->get<Button>()->onClick.add([&] { ++clicks; });
  input().down(1, screenPointOf(*button));
  step(2);
  EXPECT_EQ(presser.presses, 1);
  // Switched off between press and release: a component that was told of the press must hear its
  // end, or it would stay pressed, but this is no click.
  button->setActive(false);  // the release still arrives
  input().up(1, {0, 0});
  step();
  EXPECT_EQ(presser.releases, 1);
  EXPECT_EQ(clicks, 0);
}

TEST_F(TouchTest, NoQuickTapIsLost) {
  Ref<Object> button = show(R"({"name": "b", "size": [200, 100], "Image": {"hits": true}, "Button": {}})");
  int clicks = 0;
  button->get<Button>()->onClick.add([&] { ++clicks; });
  glm::vec2 point = screenPointOf(*button);
  for (int i = 0; i < 3; ++i) input().down(0, point), input().up(0, point);  // all within one slow frame
  step();
  EXPECT_TRUE(input().wentDown());
  // Of the six queued events only the first down has been taken, so the finger still rests on the
  // button; the next frame brings its up.
  EXPECT_EQ(input().touches().size(), 1u);
  step();
  EXPECT_TRUE(input().wentUp());
  // At one frame for each down and each up, three taps need six frames, and twelve have passed by
  // now.
  step(10);
  EXPECT_EQ(clicks, 3);
  EXPECT_TRUE(input().touches().empty());
}

TEST_F(TouchTest, AFingerThatLeavesWhileTheGameIsAwayLetsGo) {
  Ref<Object> button = show(R"({"name": "b", "size": [200, 100], "Image": {"hits": true}, "Button": {}})");
  int clicks = 0;
  button->get<Button>()->onClick.add([&] { ++clicks; });
  glm::vec2 point = screenPointOf(*button);
  // Both ways of being away are tried, a suspended game and a system screen over it. The finger is
  // lifted while the game cannot react, and afterwards the button must be back at its full size
  // without a click.
  for (bool isAd : {false, true}) {
    input().down(1, point);
    runFor(0.2);
    // The button has yielded to the finger, which shows that the press was felt before the game
    // went away.
    EXPECT_LT(button->get<Button>()->give(), 0.95f);
    isAd ? openSystemScreen({"ad", [](Object&) {}, [](const std::string&) {}}) : suspend();
    step(2);
    input().up(1, point);
    step(5);
    isAd ? closeSystemScreen("over") : resume();
    runFor(0.5);
    EXPECT_EQ(button->get<Button>()->give(), 1) << isAd;
    EXPECT_EQ(clicks, 0) << isAd;
  }
  // A finger that was still held as down would spoil this tap.
  tap(button);
  EXPECT_EQ(clicks, 1);
}

TEST_F(TouchTest, HandsForTestsTouchOnlyWhatAPlayerCould) {
  Ref<Object> button = show(R"({"name": "b", "size": [200, 100], "Image": {"hits": true}, "Button": {}})");
  EXPECT_TRUE(tap(button));
  // Small, but right over the middle of the button, where tap() aims.
  Ref<Object> cover = show(R"({"name": "cover", "size": [20, 20], "Image": {"hits": true}})");
  EXPECT_FALSE(tap(button));
  destroy(cover);
  step();
  // Far outside the screen, so no finger could reach it.
  button->setAnchoredPosition({2000, 0});
  EXPECT_FALSE(tap(button));
  // The cover is destroyed by now, and an empty reference is refused rather than followed.
  EXPECT_FALSE(tap(cover));

  class Watcher : public Component {
   public:
    std::vector<float> distances;
    int backs = 0;
    void update() override {
      const auto& touches = input().touches();
      // Only frames with exactly two fingers count, so the frames before and after the pinch add
      // nothing.
      if (touches.size() == 2) distances.push_back(glm::distance(touches[0].position, touches[1].position));
      // Adds one for each frame in which back is pressed; a key that stayed pressed over several
      // frames would give more than 1.
      backs += input().backPressed();
    }
  };
  Watcher& watcher = world().create("watcher").add<Watcher>();
  pinch({360, 640}, 100, 300, 0.1);
  EXPECT_EQ(watcher.distances.front(), 100);
  EXPECT_EQ(watcher.distances.back(), 300);
  EXPECT_TRUE(std::is_sorted(watcher.distances.begin(), watcher.distances.end()));
  back();
  step(3);
  EXPECT_EQ(watcher.backs, 1);
}

// The content is 1000 high in a view of 400, which leaves 600 to scroll. It hangs from the top
// edge, where a position of 1 shows its beginning.
constexpr const char* ListOfButtons = R"({"name": "view", "size": [300, 400], "Image": {"hits": true},
  "RectangleMask": {}, "ScrollView": {"content": "content"}, "children": [
    {"name": "content", "anchor": [0.5, 1], "pivot": [0.5, 1], "size": [300, 1000], "children": [
      {"name": "button", "pos": [0, 300], "size": [300, 200], "Image": {"hits": true}, "Button": {}},
      {"name": "toggle", "pos": [0, 100], "size": [300, 200], "Image": {"hits": true}, "Toggle": {}}]}]})";

TEST_F(TouchTest, AListIsDraggedWhereNothingInItTakesHitsAndAClickReachesWhatLiesBehind) {
  Ref<Object> screen = show(R"({"name": "screen", "size": [768, 1364], "children": [
      {"name": "behind", "size": [700, 700], "Image": {"hits": true}, "Button": {}},
      {"name": "list", "size": [400, 400], "ScrollView": {"content": "content"}, "RectangleMask": {}, "children": [
        {"name": "content", "size": [400, 1000], "pivot": [0.5, 1], "pos": [0, 200]}]},
      {"name": "above", "size": [100, 100], "pos": [150, 0], "Image": {"hits": true}}]})");
  // Neither the list nor its content has an image that takes hits, so a finger in the middle
  // presses the button behind, while a drag from there still belongs to the list.
  auto* list = screen->find("list")->get<ScrollView>();
  int clicks = 0;
  screen->find("behind")->get<Button>()->onClick.add([&] { ++clicks; });
  const glm::vec2 middle = screenPointOf(*screen), up(0, 100);

  drag(middle, middle + up, 0.2);
  EXPECT_LT(list->position(), 0.95f);
  EXPECT_EQ(clicks, 0) << "the button lets go of a finger that drags the list before it";
  tap(middle);
  EXPECT_EQ(clicks, 1);

  for (const char* elsewhere : {"above", "outside"}) {
    // Lets the list glide to rest, so that a later change could only come from the next drag.
    runFor(3);
    const float left = list->position();
    // No object is called "outside", so this is null and the drag starts 250 above the middle,
    // beyond the list but still on the button behind. "above" covers part of the list without
    // belonging to it.
    const Object* part = screen->find(elsewhere);
    const glm::vec2 from = part ? screenPointOf(*part) : middle + glm::vec2(0, 250);
    drag(from, from + up, 0.2);
    EXPECT_FLOAT_EQ(list->position(), left) << elsewhere;
  }
}

TEST_F(TouchTest, AListScrollsUnderAFingerAndItsButtonsLetGo) {
  Ref<Object> view = show(ListOfButtons);
  Ref<ScrollView> scroll = view->get<ScrollView>();
  Ref<Toggle> toggle = view->find("content/toggle")->get<Toggle>();
  int clicks = 0;
  view->find("content/button")->get<Button>()->onClick.add([&] { ++clicks; });
  EXPECT_FLOAT_EQ(scroll->room(), 600);
  EXPECT_FLOAT_EQ(scroll->position(), 1);

  for (const char* name : {"content/button", "content/toggle"}) {
    scroll->setPosition(1);
    EXPECT_TRUE(drag(Ref<Object>(view->find(name)), {0, 50}, 0.2)) << name;
    // A drag of 50 over a room of 600 is worth about 0.08, which takes the position below 0.95.
    EXPECT_LT(scroll->position(), 0.95f) << name;
    float left = scroll->position();
    runFor(0.2);
    EXPECT_LT(scroll->position(), left) << name;  // glides on
    runFor(3);
  }
  EXPECT_EQ(clicks, 0);
  EXPECT_FALSE(toggle->isOn());

  // Back to the top, where the button and the toggle can be reached again.
  scroll->setPosition(1);
  tap(view->find("content/button"));
  tap(view->find("content/toggle"));
  EXPECT_EQ(clicks, 1);
  EXPECT_TRUE(toggle->isOn());

  scroll->setTakesDrags(false);  // then a thumb that slides a little still clicks
  drag(Ref<Object>(view->find("content/button")), {0, 30});
  EXPECT_EQ(scroll->position(), 1);
  EXPECT_EQ(clicks, 2);
}

TEST_F(TouchTest, AListSpringsBackAtItsEndsAndItsListenerMayMoveIt) {
  Ref<Object> view = show(ListOfButtons);
  Ref<ScrollView> scroll = view->get<ScrollView>();
  // The finger moves down at the top of the list, so it pulls beyond the end. Without resistance
  // 300 over a room of 600 would give about 1.5.
  drag(glm::vec2(360, 700), glm::vec2(360, 400), 0.2);
  EXPECT_GT(scroll->position(), 1);
  EXPECT_LT(scroll->position(), 1.3f);  // held back
  runFor(1);
  EXPECT_FLOAT_EQ(scroll->position(), 1);

  int told = 0;
  // The listener moves the list while it is being told of a move, which must not go round for
  // ever. It keeps the position at 0.5 or more, so the scroll to 0 ends there.
  scroll->onChanged.add([&] { ++told, scroll->setPosition(std::max(scroll->position(), 0.5f)); });
  scrollTo(scroll, 0, 0.2);
  runFor(0.5);
  EXPECT_GT(told, 3);
  EXPECT_FLOAT_EQ(scroll->position(), 0.5f);

  bool arrived = false;
  // Starts at 0.5 and would reach 1, had the drag not stopped it. onComplete is still called, or
  // whoever waits for it would wait for ever.
  scrollTo(scroll, 1, 1).onComplete([&] { arrived = true; });
  drag(view, {0, 30}, 0.1);  // the player takes over, yet whoever waits for the end hears of it
  runFor(1);
  EXPECT_LT(scroll->position(), 0.9f);
  EXPECT_TRUE(arrived);

  view->find("content")->setHeight(100);  // less than the view: nothing to scroll
  // The room is 0 and not -300, and the position stays 1 whatever is set.
  EXPECT_EQ(scroll->room(), 0);
  scroll->setPosition(0);
  EXPECT_FLOAT_EQ(scroll->position(), 1);
}

/// Every tenth item is a headline, twice as high as the others.
class Names : public RecyclingList {
 public:
  struct Row : ListRow {
    // Settled when the row is made, and with it the height, so it decides which items the row can
    // serve.
    bool headline;
    std::string text;
  };
  // `made` grows only when no old row could be used again, which is how the test sees recycling.
  int made = 0, filled = 0;
  std::string prefix = "item ";
  static bool isHeadline(int item) { return item % 10 == 0; }
  Ref<Object> rows() { return content(); }
  // The cast holds because CreateViewsHolder() makes nothing but Rows. For an item without a row
  // the result is null.
  const Row* row(int item) const { return static_cast<Row*>(rowOf(item)); }

 protected:
  std::unique_ptr<ListRow> CreateViewsHolder(int itemIndex) override {
    ++made;
    auto row = std::make_unique<Row>();
    row->headline = isHeadline(itemIndex);
    row->root = &world().create("row", content().get());
    row->root->setSize({300, row->headline ? 100.0f : 50.0f});
    return row;
  }
  // Runs for new and for recycled rows alike, so everything that depends on the item and not on
  // its kind has to be written here.
  void UpdateViewsHolder(ListRow& row) override {
    ++filled;
    static_cast<Row&>(row).text = prefix + std::to_string(row.itemIndex);
  }
  // Heights are set only in CreateViewsHolder(), so a headline must never be reused for a plain
  // item or the other way round.
  bool IsRecyclable(const ListRow& row, int itemIndex) override {
    return static_cast<const Row&>(row).headline == isHeadline(itemIndex);
  }
};

TEST_F(TouchTest, ALongListHasOnlyTheRowsThatAreOnTheScreen) {
  componentClasses().add<Names>("Names");
  Ref<Object> view = show(R"({"name": "view", "size": [300, 400], "Image": {"hits": true},
    "Names": {"content": "content", "spacing": 10}, "children": [{"name": "content", "size": [300, 0]}]})");
  Ref<Names> list = view->get<Names>();
  list->resetItems(1000);
  step();
  EXPECT_EQ(list->made, 0);  // it waits until it is told to start
  list->startList();
  // Item 5 starts at 110 + 4 * 60 = 350 and ends at 400, just inside the view. Item 6 would start
  // at 410.
  EXPECT_EQ(list->made, 6);  // 110 for the headline, then 60 each
  EXPECT_EQ(list->row(5)->text, "item 5");
  EXPECT_FALSE(list->rowOf(6));

  struct Case {
    int item;
    float visibility;
  };
  auto expect = [&](std::initializer_list<Case> cases) {
    for (const Case& c : cases) EXPECT_NEAR(list->visibility(c.item), c.visibility, 0.01f) << "item " << c.item;
  };
  // 0 means wholly in view, 1 wholly below it and -1 wholly above. Numbers past the last item
  // count as below.
  expect({{0, 0}, {4, 0}, {5, 0}, {6, 1}, {999, 1}, {1000, 1}, {5000, 1}});
  list->scrollToItem(1, 0);
  step(2);
  // With item 1 at the top, item 7 reaches from 360 to 410, so 10 of its 50 stick out below: 0.2.
  expect({{0, -1}, {1, 0}, {7, 0.2f}});

  // Everything in the view hangs together, whatever heights were unknown when it was scrolled to.
  auto expectNoGaps = [&](const char* when) {
    // A value this large means that no row has been met yet, so the first one is not compared with
    // anything.
    float lowest = 1e9f;
    int seen = 0;
    for (int item = 0; item < list->countItems(); ++item) {
      const Names::Row* row = list->row(item);
      if (!row) continue;
      ++seen;
      EXPECT_EQ(row->text, list->prefix + std::to_string(item)) << when;
      EXPECT_EQ(row->headline, Names::isHeadline(item)) << when;
      glm::vec3 corners[4];
      row->root->worldCorners(corners);
      if (lowest < 1e8f) {
        // Corner 1 is a top corner and corner 0 a bottom one. Divided by the scale, the space
        // between neighbours must be the spacing of 10; a missing row would leave a far larger
        // one.
        EXPECT_NEAR((lowest - corners[1].y) / Canvas::worldScale(), 10, 0.1f) << when << item;
      }
      lowest = corners[0].y;
    }
    EXPECT_GE(seen, 5) << when;
    EXPECT_LE(seen, 9) << when;
  };
  list->scrollToItem(999, 0.3);
  runFor(0.5);
  expect({{999, 0}, {0, -1}});
  EXPECT_NEAR(list->position(), 0, 1e-3f);
  expectNoGaps("at the end");
  for (int i = 0; i < 20; ++i) {
    drag(view, {0, -150}, 0.1);
    expectNoGaps("on the way back");
  }
  list->scrollToItem(500, 0.3);
  runFor(0.5);
  expect({{499, -1}, {500, 0}});
  expectNoGaps("in the middle");
  // Hundreds of items have passed by now, yet no more than 14 rows were ever made.
  EXPECT_LE(list->made, 14);
  // Rows waiting for reuse stay below the content but switched off, so those switched on must be
  // exactly the ones that show an item.
  int switchedOn = 0, seen = 0;
  for (Object* row : list->rows()->children()) switchedOn += row->isActive();
  for (int item = 490; item < 520; ++item) seen += list->rowOf(item) != nullptr;
  EXPECT_EQ(switchedOn, seen);

  view->setHeight(800);
  step();
  // From item 500 at the top, item 510 starts at 110 + 9 * 60 = 650, inside 800 but far outside
  // 400.
  EXPECT_TRUE(list->rowOf(510));
  view->setHeight(400);
  step();

  list->prefix = "new ";
  // Items 500 to 504 need only 340 of the 400, so item 500 cannot stay at the top and the list
  // rests at its new end. The rows on screen must take the new prefix too.
  list->resetItems(505);
  expectNoGaps("with new items");
  EXPECT_NEAR(list->position(), 0, 1e-3f);
  list->resetItems(0);
  EXPECT_FALSE(list->rowOf(0));
  EXPECT_EQ(logged(), std::vector<std::string>{});
}

TEST_F(TouchTest, ATextFieldTakesWhatIsTypedWhileThePlayerIsInIt) {
  Ref<Object> field = show(R"({"name": "field", "size": [300, 80], "TextField": {"label": "label", "hint": "hint",
    "limit": 6}, "children": [{"name": "label", "size": [280, 60], "Label": {}}, {"name": "hint"}]})");
  Ref<TextField> text = field->get<TextField>();
  std::vector<std::string> finished;
  text->onFinished.add([&](const std::string& text) { finished.push_back(text); });
  // Nobody has tapped the field yet, so this goes nowhere.
  typeText("too early");
  EXPECT_EQ(text->text(), "");
  tap(field);
  typeText("Zoë");
  // The two backspaces take away "ë" and "o", each as a whole character, and the tab is ignored.
  typeText("\b\ba\t");
  EXPECT_EQ(text->text(), "Za");
  EXPECT_FALSE(field->find("hint")->isActive());
  // Two characters are there, so four of the five fit and the last is dropped.
  typeText("ñññññ");
  EXPECT_EQ(text->text(), "Zaññññ");  // six characters, however many bytes
  EXPECT_EQ(field->find("label")->get<Label>()->text(), "Zaññññ");
  // The line feed ends the typing and reports the text, so "late" is lost. The taps then enter the
  // field and leave it again, which reports the same text a second time.
  typeText("\b\n");
  typeText("late");
  tap(field);
  tap({100, 100});
  typeText("later");
  EXPECT_EQ(finished, (std::vector<std::string>{"Zañññ", "Zañññ"}));
  text->setText("");
  EXPECT_TRUE(field->find("hint")->isActive());
}

}  // namespace
