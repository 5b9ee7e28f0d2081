/*
 * Pushes SDL events into the queue of a hidden window and checks that the game sees them as
 * touches, back presses, wheel turns, suspension and a wish to quit. The fixture connects the
 * window to the input, and each event shows its effect in a following step().
 */
#include <SDL.h>

#include "canvas_world.h"
#include "engine/input/input.h"
#include "hidden_window.h"

namespace {

/// What the desktop tells the window, as the game sees it.
class WindowInput : public CanvasWorld {
 protected:
  void SetUp() override {
    CanvasWorld::SetUp();
    window = openHiddenWindow();
    listenToWindow(window);
    step();
  }
  void TearDown() override {
    // Disconnected first, so that nothing listens to the window while the world is taken down.
    listenToWindow(nullptr);
    CanvasWorld::TearDown();
  }
  // SDL copies the event into its queue, so the address of a parameter is enough.
  static void push(SDL_Event event) { SDL_PushEvent(&event); }
  static void button(Uint32 type, Uint8 which, int x, int y) {
    SDL_Event event{.type = type};
    event.button.button = which, event.button.x = x, event.button.y = y;
    push(event);
  }
  // SDL gives fingers as parts of the window from 0 to 1, but the mouse in pixels.
  static void finger(Uint32 type, SDL_FingerID id, float x, float y) {
    SDL_Event event{.type = type};
    event.tfinger.fingerId = id, event.tfinger.x = x, event.tfinger.y = y;
    event.tfinger.windowID = 1;
    push(event);
  }
  static void key(SDL_Keycode code) {
    SDL_Event event{.type = SDL_KEYDOWN};
    event.key.keysym.sym = code;
    push(event);
  }

  std::shared_ptr<Window> window;
};

TEST_F(WindowInput, MouseFingersAndKeysArriveAsOne) {
  button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 5, 5);  // means nothing
  button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 100, 200);
  step();
  ASSERT_EQ(input().touches().size(), 1u);
  EXPECT_LT(glm::distance(input().touches()[0].position, glm::vec2(100, 1080)), 0.01f);  // counted from the bottom
  EXPECT_TRUE(input().wentDown());
  button(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 100, 200);
  step(2);
  EXPECT_TRUE(input().touches().empty());

  finger(SDL_FINGERDOWN, 77, 0.5f, 0.25f);
  finger(SDL_FINGERDOWN, 99, 0.5f, 0.75f);
  step();
  ASSERT_EQ(input().touches().size(), 2u);
  // 0.5 of 720 is 360. A quarter from the top is three quarters from the bottom, 960 of 1280.
  EXPECT_LT(glm::distance(input().touches()[0].position, glm::vec2(360, 960)), 0.01f);
  EXPECT_LT(glm::distance(input().touches()[1].position, glm::vec2(360, 320)), 0.01f);
  finger(SDL_FINGERUP, 77, 0.5f, 0.25f);
  step(2);
  ASSERT_EQ(input().touches().size(), 1u);
  // Finger 99 has moved up to the first place and is not disturbed by the other one leaving.
  EXPECT_EQ(input().touches()[0].phase, TouchPhase::Stationary);
  finger(SDL_FINGERUP, 99, 0.5f, 0.75f);

  key(SDLK_ESCAPE);
  SDL_Event wheel{.type = SDL_MOUSEWHEEL};
  wheel.wheel.preciseY = 2;
  push(wheel);
  step();
  EXPECT_TRUE(input().backPressed());
  EXPECT_EQ(input().wheel(), 2);
  // Back and wheel last for one frame only.
  step();
  EXPECT_FALSE(input().backPressed());
  EXPECT_EQ(input().wheel(), 0);
}

TEST_F(WindowInput, AMinimisedGameRestsUntilItIsBack) {
  // Steps after each event, and the second one shows that window events are still read while the
  // game is suspended; otherwise it could not come back.
  auto tell = [](Uint8 what) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = what;
    push(event);
    step();
  };
  tell(SDL_WINDOWEVENT_MINIMIZED);
  EXPECT_TRUE(isSuspended());
  tell(SDL_WINDOWEVENT_RESTORED);
  EXPECT_FALSE(isSuspended());
  push({.type = SDL_QUIT});
  step();
  EXPECT_TRUE(isQuitRequested());
}

}  // namespace
