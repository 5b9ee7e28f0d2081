/*
 * Handles taps on buttons and toggles and works out how large a button is drawn. Pressing and
 * releasing only store a state and the real time of the change; give() derives the size from these
 * when asked, so no animation has to be advanced. Button taps and calls from code meet in press(),
 * which asks again whether input is taken.
 */
#include "engine/canvas/button.h"

#include "engine/canvas/canvas.h"
#include "engine/object/component_class.h"
#include "engine/time/clock.h"
#include "engine/time/ease.h"

bool Button::takesInput() const { return _interactable && isRunning() && firstTakingInput(&object()) == &object(); }

float Button::give() const {
  constexpr float Share = 0.08f, Most = 20, DownTime = 0.06f, UpTime = 0.24f;  // large ones lose less of their size
  if (_still) return 1;
  const float passed = float(gameClock().realSeconds() - _changedAt);
  if (!_down && !_staysDown && passed >= UpTime) return 1;
  const glm::vec2 size = object().size();
  // A 100 by 50 button shrinks to 0.92, one 1000 wide only to 0.98, since at most 20 units are
  // taken. The 1 keeps an empty size from dividing by zero.
  const float pressed = 1 - std::min(Share, Most / std::max({size.x, size.y, 1.0f}));
  if (_staysDown) return pressed;
  if (_down) return glm::mix(1.0f, pressed, quadOut(std::min(passed / DownTime, 1.0f)));
  return glm::mix(pressed, 1.0f, backOut(passed / UpTime));
}

void Button::stayDown(bool stays) {
  if (std::exchange(_staysDown, stays) && !stays) _changedAt = gameClock().realSeconds();
}

void Button::pressed(const PointerEvent&) {
  if (!takesInput()) return;
  _down = true;
  _changedAt = gameClock().realSeconds();
}

void Button::released(const PointerEvent&) {
  // Input is not asked about here, so a button that was switched off while held still comes up.
  if (!std::exchange(_down, false)) return;
  _changedAt = gameClock().realSeconds();
}

/// Two fingers that leave it together are one tap: nothing opens twice, and nothing is paid twice.
void Button::clicked(const PointerEvent&) {
  const uint64_t now = gameClock().frame();
  if (std::exchange(_clickedIn, now) != now) press();
}

void Button::press() {
  if (!takesInput()) return;
  if (!_click.empty()) {
    if (auto method = findMethodUpwards(object(), _click)) method("");
  }
  onClick();
}

void Toggle::setOnSilently(bool on) {
  _on = on;
  if (_mark) _mark->setActive(on);
  if (_offMark) _offMark->setActive(!on);
}

void Toggle::setOn(bool on) {
  if (_on == on) return;
  setOnSilently(on);
  onChanged(on);
}

void Toggle::clicked(const PointerEvent&) {
  if (_interactable) setOn(!_on);
}
