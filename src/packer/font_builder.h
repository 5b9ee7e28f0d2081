#pragma once

#include <string>
#include <vector>

#include "engine/data/json.h"

/// Makes a font for its bundle from a recipe, as in
///   { "faces": [{ "file": "quicksand/Quicksand-Bold.ttf" }, { "file": "noto/NotoSansCJK-Bold.ttc", "index": 0 }],
///     "others": [...] }
/// Each character comes from the first face that has it. Files are looked up where the machine keeps its fonts.
std::string buildFont(const Json& recipe, const std::u32string& characters, std::vector<std::string>& problems);
