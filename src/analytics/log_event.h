#pragma once

#include <fmt/format.h>

#include <map>
#include <optional>
#include <string>

#include "services/analytics.h"

/// A text that may be unset. Unset is not sent; an empty one is.
using LogText = std::optional<std::string>;

/// What every report carries; sent as it is where an event has nothing more to say. Filled when the event is logged.
struct LogEvent {
  int curLevel = 0, cur_coins = 0, born_days = 0;
  LogText cur_level_str, born_days_str, remote_configs;

  template <class F>
  void fields(F& f) {
    f("curLevel", curLevel), f("cur_coins", cur_coins), f("born_days", born_days), f("cur_level_str", cur_level_str);
    f("born_days_str", born_days_str), f("remote_configs", remote_configs);
  }

  virtual ~LogEvent() = default;
  virtual AnalyticsParameters toFirebaseParameters();

  // --- not called by this game, but open to whoever builds on it ---
  virtual std::map<std::string, std::string> toDictionaryStringParam();  ///< "null" for what is unset
};

/// Turns the fields of a record into parameters: whole numbers, numbers and texts.
struct ParameterWriter {
  AnalyticsParameters result;
  void operator()(const char* name, int value) { result.emplace_back(name, int64_t(value)); }
  void operator()(const char* name, float value) { result.emplace_back(name, double(value)); }
  void operator()(const char* name, const LogText& value) {
    if (value) result.emplace_back(name, *value);
  }
};
struct ParameterTexts {
  std::map<std::string, std::string> result;
  template <class Number>
  void operator()(const char* name, Number value) {
    result[name] = fmt::format("{}", value);
  }
  void operator()(const char* name, const LogText& value) { result[name] = value.value_or("null"); }
};

/// Base of a report with fields of its own: it lists them, and the common ones are added.
template <class Record>
struct LogPayload : LogEvent {
  AnalyticsParameters toFirebaseParameters() override { return collect<ParameterWriter>(); }
  std::map<std::string, std::string> toDictionaryStringParam() override { return collect<ParameterTexts>(); }

 private:
  template <class Visitor>
  auto collect() {
    Visitor visitor;
    LogEvent::fields(visitor);
    static_cast<Record&>(*this).fields(visitor);
    return visitor.result;
  }
};

inline AnalyticsParameters LogEvent::toFirebaseParameters() {
  ParameterWriter writer;
  fields(writer);
  return writer.result;
}
inline std::map<std::string, std::string> LogEvent::toDictionaryStringParam() {
  ParameterTexts texts;
  fields(texts);
  return texts.result;
}
