/*
 * Numbers layer names in order of first use; a name keeps its number while the program runs.
 */
#include "engine/object/layers.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

int layerNamed(std::string_view name) {
  static std::vector<std::string> names{"Default"};
  auto found = std::find(names.begin(), names.end(), name);
  if (found == names.end()) {
    // Numbers stop at 31, the last bit of a LayerMask.
    if (names.size() == 32) throw std::length_error("more than 32 layers");
    found = names.insert(names.end(), std::string(name));
  }
  return int(found - names.begin());
}
