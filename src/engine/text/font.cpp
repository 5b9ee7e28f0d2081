/*
 * Turns letter outlines into small distance fields, keeps them on texture pages and finds them by
 * face and glyph number. A packed font brings faces and finished pages; further faces are opened
 * from the machine's files when no earlier one has a character. A glyph without a picture is asked
 * for once, drawn with FreeType on a worker thread, and put on a page through the main queue,
 * while the caller gets null. Each such addition changes the font's version. Glyph maps and pages
 * have no lock, so the worker must leave them alone.
 */
#include "engine/text/font.h"

#include <ft2build.h>
#include <hb-ot.h>

#include <cmath>
#include <condition_variable>
#include <deque>
#include <set>
#include <thread>
#include <unordered_map>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include FT_OUTLINE_H

#include "engine/data/bytes.h"
#include "engine/log/log.h"
#include "engine/time/main_queue.h"

// --- drawing a letter ---

namespace {

/// Letters are drawn this much larger and measured there: far faster than distances to the outline's curves. Odd, so
/// that a small pixel lies in the middle of each texel.
constexpr int Fineness = 3;
// Means nothing found yet. It is finite because the difference of two infinities would be NaN,
// while two of these cancel out and leave a border halfway between their places.
constexpr float Far = 1e10f;

/// Replaces each value by the smallest of value + squared distance over the line: the lower hull of one parabola a
/// place, after Felzenszwalb and Huttenlocher.
void spreadAlong(float* line, int count, int step, std::vector<float>& values, std::vector<int>& roots,
                 std::vector<float>& borders) {
  // A copy, since the line is overwritten below while its old values are still needed.
  for (int i = 0; i < count; ++i) values[size_t(i)] = line[i * step];
  // Where b's parabola starts to lie below a's: with equal values at places 2 and 6 it is (36 - 4)
  // / 8 = 4, the middle. Needs a < b.
  auto meeting = [&](int a, int b) {
    return (values[size_t(b)] - values[size_t(a)] + float(b * b - a * a)) / float(2 * (b - a));
  };
  int last = 0;
  roots[0] = 0, borders[0] = -Far, borders[1] = Far;
  for (int i = 1; i < count; ++i) {
    // If the new parabola takes over at or before the place where the last one began, the last one
    // is nowhere the lowest and is dropped; the border is then measured against the one before.
    float border = meeting(roots[size_t(last)], i);
    while (last > 0 && border <= borders[size_t(last)]) border = meeting(roots[size_t(--last)], i);
    roots[size_t(++last)] = i;
    borders[size_t(last)] = border, borders[size_t(last) + 1] = Far;
  }
  // Borders rise from left to right, so root only moves forwards and the whole line takes linear
  // time.
  for (int i = 0, root = 0; i < count; ++i) {
    while (borders[size_t(root) + 1] < float(i)) ++root;
    const int place = roots[size_t(root)];
    line[i * step] = values[size_t(place)] + float((i - place) * (i - place));
  }
}

// Columns first, then rows: the squares of both directions add up. A place 3 below and 4 beside
// the nearest point gets 9 in the first pass and 9 + 16 = 25 in the second.
void spread(std::vector<float>& squares, int width, int height) {
  const size_t longest = size_t(std::max(width, height)) + 1;
  // One border more than there are roots, for the closing one behind the last root.
  std::vector<float> values(longest), borders(longest + 1);
  std::vector<int> roots(longest);
  for (int x = 0; x < width; ++x) spreadAlong(&squares[size_t(x)], height, width, values, roots, borders);
  for (int y = 0; y < height; ++y) spreadAlong(&squares[size_t(y) * size_t(width)], width, 1, values, roots, borders);
}

}  // namespace

struct GlyphDrawer::Handles {
  FT_Library library = nullptr;
  FT_Face face = nullptr;
};

// The thickening is given in ems. Times Em it is in texels, and 127.5 for each Spread of them is
// the scale that draw uses, so adding the shift to each value moves the letter's edge outwards by
// that distance.
GlyphDrawer::GlyphDrawer(std::string_view fontBytes, int index, float fatter)
    : _handles(std::make_unique<Handles>()), _shift(int(std::lround(fatter * Font::Em / Font::Spread * 127.5f))) {
  if (FT_Init_FreeType(&_handles->library)) throw std::runtime_error("letters can't be drawn");
  // FreeType reads from these bytes without copying them, so they must outlive the drawer.
  if (FT_New_Memory_Face(_handles->library, reinterpret_cast<const FT_Byte*>(fontBytes.data()),
                         FT_Long(fontBytes.size()), index, &_handles->face)) {
    // The destructor doesn't run when a constructor throws, so the library is released here.
    FT_Done_FreeType(_handles->library);
    throw std::runtime_error("a font file can't be read");
  }
  FT_Set_Pixel_Sizes(_handles->face, 0, FT_UInt(Font::Em) * Fineness);
}

GlyphDrawer::~GlyphDrawer() {
  FT_Done_Face(_handles->face);
  FT_Done_FreeType(_handles->library);
}

// Gives an empty picture for a glyph that can't be loaded, has no outline, such as a space, or is
// too large.
GlyphPicture GlyphDrawer::draw(uint32_t glyph) {
  FT_Face face = _handles->face;
  GlyphPicture picture;
  if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return picture;
  if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE || face->glyph->outline.n_points == 0) return picture;
  // Outline units are 64ths of a fine pixel, so this is 480 texels each way. It is checked before
  // rendering, which would need memory for the whole bitmap.
  constexpr FT_Pos Largest = 480 * 64 * Fineness;  // a damaged file may ask for miles
  FT_BBox box;
  FT_Outline_Get_CBox(&face->glyph->outline, &box);
  if (box.xMax - box.xMin > Largest || box.yMax - box.yMin > Largest) return picture;
  if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL)) return picture;

  // The texels around the letter, with room for the whole field.
  const FT_Bitmap& fine = face->glyph->bitmap;
  const int left = face->glyph->bitmap_left, top = face->glyph->bitmap_top;
  // Rounds down below zero too, where integer division would not: -4 gives -2, not -1. Negating
  // before and after rounds up instead, so a top of 10 becomes 4, and the box never cuts into the
  // letter.
  auto texel = [](int place) { return int(std::floor(float(place) / Fineness)); };
  picture.left = texel(left) - Font::Spread;
  picture.top = -texel(-top) + Font::Spread;
  picture.width = -texel(-left - int(fine.width)) + Font::Spread - picture.left;
  picture.height = picture.top - texel(top - int(fine.rows)) + Font::Spread;

  // Squared distances to the letter and to what is around it; half covered pixels lie on the edge.
  const int width = picture.width * Fineness, height = picture.height * Fineness;
  // At first there is no letter anywhere and ground everywhere; the loop enters only pixels with
  // some cover.
  std::vector<float> toLetter(size_t(width) * size_t(height), Far), toGround(toLetter.size(), 0);
  for (int row = 0; row < int(fine.rows); ++row) {
    for (int column = 0; column < int(fine.width); ++column) {
      const float covered = float(fine.buffer[std::ptrdiff_t(row) * fine.pitch + column]) / 255;
      if (covered == 0) continue;
      // From the bitmap's corner to the field's, with y counted downwards.
      const int x = left + column - picture.left * Fineness, y = picture.top * Fineness - top + row;
      const size_t place = size_t(y) * size_t(width) + size_t(x);
      // A pixel covered by a quarter lies 0.25 outside the edge, one covered by three quarters
      // 0.25 inside. Full cover says nothing about how near the ground is, so it gets Far and the
      // spreading finds the distance.
      const float out = std::max(0.0f, 0.5f - covered), in = std::max(0.0f, covered - 0.5f);
      toLetter[place] = out * out;
      toGround[place] = covered == 1 ? Far : in * in;
    }
  }
  spread(toLetter, width, height);
  spread(toGround, width, height);

  picture.field.reserve(size_t(picture.width) * size_t(picture.height));
  for (int row = 0; row < picture.height; ++row) {
    for (int column = 0; column < picture.width; ++column) {
      // The middle pixel of the texel's three by three: texel 2 covers pixels 6 to 8 and reads 7.
      const size_t place =
          size_t(row * Fineness + Fineness / 2) * size_t(width) + size_t(column * Fineness + Fineness / 2);
      // Positive inside the letter, negative outside. The edge becomes 127.5, a distance of Spread
      // texels inside 255 and the same outside 0; beyond that the value is clamped.
      const float inside = std::sqrt(toGround[place]) - std::sqrt(toLetter[place]);
      const float value = 127.5f + inside / float(Fineness * Font::Spread) * 127.5f;
      picture.field.push_back(uint8_t(std::clamp(int(std::lround(value)) + _shift, 0, 255)));
    }
  }
  return picture;
}

// --- packing ---

std::string PackedFont::write() const {
  // Font's constructor reads the fields back in exactly this order and with these widths, so both
  // must change together.
  ByteWriter writer;
  writer.write(uint32_t(faces.size()));
  for (const Face& face : faces) {
    writer.write(int32_t(face.index));
    writer.writeText(face.bytes);
    writer.writeList(face.glyphs);
  }
  writer.write(uint32_t(pages.size()));
  for (const Pixels& page : pages) {
    writer.write(uint32_t(page.width));
    writer.write(uint32_t(page.height));
    writer.write(uint32_t(page.levels.size()));
    for (const auto& level : page.levels) writer.writeList(level);
  }
  writer.write(uint32_t(others.size()));
  for (const FontOnMachine& other : others) {
    writer.writeText(other.file);
    writer.write(int32_t(other.index));
    writer.write(other.fatter);
  }
  return writer.bytes;
}

// --- the font ---

namespace {
// Counted across all fonts, so that a change of font shows as a new number too.
uint32_t versions = 0;
std::shared_ptr<const Font>& theDefaultFont() {
  // Never deleted, so the font and its textures are not destroyed among the other statics at exit.
  static auto* font = new std::shared_ptr<const Font>();
  return *font;
}
TextSpacing theDefaultSpacing;
}  // namespace

/// One font file, in memory or mapped, with the letters that have been drawn from it.
struct Font::Face {
  hb_blob_t* file;
  int index;
  float fatter;
  hb_font_t* shaper;
  float unitsPerEm;
  // Filled by the constructor and on the main queue; the worker reads only the file, index and
  // thickening.
  std::unordered_map<uint32_t, Glyph> glyphs;
  // Glyphs handed to the worker, so that a letter wanted in every frame is drawn once.
  std::set<uint32_t> asked;

  // Takes over the caller's reference to the file and gives it up in the destructor.
  Face(hb_blob_t* file, int index, float fatter = 0) : file(file), index(index), fatter(fatter) {
    hb_face_t* face = hb_face_create(file, unsigned(index));
    unitsPerEm = float(std::max(1u, hb_face_get_upem(face)));
    shaper = hb_font_create(face);
    // The shaper holds a reference of its own to the face.
    hb_face_destroy(face);
  }
  Face(const Face&) = delete;
  ~Face() {
    hb_font_destroy(shaper);
    hb_blob_destroy(file);
  }
  std::string_view bytes() const {
    unsigned size = 0;
    const char* data = hb_blob_get_data(file, &size);
    return {data, size};
  }
};

/// The pictures of all letters; the last page takes those that are made while the game runs. Shared with the worker's
/// answers, which may come after the font is gone.
struct Font::Pages {
  std::vector<std::shared_ptr<Texture>> textures;
  std::vector<std::shared_ptr<const Texture>> shown;
  uint32_t version = ++versions;
  int room = -1;  // the page that takes new letters
  glm::ivec2 next{0};
  int rowHeight = 0;
  static constexpr int Size = 512;

  Glyph add(const GlyphPicture& picture) {
    // An empty glyph results when there is nothing to show or no page could hold it.
    if (picture.width == 0 || picture.width > Size || picture.height > Size) return {};
    // Letters stand in rows as high as their tallest one. At x = 500 a picture 20 wide would end
    // at 520, past 512, so it begins the next row.
    if (room < 0 || next.x + picture.width > Size) next = {0, next.y + rowHeight}, rowHeight = 0;
    // Since room starts at -1, the first new letter opens a page of its own and packed pages stay
    // as they are.
    if (room < 0 || next.y + picture.height > Size) {
      room = int(textures.size());
      textures.push_back(std::make_shared<Texture>(
          Pixels{PixelFormat::Field, Size, Size, {std::vector<uint8_t>(size_t(Size) * Size)}}));
      shown.push_back(textures.back());
      next = {0, 0};
    }
    Pixels part{PixelFormat::Field, picture.width, picture.height, {{}}};
    // The field's rows run from the top down and are turned over here, so that textureMin belongs
    // to the glyph's low corner.
    for (int row = picture.height - 1; row >= 0; --row) {
      auto start = picture.field.begin() + std::ptrdiff_t(row) * picture.width;
      part.levels[0].insert(part.levels[0].end(), start, start + picture.width);
    }
    textures[size_t(room)]->update(next, part);
    Glyph glyph{.page = room,
                .textureMin = glm::vec2(next) / float(Size),
                .textureMax = glm::vec2(next + glm::ivec2(picture.width, picture.height)) / float(Size),
                .low = {picture.left, picture.top - picture.height},
                .high = {picture.left + picture.width, picture.top}};
    next.x += picture.width;
    rowHeight = std::max(rowHeight, picture.height);
    return glyph;
  }
};

namespace {

/// Draws letters beside the game, one after the other.
class LetterWorker {
 public:
  // Waits for the letter being drawn; those still in the queue are dropped.
  ~LetterWorker() {
    {
      std::lock_guard lock(_mutex);
      _ending = true;
    }
    _changed.notify_all();
    if (_thread.joinable()) _thread.join();
  }
  void ask(std::function<void()> work) {
    std::lock_guard lock(_mutex);
    // The thread starts with the first request, so a game whose letters are all packed has none.
    if (!_thread.joinable()) _thread = std::thread([this] { run(); });
    _work.push_back(std::move(work));
    _changed.notify_all();
  }

 private:
  void run() {
    std::unique_lock lock(_mutex);
    while (!_ending) {
      if (_work.empty()) {
        _changed.wait(lock);
        // Back to the loop's head, because a wake may come from the ending or for no reason at
        // all.
        continue;
      }
      auto work = std::move(_work.front());
      _work.pop_front();
      // Drawing goes on without the lock, so that asking for more letters doesn't have to wait for
      // it.
      lock.unlock();
      guarded("drawing letters", work);
      lock.lock();
    }
  }
  std::mutex _mutex;
  std::condition_variable _changed;
  std::deque<std::function<void()>> _work;
  std::thread _thread;
  bool _ending = false;
};

}  // namespace

Font::Font(std::string_view packed) : _pages(std::make_shared<Pages>()) {
  ByteReader reader(packed);
  auto faces = reader.read<uint32_t>();
  for (uint32_t i = 0; i < faces && i < 32; ++i) {
    auto index = reader.read<int32_t>();
    std::string_view bytes = reader.readText();
    // The font's bytes are copied, so this face doesn't depend on the packed data later on.
    hb_blob_t* file = hb_blob_create(bytes.data(), unsigned(bytes.size()), HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr);
    auto face = std::make_shared<Face>(file, index);
    for (auto& [id, glyph] : reader.readList<std::pair<uint32_t, Glyph>>()) face->glyphs[id] = glyph;
    _faces.push_back(std::move(face));
  }
  auto pages = reader.read<uint32_t>();
  for (uint32_t i = 0; i < pages && i < 64; ++i) {
    PixelView page;
    page.format = PixelFormat::Field;
    page.width = int(reader.read<uint32_t>());
    page.height = int(reader.read<uint32_t>());
    auto levels = reader.read<uint32_t>();
    for (uint32_t level = 0; level < levels && level < 16; ++level) page.levels.push_back(reader.readText());
    if (!page.isWhole()) throw std::runtime_error("a page of letters has the wrong size");
    _pages->textures.push_back(std::make_shared<Texture>(page));
    _pages->shown.push_back(_pages->textures.back());
  }
  auto others = reader.read<uint32_t>();
  for (uint32_t i = 0; i < others && i < 64; ++i) {
    FontOnMachine& other = _others.emplace_back();
    other.file = reader.readText();
    other.index = reader.read<int32_t>();
    other.fatter = reader.read<float>();
  }
  // Faces come before pages in the packed data, so page numbers can be compared only now.
  for (auto& face : _faces) {
    for (auto& [id, glyph] : face->glyphs) {
      if (glyph.page >= int(_pages->shown.size())) throw std::runtime_error("a letter on a page that is not there");
    }
  }
}

Font::~Font() = default;

// Gives the first face that has the character, or -1. Files on the machine are opened one at a
// time, only when all faces so far lack it. Faces are only appended, so numbers given out earlier
// stay valid.
int Font::faceOf(char32_t character) const {
  for (size_t i = 0;; ++i) {
    while (i == _faces.size()) {
      if (_others.empty()) return -1;
      const FontOnMachine other = _others.front();
      // Taken off the list before it is opened, so a file that fails is not tried again.
      _others.erase(_others.begin());
      if (hb_blob_t* file = hb_blob_create_from_file_or_fail(other.file.c_str())) {
        _faces.push_back(std::make_shared<Face>(file, other.index, other.fatter));
      }
    }
    hb_codepoint_t glyph = 0;
    if (hb_font_get_nominal_glyph(_faces[i]->shaper, character, &glyph)) return int(i);
  }
}

// Takes a number that faceOf gave, but not its -1, which would reach outside the list.
hb_font_t* Font::shaper(int face) const { return _faces[size_t(face)]->shaper; }
float Font::unitsPerEm(int face) const { return _faces[size_t(face)]->unitsPerEm; }
const std::shared_ptr<const Texture>& Font::page(int page) const { return _pages->shown[size_t(page)]; }
uint32_t Font::version() const { return _pages->version; }

// Null means that the picture is not there yet; a later call finds it.
const Glyph* Font::glyph(int faceIndex, uint32_t id) const {
  const std::shared_ptr<Face>& face = _faces[size_t(faceIndex)];
  if (auto found = face->glyphs.find(id); found != face->glyphs.end()) return &found->second;
  if (!face->asked.insert(id).second) return nullptr;
  static LetterWorker worker;
  // The face is shared, which keeps its file alive while the worker reads it. The pages are held
  // weakly, so a waiting letter doesn't keep a dropped font's textures.
  worker.ask([face, id, pages = std::weak_ptr(_pages)] {
    if (pages.expired()) return;
    GlyphPicture picture = GlyphDrawer(face->bytes(), face->index, face->fatter).draw(id);
    mainQueue().push([face, id, pages, picture = std::move(picture)] {
      // Asked again, as the font may have gone while the letter was being drawn or was waiting in
      // the queue.
      auto living = pages.lock();
      if (!living) return;
      // Glyphs without a picture are entered too, so they are found from now on instead of giving
      // null forever.
      face->glyphs[id] = living->add(picture);
      living->version = ++versions;
    });
  });
  return nullptr;
}

void setDefaultFont(std::shared_ptr<const Font> font, const TextSpacing& spacing) {
  theDefaultFont() = std::move(font);
  theDefaultSpacing = spacing;
}
const TextSpacing& defaultSpacing() { return theDefaultSpacing; }
// The reference shows whichever font is set later; copy the pointer to hold on to one.
const std::shared_ptr<const Font>& defaultFont() { return theDefaultFont(); }
