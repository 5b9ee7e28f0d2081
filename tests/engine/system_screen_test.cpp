/*
 * Opens system screens above a small game and checks that the game pauses, gets no taps and
 * resumes only when the last screen is answered. The screens are built by callbacks, closed with a
 * text by closeSystemScreen, and that text reaches the answer callback later. Events are gathered
 * in one shared list, so their order can be compared as a whole.
 */
#include "engine/system_screen/system_screen.h"

#include "canvas_world.h"
#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/input/input.h"
#include "engine/picture/draw_frame.h"

namespace {

// Outlives a single test, so a test that reads it has to clear it first.
std::vector<std::string> story;

struct GameWatcher : Component {
  int updates = 0;
  void update() override { ++updates; }
  void paused() override { story.push_back("paused"); }
  void resumed() override { story.push_back("resumed"); }
};

struct Countdown : Component {
  int frames = 0;
  void update() override {
    // The exact comparison closes the screen once, even if further updates should come.
    if (++frames == 10) closeSystemScreen("over");
  }
};

}  // namespace

class SystemScreenTest : public CanvasWorld {
  void TearDown() override {
    // The script is set globally and would otherwise answer for the screens of later tests.
    scriptSystemScreens(nullptr);
    CanvasWorld::TearDown();
  }
};

TEST_F(SystemScreenTest, TheGameIsAwayUntilThePlayerAnswers) {
  story.clear();
  GameWatcher& game = canvas->add<GameWatcher>();
  int gameClicks = 0, itsClicks = 0;
  Ref<Object> button = show(R"({"name":"play","size":[768,1365],"Image":{"hits":true},"Button":{}})");
  button->get<Button>()->onClick.add([&] { ++gameClicks; });
  // It is due long before the screens are done, but the game's time stands still, so it must come
  // last.
  after(0.1, [] { story.push_back("timer"); });

  auto answer = [](const std::string& text) { story.push_back(text); };
  auto build = [&](Object& own) {
    Object& close = world().create("close", &own);
    close.setSize({200, 200});
    close.add<Image>().takesHits = true;
    close.add<Button>().onClick.add([&] { ++itsClicks, closeSystemScreen("closed"); });
  };
  openSystemScreen({"sheet", build, answer});
  // Asked for while the first is still open, so it has to wait its turn.
  openSystemScreen({"second", [](Object& own) { own.add<Countdown>(); }, answer});
  EXPECT_EQ(story, std::vector<std::string>{}) << "nothing happens inside the call";
  step(30);
  int updates = game.updates;
  tap(glm::vec2(360, 640));
  EXPECT_EQ(game.updates, updates);
  EXPECT_EQ(std::make_pair(gameClicks, itsClicks), std::make_pair(0, 1));
  step(30);
  // One pause covers both screens, and the game is back before it hears either answer.
  EXPECT_EQ(story, (std::vector<std::string>{"paused", "resumed", "closed", "over", "timer"}));
  EXPECT_GT(game.updates, updates);
  EXPECT_EQ(world().find("close"), nullptr);
  tap(glm::vec2(360, 640));
  EXPECT_EQ(gameClicks, 1);
}

TEST_F(SystemScreenTest, TheGameBelowTakesNoTapWhoeverHasLookedAtTheScreen) {
  int gameClicks = 0;
  Ref<Object> button = show(R"({"name":"play","size":[768,1365],"Image":{"hits":true},"Button":{}})");
  button->get<Button>()->onClick.add([&] { ++gameClicks; });
  // Without drawing, no picture of the sheet exists that could tell what covers the button.
  setDrawing(false);
  openSystemScreen({"sheet", [](Object& own) { own.add<Image>().takesHits = true; }, [](const std::string&) {}});
  step(2);
  EXPECT_FALSE(isInReach(button));
  tap(glm::vec2(360, 640));
  setDrawing(true);
  EXPECT_EQ(gameClicks, 0);
}

TEST_F(SystemScreenTest, ItsButtonIsLetGoWhenTheGameLeavesWithIt) {
  Button* button = nullptr;
  auto build = [&](Object& own) {
    own.add<Image>().takesHits = true;
    button = &own.add<Button>();
  };
  openSystemScreen({"sheet", build, [](const std::string&) {}});
  input().down(1, {360, 640});
  runFor(0.5);
  EXPECT_LT(button->give(), 1);
  suspend();
  step(2);
  // The finger is lifted while the game is away, so the button must not wait for this to be let
  // go.
  input().up(1, {360, 640});
  step(2);
  resume();
  runFor(0.5);
  EXPECT_EQ(button->give(), 1);
}

TEST_F(SystemScreenTest, AScriptAnswersWithoutAWindow) {
  scriptSystemScreens([](const std::string& name) { return name == "ad" ? "watched" : ""; });
  std::string heard;
  // Building a window would fail the test, so the answer can come only from the script.
  openSystemScreen({"ad", [](Object&) { FAIL(); }, [&](const std::string& text) { heard = text; }});
  step(3);
  EXPECT_EQ(heard, "watched");
}
