#pragma once

#include <string>
#include <vector>

#include "engine/bundles/bundle.h"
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

/// Renders drawings with their smaller copies and adds them to a bundle as an atlas. What the bundle of the last build
/// has from the same source is taken from there.
void buildAtlas(const std::string& name, const std::vector<NamedArt>& drawings, const Bundle* before,
                BundleWriter& writer, std::vector<std::string>& problems);

/// Halves until a picture is small: colours are averaged in linear light, see-through ones count less.
std::vector<std::vector<uint8_t>> smallerCopies(std::vector<uint8_t> pixels, int width, int height, int bytesPerPixel,
                                                int levels);
