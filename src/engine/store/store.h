#pragma once

#include "engine/store/store_file.h"

/// The key-value store: int32, float and text under case-sensitive keys, read from memory. All that a frame writes is
/// one transaction, committed at its end and by `save()`, so a killed process loses at most the running frame.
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

  /// Commits now, for what was paid for or won: a killed game keeps it, and `endFrame` brings it to the disk.
  void save();
  /// What this frame writes survives a power cut, too, as if it had been saved.
  void flushWithFrame() { _flushWanted = true; }
  /// Commits what the frame has written; only the frame function calls this, and whoever ends the game.
  void endFrame();

 private:
  friend class SavedTogether;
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
  int _together = 0;
  bool _writing = false, _flushWanted = false;
  bool _incomplete = false;  // the file lacks something that memory has
};

Store& store();

/// While one lives, nothing is committed: what is written meanwhile is kept together or not at all.
class SavedTogether {
 public:
  SavedTogether() { ++store()._together; }
  ~SavedTogether() {
    if (--store()._together == 0) store().save();
  }
  SavedTogether(const SavedTogether&) = delete;
};
