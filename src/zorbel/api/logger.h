#pragma once

#include <string>

namespace ZorbelApiClient {

/// Where the log-in client says what it does. No line holds a token.
class ILogger {
 public:
  virtual ~ILogger() = default;
  virtual void Log(const std::string& message) = 0;
  virtual void LogWarning(const std::string& message) = 0;
  virtual void LogError(const std::string& message) = 0;
};

/// For programs that give none.
class ConsoleLogger final : public ILogger {
 public:
  void Log(const std::string& message) override;
  void LogWarning(const std::string& message) override;
  void LogError(const std::string& message) override;
};

}  // namespace ZorbelApiClient
