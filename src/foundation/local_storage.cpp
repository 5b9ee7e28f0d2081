/*
 * Maps typed reads and writes onto the key-value store. Ints and bools share its integer form,
 * while longs are kept as decimal text and parsed on every read. Setters only hand the value to
 * the store; `Save` is a separate call, for whoever needs the value kept at once.
 */
#include "foundation/local_storage.h"

#include <charconv>
#include <stdexcept>

#include "engine/log/log.h"
#include "engine/store/store.h"

int LocalStorage::GetInt(std::string_view key, int defaultValue, bool) { return store().integer(key, defaultValue); }
void LocalStorage::SetInt(std::string_view key, int value, bool) { store().set(key, int32_t(value)); }

int LocalStorage::AddInt(std::string_view key, int added) {
  // The sum is made in 64 bits before it is clamped: 2147483647 plus 1 stays 2147483647, where an
  // int would overflow.
  int sum = storable(int64_t(GetInt(key)) + added);
  SetInt(key, sum);
  return sum;
}

int64_t LocalStorage::GetLong(std::string_view key, int64_t defaultValue, bool) {
  // The default takes the same way through text, so a missing key passes the check below.
  std::string text = store().text(key, std::to_string(defaultValue));
  int64_t value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // Parsing stops at the first character that doesn't fit, so the end must be compared, too: "12a"
  // would otherwise read as 12. Numbers beyond 64 bits come back as an error.
  if (error != std::errc() || end != text.data() + text.size() || text.empty()) {
    throw std::invalid_argument("stored value of " + std::string(key) + " is no whole number");
  }
  return value;
}

int64_t LocalStorage::GetLongOrDefault(std::string_view key, int64_t defaultValue) {
  try {
    return GetLong(key, defaultValue);
  } catch (const std::exception& problem) {
    logError("{}", problem.what());
    return defaultValue;
  }
}

void LocalStorage::SetLong(std::string_view key, int64_t value, bool) { store().set(key, std::to_string(value)); }
float LocalStorage::GetFloat(std::string_view key, float defaultValue, bool) {
  return store().number(key, defaultValue);
}
void LocalStorage::SetFloat(std::string_view key, float value, bool) { store().set(key, value); }
bool LocalStorage::GetBool(std::string_view key, bool defaultValue, bool) {
  // Only 1 counts as true; a stored 2 reads as false.
  return store().integer(key, defaultValue) == 1;
}
void LocalStorage::SetBool(std::string_view key, bool value, bool) { store().set(key, int32_t(value)); }
std::string LocalStorage::GetString(std::string_view key, const std::string& defaultValue, bool) {
  return store().text(key, defaultValue);
}
void LocalStorage::SetString(std::string_view key, const std::string& value, bool) { store().set(key, value); }
bool LocalStorage::HasKey(std::string_view key, bool) { return store().has(key); }
void LocalStorage::DeleteKey(std::string_view key, bool) { store().remove(key); }
void LocalStorage::DeleteAll() { store().removeAll(); }
void LocalStorage::Save() { store().save(); }
