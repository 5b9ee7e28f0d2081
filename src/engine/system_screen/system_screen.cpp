/*
 * Runs full-screen interruptions one at a time, in a world apart from the game's. Opening only
 * queues a screen; each frame takes the first one, lets the script answer it or else builds it
 * once and runs its tree. An answer, from script or button, is left in the shared state, and the
 * frame's end turns it into the screen's removal and a queued callback.
 */
#include "engine/system_screen/system_screen.h"

#include <deque>
#include <optional>

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/canvas/pointer.h"
#include "engine/lifetime/requests.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/object/world.h"
#include "engine/picture/draw_frame.h"
#include "engine/time/main_queue.h"

namespace {

struct State {
  std::deque<SystemScreen> screens;  // the first one is open
  std::optional<std::string> answer;
  bool built = false;
};
State state;
DeviceValue<std::function<std::string(const std::string&)>> script;

World& tree() {
  static World tree;
  return tree;
}

void build(SystemScreen& screen) {
  state.built = true;
  hookLayout();
  Object& canvas = world().create(screen.name);
  canvas.add<Canvas>();
  guarded("system screen", [&] { screen.build(canvas); });
}

void finish() {
  SystemScreen screen = std::move(state.screens.front());
  state.screens.pop_front();
  // Answer and callback are moved out first, as the state is reset and the next screen may be
  // built after this.
  mainQueue().push([answer = std::move(screen.answer), text = std::move(*state.answer)] { answer(text); });
  state.answer.reset();
  state.built = false;
  world().clear();
  clearPointers();
}

}  // namespace

void openSystemScreen(SystemScreen screen) { state.screens.push_back(std::move(screen)); }
void closeSystemScreen(const std::string& answer) { state.answer = answer; }
bool isSystemScreenOpen() { return !state.screens.empty(); }

void scriptSystemScreens(std::function<std::string(const std::string&)> newScript) { script = std::move(newScript); }
std::string scriptedAnswer(const std::string& name) { return script ? script(name) : ""; }

void runSystemScreen() {
  if (!isSystemScreenOpen()) return;
  WorldInUse own(tree());
  if (requests().away) return clearPointers();
  if (std::string answer = scriptedAnswer(state.screens.front().name); !answer.empty()) {
    state.answer = answer;
  } else {
    if (!state.built) build(state.screens.front());
    world().runStarts();
    runPointerEvents();
    world().runUpdates();
    // Whatever the presses and updates above have added gets its start before it is laid out and
    // drawn.
    world().runStarts();
    settleLayout();
    world().buryDoomed();
    drawFrame();
  }
  // Looked at only here, so a button that closes its screen doesn't lose its objects in the middle
  // of the frame.
  if (state.answer) finish();
}

void dropSystemScreens() {
  // Waiting screens go too, and their answers are never called.
  state = {};
  WorldInUse own(tree());
  world().clear();
}
