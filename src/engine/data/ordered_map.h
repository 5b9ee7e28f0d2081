/*
 * Each container here pairs a hash table from key to index with a vector that holds the contents
 * in the order of adding. A lookup goes through the table to the vector, and a walk touches only
 * the vector. The rule to keep is that each key's number in the table is its index in the vector,
 * so whatever changes one must change the other. References and iterators into the vector last
 * only until something is added or erased.
 */
#pragma once

#include <unordered_map>
#include <utility>
#include <vector>

/// A map that is walked in the order in which its keys were first added, so that sums, draws and saves that walk it
/// come out the same in every run.
template <class Key, class Value>
class OrderedMap {
 public:
  using Entry = std::pair<Key, Value>;

  Value& operator[](const Key& key) {
    // The size before adding is the index that a new entry gets. A key already known keeps its old
    // place.
    auto [place, added] = _places.try_emplace(key, _entries.size());
    if (added) _entries.emplace_back(key, Value{});
    return _entries[place->second].second;
  }
  Value* find(const Key& key) {
    auto place = _places.find(key);
    return place == _places.end() ? nullptr : &_entries[place->second].second;
  }
  const Value* find(const Key& key) const { return const_cast<OrderedMap*>(this)->find(key); }
  bool contains(const Key& key) const { return _places.contains(key); }
  bool erase(const Key& key) {
    auto place = _places.find(key);
    if (place == _places.end()) return false;
    size_t index = place->second;
    _places.erase(place);
    _entries.erase(_entries.begin() + index);
    // All that lay behind the gap moves up by one: with A, B, C at 0, 1, 2, erasing A leaves B at
    // 0 and C at 1. This makes erasing linear in the size.
    for (auto& [other, position] : _places) position -= position > index;
    return true;
  }
  void clear() { _places.clear(), _entries.clear(); }
  size_t size() const { return _entries.size(); }
  bool empty() const { return _entries.empty(); }
  auto begin() { return _entries.begin(); }
  auto end() { return _entries.end(); }
  auto begin() const { return _entries.begin(); }
  auto end() const { return _entries.end(); }

 private:
  std::unordered_map<Key, size_t> _places;
  std::vector<Entry> _entries;
};

/// A set that is walked in the order of insertion.
template <class Key>
class OrderedSet {
 public:
  bool insert(const Key& key) {
    // A duplicate leaves the order alone; a key erased and inserted again goes to the end.
    if (!_places.try_emplace(key, _keys.size()).second) return false;
    _keys.push_back(key);
    return true;
  }
  bool contains(const Key& key) const { return _places.contains(key); }
  bool erase(const Key& key) {
    auto place = _places.find(key);
    if (place == _places.end()) return false;
    size_t index = place->second;
    _places.erase(place);
    _keys.erase(_keys.begin() + index);
    for (auto& [other, position] : _places) position -= position > index;
    return true;
  }
  void clear() { _places.clear(), _keys.clear(); }
  size_t size() const { return _keys.size(); }
  bool empty() const { return _keys.empty(); }
  const Key& operator[](size_t index) const { return _keys[index]; }
  auto begin() const { return _keys.begin(); }
  auto end() const { return _keys.end(); }

 private:
  std::unordered_map<Key, size_t> _places;
  std::vector<Key> _keys;
};
