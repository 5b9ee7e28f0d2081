#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/data/json.h"
#include "packer/nested_templates.h"

/// Names, tables and templates of all content, for rules that reach over several files.
struct ContentOverview {
  std::map<std::string, Json> tables;  ///< of config/, by name
  std::map<std::string, Json> texts;   ///< of texts/, by language code
  std::set<std::string> levels, fonts;
  std::set<std::string> sprites;  ///< as "common_atlas/coin" and "mergebakery/activityAtlas/merge_book"
  TemplateSources templates;
};

ContentOverview readOverview(const std::string& contentFolder, std::vector<std::string>& problems);

/// Levels are listed by kind, so that a change of pace is one change:
///   { "kinds": { "gentle": { "difficulty": 0, ... } }, "levels": [{ "prefab_name": "Snail", "kind": "gentle",
///   "colours": 4 }] }
/// The game gets whole rows, numbered in the list's order. A member of a level's own goes before its kind's.
Json spellOutLevels(const Json& list, std::vector<std::string>& problems);
