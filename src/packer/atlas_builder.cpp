/*
 * Draws SVG pictures into textures and packs them as the sprites of an atlas. Each drawing is
 * expanded to plain SVG and gets a fingerprint of what decides its pixels. A picture that the
 * earlier bundle holds under that fingerprint is taken over; otherwise the drawing is rendered,
 * its colours are spread into see-through pixels, and it is flipped, padded, halved and packed.
 * The sprite's record names its picture by the same fingerprint. Rasters count their rows from the
 * top, packed pixels from the bottom.
 */
#include "packer/atlas_builder.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/data/bytes.h"
#include "engine/data/fields.h"

namespace {

// It seeds sourceOf, so a new value changes the keys and pictures of an earlier bundle are no
// longer found.
constexpr uint64_t RenderVersion = 1;  // raise it when the same drawing must come out differently
constexpr int Copies = 3;              // the picture and its smaller copies
constexpr int LargestSide = 4096;      // more no phone need take

/// Gives see-through pixels the colour of their neighbours, or edges would darken where the picture is scaled.
void spreadColours(Raster& raster) {
  auto at = [&](int x, int y) { return &raster.pixels[(size_t(y) * size_t(raster.width) + size_t(x)) * 4]; };
  std::vector<uint8_t> known(size_t(raster.width) * size_t(raster.height));
  for (size_t i = 0; i < known.size(); ++i) known[i] = raster.pixels[i * 4 + 3] > 0;
  for (int pass = 0; pass < 4; ++pass) {
    // A pass reads what was known before it and marks its finds here; with a single list, a colour
    // would run along a whole row in one pass. Four passes carry colours up to four steps
    // outwards. Alpha stays 0.
    std::vector<uint8_t> next = known;
    for (int y = 0; y < raster.height; ++y) {
      for (int x = 0; x < raster.width; ++x) {
        size_t place = size_t(y) * size_t(raster.width) + size_t(x);
        if (known[place]) continue;
        int sum[3] = {0, 0, 0}, count = 0;
        for (auto [dx, dy] : {std::pair(-1, 0), {1, 0}, {0, -1}, {0, 1}}) {
          int nx = x + dx, ny = y + dy;
          if (nx < 0 || ny < 0 || nx >= raster.width || ny >= raster.height) continue;
          if (!known[size_t(ny) * size_t(raster.width) + size_t(nx)]) continue;
          for (int c = 0; c < 3; ++c) sum[c] += at(nx, ny)[c];
          ++count;
        }
        // No coloured neighbour yet: a later pass may reach this pixel, and the division below
        // needs a count above 0.
        if (!count) continue;
        for (int c = 0; c < 3; ++c) at(x, y)[c] = uint8_t(sum[c] / count);
        next[place] = 1;
      }
    }
    known = next;
  }
}

float toLinear(uint8_t value) {
  static const auto table = [] {
    std::array<float, 256> table{};
    for (int i = 0; i < 256; ++i) {
      float c = float(i) / 255;
      table[size_t(i)] = c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f);
    }
    return table;
  }();
  return table[value];
}
uint8_t fromLinear(float value) {
  float c = value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
  return uint8_t(std::clamp(c, 0.0f, 1.0f) * 255 + 0.5f);
}

glm::ivec2 pixelsOf(const Art& art) {
  // A size of 100 x 50 with a bleed of 10 on each side makes 120 x 70 units, at 1.35 texels 162 x
  // 94.5, so 162 x 95 pixels. An empty drawing still gets one pixel.
  const glm::vec2 whole = art.size + glm::vec2(art.bleed.x + art.bleed.z, art.bleed.y + art.bleed.w);
  return glm::max(glm::ivec2(glm::ceil(whole * art.scale)), glm::ivec2(1));
}

/// Equal drawings have the same, whatever their names.
std::string sourceOf(const Art& art) {
  // The border is left out because it doesn't change a pixel: drawings that differ only there
  // share a key, and each sprite's record keeps its own border.
  uint64_t print = RenderVersion;
  for (const Json& part : {Json(art.svg), writeValue(art.size), writeValue(art.bleed), writeValue(art.scale)}) {
    print = fingerprint(writeJson(part), print);
  }
  return fmt::format("{:016x}", print);
}

}  // namespace

Raster renderArt(const Art& art, std::vector<std::string>& problems) {
  Raster raster;
  GError* problem = nullptr;
  RsvgHandle* handle =
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(art.svg.data()), art.svg.size(), &problem);
  // A text that can't be parsed gives a raster of 0 x 0. When drawing fails further down, the
  // surface is copied all the same and everything is released at the end; the reported problem
  // makes buildAtlas drop the drawing either way.
  if (!handle) {
    problems.push_back(std::string("no SVG: ") + problem->message);
    g_error_free(problem);
    return raster;
  }
  const glm::ivec2 size = pixelsOf(art);
  raster.width = size.x;
  raster.height = size.y;
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, raster.width, raster.height);
  cairo_t* context = cairo_create(surface);
  RsvgRectangle area{0, 0, double(raster.width), double(raster.height)};
  if (!rsvg_handle_render_document(handle, context, &area, &problem)) {
    problems.push_back(std::string("can't be drawn: ") + problem->message);
    g_error_free(problem);
  }
  cairo_surface_flush(surface);
  const uint8_t* data = cairo_image_surface_get_data(surface);
  // Cairo may pad its rows, so they are reached by the stride and not by the width.
  int stride = cairo_image_surface_get_stride(surface);
  raster.pixels.resize(size_t(raster.width) * size_t(raster.height) * 4);
  for (int y = 0; y < raster.height; ++y) {
    for (int x = 0; x < raster.width; ++x) {
      uint32_t pixel;
      // Cairo keeps a pixel as one 32-bit number in the machine's byte order, alpha in the top
      // byte; reading it whole and shifting works in either order.
      std::memcpy(&pixel, data + std::ptrdiff_t(y) * stride + std::ptrdiff_t(x) * 4, 4);
      uint32_t alpha = pixel >> 24;
      uint8_t* out = &raster.pixels[(size_t(y) * size_t(raster.width) + size_t(x)) * 4];
      for (int c = 0; c < 3; ++c) {
        uint32_t part = pixel >> (16 - 8 * c) & 0xFF;
        // Cairo's colours are already multiplied by alpha, and this undoes it with rounding: a
        // part of 64 at alpha 128 gives (16320 + 64) / 128 = 128. Alpha 0 would divide by zero.
        out[c] = uint8_t(alpha ? std::min<uint32_t>(255, (part * 255 + alpha / 2) / alpha) : 0);
      }
      out[3] = uint8_t(alpha);
    }
  }
  cairo_destroy(context);
  cairo_surface_destroy(surface);
  g_object_unref(handle);
  return raster;
}

std::vector<std::vector<uint8_t>> smallerCopies(std::vector<uint8_t> pixels, int width, int height, int bytesPerPixel,
                                                int levels) {
  std::vector<std::vector<uint8_t>> result{std::move(pixels)};
  for (int level = 1; level < levels && (width > 1 || height > 1); ++level) {
    int newWidth = std::max(1, width / 2), newHeight = std::max(1, height / 2);
    // This refers into `result`, so nothing may be added there before the copy is finished.
    const std::vector<uint8_t>& from = result.back();
    std::vector<uint8_t> to(size_t(newWidth) * size_t(newHeight) * size_t(bytesPerPixel));
    for (int y = 0; y < newHeight; ++y) {
      for (int x = 0; x < newWidth; ++x) {
        float sum[4] = {0, 0, 0, 0}, weight = 0;
        for (int dy = 0; dy < 2; ++dy) {
          for (int dx = 0; dx < 2; ++dx) {
            // A side of 1 reads its only row or column twice. Of an odd side the last one is lost:
            // a width of 5 becomes 2, made from columns 0 to 3.
            int fx = std::min(x * 2 + dx, width - 1), fy = std::min(y * 2 + dy, height - 1);
            const uint8_t* pixel = &from[(size_t(fy) * size_t(width) + size_t(fx)) * size_t(bytesPerPixel)];
            if (bytesPerPixel == 1) {
              sum[0] += pixel[0];
              continue;
            }
            // The small extra keeps the weight above 0 where all four pixels are see-through; they
            // then count alike.
            float alpha = float(pixel[3]) + 0.01f;
            for (int c = 0; c < 3; ++c) sum[c] += toLinear(pixel[c]) * alpha;
            sum[3] += pixel[3];
            weight += alpha;
          }
        }
        uint8_t* out = &to[(size_t(y) * size_t(newWidth) + size_t(x)) * size_t(bytesPerPixel)];
        if (bytesPerPixel == 1) {
          out[0] = uint8_t(sum[0] / 4 + 0.5f);
        } else {
          for (int c = 0; c < 3; ++c) out[c] = fromLinear(sum[c] / weight);
          out[3] = uint8_t(sum[3] / 4 + 0.5f);
        }
      }
    }
    result.push_back(std::move(to));
    width = newWidth;
    height = newHeight;
  }
  return result;
}

namespace {

/// The raster with its smaller copies, the rows from the bottom, made larger until they halve evenly.
Pixels withCopies(const Raster& raster) {
  // Rounds up to multiples of 4, enough for the two halvings of three copies: 162 x 95 becomes 164
  // x 96, then 82 x 48 and 41 x 24. The added pixels lie right and on top, see-through.
  const glm::ivec2 size = (glm::ivec2(raster.width, raster.height) + 3) / 4 * 4;
  std::vector<uint8_t> pixels(size_t(size.x) * size_t(size.y) * 4);
  for (int row = 0; row < raster.height; ++row) {
    std::copy_n(&raster.pixels[size_t(raster.height - 1 - row) * size_t(raster.width) * 4], size_t(raster.width) * 4,
                &pixels[size_t(row) * size_t(size.x) * 4]);
  }
  constexpr int WidestSeenSmall = 512;  // what fills the screen is never drawn much smaller
  const int copies = size.x > WidestSeenSmall ? 1 : Copies;
  return {PixelFormat::Colour, size.x, size.y, smallerCopies(std::move(pixels), size.x, size.y, 4, copies)};
}

/// Whether nothing shows through the sprite's rectangle, with a pixel around it that mixes in at its edge.
bool isOpaque(const Art& art, const PixelView& pixels) {
  // Bleed starts with left and bottom, which fits rows counted from the bottom. With a bleed of 10
  // at 1.35 the rectangle starts at 13.5, so the test starts at pixel 12.
  const glm::ivec2 low = glm::ivec2(glm::floor(glm::vec2(art.bleed) * art.scale)) - 1;
  const glm::ivec2 high = glm::ivec2(glm::ceil((glm::vec2(art.bleed) + art.size) * art.scale)) + 1;
  // The size before padding, so that the added pixels aren't judged; the step from row to row
  // below still needs the padded width.
  const glm::ivec2 size = pixelsOf(art);
  for (int y = std::max(low.y, 0); y < std::min(high.y, size.y); ++y) {
    for (int x = std::max(low.x, 0); x < std::min(high.x, size.x); ++x) {
      if (uint8_t(pixels.levels[0][size_t(y * pixels.width + x) * 4 + 3]) < 255) return false;
    }
  }
  return true;
}

}  // namespace

void buildAtlas(const std::string& name, const std::vector<NamedArt>& drawings, const Bundle* before,
                BundleWriter& writer, std::vector<std::string>& problems) {
  std::vector<PackedSprite> sprites;
  for (const NamedArt& drawing : drawings) {
    // Problems are gathered for each drawing, so a broken one is skipped and the others still get
    // packed and checked.
    std::vector<std::string> own;
    const Art art = expandArt(drawing.source, own);
    const std::string source = sourceOf(art);
    const glm::ivec2 size = pixelsOf(art);
    std::string packed;
    if (std::max(size.x, size.y) > LargestSide) own.push_back("too large for a texture; give it a smaller scale");
    if (own.empty() && before) packed = before->bytesOf("picture", source);
    if (own.empty() && packed.empty()) {
      // Colours are spread before the copies are made, so the smaller ones average the borrowed
      // colours too.
      Raster raster = renderArt(art, own);
      spreadColours(raster);
      packed = packPixels(withCopies(raster));
    }
    for (const std::string& text : own) problems.push_back(drawing.name + ".svg: " + text);
    if (!own.empty()) continue;
    // Opacity is read from the packed bytes, as a picture taken over has no raster. This has to
    // happen before they are moved into the writer.
    sprites.push_back(
        {drawing.name, source, size, art.size, art.bleed, art.border, isOpaque(art, unpackPixels(packed))});
    writer.add("picture", source, std::move(packed));
  }
  writer.add("atlas", name, packAtlas(sprites));
}
