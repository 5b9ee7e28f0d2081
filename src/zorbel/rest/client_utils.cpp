/*
 * Turns values into the text pairs of a request and picks its media types. A value comes as a
 * View, whose shape knows how to write it, and Operation::prepare calls in here for path, query
 * and headers. No state is kept between calls.
 */
#include "zorbel/rest/client_utils.h"

#include <iterator>
#include <regex>

#include "engine/ciphers/ciphers.h"
#include "zorbel/rest/texts.h"

namespace Zorbel::Client {

static constexpr const char* JsonType = "application/json";

std::string ClientUtils::ParameterToString(View value, const Configuration* configuration) {
  return value.shape->parameter(
      value.value, configuration ? configuration->DateTimeFormat() : Configuration::ISO8601_DATETIME_FORMAT);
}

Multimap<std::string, std::string> ClientUtils::ParameterToMultiMap(const std::string& collectionFormat,
                                                                    const std::string& name, View value,
                                                                    const Configuration* configuration) {
  Multimap<std::string, std::string> pairs;
  value = value.shape->content(value.value);
  if (value.shape->kind == Shape::Kind::List && collectionFormat == "multi") {
    static_cast<const ListShape*>(value.shape)->each(value.value, [&](View item) {
      pairs.Add(name, ParameterToString(item, configuration));
    });
  } else if (value.shape->kind == Shape::Kind::Map) {
    static_cast<const MapShape*>(value.shape)->each(value.value, [&](const std::string& key, View member) {
      // For the name "f" and a member a = 1, "deepObject" gives f[a]=1; otherwise the pair is a=1
      // and the name is dropped.
      pairs.Add(collectionFormat == "deepObject" ? name + "[" + key + "]" : key,
                ParameterToString(member, configuration));
    });
  } else {
    pairs.Add(name, ParameterToString(value, configuration));
  }
  return pairs;
}

Text ClientUtils::SelectHeaderContentType(const std::vector<std::string>& contentTypes) {
  if (contentTypes.empty()) return {};
  auto json = std::ranges::find_if(contentTypes, IsJsonMime);
  // The first JSON type wins wherever it stands; without one the first entry does.
  return json == contentTypes.end() ? contentTypes.front() : *json;
}

Text ClientUtils::SelectHeaderAccept(const std::vector<std::string>& accepts) {
  if (accepts.empty()) return {};
  if (std::ranges::count(accepts, JsonType, lowerCase)) return JsonType;
  return fmt::format("{}", fmt::join(accepts, ","));
}

bool ClientUtils::IsJsonMime(const std::string& mime) {
  // A +json ending and parameters pass, as in "application/vnd.a+json; charset=utf-8"; "text/json"
  // does not.
  static const std::regex JsonRegex("^(application/json|[^;/ \t]+/[^;/ \t]+[+]json)[ \t]*(;.*)?$", std::regex::icase);
  return mime == JsonType || mime == "application/json-patch+json" || std::regex_match(mime, JsonRegex);
}

std::string ClientUtils::SanitizeFilename(const std::string& filename) {
  // Without a slash, npos + 1 wraps to 0 and the whole name stays; "a/b.txt" gives "b.txt", and a
  // trailing slash gives an empty name.
  return filename.substr(filename.find_last_of("/\\") + 1);
}

std::string ClientUtils::Base64Encode(const std::string& text) { return toBase64(text); }

std::string ClientUtils::ReadAsBytes(std::istream& inputStream) {
  return {std::istreambuf_iterator<char>(inputStream), {}};
}

}  // namespace Zorbel::Client
