/*
 * Writes what the game reports about itself as records into a local report file, one for each
 * session, event, user property or error. Callers reach the service through the slot at the end,
 * which is given a maker for this local one and takes any replacement.
 */
#include "services/analytics.h"

#include "engine/lifetime/world_value.h"
#include "engine/time/main_queue.h"
#include "services/report_file.h"

namespace {

class LocalAnalytics final : public AnalyticsService {
 public:
  void start(std::function<void(bool)> answer) override {
    // Queued, so that the caller has returned from start before the answer comes. It is true
    // without any check.
    mainQueue().push([answer = std::move(answer)] { answer(true); });
  }
  void beginSession(const std::string& userId, const std::string& edition, int) override {
    _file.write({{"session", userId}, {"edition", edition}});
  }
  void logEvent(const std::string& name, const AnalyticsParameters& parameters) override {
    Json values = Json::object();
    // Stores the number or text itself, not the variant: 3 stays a number, "3" a text.
    for (const auto& [key, value] : parameters) std::visit([&](const auto& given) { values[key] = given; }, value);
    _file.write({{"event", name}, {"parameters", std::move(values)}});
  }
  void setUserProperty(const std::string& name, const std::string& value) override {
    _file.write({{"property", name}, {"value", value}});
  }
  void reportError(const std::string& kind, const std::string& type, const std::string& message,
                   const std::string& key) override {
    _file.write({{"error", type}, {"kind", kind}, {"message", message}, {"key", key}});
  }

 private:
  ReportFile _file{"analytics.log"};
};

ServiceSlot<AnalyticsService> current(&makeLocal<AnalyticsService, LocalAnalytics>);

}  // namespace

AnalyticsService& analyticsService() { return *current; }
void useAnalyticsService(std::unique_ptr<AnalyticsService> service) { current = std::move(service); }
