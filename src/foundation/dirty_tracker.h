#pragma once

#include <functional>

#include "engine/store/store.h"
#include "foundation/dic.h"
#include "foundation/observable_list.h"

/// Turns the many small changes of a saved model into one save, with the frame in which they happen.
class DirtyTracker {
 public:
  explicit DirtyTracker(std::function<void()> saveAction) { _model->save = std::move(saveAction); }
  ~DirtyTracker() { Stop(); }
  DirtyTracker(const DirtyTracker&) = delete;

  template <class T>
  T Track(T& field, T value) {
    if (!(field == value)) field = std::move(value), ForceDirty();
    return field;
  }
  void ForceDirty() { _model->change(); }

  template <class T>
  ObservableList<T>& TrackList(ObservableList<T>& list) {
    list.OnModified().add([model = _model] { model->change(); });
    return list;
  }
  template <class TKey, class TValue>
  Dic<TKey, TValue>& TrackDictionary(Dic<TKey, TValue>& dictionary) {
    dictionary.OnModified().add([model = _model] { model->change(); });
    return dictionary;
  }

  /// Nothing is saved any more.
  void Stop() { _model->save = nullptr; }
  /// Saves now when something has changed. What changes during the save, or a save that fails, is saved at the next.
  void Update() { _model->update(); }

  // --- not called by this game, but open to whoever builds on it ---
  template <class T>
  void Compare(const T& current, const T& value) {
    if (!(current == value)) ForceDirty();
  }

 private:
  struct Model : std::enable_shared_from_this<Model> {
    std::function<void()> save;
    bool isDirty = false;

    void change() {
      if (std::exchange(isDirty, true)) return;
      store().writeWithFrame([self = shared_from_this()] { self->update(); });
    }
    void update() {
      if (!save || !std::exchange(isDirty, false)) return;
      try {
        save();
      } catch (...) {
        change();
        throw;
      }
    }
  };
  std::shared_ptr<Model> _model = std::make_shared<Model>();  // containers may outlive their owner
};
