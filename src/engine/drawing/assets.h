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
  std::string picture;   ///< its pixels in the same bundle, named by what they were drawn from: equal ones are shared
  glm::ivec2 pixels{0};  ///< how many it has; they may be packed with a few more
  glm::vec2 size{0};
  glm::vec4 bleed{0};
  glm::vec4 border{0};
  uint8_t isOpaque = 0;
};
std::string packAtlas(const std::vector<PackedSprite>& sprites);
std::vector<PackedSprite> unpackAtlas(std::string_view bytes);

void registerDrawing();
