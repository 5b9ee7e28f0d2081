#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

using AnalyticsValue = std::variant<int64_t, double, std::string>;
using AnalyticsParameters = std::vector<std::pair<std::string, AnalyticsValue>>;

/// Collects what the game reports about itself.
class AnalyticsService {
 public:
  virtual ~AnalyticsService() = default;
  /// Answers once, on a later frame, whether it can be used in this run.
  virtual void start(std::function<void(bool available)> answer) = 0;
  /// Who plays which edition, and after how many seconds away a new session begins.
  virtual void beginSession(const std::string& userId, const std::string& edition, int secondsAway) = 0;
  virtual void logEvent(const std::string& name, const AnalyticsParameters& parameters) = 0;
  virtual void setUserProperty(const std::string& name, const std::string& value) = 0;
  /// For developers: something went wrong that the player may not have noticed. `kind` keeps like with like.
  virtual void reportError(const std::string& kind, const std::string& type, const std::string& message,
                           const std::string& key) = 0;
};

/// Writes lines into a file of the data folder, and sends nothing anywhere.
AnalyticsService& analyticsService();
void useAnalyticsService(std::unique_ptr<AnalyticsService> service);
