/*
 * Turns SDL events into the touches, wheel, back key and text of one frame. gatherWindowEvents
 * polls SDL and feeds the queue and accumulators of the one Input, or raises a request such as
 * suspend; beginFrame then makes the frame's state from them, so gathering has to come first if
 * events are to count in the same frame. Typed letters and editing keys share one text stream, the
 * keys as control characters. Without a window from listenToWindow no events are polled.
 */
#include "engine/input/input.h"

#include <SDL.h>

#include <algorithm>

#include "engine/lifetime/requests.h"
#include "engine/time/clock.h"
#include "engine/window/window.h"

Input& input() {
  static Input input;
  return input;
}

// The pointer aims into _touches, so it holds only until beginFrame, forgetFingers or clear
// changes that list.
const Touch* Input::touch(int id) const {
  auto found = std::find_if(_touches.begin(), _touches.end(), [id](const Touch& touch) { return touch.id == id; });
  return found == _touches.end() ? nullptr : &*found;
}

void Input::beginFrame() {
  // Touches that ended were visible as Ended for one frame; they go before new events are read, so
  // a finger that returns counts as new.
  std::erase_if(_touches, [](const Touch& touch) { return touch.phase == TouchPhase::Ended; });
  for (Touch& touch : _touches) touch.phase = TouchPhase::Stationary, touch.delta = {0, 0};

  std::vector<int> changed;  // fingers that went down or up in this frame; their next change waits
  std::vector<Event> later;
  for (const Event& event : _events) {
    auto touch = std::find_if(_touches.begin(), _touches.end(), [&](const Touch& t) { return t.id == event.id; });
    bool known = touch != _touches.end();
    // Once a finger has gone down or up, the rest of its events wait, in their order. Down, move
    // and up in one batch give Began now, and Ended with the whole delta in the next frame.
    if (std::find(changed.begin(), changed.end(), event.id) != changed.end()) {
      later.push_back(event);
      continue;
    }
    if (event.kind == Event::Kind::Down && !known) {
      _touches.push_back({event.id, TouchPhase::Began, event.position, {0, 0}, gameClock().realSeconds()});
      changed.push_back(event.id);
    } else if (known) {
      // Several moves in one frame add up: x from 10 to 13 to 18 gives a delta of 8. A repeated
      // Down of a held finger counts as a move.
      touch->delta += event.position - touch->position;
      touch->position = event.position;
      touch->phase = event.kind == Event::Kind::Up ? TouchPhase::Ended : TouchPhase::Moved;
      if (event.kind == Event::Kind::Up) changed.push_back(event.id);
    } else if (event.kind == Event::Kind::Move && event.id == 0) {
      _position = event.position;  // a mouse that hovers
    }
  }
  _events = std::move(later);

  // The first touch in the list overrides a hovering mouse; with no touches the last position
  // stays.
  if (!_touches.empty()) _position = _touches.front().position;
  _wheel = std::exchange(_newWheel, 0.0f);
  _back = std::exchange(_newBack, false);
  _typed = std::exchange(_newText, {});
}

// Keeps only fingers that began in this frame. The others vanish without an Ended phase, and their
// later moves and ups find no touch to change.
void Input::forgetFingers() {
  std::erase_if(_touches, [](const Touch& touch) { return touch.phase != TouchPhase::Began; });
}

namespace {

std::shared_ptr<Window> listenedWindow;

/// Fingers are told apart by numbers from 1 on; the mouse is 0.
int fingerNumber(SDL_FingerID finger, bool ended) {
  static std::vector<SDL_FingerID> fingers;
  auto place = std::find(fingers.begin(), fingers.end(), finger);
  // A freed slot is taken before the list grows: with fingers 1 and 2 down, lifting 1 lets the
  // next new finger be 1 again.
  if (place == fingers.end()) place = std::find(fingers.begin(), fingers.end(), SDL_FingerID(-1));
  if (place == fingers.end()) place = fingers.insert(fingers.end(), finger);
  *place = ended ? SDL_FingerID(-1) : finger;
  return int(place - fingers.begin()) + 1;
}

void pressKey(const SDL_KeyboardEvent& event) {
  const SDL_Keysym& key = event.keysym;
  auto type = [](char key) { input().type({key}); };
  auto move = [&](char to) {
    // Shift with the left arrow types two characters, 14 and then 28.
    if (key.mod & KMOD_SHIFT) type(TextKey::Selecting);
    type(to);
  };
  switch (key.sym) {
    case SDLK_BACKSPACE:
      return type(TextKey::Erase);
    case SDLK_DELETE:
      return type(TextKey::EraseNext);
    case SDLK_LEFT:
      return move(TextKey::Left);
    case SDLK_RIGHT:
      return move(TextKey::Right);
    case SDLK_HOME:
      return move(TextKey::Home);
    case SDLK_END:
      return move(TextKey::End);
  }
  // The keys above act again while held down; those below act once for each press.
  if (event.repeat) return;
  if (key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK) input().pressBack();
  if (key.sym == SDLK_RETURN || key.sym == SDLK_KP_ENTER) type(TextKey::Enter);
  if (!(key.mod & (KMOD_CTRL | KMOD_GUI))) return;
  if (key.sym == SDLK_a) type(TextKey::SelectAll);
  if (key.sym == SDLK_c) type(TextKey::Copy);
  if (key.sym == SDLK_x) type(TextKey::Cut);
  if (key.sym == SDLK_v) {
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    std::string line = text ? text.get() : "";
    for (char& character : line) {
      // The cast keeps UTF-8 whole: byte 0xC3 is 195, but as a signed char it would be -61 and
      // become a space. A pasted byte 3 would otherwise read as Copy.
      if (uint8_t(character) < ' ') character = ' ';  // a line's end is no Enter
    }
    input().type(line);
  }
}

}  // namespace

void listenToWindow(std::shared_ptr<Window> window) {
  listenedWindow = std::move(window);
  if (listenedWindow) closeKeyboard();
}

void openKeyboard(glm::vec2 place) {
  if (!listenedWindow) return;
  const glm::ivec2 point = listenedWindow->fromScreen(place);
  const SDL_Rect line{point.x, point.y, 1, 1};
  SDL_SetTextInputRect(&line);
  SDL_StartTextInput();
}

void closeKeyboard() {
  input().compose("");
  if (listenedWindow) SDL_StopTextInput();
}

void copyText(const std::string& text) {
  if (listenedWindow) SDL_SetClipboardText(text.c_str());
}

void gatherWindowEvents() {
  if (!listenedWindow) return;
  const Window& window = *listenedWindow;
  SDL_Event event;
  auto mouse = [&](int x, int y) { return window.toScreen({x, y}); };
  auto finger = [&](const SDL_TouchFingerEvent& touch) {
    int width = 1, height = 1;
    // SDL gives finger positions as fractions of the window: 0.5 across a width of 800 is 400.
    SDL_GetWindowSize(SDL_GetWindowFromID(touch.windowID), &width, &height);
    return window.toScreen({touch.x * float(width), touch.y * float(height)});
  };
  while (SDL_PollEvent(&event)) {
    switch (event.type) {
      case SDL_QUIT:
        requestQuit();
        break;
      case SDL_WINDOWEVENT:
        listenedWindow->noteStale();  // covered, moved, another size: few enough not to ask which
        if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) suspend();
        if (event.window.event == SDL_WINDOWEVENT_RESTORED) resume();
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) changeFocus(false);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) changeFocus(true);
        break;
      case SDL_KEYDOWN:
        pressKey(event.key);
        break;
      case SDL_TEXTINPUT:
        // Finished text replaces what was being composed, which would otherwise still be offered
        // beside it.
        input().compose("");
        input().type(event.text.text);
        break;
      case SDL_TEXTEDITING:
        input().compose(event.edit.text);
        break;
      case SDL_MOUSEBUTTONDOWN:
        // SDL also makes mouse events out of touches. Let through, one tap would be both a
        // numbered finger and finger 0.
        if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT) {
          input().down(0, mouse(event.button.x, event.button.y));
        }
        break;
      case SDL_MOUSEBUTTONUP:
        if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT) {
          input().up(0, mouse(event.button.x, event.button.y));
        }
        break;
      case SDL_MOUSEMOTION:
        if (event.motion.which != SDL_TOUCH_MOUSEID) input().move(0, mouse(event.motion.x, event.motion.y));
        break;
      case SDL_MOUSEWHEEL:
        input().turnWheel(event.wheel.preciseY);
        break;
      case SDL_FINGERDOWN:
        input().down(fingerNumber(event.tfinger.fingerId, false), finger(event.tfinger));
        break;
      case SDL_FINGERMOTION:
        input().move(fingerNumber(event.tfinger.fingerId, false), finger(event.tfinger));
        break;
      case SDL_FINGERUP:
        input().up(fingerNumber(event.tfinger.fingerId, true), finger(event.tfinger));
        break;
      default:
        break;
    }
  }
}
