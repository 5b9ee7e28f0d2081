#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/data/json.h"

/// What the tables of timed events have to hold for their rules to work. A week's new event is a few lines; whatever is
/// wrong with them is named before anybody meets it.
struct EventConfigChecks {
  const std::map<std::string, Json>& tables;  ///< by file
  void run(std::vector<std::string>& problems) const;
};
