#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "engine/data/ordered_map.h"
#include "engine/format/format.h"

/// How one element of a JSON array becomes a value. A record's own header says it for the record; a type that nobody
/// knows stays at its default.
template <class T>
struct ArrayElementReader {
  static T read(const Json& element, int /*index*/) {
    T value{};
    if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string> || fields_detail::ListLike<T>)
      readValue(element, value);
    return value;
  }
};

/// Emptiness tests, searches and the way from JSON arrays to typed lists.
struct CommonExtensionMethods {
  static int Sum(const std::vector<int>& numbers) {
    int sum = 0;
    for (int number : numbers) sum += number;
    return sum;
  }

  template <class T>
  static std::vector<T> ToArray(const Json& json) {
    std::vector<T> result;
    if (!json.is_array()) return result;
    for (size_t i = 0; i < json.size(); ++i) result.push_back(ArrayElementReader<T>::read(json[i], int(i)));
    return result;
  }
  template <class T>
  static std::vector<T> ToList(const Json& json) {
    return ToArray<T>(json);
  }

  template <class T>
  static Json toJsonArray(const std::vector<T>& list) {
    Json result = Json::array();
    for (const T& element : list) result.push_back(element);
    return result;
  }

  // --- not called by this game, but open to whoever builds on it ---
  static bool IsNullOrEmpty(const std::string& text) { return text.empty(); }
  template <class T>
  static bool IsNullOrEmpty(const std::vector<T>& list) {
    return list.empty();
  }
  /// An array without elements or an object without members; also anything that is neither.
  static bool isNullOrEmpty(const Json& json) { return !(json.is_array() || json.is_object()) || json.empty(); }
  static bool existKey(const Json& node, std::string_view key) { return !memberOf(node, key).is_null(); }
  template <class T, class Predicate>
  static T ToFind(const std::vector<T>& list, Predicate predicate) {
    auto found = std::find_if(list.begin(), list.end(), predicate);
    return found == list.end() ? T{} : *found;
  }
  template <class T, class Predicate>
  static std::vector<T> ToFindAll(const std::vector<T>& list, Predicate predicate) {
    std::vector<T> result;
    std::copy_if(list.begin(), list.end(), std::back_inserter(result), predicate);
    return result;
  }
  template <class Pairs>
  static Json toJsonObj(const Pairs& pairs) {
    Json result = Json::object();
    for (const auto& [key, value] : pairs) result[std::to_string(key)] = value;
    return result;
  }
  static bool isSameMonth(const CalendarTime& one, const CalendarTime& other) {
    return one.year == other.year && one.month == other.month;
  }
};
