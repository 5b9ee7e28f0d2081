/*
 * Checks movements over time: where they stand halfway, where they end, and what happens when they
 * are chained, killed, completed early or paused. The tests share one object that starts at x = 1,
 * and frames are played with step() or runFor(). Most movements are made linear, so that the
 * expected place follows from the time alone. Callbacks that start or complete other movements are
 * tried as well, since they change the set of running tweens while it is being worked through.
 */
#include "engine/time/tween.h"

#include "engine/object/resting.h"
#include "test_world.h"

namespace {

class TweenTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    moved = &world().create("moved");
    // Not zero, so that moving to 3 and moving by 3 end in different places, 3 and 4.
    moved->setLocalPosition({1, 0, 0});
  }
  Ref<Object> moved;
};

}  // namespace

TEST_F(TweenTest, EveryWayOfMovingEndsWhereItShould) {
  struct {
    const char* what;
    std::function<Tween(Object&)> start;
    // The x after half a second and after a whole one.
    float halfway, end;
  } const cases[] = {
      {"to a place", [](Object& o) { return moveLocalX(&o, 3, 1); }, 2, 3},
      {"by a distance", [](Object& o) { return moveLocalX(&o, 3, 1).relative(); }, 2.5f, 4},
      {"from a place", [](Object& o) { return moveLocalX(&o, 3, 1).from(-1); }, 1, 3},
      {"after a while", [](Object& o) { return moveLocalX(&o, 3, 0.5).delay(0.5); }, 1, 3},
      {"there and back", [](Object& o) { return moveLocalX(&o, 3, 0.5).loops(2, Repeat::BackAndForth); }, 3, 1},
      {"twice", [](Object& o) { return moveLocalX(&o, 3, 0.5).loops(2); }, 3, 3},
      {"with another movement",
       [](Object& o) {
         // The caller eases only the tween that is returned, so this one has to be made linear
         // here. Together they add 6 in a second: 1 + 3 = 4 halfway and 7 at the end.
         moveLocalX(&o, 4, 1).ease(linear).additive();
         return moveLocalX(&o, 2, 1).additive();
       },
       4, 7},
      {"shaken", [](Object& o) { return shakePosition(&o, 1, {1, 0, 0}, 10, 0, true); }, 0.5f, 1},
  };
  for (const auto& [what, start, halfway, end] : cases) {
    moved->setLocalPosition({1, 0, 0});
    int ends = 0;
    start(*moved).ease(linear).onComplete([&] { ++ends; });
    runFor(0.5);
    EXPECT_NEAR(moved->localPosition().x, halfway, 1e-3) << what;
    runFor(0.5);
    EXPECT_NEAR(moved->localPosition().x, end, 1e-3) << what;
    EXPECT_EQ(ends, 1) << what;
    // A tween left over would go on moving the object in the next case.
    EXPECT_EQ(countTweens(), 0u) << what;
  }
}

TEST_F(TweenTest, NoStepOfASequenceShowsItsEndBeforeItBegins) {
  Sequence steps = sequence();
  // Each step has to take its start when its turn comes. All are appended while x is 1, yet the
  // second must run from 2 to 3.
  for (int i = 0; i < 10; ++i) steps.append(moveLocalX(moved, float(i + 2), 0.1).ease(linear));
  for (int frame = 1; frame <= 60; ++frame) {
    step();
    // One unit takes 0.1 seconds, which is six frames, so each frame adds a sixth. A step that
    // showed its end for a single frame would be off at once.
    ASSERT_NEAR(moved->localPosition().x, 1 + float(frame) / 6, 1e-3) << frame;
  }
}

TEST_F(TweenTest, AWholeTurnNeverTakesTheShortWay) {
  // The end looks just like the start, so turning the short way would not move at all. The angles
  // have to be followed as numbers, down to -270 rather than 90.
  turnLocal(moved, {0, -360, 0}, 1).ease(linear);
  runFor(0.25);
  EXPECT_NEAR(moved->localAngles().y, -90, 0.1);
  runFor(0.5);
  EXPECT_NEAR(moved->localAngles().y, -270, 0.1);
}

TEST_F(TweenTest, APathIsTravelledAtOneSpeed) {
  // The points that bend the path are spread unevenly, so following the curve by its parameter
  // alone would be quick in some places and slow in others.
  moveAlong(moved, {5, 0, 0}, {1, 8, 0}, {1.5f, 8, 0}, 1).ease(linear);
  step();
  float slowest = 1e9f, fastest = 0;
  // The first frame and the last ones are left out of the measurement, as the last may cover only
  // part of a frame's way.
  for (int frame = 0; frame < 58; ++frame) {
    glm::vec3 before = moved->position();
    step();
    float way = glm::distance(before, moved->position());
    slowest = std::min(slowest, way), fastest = std::max(fastest, way);
  }
  EXPECT_LT(fastest, slowest * 1.15f);
  step(2);
  EXPECT_EQ(moved->position(), glm::vec3(5, 0, 0));
}

TEST_F(TweenTest, AnArcRisesAboveItsHigherEnd) {
  moved->setLocalPosition({0, 2, 0});
  moveInArc(moved, {4, 0, 0}, 4, 1).ease(linear);
  float highest = 0;
  for (int frame = 0; frame < 60; ++frame) step(), highest = std::max(highest, moved->position().y);
  // With both control points at 2 + 4 = 6, the middle of the curve lies at 2/8 + 6 * 3/4 = 4.75,
  // and the top a little before it, towards the higher end.
  EXPECT_NEAR(highest, 4.8f, 0.1f);  // three quarters of the way from the ends to the control points
  EXPECT_EQ(moved->position(), glm::vec3(4, 0, 0));
}

/// Sanitizers see whether what is running stays in its place.
TEST_F(TweenTest, CallbacksMayStartAndCompleteWhatTheyLike) {
  int steps = 0, ends = 0;
  auto startMany = [&] {
    // A hundred new tweens during a callback make it likely that the storage of the running ones
    // has to grow.
    for (int i = 0; i < 100; ++i) moveLocalY(moved, 1, 1);
    ++steps;
  };
  Tween first = moveLocalX(moved, 3, 1).onStep(startMany).onComplete([&] { ++ends; });
  first.complete();
  EXPECT_EQ(steps, 1);
  EXPECT_EQ(moved->localPosition().x, 3);
  // Declared before it is assigned, so that its own callback can refer to it and complete it from
  // within.
  Tween second;
  second = moveLocalX(moved, 5, 0.1).onStep([&] { startMany(), second.complete(); }).onComplete([&] { ++ends; });
  after(0.05, [&] { moveLocalX(moved, 7, 1).onStep(startMany).onComplete([&] { ++ends; }).complete(); });
  runFor(0.2);
  EXPECT_EQ(moved->localPosition().x, 7);
  // One end for each of the three movements: completing a tween inside its own step must not
  // report it twice.
  EXPECT_EQ(ends, 3);

  std::vector<int> told;
  Sequence growing = sequence();
  growing.wait(0.1).call([&] {
    // The sequence grows while it is running one of its own calls. `i` is copied because the calls
    // come long after the loop has ended.
    for (int i = 1; i <= 20; ++i) growing.callAt(0.1 + 0.01 * i, [&told, i] { told.push_back(i); });
    // Begins at 0, which has already passed when it is inserted.
    growing.insert(0, moveLocalY(moved, 9, 0.2));
  });
  runFor(0.5);
  EXPECT_EQ(told.size(), 20u);
  EXPECT_TRUE(std::is_sorted(told.begin(), told.end()));
  EXPECT_FALSE(growing.isRunning());
}

TEST_F(TweenTest, KillingStopsWhereItIsAndCompletingArrives) {
  int ends = 0;
  auto start = [&] { return moveLocalX(moved, 3, 1).ease(linear).onComplete([&] { ++ends; }); };
  start();
  runFor(0.5);
  killTweens(moved);
  runFor(1);
  // Half of the way from 1 to 3, and a killed tween does not call onComplete.
  EXPECT_NEAR(moved->localPosition().x, 2, 1e-3);
  EXPECT_EQ(ends, 0);
  Tween tween = start();
  tween.complete();
  // Completing what has already ended does nothing, so `ends` stays at 1.
  tween.complete();
  runFor(1);
  EXPECT_EQ(moved->localPosition().x, 3);
  EXPECT_EQ(ends, 1);
}

TEST_F(TweenTest, StoppedTimeStopsAllButTheUnscaled) {
  gameClock().setScale(0);
  moveLocalX(moved, 3, 0.5);
  moveLocalY(moved, 3, 0.5).unscaled();
  int scaled = 0, unscaled = 0;
  after(0.5, [&] { ++scaled; });
  after(0.5, [&] { ++unscaled; }).unscaled();
  runFor(1);
  gameClock().setScale(1);
  EXPECT_EQ(moved->localPosition(), glm::vec3(1, 3, 0));
  EXPECT_EQ(std::make_pair(scaled, unscaled), std::make_pair(0, 1));
}

TEST_F(TweenTest, WhatMovesForEverRestsInTheDarkAndGoesOnInTheLight) {
  Ref<Object> home = &world().create("home"), cover = &world().create("cover"), popup = &world().create("popup");
  Ref<Object> wave = &world().create("wave", home.get()), arrival = &world().create("arrival", home.get());
  Ref<Object> glow = &world().create("glow", popup.get());
  // At one unit a second for 100 seconds, no loop starts again during the test.
  for (const Ref<Object>& endless : {wave, glow})
    sequence(endless).append(moveLocalX(endless, 100, 100)).loops(Forever);
  moveLocalX(arrival, 1, 1);

  // The objects were created as home, cover, popup, and later ones lie in front. So what repeats
  // for ever below home rests, while the popup goes on.
  restBelow(*cover);
  runFor(2);
  EXPECT_EQ(wave->localPosition().x, 0);
  EXPECT_EQ(arrival->localPosition().x, 1) << "what has an end reaches it";
  EXPECT_GT(glow->localPosition().x, 0) << "it lies before the dark";
  wakeBelow(*cover);
  runFor(1);
  EXPECT_GT(wave->localPosition().x, 0);
}
