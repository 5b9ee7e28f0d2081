#include "engine/frame/frame.h"

#include <chrono>
#include <thread>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/pointer.h"
#include "engine/http/http.h"
#include "engine/input/input.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/object/world.h"
#include "engine/physics/body.h"
#include "engine/picture/draw_frame.h"
#include "engine/sound/audio.h"
#include "engine/store/store.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/clock.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"
#include "engine/time/timers.h"
#include "engine/time/tween.h"

namespace {

struct FrameState {
  int limit = 60;
  bool suspended = false;
  std::function<void()> whileAway;
};
FrameState state;

/// Seconds that a server has for its answer on the stepped clock, where the same frames bring the same game: more than
/// it needs on the busiest machine.
constexpr double LongestAnswer = 10;

/// Tells the game that it leaves or comes back. False while it is away and nothing else may run.
bool passAppNotices() {
  bool away = requests().away || isSystemScreenOpen();
  if (away && !state.suspended) {
    state.suspended = true;
    clearPointers();
    world().announce(&Component::paused, "paused");
    store().save();
    store().endFrame();
    audio().setSuspended(true);
  } else if (!away && state.suspended) {
    state.suspended = false;
    input().forgetFingers();  // which closed an ad, or lay there before it came
    gameClock().skipSuspendedTime();
    audio().setSuspended(false);
    world().announce(&Component::resumed, "resumed");
  }
  if (auto focus = std::exchange(requests().focus, {})) world().announceFocus(*focus);
  return !state.suspended;
}

}  // namespace

void runFrame() {
  gameClock().beginFrame(state.suspended);
  gatherWindowEvents();
  input().beginFrame();
  if (!passAppNotices()) {
    if (state.whileAway) state.whileAway();
    runSystemScreen();
    store().endFrame();
    return;
  }
  if (gameClock().isStepped()) waitForRequests(LongestAnswer);
  mainQueue().drain();
  world().runStarts();
  runPointerEvents();
  for (int steps = gameClock().takeSteps(); steps > 0; --steps) {
    world().runSteps();
    stepBodies();
    runRoutines(Moment::Step);
  }
  showBodies(float(gameClock().stepShare()));
  world().runUpdates();
  runRoutines(Moment::Frame);
  runTweens();
  timers().run();
  runClips();
  audio().run(gameClock().unscaledFrameTime());
  world().runLates();
  world().runStarts();
  settleLayout();
  world().buryDoomed();
  drawFrame();
  runRoutines(Moment::FrameEnd);
  store().endFrame();
}

void step(int frames) {
  for (int i = 0; i < frames; ++i) runFrame();
}

void runFor(double seconds) { step(int(seconds / Clock::FixedFrame + 0.5)); }

void runUntilQuit() {
  using namespace std::chrono;
  auto due = steady_clock::now();
  while (!isQuitRequested()) {
    runFrame();
    // Counted from when this one was due, for each sleep lasts a little too long. What a slow one has missed is gone.
    due += duration_cast<steady_clock::duration>(duration<double>(1.0 / state.limit));
    due = std::max(due, steady_clock::now());
    std::this_thread::sleep_until(due);
  }
  quitNow();
}

bool isSuspended() { return state.suspended; }
void whileAway(std::function<void()> happens) { state.whileAway = std::move(happens); }

void quitNow() {
  world().announce(&Component::quit, "quit");
  store().save();
  store().endFrame();
  world().beginQuit();
  resetWorld();
}

void setFrameLimit(int framesPerSecond) { state.limit = framesPerSecond; }
int frameLimit() { return state.limit; }

void resetWorld() {
  world().beginQuit();  // to the end: what a dying movement still made would live on in the next world
  cancelRequests();
  dropSystemScreens();
  world().clear();
  clearRoutines();
  clearTweens();
  timers().clear();
  mainQueue().clear();
  audio().clear();
  input().clear();
  clearPointers();
  resetWorldValues();
  store().forgetWaiting();
  gameLog().forgetTold();
  state.suspended = false;
  world().beginAnew();
}
