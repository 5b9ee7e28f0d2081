#pragma once

#include "engine/data/json.h"
#include "engine/time/main_queue.h"
#include "services/analytics.h"

/// An analytics service that remembers what the game reports, for tests to ask.
class RecordedReports final : public AnalyticsService {
 public:
  struct Sent {
    std::string name;
    AnalyticsParameters parameters;
  };
  static inline std::vector<Sent> sent;

  /// The last report of a name as JSON, so that a test reads like the wire.
  static Json last(const std::string& name) {
    for (auto event = sent.rbegin(); event != sent.rend(); ++event) {
      if (event->name != name) continue;
      Json values = Json::object();
      for (const auto& [key, value] : event->parameters) std::visit([&](const auto& v) { values[key] = v; }, value);
      return values;
    }
    return {};
  }

  static inline bool isAvailable = true;
  void start(std::function<void(bool)> answer) override {
    mainQueue().push([answer] { answer(isAvailable); });
  }
  void logEvent(const std::string& name, const AnalyticsParameters& parameters) override {
    sent.push_back({name, parameters});
  }
  static inline std::map<std::string, std::string> properties;
  void setUserProperty(const std::string& name, const std::string& value) override { properties[name] = value; }
  void beginSession(const std::string&, const std::string&, int) override {}
  void reportError(const std::string& kind, const std::string& type, const std::string&, const std::string&) override {
    sent.push_back({kind, {{"type", type}}});
  }
};
