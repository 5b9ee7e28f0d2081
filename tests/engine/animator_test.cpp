/*
 * Tests how an Animator plays clips read from JSON: it moves objects along their keys, calls
 * methods on a listener beside it, wakes waiting routines and goes on to the next clip. The
 * fixture builds a popup with a child `bg` in a fresh world, and the tests then advance time by
 * whole frames. The expected numbers rest on frames of a sixtieth of a second, so three frames are
 * 0.05 seconds.
 */
#include "engine/animation/animator.h"

#include <gtest/gtest.h>

#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "engine/time/clock.h"

namespace {

class Listener : public Component {
 public:
  template <class F>
  void methods(F& f) {
    // Clips call methods by these names, so they must match the events in the JSON. An event with
    // a text passes it to `say`; ShowOver has none.
    f("ShowOver", &Listener::showOver), f("Say", &Listener::say);
  }
  void showOver() { heard.push_back("over"); }
  void say(const std::string& text) { heard.push_back(text); }
  std::vector<std::string> heard;
};

// The routine lives on over several frames, so it keeps its own Ref, and `told` must outlive it.
Routine waitForEnd(Ref<Animator> animator, std::vector<std::string>* told) {
  co_await animator->event("Say");
  told->push_back("heard");
  co_await animator->ended();
  told->push_back("ended");
}

class AnimatorTest : public testing::Test {
 protected:
  void SetUp() override {
    gameClock().setStepped(true);
    resetWorld();
    popup = &world().create("popup");
    back = &world().create("bg", popup.get());
    listener = &popup->add<Listener>();
    animator = &popup->add<Animator>();
    readValue(parseJson(R"({
      "open": {"length": 0.2, "tracks": {"bg.scale": [[0, 0.5], [0.1, 1.1, "linear"], [0.2, 1]]},
               "events": [[0, "Say", "begins"], [0.2, "ShowOver"]], "next": "idle"},
      "idle": {"length": 0.1, "loop": true, "tracks": {".rotation": [[0, 0], [0.1, 360, "linear"]]}},
      "empty": {"length": 0, "events": [[0, "ShowOver"]]}})"),
              animator->clips);
  }
  Ref<Object> popup, back;
  Ref<Listener> listener;
  Ref<Animator> animator;
};

TEST_F(AnimatorTest, AClipShowsItsFirstKeysAtOnceAndTellsItsEvents) {
  animator->trigger("nothing of that name");
  EXPECT_FALSE(animator->isPlaying());
  animator->trigger("open");
  EXPECT_EQ(back->localScale().x, 0.5f);
  std::vector<std::string> told;
  // Started after the trigger, it still hears the event at time 0, so that event must not be told
  // before the next frame.
  run(popup, waitForEnd(animator, &told));
  step(3);
  // Halfway from 0.5 to 1.1, which the scale reaches at 0.1 seconds.
  EXPECT_NEAR(back->localScale().x, 0.8f, 1e-4);
  step(9);
  EXPECT_EQ(listener->heard, (std::vector<std::string>{"begins", "over"}));
  EXPECT_EQ(animator->current(), "idle");
  step(2);
  EXPECT_EQ(told, (std::vector<std::string>{"heard", "ended"}));
  // Twelve frames used up the 0.2 seconds of `open`; two more are a third of the 0.1 second turn
  // of `idle`, so 120 degrees.
  EXPECT_NEAR(popup->localAngles().z, 120, 1);
}

TEST_F(AnimatorTest, AHeroQueuesItsClipsAndTellsItsMoments) {
  readValue(parseJson(R"({
      "down": {"length": 0.3, "events": [[0.1, "fall", "soon"], [0.2, "fall", "now"]]},
      "down_idle": {"length": 0.1, "loop": true}, "idle0": {"length": 1, "loop": true}})"),
            animator->clips);
  std::vector<std::string> told;
  animator->onEvent.add([&](const std::string& name, const std::string& text) { told.push_back(name + " " + text); });
  // What the routine needs comes in as parameters, which are copied into its frame; captures would
  // stay in the lambda.
  const auto wait = [](Ref<Animator> animator, std::vector<std::string>* told) -> Routine {
    co_await animator->event("fall", "now");
    told->push_back("falls");
  };
  run(popup, wait(animator, &told));
  animator->play("down");
  animator->queue("down_idle");
  runFor(0.35);
  // The wait asks for the text too, so "fall soon" at 0.1 seconds does not end it.
  EXPECT_EQ(told, (std::vector<std::string>{"fall soon", "fall now", "falls"}));
  EXPECT_EQ(animator->current(), "down_idle");
  runFor(1);
  EXPECT_EQ(animator->current(), "down_idle");  // goes round until something follows
  animator->queue("idle0");
  runFor(0.1);
  EXPECT_EQ(animator->current(), "idle0");
}

TEST_F(AnimatorTest, SwitchedOffItFreezesAndHiddenItBeginsAnew) {
  animator->entry = "idle";
  animator->play("open");
  step(3);
  animator->setEnabled(false);
  step(60);
  animator->trigger("empty");
  // Taking the trigger back before the animator is enabled keeps `open` where it froze, at 0.05 of
  // 0.2 seconds.
  animator->resetTrigger("empty");
  animator->setEnabled(true);
  EXPECT_NEAR(animator->progress(), 0.25f, 1e-3);
  popup->setActive(false);
  popup->setActive(true);
  // Hiding forgets `open`, so showing starts with `entry`.
  EXPECT_EQ(animator->current(), "idle");
  bool ended = false;
  animator->play("empty", [&] { ended = true; });
  step();
  EXPECT_TRUE(ended);
  EXPECT_EQ(listener->heard.back(), "over");
}

/// So that a page on which nothing else moves need not be painted in each frame.
TEST_F(AnimatorTest, SlowEndlessClipsMoveInEverySecondFrame) {
  readValue(parseJson(R"({
    "slow": {"length": 2, "loop": true, "tracks": {".rotation": [[0, 0], [2, 360, "linear"]]}},
    "quick": {"length": 1, "loop": true, "tracks": {".rotation": [[0, 0], [1, 360, "linear"]]}},
    "once": {"length": 2, "tracks": {".rotation": [[0, 0], [2, 360, "linear"]]}}})"),
            animator->clips);
  // Sixty frames are one second. Only the long clip that loops may skip frames, for about 30
  // moves; a short loop or a long clip that ends moves in each.
  for (const auto& [clip, most] : {std::pair("slow", 31), {"quick", 60}, {"once", 60}}) {
    animator->play(clip);
    int moves = 0;
    for (int frame = 0; frame < 60; ++frame) {
      const float before = popup->localAngles().z;
      step();
      moves += popup->localAngles().z != before;
    }
    EXPECT_LE(moves, most) << clip;
    EXPECT_GE(moves, most - 2) << clip;
  }
  animator->play("slow");
  runFor(1);
  // One move of the slow clip is 6 degrees, so 7 allows for one that is still due. The angle may
  // come back negative.
  EXPECT_NEAR(std::abs(popup->localAngles().z), 180, 7) << "it comes round as fast as it was drawn";
}

}  // namespace
