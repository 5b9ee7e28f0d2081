#pragma once

#include <functional>

#include "foundation/dic.h"
#include "foundation/observable_list.h"

/// Turns the many small changes of a saved model into one save a check.
class DirtyTracker {
 public:
  explicit DirtyTracker(std::function<void()> saveAction) : _saveAction(std::move(saveAction)) {}

  template <class T>
  T Track(T& field, T value) {
    if (!(field == value)) field = std::move(value), ForceDirty();
    return field;
  }
  template <class T>
  void Compare(const T& current, const T& value) {
    if (!(current == value)) ForceDirty();
  }
  void ForceDirty() { *_isDirty = true; }

  template <class T>
  ObservableList<T>& TrackList(ObservableList<T>& list) {
    list.OnModified().add([dirty = _isDirty] { *dirty = true; });
    return list;
  }
  template <class TKey, class TValue>
  Dic<TKey, TValue>& TrackDictionary(Dic<TKey, TValue>& dictionary) {
    dictionary.OnModified().add([dirty = _isDirty] { *dirty = true; });
    return dictionary;
  }

  /// Saves when something has changed. What changes during the save, or a save that fails, is saved at the next check.
  void Update() {
    if (!std::exchange(*_isDirty, false)) return;
    try {
      _saveAction();
    } catch (...) {
      ForceDirty();
      throw;
    }
  }

 private:
  std::function<void()> _saveAction;
  std::shared_ptr<bool> _isDirty = std::make_shared<bool>(false);  // containers may outlive their owner
};
