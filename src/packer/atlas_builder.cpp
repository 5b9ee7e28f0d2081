#include "packer/atlas_builder.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr int Padding = 4;  // between sprites, so that two smaller copies do not mix them
// Every phone takes pages of this size, and a screen that needs one of them loads no more.
constexpr int PageWidth = 1024, PageHeight = 2048;

/// Gives see-through pixels the colour of their neighbours, or edges would darken where the picture is scaled.
void spreadColours(Raster& raster) {
  auto at = [&](int x, int y) { return &raster.pixels[(size_t(y) * size_t(raster.width) + size_t(x)) * 4]; };
  std::vector<uint8_t> known(size_t(raster.width) * size_t(raster.height));
  for (size_t i = 0; i < known.size(); ++i) known[i] = raster.pixels[i * 4 + 3] > 0;
  for (int pass = 0; pass < Padding; ++pass) {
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

}  // namespace

Raster renderArt(const Art& art, std::vector<std::string>& problems) {
  Raster raster;
  GError* problem = nullptr;
  RsvgHandle* handle =
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(art.svg.data()), art.svg.size(), &problem);
  if (!handle) {
    problems.push_back(std::string("no SVG: ") + problem->message);
    g_error_free(problem);
    return raster;
  }
  glm::vec2 size = (art.size + glm::vec2(art.bleed.x + art.bleed.z, art.bleed.y + art.bleed.w)) * art.scale;
  raster.width = std::max(1, int(std::ceil(size.x)));
  raster.height = std::max(1, int(std::ceil(size.y)));
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, raster.width, raster.height);
  cairo_t* context = cairo_create(surface);
  RsvgRectangle area{0, 0, double(raster.width), double(raster.height)};
  if (!rsvg_handle_render_document(handle, context, &area, &problem)) {
    problems.push_back(std::string("can't be drawn: ") + problem->message);
    g_error_free(problem);
  }
  cairo_surface_flush(surface);
  const uint8_t* data = cairo_image_surface_get_data(surface);
  int stride = cairo_image_surface_get_stride(surface);
  raster.pixels.resize(size_t(raster.width) * size_t(raster.height) * 4);
  for (int y = 0; y < raster.height; ++y) {
    for (int x = 0; x < raster.width; ++x) {
      uint32_t pixel;
      std::memcpy(&pixel, data + std::ptrdiff_t(y) * stride + std::ptrdiff_t(x) * 4, 4);
      uint32_t alpha = pixel >> 24;
      uint8_t* out = &raster.pixels[(size_t(y) * size_t(raster.width) + size_t(x)) * 4];
      for (int c = 0; c < 3; ++c) {
        uint32_t part = pixel >> (16 - 8 * c) & 0xFF;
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
    const std::vector<uint8_t>& from = result.back();
    std::vector<uint8_t> to(size_t(newWidth) * size_t(newHeight) * size_t(bytesPerPixel));
    for (int y = 0; y < newHeight; ++y) {
      for (int x = 0; x < newWidth; ++x) {
        float sum[4] = {0, 0, 0, 0}, weight = 0;
        for (int dy = 0; dy < 2; ++dy) {
          for (int dx = 0; dx < 2; ++dx) {
            int fx = std::min(x * 2 + dx, width - 1), fy = std::min(y * 2 + dy, height - 1);
            const uint8_t* pixel = &from[(size_t(fy) * size_t(width) + size_t(fx)) * size_t(bytesPerPixel)];
            if (bytesPerPixel == 1) {
              sum[0] += pixel[0];
              continue;
            }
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

struct Piece {
  std::string name;
  Art art;
  Raster raster;
  uint32_t page = 0;
  int x = 0, y = 0;  // of its top left corner
};

/// Lays pieces in rows of falling height. Returns the size of each page.
std::vector<glm::ivec2> layOut(std::vector<Piece>& pieces) {
  std::stable_sort(pieces.begin(), pieces.end(),
                   [](const Piece& a, const Piece& b) { return a.raster.height > b.raster.height; });
  size_t area = 0;
  int width = 64;
  for (const Piece& piece : pieces) {
    area += size_t(piece.raster.width + Padding) * size_t(piece.raster.height + Padding);
    while (width < piece.raster.width + 2 * Padding) width *= 2;
  }
  while (width < PageWidth && size_t(width) * size_t(width) < area) width *= 2;  // rather wide than tall

  std::vector<glm::ivec2> pages{{width, 0}};
  int x = Padding, y = Padding, row = 0;
  for (Piece& piece : pieces) {
    const Raster& raster = piece.raster;
    if (x + raster.width + Padding > width) x = Padding, y += row + Padding, row = 0;
    if (y + raster.height + Padding > PageHeight) {
      pages.push_back({width, 0});
      x = y = Padding, row = 0;
    }
    piece.page = uint32_t(pages.size() - 1);
    piece.x = x;
    piece.y = y;
    x += raster.width + Padding;
    row = std::max(row, raster.height);
    pages.back().y = (y + row + Padding + 3) / 4 * 4;
  }
  return pages;
}

}  // namespace

std::string buildAtlas(const std::vector<NamedArt>& drawings, std::vector<std::string>& problems) {
  std::vector<Piece> pieces;
  for (const NamedArt& drawing : drawings) {
    Piece piece{.name = drawing.name, .art = {}, .raster = {}};
    std::vector<std::string> own;
    piece.art = expandArt(drawing.source, own);
    if (own.empty()) piece.raster = renderArt(piece.art, own);
    if (piece.raster.width + 2 * Padding > PageWidth) own.push_back("wider than a page; give it a smaller scale");
    if (piece.raster.height + 2 * Padding > PageHeight) own.push_back("taller than a page; give it a smaller scale");
    for (const std::string& text : own) problems.push_back(drawing.name + ".svg: " + text);
    if (own.empty()) spreadColours(piece.raster);
    pieces.push_back(std::move(piece));
  }
  if (!problems.empty()) return {};

  const std::vector<glm::ivec2> sizes = layOut(pieces);
  std::vector<std::vector<uint8_t>> pages;
  for (glm::ivec2 size : sizes) pages.emplace_back(size_t(size.x) * size_t(size.y) * 4);
  std::vector<PackedSprite> sprites;
  for (const Piece& piece : pieces) {
    const Raster& raster = piece.raster;
    const glm::ivec2 size = sizes[piece.page], low(piece.x, size.y - piece.y - raster.height);
    for (int line = 0; line < raster.height; ++line) {  // textures count their rows from the bottom
      size_t target = size_t(low.y + raster.height - 1 - line) * size_t(size.x) + size_t(low.x);
      std::copy_n(&raster.pixels[size_t(line) * size_t(raster.width) * 4], size_t(raster.width) * 4,
                  &pages[piece.page][target * 4]);
    }
    glm::vec2 whole(size), high(low + glm::ivec2(raster.width, raster.height));
    sprites.push_back({piece.name,
                       piece.page,
                       {glm::vec2(low) / whole, high / whole},
                       piece.art.size,
                       piece.art.bleed,
                       piece.art.border});
  }
  std::vector<Pixels> packed;
  for (size_t i = 0; i < pages.size(); ++i) {
    glm::ivec2 size = sizes[i];
    packed.push_back({PixelFormat::Colour, size.x, size.y, smallerCopies(std::move(pages[i]), size.x, size.y, 4, 3)});
  }
  return packAtlas(sprites, packed);
}
