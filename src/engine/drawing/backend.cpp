#include "engine/drawing/backend.h"

namespace {
std::unique_ptr<DrawingBackend>& current() {
  // Never destroyed: textures that live in static places may go after everything else.
  static auto* backend = new std::unique_ptr<DrawingBackend>(std::make_unique<DrawingBackend>());
  return *backend;
}
uint32_t number = 0;
}  // namespace

DrawingBackend& drawingBackend() { return *current(); }
uint32_t drawingBackendNumber() { return number; }
void useDrawingBackend(std::unique_ptr<DrawingBackend> backend) {
  current() = std::move(backend);
  ++number;
}
