#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <string_view>

/// A sum as it is stored: it stops at the highest value instead of turning over.
constexpr int storable(int64_t value) { return int(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }

/// The one typed way into the key-value store; it fixes how longs and bools are kept. Keys are used as they are:
/// `withPrefix` has no effect.
class LocalStorage {
 public:
  static int GetInt(std::string_view key, int defaultValue = 0, bool withPrefix = true);
  static void SetInt(std::string_view key, int value, bool withPrefix = true);
  /// Adds to a stored counter, and tells what it is now.
  static int AddInt(std::string_view key, int added = 1);
  /// Throws when the stored text is no whole number.
  static int64_t GetLong(std::string_view key, int64_t defaultValue = 0, bool withPrefix = true);
  static void SetLong(std::string_view key, int64_t value, bool withPrefix = true);
  static float GetFloat(std::string_view key, float defaultValue = 0, bool withPrefix = true);
  static void SetFloat(std::string_view key, float value, bool withPrefix = true);
  static bool GetBool(std::string_view key, bool defaultValue = false, bool withPrefix = true);
  static void SetBool(std::string_view key, bool value, bool withPrefix = true);
  static std::string GetString(std::string_view key, const std::string& defaultValue = {}, bool withPrefix = true);
  static void SetString(std::string_view key, const std::string& value, bool withPrefix = true);
  static bool HasKey(std::string_view key, bool withPrefix = true);
  static void DeleteKey(std::string_view key, bool withPrefix = true);
  static void Save();

  /// The stored number, or the default with one line in the log when it can't be read: for start-up, which must not
  /// stop because of what is stored.
  static int64_t GetLongOrDefault(std::string_view key, int64_t defaultValue);

  // --- not called by this game, but open to whoever builds on it ---
  static void DeleteAll();
  static std::string GetKey(std::string_view key, bool = true) { return std::string(key); }
};
