#pragma once

#include <functional>
#include <vector>

#include "engine/store/store_file.h"

/// The key-value store: int32, float and text under case-sensitive keys, read from memory. All that a frame writes is
/// one transaction, committed at its end. So what belongs together is done in one frame, and is kept together or not at
/// all: a price and the goods, a claim and what it pays, a won level and its points in each event. A killed process
/// loses at most the running frame.
class Store {
 public:
  /// Kept in memory alone until `open`.
  Store();
  ~Store();
  /// Throws with one clear line when the file can't be used, or when another game has it open.
  void open(const std::string& file);
  void close();

  void set(std::string_view key, int32_t value) { put(key, value); }
  void set(std::string_view key, float value) { put(key, value); }
  void set(std::string_view key, std::string value) { put(key, std::move(value)); }

  /// A key that holds another kind gives the default.
  int32_t integer(std::string_view key, int32_t otherwise = 0) const { return get(key, otherwise); }
  float number(std::string_view key, float otherwise = 0) const { return get(key, otherwise); }
  std::string text(std::string_view key, std::string otherwise = {}) const { return get(key, std::move(otherwise)); }

  bool has(std::string_view key) const;
  void remove(std::string_view key);
  void removeAll();

  /// What this frame writes survives even a power cut: for what was paid for or won.
  void save() { _flushWanted = true; }
  /// A record that has changed writes itself into the store when the frame ends, however often it changes until then.
  void writeWithFrame(std::function<void()> write) { _unwritten.push_back(std::move(write)); }
  /// For what must not happen before this frame is on the disk, as telling a shop that its order is delivered.
  void onceSaved(std::function<void()> happen);
  /// False while the disk refuses what has been played, as a full one does: all of it is in memory alone.
  bool isKept() const { return !_incomplete; }
  /// Commits what the frame has written; only the frame function calls this, and whoever ends the game.
  void endFrame();
  /// What waits for the frame's end belongs to a world that is gone.
  void forgetWaiting() { _unwritten.clear(), _waiting.clear(); }

 private:
  void put(std::string_view key, StoreValue value);
  template <class T>
  T get(std::string_view key, T otherwise) const {
    auto found = _values.find(key);
    const T* value = found == _values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : otherwise;
  }
  void commit();
  void noteWritten(bool succeeded);

  StoreValues _values;
  std::unique_ptr<StoreFile> _file;
  std::vector<std::function<void()>> _unwritten, _waiting;
  bool _writing = false, _flushWanted = false;
  bool _incomplete = false;  // the file lacks something that memory has
};

Store& store();
