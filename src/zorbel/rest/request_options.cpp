#include "zorbel/rest/request_options.h"

#include "zorbel/rest/texts.h"

namespace Zorbel::Client {

std::string formText(const OrderedMap<std::string, std::string>& form) {
  std::string text;
  for (const auto& [name, value] : form) {
    text += (text.empty() ? "" : "&") + percentEncode(name) + "=" + percentEncode(value);
  }
  return replaceEach(text, "%20", "+");  // a form has its own sign for blanks
}

void WebRequestPathBuilder::AddPathParameters(const OrderedMap<std::string, std::string>& parameters) {
  for (const auto& [name, value] : parameters) _path = replaceEach(_path, "{" + name + "}", percentEncode(value));
}

void WebRequestPathBuilder::AddQueryParameters(const Multimap<std::string, std::string>& parameters) {
  for (const auto& [name, values] : parameters) {
    for (const std::string& value : values) _query += name + "=" + percentEncode(value) + "&";
  }
}

}  // namespace Zorbel::Client
