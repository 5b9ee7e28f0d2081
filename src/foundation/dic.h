#pragma once

#include <stdexcept>
#include <typeinfo>

#include "engine/data/fields.h"
#include "engine/data/ordered_map.h"
#include "engine/log/log.h"
#include "foundation/notify_modified.h"

namespace dic_detail {

template <class T>
std::string typeName() {
  if constexpr (std::is_same_v<T, int>)
    return "Int32";
  else if constexpr (std::is_same_v<T, int64_t>)
    return "Int64";
  else if constexpr (std::is_same_v<T, float>)
    return "Single";
  else if constexpr (std::is_same_v<T, std::string>)
    return "String";
  else
    return typeid(T).name();
}

template <class T>
INotifyModified* notifierOf(T& value) {
  if constexpr (requires { value->OnModified(); })
    return value ? &*value : nullptr;
  else if constexpr (std::is_convertible_v<T*, INotifyModified*>)
    return &value;
  else
    return nullptr;
}

template <class T>
bool fitsKind(const Json& json) {
  if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>)
    return json.is_number() || json.is_boolean();
  else if constexpr (std::is_same_v<T, std::string>)
    return json.is_string();
  else
    return true;
}

}  // namespace dic_detail

/// A dictionary that keeps the order of insertion, reports every change, and forwards those of values that report
/// theirs. On the wire it is {"Data": {"5": 2, "7": 1}}.
template <class TKey, class TValue>
class Dic : public INotifyModified {
 public:
  void Add(const TKey& key, TValue value) {
    if (_innerDict.contains(key)) throw std::invalid_argument("An item with the same key has already been added.");
    BindValue(_innerDict[key] = std::move(value));
    NotifyModified();
  }
  /// The value under a key. A missing one is an error for numbers and reads as none for objects.
  TValue Item(const TKey& key) const {
    if (const TValue* found = _innerDict.find(key)) return *found;
    if constexpr (std::is_arithmetic_v<TValue>)
      throw std::out_of_range("The given key was not present in the dictionary.");
    else
      return TValue{};
  }
  void SetItem(const TKey& key, TValue value) {
    BindValue(_innerDict[key] = std::move(value));
    NotifyModified();
  }
  bool ContainsKey(const TKey& key) const { return _innerDict.contains(key); }
  bool Remove(const TKey& key) {
    if (!_innerDict.erase(key)) return false;
    NotifyModified();
    return true;
  }
  void Clear() {
    _innerDict.clear();
    NotifyModified();
  }
  bool TryGetValue(const TKey& key, TValue& value) const {
    const TValue* found = _innerDict.find(key);
    value = found ? *found : TValue{};
    return found != nullptr;
  }
  std::vector<TKey> Keys() const {
    std::vector<TKey> keys;
    for (const auto& [key, value] : _innerDict) keys.push_back(key);
    return keys;
  }
  std::vector<TValue> Values() const {
    std::vector<TValue> values;
    for (const auto& [key, value] : _innerDict) values.push_back(value);
    return values;
  }
  int Count() const { return int(_innerDict.size()); }
  auto begin() const { return _innerDict.begin(); }
  auto end() const { return _innerDict.end(); }

  /// Adds what the JSON holds, without any report. An entry that can't be read is logged and left out.
  void readJson(const Json& json) {
    const Json& data = memberOf(json, "Data");
    if (!data.is_object()) return;
    for (auto& [name, member] : data.items()) {
      TKey key{};
      if (!fields_detail::readKey(name, key)) {
        logError("键类型转换失败: {} -> {}: not a number", name, dic_detail::typeName<TKey>());
        continue;
      }
      if (!dic_detail::fitsKind<TValue>(member)) {
        logError("值类型转换失败: {} -> {}: not of this kind", member.dump(), dic_detail::typeName<TValue>());
        continue;
      }
      readValue(member, _innerDict[key]);
      BindValue(_innerDict[key]);
    }
  }
  Json writeJson() const {
    Json data = Json::object();
    for (const auto& [key, value] : _innerDict) data[fields_detail::writeKey(key)] = writeValue(value);
    return {{"Data", std::move(data)}};
  }

  // --- not called by this game, but open to whoever builds on it ---
  void AddRange(const std::vector<std::pair<TKey, TValue>>& pairs) {
    for (const auto& [key, value] : pairs) Add(key, value);
  }
  std::unordered_map<TKey, TValue> ToDictionary() const { return {_innerDict.begin(), _innerDict.end()}; }

 private:
  /// Never undone: a value that was replaced or removed goes on reporting here.
  void BindValue(TValue& value) {
    if (INotifyModified* notifier = dic_detail::notifierOf(value)) {
      notifier->OnModified().add([signal = _signal] { (*signal)(); });
    }
  }

  OrderedMap<TKey, TValue> _innerDict;
};

template <class TKey, class TValue>
struct JsonConverter<Dic<TKey, TValue>> {
  static void read(const Json& json, Dic<TKey, TValue>& value) { value.readJson(json); }
  static Json write(const Dic<TKey, TValue>& value) { return value.writeJson(); }
};

/// Objects that are shared: the wire knows only what they hold.
template <class T>
struct JsonConverter<std::shared_ptr<T>> {
  static void read(const Json& json, std::shared_ptr<T>& value) {
    if (json.is_null()) return value.reset();
    if (!value) value = std::make_shared<T>();
    readValue(json, *value);
  }
  static Json write(const std::shared_ptr<T>& value) { return value ? writeValue(*value) : Json(); }
};
