#pragma once

#include <nlohmann/json.hpp>
#include <string>
#include <string_view>

/// A JSON tree whose members keep the order in which they were written. Always this kind, never the sorted one.
using Json = nlohmann::ordered_json;

/// The tree of a text, or a discarded value (`is_discarded()`) when it is no JSON, nested without end or of
/// values without number. Never throws.
Json parseJson(std::string_view text);
/// What to tell the writer of a text that is none: the line from which on it can't be read.
std::string whyNoJson(std::string_view text);
/// Compact, or indented by two. Broken UTF-8 is replaced, so that a cut player name never stops a save.
std::string writeJson(const Json& json, bool indented = false);

/// Lenient reads: whatever is absent or of another kind gives the default.
const Json& memberOf(const Json& json, std::string_view name);  ///< a null value when there is none
int64_t toInteger(const Json& value, int64_t otherwise = 0);    ///< numbers, booleans and texts that hold a number
double toNumber(const Json& value, double otherwise = 0);
bool toBool(const Json& value, bool otherwise = false);
std::string toText(const Json& value, std::string otherwise = {});  ///< texts, and numbers as they are written

inline int64_t readInteger(const Json& json, std::string_view name, int64_t otherwise = 0) {
  return toInteger(memberOf(json, name), otherwise);
}
inline double readNumber(const Json& json, std::string_view name, double otherwise = 0) {
  return toNumber(memberOf(json, name), otherwise);
}
inline bool readBool(const Json& json, std::string_view name, bool otherwise = false) {
  return toBool(memberOf(json, name), otherwise);
}
inline std::string readText(const Json& json, std::string_view name, std::string otherwise = {}) {
  return toText(memberOf(json, name), std::move(otherwise));
}
