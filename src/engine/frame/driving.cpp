/*
 * Plays fingers, the back key and typing through input(), running frames in between so that the
 * game can react to each change. Gestures press, run frames, lift and run one frame more, so the
 * lift has had its frame when they return. The variants for objects ask isInReach first and then
 * work on plain screen points.
 */
#include "engine/frame/driving.h"

#include "engine/canvas/canvas.h"
#include "engine/frame/frame.h"
#include "engine/input/input.h"
#include "engine/time/clock.h"
#include "engine/window/screen.h"

namespace {

constexpr int FirstFinger = 1, SecondFinger = 2;
constexpr int TapFrames = 3;  // a quick tap stays on the glass for about 50 ms

// Rounds to the nearest frame but gives at least one, so a drag of 0 seconds still moves and never
// divides by zero.
int framesIn(double seconds) { return std::max(1, int(seconds / Clock::FixedFrame + 0.5)); }

}  // namespace

glm::vec2 screenPointOf(const Object& object) {
  if (object.isRectangle()) return canvasToScreen(object.toWorld({object.rectangle().centre(), 0}));
  const Camera* camera = Camera::ofScene();
  // Without a camera the point is (-1, -1), which isInReach turns down as off the screen.
  return camera ? glm::vec2(camera->toScreen(object.position())) : glm::vec2(-1);
}

bool isInReach(const Ref<Object>& object) {
  if (!object || !object->isActiveInTree() || object->isDoomed()) return false;
  glm::vec2 point = screenPointOf(*object), size = screen().size;
  if (point.x < 0 || point.y < 0 || point.x >= size.x || point.y >= size.y) return false;
  auto elements = elementsAt(point);
  return object->isRectangle() ? !elements.empty() && elements.front()->isBelow(*object) : elements.empty();
}

void tap(glm::vec2 point) {
  input().down(FirstFinger, point);
  step(TapFrames);
  input().up(FirstFinger, point);
  step();
}

bool tap(const Ref<Object>& object) {
  if (!isInReach(object)) return false;
  tap(screenPointOf(*object));
  return true;
}

void drag(glm::vec2 from, glm::vec2 to, double seconds) {
  input().down(FirstFinger, from);
  step();
  const int frames = framesIn(seconds);
  // Starting at 1 skips the place already pressed, and the last share is exactly 1, so the finger
  // arrives before it lifts.
  for (int i = 1; i <= frames; ++i) {
    input().move(FirstFinger, glm::mix(from, to, float(i) / float(frames)));
    step();
  }
  input().up(FirstFinger, to);
  step();
}

bool drag(const Ref<Object>& object, glm::vec2 by, double seconds) {
  if (!isInReach(object)) return false;
  // Taken once, before the first frame: the object may follow the finger.
  glm::vec2 from = screenPointOf(*object);
  drag(from, from + by, seconds);
  return true;
}

void pinch(glm::vec2 middle, float fromDistance, float toDistance, double seconds) {
  // Each finger stands half the distance from the middle: 100 around x = 200 gives 150 and 250.
  // Both change before the next frame runs.
  auto place = [&](float distance, auto&& each) {
    each(FirstFinger, middle - glm::vec2(distance / 2, 0));
    each(SecondFinger, middle + glm::vec2(distance / 2, 0));
  };
  place(fromDistance, [](int finger, glm::vec2 point) { input().down(finger, point); });
  step();
  const int frames = framesIn(seconds);
  for (int i = 1; i <= frames; ++i) {
    place(glm::mix(fromDistance, toDistance, float(i) / float(frames)),
          [](int finger, glm::vec2 point) { input().move(finger, point); });
    step();
  }
  place(toDistance, [](int finger, glm::vec2 point) { input().up(finger, point); });
  step();
}

void back() {
  input().pressBack();
  step();
}

void typeText(const std::string& text) {
  input().type(text);
  step();
}
