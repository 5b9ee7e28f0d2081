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

void drawFrame() {
  if (!drawing) return;
  static BatchPainter painter;
  DrawingBackend& backend = drawingBackend();
  backend.beginPicture();
  if (const Camera* camera = Camera::ofScene()) {
    sceneModels().draw(*camera);
    paintScene(painter, camera->object().position(), camera->object().forward());
    painter.flush(camera->matrix(), true);
  }
  paintCanvases(painter);
  painter.flush(canvasMatrix(), false);
  backend.endPicture();
}

bool writePicture(const std::string& file) {
  Pixels pixels = drawingBackend().readPicture();
  if (pixels.levels.empty()) return false;
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = png_uint_32(pixels.width);
  image.height = png_uint_32(pixels.height);
  image.format = PNG_FORMAT_RGB;
  std::vector<uint8_t> rows(size_t(pixels.width) * pixels.height * 3);
  for (int y = 0; y < pixels.height; ++y) {
    for (int x = 0; x < pixels.width; ++x) {
      const uint8_t* from = &pixels.levels[0][(size_t(pixels.height - 1 - y) * pixels.width + x) * 4];
      std::copy(from, from + 3, &rows[(size_t(y) * pixels.width + x) * 3]);
    }
  }
  bool written = png_image_write_to_file(&image, file.c_str(), 0, rows.data(), 0, nullptr) != 0;
  if (!written) logError("Picture {} can't be written: {}", file, image.message);
  return written;
}
