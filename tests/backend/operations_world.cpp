/*
 * Builds the exact HTTP request text that a call should put on the wire, from one line of the
 * manual and the argument texts. Texts are used up in order: braces in the path take them first,
 * then the query names, and one still left means that there is a body.
 */
#include "backend/operations_world.h"

#include <regex>

namespace Zorbel {

const std::map<Keys, std::string> KeyLines = {
    {Keys::None, ""},
    {Keys::GameId, "X-GAME-ID: game \r\n"},
    {Keys::GameIdAndToken, "X-GAME-ID: game \r\nAuthorization: Bearer token\r\n"},
    {Keys::Basic, "Authorization: Basic dXNlcjp3b3Jk\r\n"},
};

std::string withoutBoundary(const std::string& request) {
  static const std::regex Made("-{9}[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}");
  return std::regex_replace(request, Made, std::string(Boundary));
}

std::string expectedRequest(const Manual& manual, const std::string& host, std::vector<std::string> texts,
                            const std::string& body, const std::string& bodyType) {
  auto take = [&] {
    // Too few arguments leave this word in the expected text, so the comparison fails visibly
    // instead of reading an empty vector.
    std::string text = texts.empty() ? "MISSING" : texts.front();
    if (!texts.empty()) texts.erase(texts.begin());
    return text;
  };
  size_t blank = manual.request.find(" ?");
  std::string address = manual.request.substr(0, blank),
              query = blank == std::string::npos ? "" : manual.request.substr(blank + 2);
  for (size_t open; (open = address.find('{')) != address.npos;) {
    address.replace(open, address.find('}') - open + 1, take());
  }
  std::istringstream names(query);
  char sign = '?';
  for (std::string name; std::getline(names, name, ','); sign = '&') {
    std::erase(name, '*');
    address += sign + name + "=" + take();
  }
  bool hasBody = !texts.empty();
  std::string end = hasBody ? "Content-Type: " + bodyType + "\r\n" : "";
  // The real boundary has 45 letters, not the 8 of BOUNDARY, and stands twice in a form, so a file
  // body counts 2 * 37 = 74 bytes more.
  size_t size = hasBody ? body.size() + 2 * (bodyType.ends_with(Boundary) ? 45 - Boundary.size() : 0) : 0;
  if (hasBody || !address.starts_with("GET")) end += "Content-Length: " + std::to_string(size) + "\r\n";
  // A DELETE is expected without either header, while a POST without a body has Content-Length: 0.
  if (address.starts_with("DELETE")) end = "";
  return address + " HTTP/1.1\r\nHost: " + host + "\r\nUser-Agent: OpenAPI-Generator%2F1.0.0%2Fcpp\r\n" +
         "Accept: application/json\r\n" + KeyLines.at(manual.keys) + end + "\r\n" + (hasBody ? body : "");
}

}  // namespace Zorbel
