#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/data/json.h"

/// Names and tables of all content, for rules that reach over several files.
struct ContentOverview {
  std::map<std::string, Json> tables;  ///< of config/, by name
  std::map<std::string, Json> texts;   ///< of texts/, by language code
  std::set<std::string> levels, fonts;
};

ContentOverview readOverview(const std::string& contentFolder, std::vector<std::string>& problems);

/// Every rule that the game relies on when it reads its tables. A problem names file, row and rule.
void checkTables(const ContentOverview& content, std::vector<std::string>& problems);
/// No key is missing in any language, and all of them fill the same places.
void checkTexts(const ContentOverview& content, std::vector<std::string>& problems);
