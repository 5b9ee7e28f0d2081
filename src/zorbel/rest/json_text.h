#pragma once

#include <string>
#include <string_view>

#include "engine/data/json.h"

namespace Zorbel::Client {

/// Writes JSON piece by piece, compact or indented by two blanks.
class JsonText {
 public:
  explicit JsonText(bool indented = false, bool omitsNulls = false) : omitsNulls(omitsNulls), _indented(indented) {}
  const bool omitsNulls;  ///< whether a record leaves out what is none

  void open(char bracket);
  void close(char bracket);
  void name(std::string_view name);
  void text(std::string_view text);
  void raw(std::string_view value);  ///< a number, a flag or null, as it stands
  void tree(const Json& json);
  std::string take() { return std::move(_text); }

 private:
  void beginValue();
  void beginLine();

  std::string _text;
  size_t _depth = 0;
  bool _indented, _empty = true, _named = false;  // whether the innermost bracket is empty; a name waits for its value
};

}  // namespace Zorbel::Client
