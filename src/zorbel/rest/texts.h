#pragma once

#include <string>
#include <string_view>

#include "engine/format/format.h"

namespace Zorbel::Client {

/// Puts a text in every place of another one. What is put there is not searched again.
inline std::string replaceEach(std::string text, std::string_view what, std::string_view with) {
  for (size_t place = 0; (place = text.find(what, place)) != text.npos; place += with.size()) {
    text.replace(place, what.size(), with);
  }
  return text;
}

}  // namespace Zorbel::Client
