#pragma once

#include <glm/glm.hpp>
#include <memory>
#include <string>
#include <vector>

class Window;

enum class TouchPhase { Began, Moved, Stationary, Ended };

/// One finger on the screen; a mouse is finger 0.
struct Touch {
  int id = 0;
  TouchPhase phase = TouchPhase::Began;
  glm::vec2 position{0};  ///< screen point
  glm::vec2 delta{0};     ///< since the last frame
  double since = 0;       ///< when it began, in real seconds
};

/// Keys that change a text, as they stand among the typed letters.
namespace TextKey {
inline constexpr char SelectAll = 1, Copy = 3, Erase = '\b', Enter = '\n', Cut = 24, Left = 28, Right = 29, Home = 30,
                      End = 31, EraseNext = 127;
inline constexpr char Selecting = 14;  ///< before a key that moves: the shift key is held
}  // namespace TextKey

/// What the player's fingers do in this frame. A press and its release that arrive together are handed out on two
/// frames, so that no quick tap is lost on a slow machine.
class Input {
 public:
  const std::vector<Touch>& touches() const { return _touches; }
  const Touch* touch(int id) const;

  /// The primary button: the first finger, or the left mouse button.
  bool wentDown() const { return !_touches.empty() && _touches.front().phase == TouchPhase::Began; }
  bool isHeld() const { return !_touches.empty() && _touches.front().phase != TouchPhase::Ended; }
  bool wentUp() const { return !_touches.empty() && _touches.front().phase == TouchPhase::Ended; }
  glm::vec2 position() const { return _position; }

  float wheel() const { return _wheel; }               ///< notches in this frame, away from the player: closer
  bool backPressed() const { return _back; }           ///< the back key went down; everybody sees it in this frame
  const std::string& typed() const { return _typed; }  ///< letters in UTF-8, and keys as `TextKey`
  /// What the keyboard of a script with many signs still offers to change: shown, but not typed yet.
  const std::string& composed() const { return _composed; }

  // --- where it comes from: the window, or a test ---
  void down(int id, glm::vec2 position) { _events.push_back({Event::Kind::Down, id, position}); }
  void move(int id, glm::vec2 position) { _events.push_back({Event::Kind::Move, id, position}); }
  void up(int id, glm::vec2 position) { _events.push_back({Event::Kind::Up, id, position}); }
  void turnWheel(float notches) { _newWheel += notches; }
  void pressBack() { _newBack = true; }
  void type(const std::string& text) { _newText += text; }
  void compose(const std::string& text) { _composed = text; }

  /// Hands out what has arrived; the frame calls it.
  void beginFrame();
  /// Fingers that were down before this frame mean nothing any more, wherever they go.
  void forgetFingers();
  void clear() { *this = Input(); }

 private:
  struct Event {
    enum class Kind { Down, Move, Up } kind;
    int id;
    glm::vec2 position;
  };
  std::vector<Event> _events;
  std::vector<Touch> _touches;
  glm::vec2 _position{0};
  float _wheel = 0, _newWheel = 0;
  bool _back = false, _newBack = false;
  std::string _typed, _newText, _composed;
};

Input& input();

/// From now on each frame begins with what the player did at this window: touches, keys, closing, minimising.
void listenToWindow(std::shared_ptr<Window> window);
void gatherWindowEvents();

/// While somebody writes: opens the keyboard of a device that has none of its own, and lets other scripts compose their
/// signs beside that place, a screen point.
void openKeyboard(glm::vec2 place);
void closeKeyboard();
/// Hands a text to the rest of the machine. What comes from there is typed.
void copyText(const std::string& text);
