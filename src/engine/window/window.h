#pragma once

#include <glm/glm.hpp>
#include <memory>
#include <string>

struct WindowOptions {
  glm::ivec2 size{720, 1280};
  bool visible = true;  ///< false: draws without a screen, for pictures
  std::string title{};
};

/// The window and its drawing context. It shrinks to fit the desktop but keeps its shape.
class Window {
 public:
  /// Throws with one clear line when there is no display or no drawing context.
  explicit Window(const WindowOptions& options);
  ~Window();

  bool isVisible() const { return _visible; }
  void show();  ///< swaps the drawn picture in
  /// Something else has covered it, or it has another size: the picture must be shown again.
  void noteStale() { _stale = true; }
  bool isStale() const { return _stale; }
  glm::ivec2 pixels() const;
  /// A point of the window's own, from its top left, as a screen point; the bars around the picture lie outside it.
  glm::vec2 toScreen(glm::vec2 windowPoint) const;
  glm::vec2 fromScreen(glm::vec2 screenPoint) const;
  /// Where the picture lies in the window: x, y from the bottom left, width, height, in pixels.
  glm::ivec4 pictureArea() const;

 private:
  glm::vec2 size() const;  // in the points of the desktop

  struct Handles;
  std::unique_ptr<Handles> _handles;
  bool _visible;
  bool _stale = true;
};
