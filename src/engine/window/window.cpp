/*
 * Opens the window and its OpenGL ES context through SDL, and converts between desktop points of
 * the window, drawable pixels and screen points of the picture. The constructor sets the screen
 * size once. After that `pictureArea` fits this fixed size into whatever the drawable has become,
 * and `toScreen` and `fromScreen` both go through it. They ask SDL afresh each time, so a resized
 * window needs no update here.
 */
#include "engine/window/window.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string_view>

#include "engine/window/screen.h"

namespace {
Screen theScreen;
}

const Screen& screen() { return theScreen; }
// At least one pixel each way, because `aspect` and the conversions below divide by it.
void setScreenSize(glm::ivec2 size) { theScreen.size = glm::max(size, glm::ivec2(1)); }

struct Window::Handles {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  // Context, then window, then subsystem: each needs the one after it. This also runs when the
  // constructor of `Window` throws, hence the tests for handles that were never made.
  ~Handles() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
};

namespace {

/// The largest size of the wanted shape that the desktop has room for.
glm::ivec2 fitToDesktop(glm::ivec2 size) {
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(0, &room) != 0 || room.w <= 0 || room.h <= 0) return size;
  constexpr float TitleBar = 40;
  // The smallest factor keeps the shape, and 1 forbids enlarging. 720 x 1280 in a usable area of
  // 1920 x 1000 gives (1000 - 40) / 1280 = 0.75, so 540 x 960.
  float scale = std::min({1.0f, room.w / float(size.x), (room.h - TitleBar) / float(size.y)});
  return glm::ivec2(glm::round(glm::vec2(size) * scale));
}

}  // namespace

Window::Window(const WindowOptions& options) : _handles(std::make_unique<Handles>()), _visible(options.visible) {
  // SDL picks its driver while the subsystem starts, so the hints come first.
  SDL_SetHint(SDL_HINT_VIDEODRIVER, options.visible ? nullptr : "offscreen");
  SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    throw std::runtime_error(std::string("There is no display to open a window on (") + SDL_GetError() + ").");
  }
  // Where there is no display, the library would draw for nobody without a word.
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  if (options.visible && (driver == "offscreen" || driver == "dummy") && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) {
    throw std::runtime_error("There is no display to open a window on.");
  }
  // These apply to windows created afterwards, so they must precede `SDL_CreateWindow`.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  glm::ivec2 size = options.visible ? fitToDesktop(options.size) : options.size;
  Uint32 flags = SDL_WINDOW_OPENGL | (options.visible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : 0);
  _handles->window =
      SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y, flags);
  // Without a window the context stays null, so the one test below covers both failures.
  if (_handles->window) _handles->context = SDL_GL_CreateContext(_handles->window);
  if (!_handles->context) {
    throw std::runtime_error(std::string("This machine can't draw with OpenGL ES 3 (") + SDL_GetError() + ").");
  }
  SDL_GL_SetSwapInterval(0);
  // A visible window may have been shrunk, or have more pixels than points, so its drawable
  // decides.
  setScreenSize(options.visible ? pixels() : options.size);
}

Window::~Window() = default;

void Window::show() {
  SDL_GL_SwapWindow(_handles->window);
  _stale = false;
}

glm::ivec2 Window::pixels() const {
  glm::ivec2 size;
  SDL_GL_GetDrawableSize(_handles->window, &size.x, &size.y);
  return size;
}

// The smaller factor lets the picture touch two sides and splits the rest into equal bars: 720 x
// 1280 in a drawable of 1280 x 1280 lies at x 280, y 0.
glm::ivec4 Window::pictureArea() const {
  glm::vec2 room = pixels(), picture = screen().size;
  float scale = std::min(room.x / picture.x, room.y / picture.y);
  glm::ivec2 size = glm::round(picture * scale);
  return {(glm::ivec2(room) - size) / 2, size};
}

glm::vec2 Window::size() const {
  int width = 1, height = 1;
  SDL_GetWindowSize(_handles->window, &width, &height);
  return {width, height};
}

glm::vec2 Window::toScreen(glm::vec2 windowPoint) const {
  glm::vec2 room = pixels();
  glm::vec2 pixel = windowPoint / size() * room;
  // Window points count downwards and the picture area upwards, so y is turned before the bars are
  // taken off. Nothing is clamped: a point on a bar comes out below 0 or beyond the screen size.
  pixel.y = room.y - pixel.y;
  glm::vec4 area = pictureArea();
  return (pixel - glm::vec2(area)) / glm::vec2(area.z, area.w) * glm::vec2(screen().size);
}

glm::vec2 Window::fromScreen(glm::vec2 screenPoint) const {
  glm::vec2 room = pixels();
  glm::vec4 area = pictureArea();
  glm::vec2 pixel = screenPoint / glm::vec2(screen().size) * glm::vec2(area.z, area.w) + glm::vec2(area);
  pixel.y = room.y - pixel.y;
  return pixel / room * size();
}
