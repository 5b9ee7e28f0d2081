#include "zorbel/rest/json_text.h"

namespace Zorbel::Client {

void JsonText::beginLine() {
  if (_indented) _text += '\n', _text.append(_depth * 2, ' ');
}

void JsonText::beginValue() {
  if (std::exchange(_named, false) || _depth == 0) return;
  if (!std::exchange(_empty, false)) _text += ',';
  beginLine();
}

void JsonText::open(char bracket) {
  beginValue();
  _text += bracket;
  ++_depth;
  _empty = true;
}

void JsonText::close(char bracket) {
  --_depth;
  if (!std::exchange(_empty, false)) beginLine();
  _text += bracket;
}

void JsonText::name(std::string_view name) {
  text(name);
  _text += _indented ? ": " : ":";
  _named = true;
}

void JsonText::text(std::string_view text) { raw(writeJson(Json(text))); }

void JsonText::raw(std::string_view value) {
  beginValue();
  _text += value;
}

void JsonText::tree(const Json& json) {
  if (json.is_object()) {
    open('{');
    for (const auto& [key, member] : json.items()) name(key), tree(member);
    close('}');
  } else if (json.is_array()) {
    open('[');
    for (const Json& item : json) tree(item);
    close(']');
  } else {
    raw(writeJson(json));
  }
}

}  // namespace Zorbel::Client
