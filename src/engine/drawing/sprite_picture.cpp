#include "engine/drawing/sprite_picture.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "engine/drawing/assets.h"
#include "engine/drawing/backend.h"
#include "engine/log/log.h"

namespace {

constexpr glm::ivec2 PageSize(512, 512);  // small: a screen rarely fills its last one
constexpr int Levels = 3;                 // a page and its smaller copies
constexpr int Gap = 4;                    // between pictures, so that their smallest copies do not mix
constexpr int LargestShare = 16;          // what fills more than this part of a page gets a texture of its own
constexpr uint64_t FramesUntilIdle = 600;

uint64_t frame = 0;

/// A page with anything in it: each picture brings the empty room around it along.
PixelView newPage() {
  PixelView pixels;
  pixels.width = PageSize.x;
  pixels.height = PageSize.y;
  pixels.levels.resize(Levels);
  return pixels;
}

Pixels withEmptyRoomAround(const PixelView& pixels) {
  Pixels result{pixels.format, pixels.width + 2 * Gap, pixels.height + 2 * Gap, {}};
  for (size_t level = 0; level < pixels.levels.size(); ++level) {
    const size_t row = size_t(pixels.width >> level) * 4, room = size_t(Gap >> level), wide = row + 2 * room * 4;
    auto& to = result.levels.emplace_back(wide * size_t(result.height >> level));
    for (size_t y = 0; y < size_t(pixels.height >> level); ++y) {
      std::memcpy(&to[(y + room) * wide + room * 4], pixels.levels[level].data() + y * row, row);
    }
  }
  return result;
}

}  // namespace

/// A texture with pictures in rows. Once it is gone its pictures look for a new place.
struct SpritePicture::Page {
  struct Row {
    int y, height, end;
  };
  std::shared_ptr<Texture> texture;
  uint32_t backend = drawingBackendNumber();
  uint64_t lastShown = frame;
  std::vector<Row> rows;

  bool isThere() const { return texture && backend == drawingBackendNumber(); }

  /// The bottom left corner of free room: in the lowest row that is high enough, else in a new one.
  std::optional<glm::ivec2> findRoom(glm::ivec2 size) {
    Row* best = nullptr;
    for (Row& row : rows) {
      if (row.height < size.y || row.end + size.x + Gap > PageSize.x) continue;
      if (!best || row.height < best->height) best = &row;
    }
    const int top = rows.empty() ? Gap : rows.back().y + rows.back().height + Gap;
    const bool roomAbove = top + size.y + Gap <= PageSize.y;
    if (roomAbove && (!best || best->height > size.y * 3 / 2)) best = &rows.emplace_back(Row{top, size.y, Gap});
    if (!best) return {};
    const glm::ivec2 corner(best->end, best->y);
    best->end += size.x + Gap;
    return corner;
  }
};

class PicturePages {
 public:
  using Page = SpritePicture::Page;

  std::pair<std::shared_ptr<Page>, glm::ivec2> findRoom(glm::ivec2 size) {
    for (const auto& page : _pages) {
      if (!page->isThere()) continue;
      if (auto corner = page->findRoom(size)) return {page, *corner};
    }
    auto page = std::make_shared<Page>();
    page->texture = std::make_shared<Texture>(newPage());
    _pages.push_back(page);
    return {page, page->findRoom(size).value()};
  }
  std::shared_ptr<Page> addAlone(const PixelView& pixels) {
    auto page = std::make_shared<Page>();
    page->texture = std::make_shared<Texture>(pixels);
    page->rows = {{0, PageSize.y, PageSize.x}};  // full
    return _pages.emplace_back(page);
  }
  void tidy() {
    std::erase_if(_pages, [](const std::shared_ptr<Page>& page) {
      const bool idle = page->lastShown + FramesUntilIdle < frame || !page->isThere();
      if (idle) page->texture.reset();
      return idle;
    });
  }

 private:
  std::vector<std::shared_ptr<Page>> _pages;
};

namespace {
PicturePages& pages() {
  static auto* pages = new PicturePages();  // never destroyed: static places may still hold pictures
  return *pages;
}
}  // namespace

SpritePicture::SpritePicture(glm::ivec2 size, std::function<std::string()> unpack)
    : _size(size), _unpack(std::move(unpack)) {}

SpritePicture::SpritePicture(const Pixels& pixels)
    : SpritePicture({pixels.width, pixels.height}, [packed = packPixels(pixels)] { return packed; }) {}

TexturePart SpritePicture::part() const {
  if (!_page || !_page->isThere()) place();
  _page->lastShown = frame;
  return {_page->texture, _min, _max};
}

std::shared_ptr<const Texture> SpritePicture::alone() const {
  const std::string bytes = _unpack();
  return bytes.empty() ? nullptr : std::make_shared<const Texture>(unpackPixels(bytes));
}

void SpritePicture::place() const {
  static const Pixels nothing{.width = 1, .height = 1, .levels = {{0, 0, 0, 0}}};
  const std::string bytes = _unpack();
  PixelView pixels(nothing);
  guarded("A picture", [&] {
    if (!bytes.empty()) pixels = unpackPixels(bytes);
  });
  const glm::ivec2 size(pixels.width, pixels.height);
  const bool isLarge =
      size.x * size.y * LargestShare > PageSize.x * PageSize.y || glm::any(glm::greaterThan(size + 2 * Gap, PageSize));
  const bool fits = pixels.format == PixelFormat::Colour && pixels.levels.size() == Levels && size % 4 == glm::ivec2(0);
  const bool alone = isLarge || !fits;
  glm::ivec2 corner(0), whole = size;
  if (alone) {
    _page = pages().addAlone(pixels);
  } else {
    whole = PageSize;
    std::tie(_page, corner) = pages().findRoom(size);
    _page->texture->update(corner - Gap, withEmptyRoomAround(pixels));
  }
  _min = glm::vec2(corner) / glm::vec2(whole);
  _max = glm::vec2(corner + glm::min(_size, size)) / glm::vec2(whole);
}

void tidyPicturePages() {
  ++frame;
  pages().tidy();
}
