#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/data/json.h"
#include "engine/text/font.h"

/// Makes a font for its bundle from a recipe, as in
///   { "languages": ["zh"], "characters": "，。",
///     "faces": [{ "file": "quicksand/Quicksand-Bold.ttf" },
///               { "file": "noto/NotoSansCJK-Bold.ttc", "index": 2, "fatter": -0.01, "without": "…" }],
///     "others": [...] }
/// Each character comes from the first face that has it; "without" leaves some to the next ones. "fatter" is a share of
/// the size and brings faces of different weights together. "others" serve names that players choose. Files are looked
/// up where the machine keeps its fonts.
std::string buildFont(const Json& recipe, const std::u32string& characters, std::vector<std::string>& problems);

/// One font to be built: its recipe, and the characters of the languages that it serves.
struct FontOrder {
  std::string name;
  Json recipe;
  std::u32string characters;  ///< each once, in their order
};

/// For players' names each font may also use the faces of all others.
std::vector<FontOrder> orderFonts(const std::map<std::string, Json>& recipes,
                                  const std::map<std::string, Json>& textsByLanguage);
