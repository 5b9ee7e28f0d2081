#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"

/// Holds what a person has written against a record's list of fields, where reading itself forgives everything. It
/// names each member that the record doesn't know, and each value of another kind than its field's.
template <class T>
void checkFields(const Json& json, const std::string& place, std::vector<std::string>& problems);

namespace fields_detail {

inline std::string placeIn(const std::string& place, const std::string& name) {
  return place.empty() ? name : place + "." + name;
}

/// Visits a record's fields beside the tree that they would be read from.
struct FieldChecker {
  const Json& source;
  const std::string& place;
  std::vector<std::string>& problems;
  std::vector<std::string> known = {};

  template <class T>
  void operator()(const char* name, const T&, Presence = Presence::Always) {
    if (std::ranges::count(known, name)) return;  // a row of several kinds names it for each
    known.push_back(name);
    if (source.contains(name)) checkFields<T>(source[name], placeIn(place, name), problems);
  }
  template <class Get, class Set>
  void property(const char* name, Get&& get, Set&&, Presence presence = Presence::Always) {
    (*this)(name, get(), presence);
  }
};

/// What a value must be; none when it is that.
template <class T>
const char* missingKind(const Json& json) {
  if constexpr (std::is_same_v<T, bool>) return json.is_boolean() ? nullptr : "true or false";
  if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
    return json.is_number_integer() ? nullptr : "a whole number";
  if constexpr (std::is_floating_point_v<T>) return json.is_number() ? nullptr : "a number";
  if constexpr (std::is_same_v<T, std::string>) return json.is_string() ? nullptr : "a text";
  if constexpr (IsVector<T>::value) {
    bool fits = json.is_number() || (json.is_array() && json.size() == size_t(IsVector<T>::size) &&
                                     std::ranges::all_of(json, &Json::is_number));
    return fits ? nullptr : "a number for each direction";
  }
  return nullptr;
}

}  // namespace fields_detail

template <class T>
void checkFields(const Json& json, const std::string& place, std::vector<std::string>& problems) {
  using namespace fields_detail;
  auto report = [&](const std::string& what) { problems.push_back((place.empty() ? "" : place + ": ") + what); };
  if constexpr ((HasConverter<T> && !ListLike<T>) || std::is_same_v<T, Json>) {
    return;  // whoever reads it knows its form
  } else if constexpr (IsOptional<T>::value) {
    if (!json.is_null()) checkFields<typename T::value_type>(json, place, problems);
  } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T> || std::is_same_v<T, std::string> ||
                       IsVector<T>::value) {
    if (const char* kind = missingKind<T>(json)) report(std::string("must be ") + kind);
  } else if constexpr (Map<T>) {
    if (!json.is_object()) return report("must be an object");
    for (auto& [name, member] : json.items())
      checkFields<typename T::mapped_type>(member, placeIn(place, name), problems);
  } else if constexpr (ListLike<T> || IsArray<T>::value) {
    if (!json.is_array() && !HasConverter<T>) report("must be a list");  // one with a converter has another form, too
    for (size_t i = 0; json.is_array() && i < json.size(); ++i)
      checkFields<typename T::value_type>(json[i], fmt::format("{}[{}]", place, i), problems);
  } else {
    if (!json.is_object()) return report("must be an object");
    T record{};
    FieldChecker checker{json, place, problems};
    record.fields(checker);
    for (auto& [name, member] : json.items()) {
      if (!std::ranges::count(checker.known, name)) report("no member is called " + name);
    }
  }
}
