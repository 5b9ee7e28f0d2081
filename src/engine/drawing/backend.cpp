/*
 * Holds the one backend that all drawing goes through, and computes the print that tells looks
 * apart. Until useDrawingBackend() is called it is the plain DrawingBackend, which only counts.
 * Replacing it destroys the old one, so references from drawingBackend() must not be kept across a
 * change; the number grows with each change, so that a remembered one shows that it happened.
 */
#include "engine/drawing/backend.h"

#include "engine/data/bytes.h"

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

uint64_t PaintLook::print() const {
  uint64_t print = uint64_t(kind);
  auto add = [&](const auto& value) {
    static_assert(sizeof(value) % 4 == 0, "gaps between its members would be random");
    print = fingerprint({reinterpret_cast<const char*>(&value), sizeof(value)}, print);
  };
  // The state stands in for the texture's contents, so a texture changed in place gives another
  // print.
  add(texture ? texture->state() : 0);
  add(style), add(shine), add(clip);
  if (!material) return print;
  print = fingerprint(material->shader, print);
  // Each name goes in before its value, so equal values under different names give different
  // prints.
  auto addAll = [&](const auto& values) {
    for (const auto& [name, value] : values) print = fingerprint(name, print), add(value);
  };
  addAll(material->numbers), addAll(material->vectors), addAll(material->colours);
  return print;
}
