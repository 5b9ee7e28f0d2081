/*
 * Turns font recipes into packed fonts that hold cut-down font files and pages of drawn letters.
 * `orderFonts` collects the characters that each font must cover, and `buildFont` hands them out
 * to the recipe's faces in turn. For each face it cuts the file down, draws the glyphs from the
 * uncut file and keeps the pictures until all faces are done; then `layPages` sets them into
 * shared pages. Glyphs go by their numbers in the cut-down part; the file's own numbers serve only
 * for drawing.
 */
#include "packer/font_builder.h"

#include <hb-subset.h>
#include <hb.h>

#include <atomic>
#include <filesystem>
#include <set>
#include <thread>

#include "engine/text/text_layout.h"
#include "packer/atlas_builder.h"

namespace {

constexpr int PageWidth = 1024, Gap = 1;

// The first folder that has the file wins. An empty result means that it was not found; an empty
// name ends there too, since a folder is no regular file.
std::string findFontFile(const std::string& name) {
  for (const char* folder : {"/usr/share/fonts/truetype/", "/usr/share/fonts/opentype/", "/usr/local/share/fonts/"}) {
    if (std::filesystem::is_regular_file(folder + name)) return folder + name;
  }
  return {};
}

/// A font file on this machine, opened without reading it whole.
class FontFile {
 public:
  // The face is made from the blob, so `_file` must stay declared before `_face`: members are set
  // up in that order.
  FontFile(const std::string& path, int index)
      : _file(hb_blob_create_from_file(path.c_str())), _face(hb_face_create(_file, unsigned(index))) {}
  // A copy would release the same two HarfBuzz objects a second time.
  FontFile(const FontFile&) = delete;
  ~FontFile() {
    hb_face_destroy(_face);
    hb_blob_destroy(_file);
  }
  hb_face_t* face() const { return _face; }
  unsigned countFaces() const { return hb_face_count(_file); }
  // The view points into the blob and is good only as long as this object lives.
  std::string_view bytes() const {
    unsigned size = 0;
    const char* data = hb_blob_get_data(_file, &size);
    return {data, size};
  }
  /// Those of the characters that it has.
  std::set<char32_t> among(const std::set<char32_t>& characters) const {
    std::set<char32_t> own;
    hb_set_t* has = hb_set_create();
    hb_face_collect_unicodes(_face, has);
    for (char32_t character : characters) {
      if (hb_set_has(has, character)) own.insert(character);
    }
    hb_set_destroy(has);
    return own;
  }

 private:
  hb_blob_t* _file;
  hb_face_t* _face;
};

/// What setting type needs of a font file for the given characters, their joined and alternate forms included. The
/// outlines stay behind: the letters are drawn here.
struct FontPart {
  std::string bytes;
  std::vector<uint32_t> glyphs;  ///< the file's numbers of the part's glyphs
};
// HarfBuzz follows the layout rules from the given characters to the glyphs they can turn into,
// and numbers what is left anew from 0. When the cut fails, `bytes` stays empty, which is how
// `buildFont` notices it.
FontPart cutDown(hb_face_t* face, const std::set<char32_t>& characters) {
  FontPart part;
  hb_subset_input_t* input = hb_subset_input_create_or_fail();
  hb_subset_input_set_flags(input, HB_SUBSET_FLAGS_NO_HINTING | HB_SUBSET_FLAGS_NOTDEF_OUTLINE);
  for (char32_t character : characters) hb_set_add(hb_subset_input_unicode_set(input), character);
  hb_set_t* dropped = hb_subset_input_set(input, HB_SUBSET_SETS_DROP_TABLE_TAG);
  for (const char* table : {"glyf", "loca", "CFF ", "VORG", "vhea", "vmtx", "BASE", "post"}) {
    hb_set_add(dropped, hb_tag_from_string(table, 4));
  }
  hb_set_t* names = hb_subset_input_set(input, HB_SUBSET_SETS_NAME_ID);
  hb_set_clear(names);  // a part must not bear the font's own
  for (hb_ot_name_id_t notice : {HB_OT_NAME_ID_COPYRIGHT, HB_OT_NAME_ID_LICENSE, HB_OT_NAME_ID_LICENSE_URL}) {
    hb_set_add(names, notice);
  }
  hb_set_t* features = hb_subset_input_set(input, HB_SUBSET_SETS_LAYOUT_FEATURE_TAG);
  for (const char* unused : {"locl", "vert", "vrt2", "valt"}) {  // they double the letters of Chinese faces
    hb_set_del(features, hb_tag_from_string(unused, 4));
  }
  hb_subset_plan_t* plan = hb_subset_plan_create_or_fail(face, input);
  hb_face_t* cut = plan ? hb_subset_plan_execute_or_fail(plan) : nullptr;
  if (cut) {
    hb_blob_t* written = hb_face_reference_blob(cut);
    unsigned size = 0;
    const char* data = hb_blob_get_data(written, &size);
    part.bytes.assign(data, size);
    hb_blob_destroy(written);
    // The mapping belongs to the plan, so it is read before the plan is destroyed. If the part's
    // glyph 5 was glyph 812 in the file, glyphs[5] becomes 812.
    const hb_map_t* old = hb_subset_plan_new_to_old_glyph_mapping(plan);
    part.glyphs.resize(hb_face_get_glyph_count(cut));
    for (uint32_t glyph = 0; glyph < part.glyphs.size(); ++glyph) part.glyphs[glyph] = hb_map_get(old, glyph);
    hb_face_destroy(cut);
  }
  hb_subset_plan_destroy(plan);
  hb_subset_input_destroy(input);
  return part;
}

struct Drawn {
  size_t face;
  uint32_t glyph;
  GlyphPicture picture;
};

/// Draws the letters on all cores.
std::vector<GlyphPicture> drawAll(std::string_view file, int index, float fatter, const std::vector<uint32_t>& glyphs) {
  std::vector<GlyphPicture> pictures(glyphs.size());
  // Threads draw the next number from this counter, so each glyph is taken once and each thread
  // writes to slots of its own; no lock is needed. A slow glyph holds up only the thread that has
  // it.
  std::atomic<size_t> next = 0;
  auto work = [&] {
    GlyphDrawer drawer(file, index, fatter);
    for (size_t i; (i = next++) < glyphs.size();) pictures[i] = drawer.draw(glyphs[i]);
  };
  std::vector<std::thread> workers;
  // The standard lets hardware_concurrency() return 0 when it can't tell; one worker must still
  // run.
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) workers.emplace_back(work);
  for (std::thread& worker : workers) worker.join();
  return pictures;
}

/// Lays the pictures into pages of one width, in rows of falling height.
void layPages(std::vector<Drawn>& drawn, PackedFont& font) {
  constexpr int PageHeight = 1024;
  // With heights falling, the first picture of a row is its tallest. If that one fits above the
  // page's lower edge, so do all that follow in the row.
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
    // Cuts the page to its used rows, rounded up to a multiple of 8: 300 used rows give 304.
    int height = std::min(PageHeight, (y + row + 7) / 8 * 8);
    std::vector<uint8_t> turned;
    for (int line = height - 1; line >= 0; --line) {
      turned.insert(turned.end(), page.begin() + std::ptrdiff_t(line) * PageWidth,
                    page.begin() + std::ptrdiff_t(line + 1) * PageWidth);
    }
    for (const Placed& placed : onPage) {
      Glyph& glyph = font.faces[placed.face].glyphs[placed.glyph].second;
      // Lines are stored bottom up, so y is turned as well. On a page 304 high, a picture 40 high
      // at y = 0 spans 264/304 to 1.
      glyph.textureMin.y = float(height - placed.y - placed.height) / float(height);
      glyph.textureMax.y = float(height - placed.y) / float(height);
    }
    font.pages.push_back(
        {PixelFormat::Field, PageWidth, height, smallerCopies(std::move(turned), PageWidth, height, 1, 3)});
    onPage.clear();
  };
  for (const Drawn& letter : drawn) {
    const GlyphPicture& picture = letter.picture;
    // At x = 1000 a picture 30 wide would end at 1030, beyond 1024, so it opens a new row; after a
    // row 40 high at y = 0 that is y = 41.
    if (x + picture.width > PageWidth) x = 0, y += row + Gap, row = 0;
    if (y + picture.height > PageHeight && !page.empty()) finish(), page.clear(), x = y = row = 0;
    if (page.empty()) page.assign(size_t(PageWidth) * PageHeight, 0);
    for (int line = 0; line < picture.height; ++line) {
      std::copy_n(picture.field.begin() + std::ptrdiff_t(line) * picture.width, picture.width,
                  page.begin() + std::ptrdiff_t(y + line) * PageWidth + x);
    }
    auto& glyphs = font.faces[letter.face].glyphs;
    onPage.push_back({letter.face, glyphs.size(), y, picture.height});
    // The page under way is added to `font.pages` only by `finish`, so the present size is the
    // index it will get. Both y of the texture stay 0 until then, as they depend on the final
    // height.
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

/// Line ends, soft hyphens, marks of direction and thin spaces need no letters.
bool hasLetter(char32_t character) {
  // What is left out here never reaches `buildFont`, which would report it if no face had it.
  return character >= 0x20 && character != 0xAD && !(character >= 0x2000 && character <= 0x200F) && character != 0x202F;
}

}  // namespace

std::string buildFont(const Json& recipe, const std::u32string& characters, std::vector<std::string>& problems) {
  // Shrinks as faces take their characters; what is left after the last face has no letter
  // anywhere.
  std::set<char32_t> missing(characters.begin(), characters.end());
  PackedFont font;
  std::vector<Drawn> drawn;
  for (const Json& given : memberOf(recipe, "faces")) {
    const std::string name = readText(given, "file"), path = findFontFile(name);
    const int index = int(readInteger(given, "index"));
    const auto fatter = float(readNumber(given, "fatter"));
    if (path.empty()) {
      problems.push_back("font file \"" + name + "\" is not installed");
      continue;
    }
    const FontFile file(path, index);
    // A negative index becomes a huge number in the cast and is refused too.
    if (unsigned(index) >= file.countFaces()) {
      problems.push_back(fmt::format("font file \"{}\" has no face {}", name, index));
      continue;
    }
    std::set<char32_t> own = file.among(missing);
    // Must come before the characters are struck from `missing`: what is erased from `own` here
    // stays missing, and so open to the next face.
    for (char32_t character : readUtf8(readText(given, "without"))) own.erase(character);
    for (char32_t character : own) missing.erase(character);
    // Each face gets a space of its own, even if an earlier one has taken it from `missing`.
    own.insert(' ');
    if (own.contains(U'\u0E33')) own.insert({U'\u0E4D', U'\u0E32'});  // Thai "am" is set as a ring and an "a"
    const FontPart part = cutDown(file.face(), own);
    if (part.bytes.empty()) {
      problems.push_back("font file \"" + name + "\" can't be cut down");
      continue;
    }
    const size_t face = font.faces.size();
    font.faces.push_back({part.bytes, 0, {}});
    // Drawn from the whole file, as the part has lost its outlines. Pictures come back in the
    // order of `part.glyphs`, so their index is the glyph's number in the part.
    std::vector<GlyphPicture> pictures = drawAll(file.bytes(), index, fatter, part.glyphs);
    for (uint32_t glyph = 0; glyph < pictures.size(); ++glyph) {
      if (pictures[glyph].width > 0) {
        drawn.push_back({face, glyph, std::move(pictures[glyph])});
      } else {
        // Glyphs without a picture, such as the space, need no place on a page and are entered at
        // once.
        font.faces.back().glyphs.push_back({glyph, Glyph{}});
      }
    }
  }
  // Problems that were in the list before the call end the build here as well.
  if (!problems.empty()) return {};  // each character of a face that is not there would be told as well
  for (char32_t character : missing) {
    if (character != 0xFFFD) problems.push_back("no face has the character " + writeUtf8({&character, 1}));
  }
  for (const Json& given : memberOf(recipe, "others")) {
    // Unlike a face, one of the others that is not installed is passed over without a problem. It
    // is recorded by path, not cut down or drawn.
    if (std::string path = findFontFile(readText(given, "file")); !path.empty()) {
      font.others.push_back({path, int(readInteger(given, "index")), float(readNumber(given, "fatter"))});
    }
  }
  layPages(drawn, font);
  return font.write();
}

std::vector<FontOrder> orderFonts(const std::map<std::string, Json>& recipes,
                                  const std::map<std::string, Json>& textsByLanguage) {
  std::u32string everywhere = U"–—‘’“”„…•€™×";
  for (char32_t c = 0x20; c < 0x7F; ++c) everywhere += c;
  for (char32_t c = 0xA1; c <= 0xFF; ++c) everywhere += c;

  std::vector<FontOrder> orders;
  for (const auto& [name, recipe] : recipes) {
    FontOrder order{name, recipe, {}};
    std::vector<Json> others;
    // Entries count as equal only if all their members are, so one file with two values of
    // "fatter" stays twice. With A using f1 and B using f1 and f3, both end up with f1, f3; the
    // font's own come first.
    auto add = [&others](const Json& recipe) {
      for (const char* list : {"faces", "others"}) {
        for (const Json& face : memberOf(recipe, list)) {
          if (std::find(others.begin(), others.end(), face) == others.end()) others.push_back(face);
        }
      }
    };
    add(recipe);
    for (const auto& [otherName, other] : recipes) add(other);
    order.recipe["others"] = others;

    std::u32string characters = everywhere + readUtf8(readText(recipe, "characters"));
    for (const Json& language : memberOf(recipe, "languages")) {
      auto texts = textsByLanguage.find(toText(language));
      if (texts == textsByLanguage.end()) continue;
      for (const Json& text : texts->second) characters += readUtf8(toText(text));
    }
    // The set sorts the characters and drops repeats. A language without texts has added nothing.
    for (char32_t character : std::set(characters.begin(), characters.end())) {
      if (hasLetter(character)) order.characters += character;
    }
    orders.push_back(std::move(order));
  }
  return orders;
}
