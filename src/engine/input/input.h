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
};

/// What the player's fingers do in this frame. A press and its release that arrive together are handed out on two
/// frames, so that no quick tap is lost on a slow machine.
class Input {
 public:
  const std::vector<Touch>& touches() const { return _touches; }
  const Touch* touch(int id) const;

  /// The primary button: the first finger, or the left mouse button.
  bool wentDown() const { return _phaseOfFirst == TouchPhase::Began; }
  bool isHeld() const { return !_touches.empty() && _phaseOfFirst != TouchPhase::Ended; }
  bool wentUp() const { return !_touches.empty() && _phaseOfFirst == TouchPhase::Ended; }
  glm::vec2 position() const { return _position; }

  float wheel() const { return _wheel; }      ///< notches in this frame, away from the player: closer
  bool backPressed() const { return _back; }  ///< the back key went down; everybody sees it in this frame
  const std::string& typed() const { return _typed; }

  // --- where it comes from: the window, or a test ---
  void down(int id, glm::vec2 position) { _events.push_back({Event::Kind::Down, id, position}); }
  void move(int id, glm::vec2 position) { _events.push_back({Event::Kind::Move, id, position}); }
  void up(int id, glm::vec2 position) { _events.push_back({Event::Kind::Up, id, position}); }
  void turnWheel(float notches) { _newWheel += notches; }
  void pressBack() { _newBack = true; }
  void type(const std::string& text) { _newText += text; }

  /// Hands out what has arrived; the frame calls it.
  void beginFrame();
  void clear() { *this = Input(); }

 private:
  struct Event {
    enum class Kind { Down, Move, Up } kind;
    int id;
    glm::vec2 position;
  };
  std::vector<Event> _events;
  std::vector<Touch> _touches;
  TouchPhase _phaseOfFirst = TouchPhase::Stationary;
  glm::vec2 _position{0};
  float _wheel = 0, _newWheel = 0;
  bool _back = false, _newBack = false;
  std::string _typed, _newText;
};

Input& input();

/// From now on each frame begins with what the player did at this window: touches, keys, closing, minimising.
void listenToWindow(std::shared_ptr<Window> window);
void gatherWindowEvents();
