#pragma once

#include <cstdint>
#include <vector>

template <class T>
class ModelValue;

/// Looks through the fields of a saved record for numbers that no run can have reached, as a torn disk leaves them:
/// they begin anew, before they turn over or lead nowhere.
struct WithinReason {
  static constexpr int Most = 1'000'000'000;
  static constexpr int64_t Latest = 4'102'444'800'000;  ///< the year 2100, in milliseconds

  void operator()(const char*, int& number) const {
    if (number < -1 || number > Most) number = 0;
  }
  void operator()(const char*, int64_t& time) const {
    if (time < -1 || time > Latest) time = 0;
  }
  void operator()(const char* name, std::vector<int>& numbers) const {
    for (int& number : numbers) (*this)(name, number);
  }
  template <class T>
  void operator()(const char* name, ModelValue<T>& value) const {
    T mended = value.get();
    (*this)(name, mended);
    value = std::move(mended);
  }
  /// Texts, switches and whatever has a form of its own.
  template <class T>
  void operator()(const char*, T&) const {}
};

/// An index or a stage: outside of its range it begins anew.
inline int within(int number, int first, int last, int anew) { return number < first || number > last ? anew : number; }
