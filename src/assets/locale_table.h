#pragma once

#include <string>
#include <vector>

/// One text of the current language.
struct TableLocale {
  int id = 0;
  std::string key, value;
  template <class F>
  void fields(F& f) {
    f("id", id), f("key", key), f("value", value);
  }
  /// The current language's texts; those that were loaded before when it has no file, none before any was.
  static const std::vector<TableLocale>* LoadTables();
};
