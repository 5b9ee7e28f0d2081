#pragma once

#include <array>
#include <charconv>
#include <glm/glm.hpp>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/data/json.h"

/// A record lists its fields once:
///
///   struct TierRow {
///     int id = 0; std::vector<Item> rewards; std::optional<std::string> note;
///     template <class F> void fields(F& f) { f("id", id); f("rewards", rewards); f("note", note); }
///   };
///
/// Templates, tables, saves, analytics and the wire all read that list. A derived record calls its base's first.
template <class T, class Visitor>
concept HasFields = requires(T& record, Visitor& visitor) { record.fields(visitor); };

/// When a field is written. A handle that is there `WhenSet` may find nothing of its name in a template.
enum class Presence { Always, WhenSet, WhenNotDefault };

/// Specialise with `static void read(const Json&, T&)` and `static Json write(const T&)` for a type with a form of
/// its own on the wire.
template <class T>
struct JsonConverter;

template <class T>
concept HasConverter = requires(const Json& json, T& value) { JsonConverter<T>::read(json, value); };

template <class T>
void readValue(const Json& json, T& value);
template <class T>
Json writeValue(const T& value, bool omitNulls = false);

namespace fields_detail {

template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};

template <class T>
concept ListLike = requires(T& list) {
  list.push_back(std::declval<typename T::value_type>());
  list.clear();
};
template <class T>
concept Map = requires {
  typename T::mapped_type;
  typename T::key_type;
};
template <class T>
struct IsVector : std::false_type {};
template <int Size, class Number, glm::qualifier Q>
struct IsVector<glm::vec<Size, Number, Q>> : std::true_type {
  static constexpr int size = Size;
};
template <class T>
struct IsArray : std::false_type {};
template <class T, size_t Size>
struct IsArray<std::array<T, Size>> : std::true_type {};

/// Integer keys are decimal text on the wire.
template <class Key>
bool readKey(const std::string& text, Key& key) {
  if constexpr (std::is_integral_v<Key> || std::is_enum_v<Key>) {
    long long number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    key = static_cast<Key>(number);
    return error == std::errc() && end == text.data() + text.size();
  } else {
    key = text;
    return true;
  }
}
template <class Key>
std::string writeKey(const Key& key) {
  if constexpr (std::is_integral_v<Key> || std::is_enum_v<Key>) {
    return std::to_string(static_cast<long long>(key));
  } else {
    return key;
  }
}

}  // namespace fields_detail

/// Fills a record in place from a JSON object; unknown members are ignored, absent ones leave their field alone.
struct JsonReader {
  const Json& source;

  template <class T>
  void operator()(const char* name, T& value, Presence = Presence::Always) {
    auto found = source.find(name);
    if (found != source.end()) readValue(*found, value);
  }
  /// A field behind a getter and a setter: reading goes through the setter, so that it marks and mirrors as usual.
  template <class Get, class Set>
  void property(const char* name, Get&& get, Set&& set, Presence = Presence::Always) {
    auto found = source.find(name);
    if (found == source.end()) return;
    std::decay_t<decltype(get())> value = get();
    readValue(*found, value);
    set(std::move(value));
  }
};

/// Writes a record's fields in their order.
struct JsonWriter {
  Json& target;
  bool omitNulls = false;

  template <class T>
  void operator()(const char* name, const T& value, Presence presence = Presence::Always) {
    Json written = writeValue(value, omitNulls);
    if (written.is_null() && (omitNulls || presence == Presence::WhenSet)) return;
    if (presence == Presence::WhenNotDefault && written == writeValue(T{}, omitNulls)) return;
    target[name] = std::move(written);
  }
  template <class Get, class Set>
  void property(const char* name, Get&& get, Set&&, Presence presence = Presence::Always) {
    (*this)(name, get(), presence);
  }
};

template <class T>
void readValue(const Json& json, T& value) {
  using namespace fields_detail;
  if constexpr (HasConverter<T>) {
    JsonConverter<T>::read(json, value);
  } else if constexpr (std::is_same_v<T, Json>) {
    value = json;
  } else if constexpr (std::is_same_v<T, bool>) {
    value = toBool(json);
  } else if constexpr (std::is_enum_v<T>) {
    value = static_cast<T>(toInteger(json));
  } else if constexpr (std::is_integral_v<T>) {
    value = static_cast<T>(toInteger(json));
  } else if constexpr (std::is_floating_point_v<T>) {
    value = static_cast<T>(toNumber(json));
  } else if constexpr (std::is_same_v<T, std::string>) {
    value = toText(json);
  } else if constexpr (IsOptional<T>::value) {
    if (json.is_null()) return value.reset();
    if (!value) value.emplace();
    readValue(json, *value);
  } else if constexpr (IsVector<T>::value) {
    if (json.is_number()) value = T(static_cast<typename T::value_type>(toNumber(json)));
    for (int i = 0; i < IsVector<T>::size && json.is_array() && size_t(i) < json.size(); ++i) {
      value[i] = static_cast<typename T::value_type>(toNumber(json[i]));
    }
  } else if constexpr (IsArray<T>::value) {
    for (size_t i = 0; i < value.size() && json.is_array() && i < json.size(); ++i) readValue(json[i], value[i]);
  } else if constexpr (Map<T>) {
    value.clear();
    if (!json.is_object()) return;
    for (auto& [name, member] : json.items()) {
      typename T::key_type key{};
      if (readKey(name, key)) readValue(member, value[key]);
    }
  } else if constexpr (ListLike<T>) {
    value.clear();
    if (!json.is_array()) return;
    for (const Json& element : json) {
      typename T::value_type item{};
      readValue(element, item);
      value.push_back(std::move(item));
    }
  } else {
    static_assert(HasFields<T, JsonReader>, "a record needs a fields function or a JsonConverter");
    if (!json.is_object()) return;
    JsonReader reader{json};
    value.fields(reader);
    if constexpr (requires { value.afterReading(); }) value.afterReading();
  }
}

template <class T>
Json writeValue(const T& value, bool omitNulls) {
  using namespace fields_detail;
  if constexpr (HasConverter<T>) {
    return JsonConverter<T>::write(value);
  } else if constexpr (std::is_same_v<T, Json> || std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
    return Json(value);
  } else if constexpr (std::is_enum_v<T>) {
    return Json(static_cast<long long>(value));
  } else if constexpr (IsOptional<T>::value) {
    return value ? writeValue(*value, omitNulls) : Json();
  } else if constexpr (IsVector<T>::value) {
    Json result = Json::array();
    for (int i = 0; i < IsVector<T>::size; ++i) result.push_back(value[i]);
    return result;
  } else if constexpr (Map<T>) {
    Json result = Json::object();
    for (const auto& [key, member] : value) result[writeKey(key)] = writeValue(member, omitNulls);
    return result;
  } else if constexpr (ListLike<T> || IsArray<T>::value) {
    Json result = Json::array();
    for (const auto& element : value) result.push_back(writeValue<std::decay_t<decltype(element)>>(element, omitNulls));
    return result;
  } else {
    Json result = Json::object();
    JsonWriter writer{result, omitNulls};
    const_cast<T&>(value).fields(writer);  // one list serves reading and writing; the writer changes nothing
    return result;
  }
}

/// What a tree holds; whatever it lacks is as in a new record.
template <class T>
T readAs(const Json& json) {
  T value{};
  readValue(json, value);
  return value;
}

/// The record that a text holds, or none when the text is no JSON object.
template <class T>
std::optional<T> readRecord(std::string_view text) {
  Json json = parseJson(text);
  if (!json.is_object() && !json.is_array()) return {};
  return readAs<T>(json);
}

template <class T>
std::string writeRecord(const T& value, bool indented = false) {
  return writeJson(writeValue(value), indented);
}
