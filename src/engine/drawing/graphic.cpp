/*
 * Sorts a shared list of the enabled graphics outside every canvas in place at each paint, so one
 * frame's order is where the next one starts.
 */
#include "engine/drawing/graphic.h"

namespace {
std::vector<Graphic*> sceneGraphics;
}

void Graphic::enabled() {
  if (!isOnCanvas()) sceneGraphics.push_back(this);
}
void Graphic::disabled() { std::erase(sceneGraphics, this); }

void paintScene(Painter& painter, const glm::vec3& eye, const glm::vec3& forward) {
  auto depth = [&](const Graphic* graphic) { return glm::dot(graphic->object().position() - eye, forward); };
  auto before = [&](const Graphic* a, const Graphic* b) {
    // Depths within 1e-4 count as equal, so graphics in one plane keep their places and don't
    // flicker between frames.
    return a->order != b->order ? a->order < b->order : depth(a) > depth(b) + 1e-4f;
  };
  // Nearly always in order already, and a sort that is stable without memory of its own.
  for (size_t i = 1; i < sceneGraphics.size(); ++i) {
    for (size_t j = i; j > 0 && before(sceneGraphics[j], sceneGraphics[j - 1]); --j) {
      std::swap(sceneGraphics[j], sceneGraphics[j - 1]);
    }
  }
  for (Graphic* graphic : sceneGraphics) {
    // No canvas group lies above these, hence alpha 1.
    if (graphic->hasStarted()) graphic->paint(painter, 1);
  }
}
