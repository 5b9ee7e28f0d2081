#pragma once

#include <glm/glm.hpp>

/// The picture that the game draws, in pixels. Its shape never changes while the game runs; a window of another shape
/// shows it between bars. Screen points count from the bottom left.
struct Screen {
  glm::ivec2 size{720, 1280};
  float aspect() const { return float(size.x) / float(size.y); }
};

const Screen& screen();
void setScreenSize(glm::ivec2 size);
