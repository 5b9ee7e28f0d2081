#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/data/json.h"

/// Everything that a merge event relies on in its tables, pictures and texts: a board that can't be played to its end,
/// or a lesson without its twins, is named before anybody meets it.
struct MergeConfigChecks {
  const std::map<std::string, Json>& tables;  ///< by file
  const std::set<std::string>& sprites;       ///< as "common_atlas/coin"
  const Json& texts;                          ///< of one language

  void run(std::vector<std::string>& problems) const;
};
