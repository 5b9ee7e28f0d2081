#include "packer/font_builder.h"

#include <hb-subset.h>
#include <hb.h>

#include <atomic>
#include <filesystem>
#include <set>
#include <thread>

#include "engine/files/files.h"
#include "engine/text/font.h"
#include "packer/atlas_builder.h"

namespace {

constexpr int PageWidth = 1024, Gap = 1;

std::string findFontFile(const std::string& name) {
  for (const char* folder : {"/usr/share/fonts/truetype/", "/usr/share/fonts/opentype/", "/usr/local/share/fonts/"}) {
    if (std::filesystem::exists(folder + name)) return folder + name;
  }
  return {};
}

/// The part of a font file that the given characters need, their joined and alternate forms included.
std::string subsetFont(const std::string& bytes, int index, const std::set<char32_t>& characters) {
  hb_blob_t* blob = hb_blob_create(bytes.data(), unsigned(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, unsigned(index));
  hb_subset_input_t* input = hb_subset_input_create_or_fail();
  hb_set_t* wanted = hb_subset_input_unicode_set(input);
  for (char32_t character : characters) hb_set_add(wanted, character);
  hb_face_t* part = hb_subset_or_fail(face, input);
  std::string result;
  if (part) {
    hb_blob_t* written = hb_face_reference_blob(part);
    unsigned size = 0;
    const char* data = hb_blob_get_data(written, &size);
    result.assign(data, size);
    hb_blob_destroy(written);
    hb_face_destroy(part);
  }
  hb_subset_input_destroy(input);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  return result;
}

struct Drawn {
  size_t face;
  uint32_t glyph;
  GlyphPicture picture;
};

/// One letter takes milliseconds, so all cores draw.
std::vector<GlyphPicture> drawAll(const std::string& fontBytes, unsigned count) {
  std::vector<GlyphPicture> pictures(count);
  std::atomic<unsigned> next = 0;
  auto work = [&] {
    GlyphDrawer drawer(fontBytes, 0);
    for (unsigned glyph; (glyph = next++) < count;) pictures[glyph] = drawer.draw(glyph);
  };
  std::vector<std::thread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) workers.emplace_back(work);
  for (std::thread& worker : workers) worker.join();
  return pictures;
}

/// Lays the pictures into pages of one width, in rows of falling height.
void layPages(std::vector<Drawn>& drawn, PackedFont& font) {
  constexpr int PageHeight = 1024;
  std::stable_sort(drawn.begin(), drawn.end(),
                   [](const Drawn& a, const Drawn& b) { return a.picture.height > b.picture.height; });
  int x = 0, y = 0, row = 0;
  std::vector<uint8_t> page;
  struct Placed {
    size_t face, glyph;
    int y, height;
  };
  std::vector<Placed> onPage;  // rows count from the top until the page's height is known
  auto finish = [&] {
    int height = std::min(PageHeight, (y + row + 7) / 8 * 8);
    std::vector<uint8_t> turned;
    for (int line = height - 1; line >= 0; --line) {
      turned.insert(turned.end(), page.begin() + std::ptrdiff_t(line) * PageWidth,
                    page.begin() + std::ptrdiff_t(line + 1) * PageWidth);
    }
    for (const Placed& placed : onPage) {
      Glyph& glyph = font.faces[placed.face].glyphs[placed.glyph].second;
      glyph.textureMin.y = float(height - placed.y - placed.height) / float(height);
      glyph.textureMax.y = float(height - placed.y) / float(height);
    }
    font.pages.push_back(
        {PixelFormat::Field, PageWidth, height, smallerCopies(std::move(turned), PageWidth, height, 1, 3)});
    onPage.clear();
  };
  for (const Drawn& letter : drawn) {
    const GlyphPicture& picture = letter.picture;
    if (x + picture.width > PageWidth) x = 0, y += row + Gap, row = 0;
    if (y + picture.height > PageHeight && !page.empty()) finish(), page.clear(), x = y = row = 0;
    if (page.empty()) page.assign(size_t(PageWidth) * PageHeight, 0);
    for (int line = 0; line < picture.height; ++line) {
      std::copy_n(picture.field.begin() + std::ptrdiff_t(line) * picture.width, picture.width,
                  page.begin() + std::ptrdiff_t(y + line) * PageWidth + x);
    }
    auto& glyphs = font.faces[letter.face].glyphs;
    onPage.push_back({letter.face, glyphs.size(), y, picture.height});
    glyphs.push_back({letter.glyph, Glyph{.page = int(font.pages.size()),
                                          .textureMin = {float(x) / PageWidth, 0},
                                          .textureMax = {float(x + picture.width) / PageWidth, 0},
                                          .low = {picture.left, picture.top - picture.height},
                                          .high = {picture.left + picture.width, picture.top}}});
    x += picture.width + Gap;
    row = std::max(row, picture.height);
  }
  if (!onPage.empty()) finish();
}

}  // namespace

std::string buildFont(const Json& recipe, const std::u32string& characters, std::vector<std::string>& problems) {
  std::set<char32_t> missing(characters.begin(), characters.end());
  missing.erase('\n');
  PackedFont font;
  std::vector<Drawn> drawn;
  for (const Json& given : memberOf(recipe, "faces")) {
    std::string name = readText(given, "file"), path = findFontFile(name);
    int index = int(readInteger(given, "index"));
    auto bytes = path.empty() ? std::nullopt : readFile(path);
    if (!bytes) {
      problems.push_back("font file " + name + " is not installed");
      continue;
    }
    hb_blob_t* blob = hb_blob_create(bytes->data(), unsigned(bytes->size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, unsigned(index));
    hb_set_t* has = hb_set_create();
    hb_face_collect_unicodes(face, has);
    std::set<char32_t> own;
    for (char32_t character : missing) {
      if (hb_set_has(has, character)) own.insert(character);
    }
    for (char32_t character : own) missing.erase(character);
    own.insert(' ');
    hb_set_destroy(has);
    hb_face_destroy(face);
    hb_blob_destroy(blob);

    std::string part = subsetFont(*bytes, index, own);
    if (part.empty()) {
      problems.push_back("font file " + name + " can't be cut down");
      continue;
    }
    hb_blob_t* partBlob = hb_blob_create(part.data(), unsigned(part.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* partFace = hb_face_create(partBlob, 0);
    unsigned glyphs = hb_face_get_glyph_count(partFace);
    hb_face_destroy(partFace);
    hb_blob_destroy(partBlob);
    size_t faceIndex = font.faces.size();
    font.faces.push_back({part, 0, {}});
    std::vector<GlyphPicture> pictures = drawAll(part, glyphs);
    for (uint32_t glyph = 0; glyph < glyphs; ++glyph) {
      if (pictures[glyph].width > 0) {
        drawn.push_back({faceIndex, glyph, std::move(pictures[glyph])});
      } else {
        font.faces.back().glyphs.push_back({glyph, Glyph{}});
      }
    }
  }
  for (char32_t character : missing) {
    if (character > 0x20 && character != 0xFFFD)
      problems.push_back("no face has the character " + std::to_string(uint32_t(character)));
  }
  for (const Json& given : memberOf(recipe, "others")) {
    if (std::string path = findFontFile(readText(given, "file")); !path.empty()) {
      font.others.emplace_back(path, int(readInteger(given, "index")));
    }
  }
  layPages(drawn, font);
  return font.write();
}
