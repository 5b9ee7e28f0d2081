#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>

struct sqlite3;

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
  void save();

 private:
  using Value = std::variant<int32_t, float, std::string>;
  struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  void put(std::string_view key, Value value);
  template <class T>
  T get(std::string_view key, T otherwise) const {
    auto found = _values.find(key);
    const T* value = found == _values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : otherwise;
  }
  int load(const std::string& file);
  void begin();
  bool write(std::string_view key, const Value& value);
  /// The whole of memory in one transaction: after a write that failed, when the disk was full, say.
  void writeAll();
  bool run(const char* command);
  bool succeeded(int result);

  std::unordered_map<std::string, Value, TextHash, std::equal_to<>> _values;
  struct Database;
  std::unique_ptr<Database> _database;
  bool _writing = false;
  bool _incomplete = false;  // the file lacks something that memory has
};

Store& store();
