#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/data/json.h"

/// Holds the tables against the records that the game reads them into. It would take a misspelt member for a missing
/// one, and its number for 0.
void checkTableRecords(const std::map<std::string, Json>& tables, std::vector<std::string>& problems);
