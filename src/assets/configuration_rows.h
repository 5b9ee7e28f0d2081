#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"

/// The list under a key of a configuration file. Throws when it isn't there.
const Json& configurationList(const std::string& configName, const std::string& configKey);

/// Its rows, for headers that need not know who loads files.
template <class T>
std::vector<T> configurationRows(const std::string& configName, const std::string& configKey) {
  return readAs<std::vector<T>>(configurationList(configName, configKey));
}
