#pragma once

#include <string_view>

#include "zorbel/rest/shapes.h"

namespace Zorbel::Client {

/// Fills a value from a text in one pass, without a tree in between. Unknown members are skipped, unless they are
/// refused; a record lacks none that it requires. Throws a JsonError.
void readJson(std::string_view text, Slot target, bool refusesUnknown = false);

template <class T>
T readJsonAs(std::string_view text) {
  T value{};
  readJson(text, {&shapeOf<T>(), &value});
  return value;
}

}  // namespace Zorbel::Client
