/*
 * Checks the order of the stages within one frame and the pace of frames after a slow one.
 * Components, routines, a timer, a tween, a clip and the main queue each put a line into a shared
 * story during a single step, and the finished story is compared whole. The second test runs the
 * real loop against the wall clock until a timer asks it to quit.
 */
#include <chrono>
#include <thread>

#include "engine/animation/animator.h"
#include "engine/lifetime/requests.h"
#include "engine/physics/body.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"
#include "test_world.h"

namespace {

std::vector<std::string> story;
void tell(const std::string& what) {
  if (std::ranges::find(story, what) == story.end()) story.push_back(what);  // a frame may hold several physics steps
}

struct Newcomer : Component {
  void start() override { tell("newcomer starts"); }
  void update() override { tell("newcomer updates"); }
  void destroyed() override { tell("newcomer ends"); }
};

struct Narrator : Component {
  void step() override { tell("step"); }
  void update() override { tell("update"); }
  void late() override {
    // Made and destroyed in the same late stage, it still starts and ends within this frame but
    // never updates.
    tell("late");
    destroy(&world().create("newcomer").add<Newcomer>().object());
  }
};

Routine tellFall(Ref<Body> body) {
  co_await nextStep();
  tell(body->velocity().y < 0 ? "it has fallen" : "it has not moved");
}
Routine tellFrame() {
  co_await nextFrame();
  tell("routine");
}
Routine tellEnd() {
  co_await frameEnd();
  tell("frame ends");
}

}  // namespace

using FrameTest = TestWorld;

/// What lands in a frame comes before what closes in it, however long the frame is: rewards rely on this order.
TEST_F(FrameTest, StagesComeInTheirOrder) {
  Object& object = world().create("object");
  object.add<Narrator>();
  Animator& animator = object.add<Animator>();
  animator.clips["blink"] = Clip();
  Body& body = object.add<Body>();
  body.setKinematic(false);
  // Lets everything start first. The lines this tells, newcomer's included, are cleared below.
  step();

  // Takes away the speed gained in the step before, so that a downward speed can come only from
  // the frame under test.
  body.setVelocity({0, 0, 0});
  gameClock().setScale(2);  // a physics step in every frame
  // What follows is registered in another order than expected: the timer comes first here but
  // seventh in the story, the queue last but first. So the stages decide, not the order of the
  // calls.
  after(0, [] { tell("timer"); });
  animator.play("blink", [] { tell("clip"); });
  run(tellEnd());
  run(tellFrame());
  run(tellFall(&body));
  moveLocalX(&world().create("moved"), 1, 0).onComplete([] { tell("tween"); });
  mainQueue().push([] { tell("queue"); });
  story.clear();
  step();
  gameClock().setScale(1);
  EXPECT_EQ(story, (std::vector<std::string>{"queue", "step", "it has fallen", "update", "routine", "tween", "timer",
                                             "clip", "late", "newcomer starts", "newcomer ends", "frame ends"}));
}

/// Nobody would see the frames that make up for a slow one.
TEST_F(FrameTest, ASlowFrameIsFollowedByNoHaste) {
  using namespace std::chrono;
  constexpr int Frames = 10;
  constexpr milliseconds Rest(200), Others(1000 * (Frames - 2) / 60);
  after(0, [Rest] { std::this_thread::sleep_for(Rest); });
  // Half a frame less than ten keeps the end from falling on the edge between two frames.
  after((Frames - 0.5) * Clock::FixedFrame, requestQuit);
  const auto begun = steady_clock::now();
  runUntilQuit();
  // Taken back, or the next loop to run would find the wish to quit still there.
  requests().quit = false;
  // The sleep of 200 ms and eight frames of 1/60 s make at least 333 ms. Frames rushed through to
  // catch up would end sooner. With only a lower bound, a slow machine can't fail this.
  EXPECT_GE(steady_clock::now() - begun, Rest + Others);
}
