#pragma once

#include <any>
#include <functional>
#include <optional>
#include <ranges>
#include <span>

#include "engine/data/ordered_map.h"
#include "zorbel/rest/errors.h"

namespace Zorbel::Client {

/// A map from a key to a list of values, walked in the order in which the keys were first added.
template <class TKey, class TValue>
class Multimap {
 public:
  using List = std::vector<TValue>;
  using Pair = std::pair<TKey, List>;
  using KeyComparer = std::function<bool(const TKey&, const TKey&)>;

  Multimap() = default;
  /// Takes keys for the same when the comparer does. They keep the form in which they first came.
  explicit Multimap(KeyComparer areSame) : _areSame(std::move(areSame)) {}

  void Add(const TKey& key, TValue value) { _lists[known(key)].push_back(std::move(value)); }
  template <std::same_as<std::optional<TValue>> T>
  void Add(const TKey& key, const T& value) {
    if (value) Add(key, *value);
  }
  void Add(const TKey& key, const List& values) {
    if (values.empty()) return;
    List& list = _lists[known(key)];
    list.insert(list.end(), values.begin(), values.end());
  }
  /// Only for a key that is new here.
  void Add(const Pair& pair) {
    if (!TryAdd(pair.first, pair.second)) throw InvalidOperation("Could not add values to Multimap.");
  }
  /// Takes over whole lists, up to the first key that is already here.
  void Add(const Multimap& other) {
    for (const Pair& pair : other) Add(pair);
  }
  bool TryAdd(const TKey& key, List values) {
    if (ContainsKey(key)) return false;
    _lists[key] = std::move(values);
    return true;
  }

  bool ContainsKey(const TKey& key) const { return _lists.contains(known(key)); }
  const List* TryGetValue(const TKey& key) const { return _lists.find(known(key)); }
  /// The list of a key that must be there.
  const List& operator[](const TKey& key) const {
    const List* values = TryGetValue(key);
    if (!values) throw std::out_of_range("The given key was not present in the multimap.");
    return *values;
  }
  void Set(const TKey& key, List values) { _lists[known(key)] = std::move(values); }
  std::optional<List> TryRemove(const TKey& key) {
    const List* found = TryGetValue(key);
    if (!found) return {};
    List removed = *found;
    Remove(key);
    return removed;
  }
  bool Remove(const TKey& key) { return _lists.erase(known(key)); }
  void Clear() { _lists.clear(); }
  size_t Count() const { return _lists.size(); }  ///< of keys
  bool IsReadOnly() const { return false; }

  std::vector<TKey> Keys() const { return {std::views::keys(_lists).begin(), std::views::keys(_lists).end()}; }
  std::vector<List> Values() const { return {std::views::values(_lists).begin(), std::views::values(_lists).end()}; }
  /// Each pair into an array of anything, from this place on.
  void CopyTo(std::span<std::any> array, size_t index) const {
    if (index > array.size() || array.size() - index < Count()) throw ArgumentError("The array is too short.", "array");
    std::ranges::copy(_lists, array.begin() + index);
  }

  /// Pairs are not compared, nor handed out as such: these only fail.
  bool Contains(const Pair&) const { throw NotImplemented("Multimap::Contains"); }
  void CopyTo(std::span<Pair>, size_t) const { throw NotImplemented("Multimap::CopyTo"); }
  bool Remove(const Pair&) { throw NotImplemented("Multimap::Remove"); }

  auto begin() const { return _lists.begin(); }
  auto end() const { return _lists.end(); }

 private:
  /// The key as it stands here already, or else as it was given.
  const TKey& known(const TKey& key) const {
    if (!_areSame) return key;
    for (const auto& [present, list] : _lists) {
      if (_areSame(present, key)) return present;
    }
    return key;
  }

  OrderedMap<TKey, List> _lists;
  KeyComparer _areSame;
};

}  // namespace Zorbel::Client
