#pragma once

#include <hb.h>

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/drawing/texture.h"
#include "engine/object/asset_kind.h"

/// One letter's picture in a distance field. Sizes are in texels, seen from the letter's origin on the baseline.
struct Glyph {
  int page = -1;  ///< -1: nothing to draw
  glm::vec2 textureMin{0}, textureMax{0};
  glm::vec2 low{0}, high{0};
};

/// A font file with further letters, for names that players choose.
struct FontOnMachine {
  std::string file;
  int index = 0;     ///< in a collection
  float fatter = 0;  ///< by which share of their size its letters are drawn fatter
};

/// How a font lies in its bundle: faces with their font file's bytes, the pictures of their letters, and the pages.
struct PackedFont {
  struct Face {
    std::string bytes;
    int index = 0;  ///< in a collection
    std::vector<std::pair<uint32_t, Glyph>> glyphs;
  };
  std::vector<Face> faces;
  std::vector<Pixels> pages;
  std::vector<FontOnMachine> others;
  std::string write() const;
};

/// Letters as distance fields, from several faces: each character comes from the first one that has it. What no packed
/// face has is made from the machine's fonts on a worker thread and appears when it is ready.
class Font {
 public:
  static constexpr float Em = 40;                               ///< texels of the pictures for one em
  static constexpr int Spread = 8;                              ///< texels from an edge to the end of its field
  static constexpr float CapHeight = 0.7f, LineHeight = 1.25f;  ///< in em

  explicit Font(std::string_view packed);
  ~Font();

  int faceOf(char32_t character) const;  ///< -1 when no face has it
  int faces() const { return int(_faces.size()); }
  hb_font_t* shaper(int face) const;
  float unitsPerEm(int face) const;
  /// None while it is still being made; then `version` changes as soon as it is there.
  const Glyph* glyph(int face, uint32_t glyph) const;
  const std::shared_ptr<const Texture>& page(int page) const;
  /// No two fonts, and no two states of one, have the same.
  uint32_t version() const;

 private:
  struct Face;
  struct Pages;
  mutable std::vector<std::shared_ptr<Face>> _faces;  // the machine's fonts join when a character asks for them
  mutable std::vector<FontOnMachine> _others;
  std::shared_ptr<Pages> _pages;
};

template <>
struct AssetKind<Font> {
  static constexpr const char* name = "font";
};

/// Added between letters, words and lines, in hundredths of the text's size.
struct TextSpacing {
  float letter = 0, word = 0, line = 0;
  bool operator==(const TextSpacing&) const = default;
};
/// The font and the spacing of every label that names none. Changing them lays all of them out anew.
void setDefaultFont(std::shared_ptr<const Font> font, const TextSpacing& spacing = {});
const std::shared_ptr<const Font>& defaultFont();
const TextSpacing& defaultSpacing();

/// Draws one letter's distance field; for the content build and for the worker.
struct GlyphPicture {
  int width = 0, height = 0, left = 0, top = 0;
  std::vector<uint8_t> field;  // rows from the top
};
class GlyphDrawer {
 public:
  GlyphDrawer(std::string_view fontBytes, int index, float fatter = 0);
  ~GlyphDrawer();
  GlyphPicture draw(uint32_t glyph);  ///< empty when there is nothing to see

 private:
  struct Handles;
  std::unique_ptr<Handles> _handles;
  int _shift;  // moves the edge through the field
};
