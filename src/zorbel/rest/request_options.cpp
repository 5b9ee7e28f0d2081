#include "zorbel/rest/request_options.h"

namespace Zorbel::Client {

std::string formText(const OrderedMap<std::string, std::string>& form) {
  std::string text;
  for (const auto& [name, value] : form) {
    text += (text.empty() ? "" : "&") + percentEncode(name) + "=" + percentEncode(value);
  }
  return text;
}

void WebRequestPathBuilder::AddPathParameters(const OrderedMap<std::string, std::string>& parameters) {
  for (const auto& [name, value] : parameters) {
    const std::string placeholder = "{" + name + "}", escaped = percentEncode(value);
    for (size_t place = 0; (place = _path.find(placeholder, place)) != _path.npos; place += escaped.size()) {
      _path.replace(place, placeholder.size(), escaped);
    }
  }
}

void WebRequestPathBuilder::AddQueryParameters(const Multimap<std::string, std::string>& parameters) {
  for (const auto& [name, values] : parameters) {
    for (const std::string& value : values) _query += name + "=" + percentEncode(value) + "&";
  }
}

}  // namespace Zorbel::Client
