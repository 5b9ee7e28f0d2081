#pragma once

#include "engine/data/json.h"
#include "engine/store/store.h"
#include "foundation/common_extension_methods.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"

/// One value of the saved game, declared once with its key and with what it is for whoever has never saved it. It lives
/// in the store alone, which answers from memory. It may be an `int`, an `int64_t`, a text, or a list of numbers or of
/// texts; a record is saved as its JSON text.
///
///   SavedValue<int> energy{"energy", 5};
///   energy = energy - 1;
template <class T>
class SavedValue {
 public:
  explicit SavedValue(const char* key, T otherwise = T()) : _key(key), _otherwise(std::move(otherwise)) {}
  SavedValue(const SavedValue&) = delete;

  T get() const {
    if constexpr (std::is_same_v<T, int>) {
      return LocalStorage::GetInt(_key, _otherwise);
    } else if constexpr (std::is_same_v<T, int64_t>) {
      return LocalStorage::GetLongOrDefault(_key, _otherwise);
    } else if constexpr (std::is_same_v<T, std::string>) {
      return LocalStorage::GetString(_key, _otherwise);
    } else {
      return list();
    }
  }
  operator T() const { return get(); }

  SavedValue& operator=(const SavedValue& other) { return *this = other.get(); }
  SavedValue& operator=(const T& value) {
    if constexpr (std::is_same_v<T, int>) {
      LocalStorage::SetInt(_key, value);
    } else if constexpr (std::is_same_v<T, int64_t>) {
      LocalStorage::SetLong(_key, value);
    } else if constexpr (std::is_same_v<T, std::string>) {
      LocalStorage::SetString(_key, value);
    } else {
      LocalStorage::SetString(_key, writeJson(CommonExtensionMethods::toJsonArray(value)));
    }
    return *this;
  }

  bool isSaved() const { return LocalStorage::HasKey(_key); }
  void forget() { LocalStorage::DeleteKey(_key); }

 private:
  T list() const {
    const std::string text = LocalStorage::GetString(_key);
    const Json saved = parseJson(text);
    if (!text.empty() && !saved.is_array()) Logging::LogErrorFormat("stored list {0} can't be read: {1}", _key, text);
    return CommonExtensionMethods::ToList<typename T::value_type>(saved);
  }

  const char* _key;
  T _otherwise;
};

/// What is counted and paid for: never negative, and no power cut takes any of it.
class SavedCount {
 public:
  explicit SavedCount(const char* key, int otherwise) : _value(key, otherwise) {}
  int get() const { return std::max(_value.get(), 0); }
  operator int() const { return get(); }
  SavedCount& operator=(const SavedCount& other) { return *this = other.get(); }
  SavedCount& operator=(int value) {
    _value = std::max(value, 0);
    store().save();
    return *this;
  }
  bool isSaved() const { return _value.isSaved(); }

 private:
  SavedValue<int> _value;
};
