/*
 * Turns text into trees and back, and reads single values from trees of uncertain form. parseJson
 * lets a JsonBuilder receive the parser's events, so the builder's limits apply as well as the
 * grammar. The lenient reads test a value's kind before they take it, and toInteger leaves all but
 * whole numbers to toNumber.
 */
#include "engine/data/json.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/data/json_builder.h"

Json parseJson(std::string_view text) {
  Json json;
  JsonBuilder builder(json);
  // The two flags refuse anything after the value and skip comments. A half-built tree is dropped
  // on failure.
  if (!Json::sax_parse(text, &builder, Json::input_format_t::json, true, true)) return Json::value_t::discarded;
  return json;
}

// Meant for a text that parseJson has refused: it parses again, now with exceptions. When this
// pass succeeds, only the builder's limits can have been the reason, which the last line reports.
std::string whyNoJson(std::string_view text) {
  try {
    (void)Json::parse(text, nullptr, true, true);
  } catch (const Json::parse_error& problem) {
    const size_t end = std::min(problem.byte, text.size());
    return fmt::format("no JSON from line {} on", 1 + std::ranges::count(text.substr(0, end), '\n'));
  } catch (const Json::out_of_range&) {
    return "no JSON: one of its numbers is too large";
  }
  return "no JSON that anybody could walk";
}

std::string writeJson(const Json& json, bool indented) {
  return json.dump(indented ? 2 : -1, ' ', false, Json::error_handler_t::replace);
}

const Json& memberOf(const Json& json, std::string_view name) {
  // Lives as long as the program, so that a reference to it can be returned.
  static const Json none;
  if (!json.is_object()) return none;
  auto found = json.find(name);
  return found == json.end() ? none : *found;
}

int64_t toInteger(const Json& value, int64_t otherwise) {
  // Taken directly, because a double holds whole numbers exactly only up to 2^53.
  if (value.is_number_integer()) return value.get<int64_t>();
  double number = toNumber(value, double(otherwise));
  // Just below 2^63, beyond which the cast would be undefined. The text "12.7" gives 12.
  constexpr double Limit = 9.2e18;
  return std::abs(number) < Limit ? int64_t(number) : otherwise;
}

double toNumber(const Json& value, double otherwise) {
  if (value.is_number()) return value.get<double>();
  if (value.is_boolean()) return value.get<bool>() ? 1 : 0;
  if (!value.is_string()) return otherwise;
  const auto& text = value.get_ref<const std::string&>();
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The number must fill the whole text: "12px" gives the default.
  return error == std::errc() && end == text.data() + text.size() && std::isfinite(number) ? number : otherwise;
}

bool toBool(const Json& value, bool otherwise) {
  if (value.is_boolean()) return value.get<bool>();
  if (value.is_number()) return value.get<double>() != 0;
  if (value == "true" || value == "True") return true;
  if (value == "false" || value == "False") return false;
  return otherwise;
}

std::string toText(const Json& value, std::string otherwise) {
  if (value.is_string()) return value.get<std::string>();
  if (value.is_number() || value.is_boolean()) return value.dump();
  return otherwise;
}
