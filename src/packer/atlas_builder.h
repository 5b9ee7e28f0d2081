#pragma once

#include <string>
#include <vector>

#include "engine/drawing/assets.h"
#include "packer/art_kit.h"

/// A rendered drawing: straight colours, rows from the top.
struct Raster {
  int width = 0, height = 0;
  std::vector<uint8_t> pixels;
};

/// Renders an expanded drawing.
Raster renderArt(const Art& art, std::vector<std::string>& problems);

struct NamedArt {
  std::string name, source;
};

/// Renders drawings and packs them into one texture with smaller copies, ready for a bundle.
std::string buildAtlas(const std::vector<NamedArt>& drawings, std::vector<std::string>& problems);

/// Halves until a picture is small: colours are averaged in linear light, see-through ones count less.
std::vector<std::vector<uint8_t>> smallerCopies(std::vector<uint8_t> pixels, int width, int height, int bytesPerPixel,
                                                int levels);
