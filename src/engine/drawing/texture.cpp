/*
 * Ties pixels in the graphics memory to the life of one object and to the back end that made them:
 * the handle is passed on only while that back end's number is the current one. One counter
 * numbers each new texture and each update.
 */
#include "engine/drawing/texture.h"

#include "engine/drawing/backend.h"

bool PixelView::isWhole() const {
  if (width < 1 || height < 1 || width > 4096 || height > 4096 || levels.empty() || levels.size() > 13) return false;
  const size_t bytesPerPixel = format == PixelFormat::Colour ? 4 : 1;
  for (size_t level = 0; level < levels.size(); ++level) {
    // Sides halve but stop at 1: 8 by 2 in colour needs 64, 16 and 8 bytes.
    size_t columns = std::max(1, width >> level), rows = std::max(1, height >> level);
    if (levels[level].size() != columns * rows * bytesPerPixel) return false;
  }
  return true;
}

PixelView::PixelView(const Pixels& pixels) : format(pixels.format), width(pixels.width), height(pixels.height) {
  // Only points into the pixels, which must outlive the view.
  for (const auto& level : pixels.levels) levels.push_back({reinterpret_cast<const char*>(level.data()), level.size()});
}

namespace {
uint64_t lastState = 0;
}

Texture::Texture(const PixelView& pixels)
    : _width(pixels.width),
      _height(pixels.height),
      _format(pixels.format),
      _handle(drawingBackend().makeTexture(pixels)),
      _backend(drawingBackendNumber()),
      _state(++lastState) {}

// A later back end knows other pictures by the same handles.
Texture::~Texture() {
  if (_backend == drawingBackendNumber()) drawingBackend().dropTexture(_handle);
}

void Texture::update(glm::ivec2 corner, const PixelView& part) {
  if (_backend == drawingBackendNumber()) drawingBackend().updateTexture(_handle, corner, part);
  _state = ++lastState;
}
