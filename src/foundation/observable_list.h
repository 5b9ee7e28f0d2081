#pragma once

#include <memory>
#include <stdexcept>
#include <utility>
#include <variant>
#include <vector>

#include "engine/data/fields.h"
#include "foundation/notify_modified.h"

/// A growable list that reports every change made through it, once a call, also one that changed nothing. On the wire
/// it is a plain array; reading refills it in place and reports once.
template <class T>
class ObservableList : public INotifyModified {
 public:
  ObservableList() = default;
  ObservableList(std::initializer_list<T> items) : _items(items) {}
  explicit ObservableList(std::vector<T> items) : _items(std::move(items)) {}
  explicit ObservableList(Signal::Listener handler) { OnModified().add(std::move(handler)); }

  void Add(T item) {
    changed([&] { _items.push_back(std::move(item)); });
  }
  void Remove(const T& item) {
    changed([&] {
      auto found = std::find(_items.begin(), _items.end(), item);
      if (found != _items.end()) _items.erase(found);
    });
  }
  void Clear() {
    changed([&] { _items.clear(); });
  }
  const T& Item(int index) const { return _items[size_t(check(index, Count() - 1))]; }
  T& Item(int index) { return _items[size_t(check(index, Count() - 1))]; }
  void SetItem(int index, T item) {
    changed([&] { _items[size_t(check(index, Count() - 1))] = std::move(item); });
  }
  /// Replaces everything; an absent sequence does nothing.
  void copy(const std::vector<T>* items) {
    if (items) changed([&] { _items = *items; });
  }
  void AddWithoutNotify(T item) { _items.push_back(std::move(item)); }
  void AddRangeWithoutNotify(const std::vector<T>& items) { _items.insert(_items.end(), items.begin(), items.end()); }

  int Count() const { return int(_items.size()); }
  bool Contains(const T& item) const { return IndexOf(item) >= 0; }
  int IndexOf(const T& item) const {
    auto found = std::find(_items.begin(), _items.end(), item);
    return found == _items.end() ? -1 : int(found - _items.begin());
  }
  const std::vector<T>& items() const { return _items; }
  /// The list as a plain one: changes made through it report nothing.
  std::vector<T>& plain() { return _items; }
  const T& operator[](int index) const { return Item(index); }
  auto begin() const { return _items.begin(); }
  auto end() const { return _items.end(); }

  // --- not called by this game, but open to whoever builds on it ---
  void AddRange(const std::vector<T>& items) {
    changed([&] { _items.insert(_items.end(), items.begin(), items.end()); });
  }
  void Insert(int index, T item) {
    changed([&] { _items.insert(_items.begin() + check(index, Count()), std::move(item)); });
  }
  void InsertRange(int index, const std::vector<T>& items) {
    changed([&] { _items.insert(_items.begin() + check(index, Count()), items.begin(), items.end()); });
  }
  template <class Predicate>
  void RemoveAll(Predicate predicate) {
    changed([&] { std::erase_if(_items, predicate); });
  }
  void RemoveAt(int index) {
    changed([&] { _items.erase(_items.begin() + check(index, Count() - 1)); });
  }
  void RemoveRange(int index, int count) {
    check(index, Count());
    check(index + count, Count());
    changed([&] { _items.erase(_items.begin() + index, _items.begin() + index + count); });
  }
  void Push(T item) { Add(std::move(item)); }
  T Pop() {
    if (_items.empty()) throw std::logic_error("The Stack is empty.");
    T last = _items.back();
    RemoveAt(Count() - 1);
    return last;
  }

 private:
  template <class Change>
  void changed(Change change) {
    change();
    NotifyModified();
  }
  static int check(int index, int last) {
    if (index < 0 || index > last) throw std::out_of_range("Index was out of range.");
    return index;
  }
  std::vector<T> _items;
};

/// An element of a list that mixes plain numbers with records, which are known by their member "itemId". Whatever else
/// stands there stays as it is.
template <class Record>
using MixedElement = std::variant<int, std::shared_ptr<Record>, Json>;

template <class Record>
struct JsonConverter<MixedElement<Record>> {
  static void read(const Json& json, MixedElement<Record>& element) {
    if (json.is_number_integer() && std::in_range<int>(json.get<int64_t>())) {
      element = json.get<int>();
    } else if (json.is_object() && json.contains("itemId")) {
      auto record = std::make_shared<Record>();
      readValue(json, *record);
      element = std::move(record);
    } else {
      element = json;
    }
  }
  static Json write(const MixedElement<Record>& element) {
    if (auto* record = std::get_if<std::shared_ptr<Record>>(&element)) return *record ? writeValue(**record) : Json();
    if (auto* number = std::get_if<int>(&element)) return *number;
    return std::get<Json>(element);
  }
};

template <class T>
struct JsonConverter<ObservableList<T>> {
  static void read(const Json& json, ObservableList<T>& list) {
    if (json.is_null()) return;
    std::vector<T> items;
    readValue(json, items);
    list.Clear();
    list.AddRangeWithoutNotify(items);
  }
  static Json write(const ObservableList<T>& list) { return writeValue(list.items()); }
};

/// Stack and queue operations for any plain list.
struct ListExtension {
  // --- not called by this game, but open to whoever builds on it ---
  template <class T>
  static void Push(std::vector<T>* list, T item) {
    if (list) list->push_back(std::move(item));
  }
  template <class T>
  static T Pop(std::vector<T>* list) {
    T last = StackPeek(list);
    list->pop_back();
    return last;
  }
  template <class T>
  static T StackPeek(const std::vector<T>* list) {
    if (!list || list->empty()) throw std::logic_error("The Stack is empty.");
    return list->back();
  }
  template <class T>
  static void Enqueue(std::vector<T>* list, T item) {
    Push(list, std::move(item));
  }
  template <class T>
  static T Dequeue(std::vector<T>* list) {
    T first = QueuePeek(list);
    list->erase(list->begin());
    return first;
  }
  template <class T>
  static T QueuePeek(const std::vector<T>* list) {
    if (!list || list->empty()) throw std::logic_error("The Queue is empty.");
    return list->front();
  }
};
