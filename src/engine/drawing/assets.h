#pragma once

#include <string>

#include "engine/drawing/mesh.h"
#include "engine/drawing/sprite.h"
#include "engine/drawing/texture.h"

/// How pictures, meshes and materials lie in bundles.
std::string packMesh(const Mesh& mesh);
std::string packPixels(const Pixels& pixels);
PixelView unpackPixels(std::string_view bytes);  ///< looks into the bytes

struct PackedSprite {
  std::string name;
  uint32_t page = 0;
  glm::vec4 place{0};  ///< in its page, 0 to 1: min and max
  glm::vec2 size{0};
  glm::vec4 bleed{0};
  glm::vec4 border{0};
};
std::string packAtlas(const std::vector<PackedSprite>& sprites, const std::vector<Pixels>& pages);

void registerDrawing();
