#pragma once

#include "engine/data/ordered_map.h"
#include "zorbel/rest/errors.h"

namespace Zorbel::Client {

/// A map from a key to a list of values, walked in the order in which the keys were first added.
template <class TKey, class TValue>
class Multimap {
 public:
  using Values = std::vector<TValue>;

  void Add(const TKey& key, TValue value) { _lists[key].push_back(std::move(value)); }
  template <std::same_as<std::optional<TValue>> T>
  void Add(const TKey& key, const T& value) {
    if (value) Add(key, *value);
  }
  void Add(const TKey& key, const Values& values) {
    if (values.empty()) return;
    Values& list = _lists[key];
    list.insert(list.end(), values.begin(), values.end());
  }
  /// Takes over whole lists, up to the first key that is already here.
  void Add(const Multimap& other) {
    for (const auto& [key, values] : other) {
      if (!TryAdd(key, values)) throw InvalidOperation("Could not add values to Multimap.");
    }
  }
  bool TryAdd(const TKey& key, Values values) {
    if (ContainsKey(key)) return false;
    _lists[key] = std::move(values);
    return true;
  }

  bool ContainsKey(const TKey& key) const { return _lists.contains(key); }
  const Values* TryGetValue(const TKey& key) const { return _lists.find(key); }
  /// The list of a key that must be there.
  const Values& operator[](const TKey& key) const {
    const Values* values = TryGetValue(key);
    if (!values) throw std::out_of_range("The given key was not present in the multimap.");
    return *values;
  }
  void Set(const TKey& key, Values values) { _lists[key] = std::move(values); }
  std::optional<Values> TryRemove(const TKey& key) {
    const Values* found = TryGetValue(key);
    if (!found) return {};
    Values removed = *found;
    _lists.erase(key);
    return removed;
  }
  bool Remove(const TKey& key) { return _lists.erase(key); }
  void Clear() { _lists.clear(); }
  size_t Count() const { return _lists.size(); }  ///< of keys

  auto begin() const { return _lists.begin(); }
  auto end() const { return _lists.end(); }

 private:
  OrderedMap<TKey, Values> _lists;
};

}  // namespace Zorbel::Client
