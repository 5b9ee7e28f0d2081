#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>

/// What a store holds.
using StoreValue = std::variant<int32_t, float, std::string>;
struct StoreKeyHash : std::hash<std::string_view> {
  using is_transparent = void;
};
using StoreValues = std::unordered_map<std::string, StoreValue, StoreKeyHash, std::equal_to<>>;

/// The file behind a store. Beside it lies a copy of its last good start: when the file is damaged, what can still be
/// read of it is laid over that copy, and a new file goes on from there. The damaged one is kept with its companions as
/// "….damaged", for whoever can rescue more.
class StoreFile {
 public:
  explicit StoreFile(std::string path);
  ~StoreFile();

  /// Opens the file in whatever state it is, and returns what it holds. Throws with one clear line when another game
  /// has it open, or when nothing at all can be written in its folder.
  StoreValues open();

  // Changes wait for `commit`, which writes all of them or none. False when something could not be written.
  bool put(std::string_view key, const StoreValue& value);
  bool remove(std::string_view key);
  bool removeAll();
  bool commit();
  /// Whatever the file lacks of these, after a write that failed. When the file itself is at fault, it is replaced.
  bool writeAll(const StoreValues& values);
  /// What was committed is on the disk when this returns, and a power cut takes none of it.
  void flush();
  std::string problem() const;  ///< what went wrong last

 private:
  class Database;
  enum class State { Sound, Damaged, Unwritable, InUse };
  /// Puts the file to use when it is sound. Otherwise `values` gets what could be read.
  State read(StoreValues& values);
  State readUnwritable(StoreValues& values) const;
  std::string unwritable() const;  ///< says why there is no game
  /// A new file with these values; the old one is kept, with its log where that was read before.
  bool replace(const StoreValues& values, const std::string& log = {});
  /// The bytes of a new file that holds these values.
  static std::string pack(const StoreValues& values);
  bool begin();

  const std::string _path, _copy;
  std::unique_ptr<Database> _database;
};
