#pragma once

#include "packer/content_overview.h"

/// Whether the game's tables and the texts of each language that it offers are there.
bool isWhole(const ContentOverview& content, std::vector<std::string>& problems);
/// Every rule that the game relies on when it reads its tables. A problem names file, row and rule.
void checkTables(const ContentOverview& content, std::vector<std::string>& problems);
/// No key is missing in any language, and all of them fill the same places.
void checkTexts(const ContentOverview& content, std::vector<std::string>& problems);
