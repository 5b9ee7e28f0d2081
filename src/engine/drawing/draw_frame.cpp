/*
 * Composes a picture through the drawing back end and gets pictures back out as pixels or PNG
 * files. Cameras stand in a shared list while enabled, and the first perspective one shows the
 * scene before the canvases are painted over it. Without such a camera the canvases appear alone.
 * The readers take whatever the back end drew last, so they belong after a draw.
 */
#include "engine/drawing/draw_frame.h"

#include <png.h>

#include "engine/canvas/canvas.h"
#include "engine/drawing/batch_painter.h"
#include "engine/drawing/mesh_renderer.h"
#include "engine/log/log.h"
#include "engine/object/world.h"

namespace {
std::vector<Camera*> cameras;
bool drawing = true;
}  // namespace

void Camera::enabled() { cameras.push_back(this); }
void Camera::disabled() { std::erase(cameras, this); }

Camera* Camera::ofScene() {
  for (Camera* camera : cameras) {
    if (!camera->orthographic) return camera;
  }
  return nullptr;
}

void setDrawing(bool on) { drawing = on; }

namespace {
void drawScene(BatchPainter& painter, const Camera& camera) {
  sceneModels().draw(camera);
  paintScene(painter, camera.object().position(), camera.object().forward());
  // Goes out with the camera's matrix before the canvases are painted, as those are flushed with
  // another one.
  painter.flush(camera.matrix(), true);
}
}  // namespace

void drawFrame() {
  if (!drawing) return;
  static BatchPainter painter;
  DrawingBackend& backend = drawingBackend();
  backend.beginPicture();
  if (const Camera* camera = Camera::ofScene()) drawScene(painter, *camera);
  paintCanvases(painter);
  painter.flush(canvasMatrix(), false);
  backend.endPicture();
}

Pixels lastPicture() { return drawingBackend().readPicture(); }

// Draws into the back end's own picture, so lastPicture() gives this view until something else is
// drawn.
Pixels pictureOf(const Camera& camera) {
  BatchPainter painter;
  drawingBackend().beginPicture();
  drawScene(painter, camera);
  return lastPicture();
}

Pixels cutOut(const Pixels& pixels, const Rectangle& area) {
  if (pixels.levels.empty()) return {};
  const glm::ivec2 size(pixels.width, pixels.height);
  // The upper corner is clamped from `min` on, so an area that is turned round or lies outside
  // comes out empty and not negative.
  glm::ivec2 min = glm::clamp(glm::ivec2(area.min), glm::ivec2(0), size),
             max = glm::clamp(glm::ivec2(area.max), min, size);
  if (min.x == max.x || min.y == max.y) return {};
  const int perPixel = pixels.bytesPerPixel();
  Pixels part{pixels.format, max.x - min.x, max.y - min.y, {{}}};
  for (int y = min.y; y < max.y; ++y) {
    const uint8_t* row = &pixels.levels[0][size_t(y * size.x + min.x) * size_t(perPixel)];
    part.levels[0].insert(part.levels[0].end(), row, row + part.width * perPixel);
  }
  return part;
}

bool writePicture(const std::string& file) { return writePicture(file, lastPicture()); }

bool writePicture(const std::string& file, const Pixels& pixels) {
  if (pixels.levels.empty()) return false;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(pixels.width);
  image.height = png_uint_32(pixels.height);
  image.format = PNG_FORMAT_RGB;
  std::vector<uint8_t> rows(size_t(pixels.width) * pixels.height * 3);
  for (int y = 0; y < pixels.height; ++y) {
    for (int x = 0; x < pixels.width; ++x) {
      // Rows are stored from the bottom up and a PNG starts at the top: with a height of 100, row
      // 0 of the file comes from row 99. Expects four bytes a pixel and leaves out the last,
      // alpha.
      const uint8_t* from = &pixels.levels[0][(size_t(pixels.height - 1 - y) * pixels.width + x) * 4];
      std::copy(from, from + 3, &rows[(size_t(y) * pixels.width + x) * 3]);
    }
  }
  bool written = png_image_write_to_file(&image, file.c_str(), 0, rows.data(), 0, nullptr) != 0;
  if (!written) logError("Picture {} can't be written: {}", file, image.message);
  return written;
}
