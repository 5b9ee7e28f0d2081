#pragma once

#include <string_view>

#include "zorbel/rest/shapes.h"

namespace Zorbel::Client {

/// How JSON is written and read where it differs from the usual.
struct SerializerSettings {
  bool refusesUnknownMembers = false;
  bool ignoresCase = false;  ///< of the members' names, when it reads
  bool indents = false;
};

/// Fills a value from a text in one pass, without a tree in between. Unknown members are skipped, unless they are
/// refused; a record lacks none that it requires. Throws a JsonError.
void readJson(std::string_view text, Slot target, SerializerSettings settings = {});

template <class T>
T readJsonAs(std::string_view text) {
  T value{};
  readJson(text, {&shapeOf<T>(), &value});
  return value;
}

}  // namespace Zorbel::Client
