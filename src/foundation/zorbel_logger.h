/*
 * Declares the logger and the settings from which it takes its first level. Callers pass only a
 * message; the place of the call comes in by itself.
 */
#pragma once

#include <source_location>
#include <string>

/// The maker's library's logger, with a fixed form of line.
class ZorbelLogger {
 public:
  // The order matters, as a message is written when CurrentLevel is at or above its own level.
  // NotImplemented in the settings is replaced by Error.
  enum class LogLevel { NotImplemented, None, Error, Warning, Info, Debug };
  static constexpr const char* PrefixLog = "ZorbelSdk";
  static LogLevel CurrentLevel;

  // A default argument is evaluated where the call stands, so it names the caller and not the
  // logger. A wrapper must pass its own caller on.
  static void Log(const std::string& message, std::source_location caller = std::source_location::current());
  static void LogWarning(const std::string& message, std::source_location caller = std::source_location::current());
  static void LogError(const std::string& message, std::source_location caller = std::source_location::current());
  static std::string Format(const std::string& message, const std::string& caller, const std::string& file);
};

/// The library's settings.
struct ZorbelConfig {
  std::string GameId = "6f0c2d5e-93b1-4a7e-8c44-1d2e5b7a9f30";
  std::string AdjustAppToken = "spindle0wick";
  std::string AdjustEnvironment = "production";
  std::string PlayPassProductId;
  ZorbelLogger::LogLevel ZorbelLoggerLogLevel = ZorbelLogger::LogLevel::Error;

  template <class F>
  void fields(F& f) {
    f("GameId", GameId), f("AdjustAppToken", AdjustAppToken), f("AdjustEnvironment", AdjustEnvironment);
    f("PlayPassProductId", PlayPassProductId), f("ZorbelLoggerLogLevel", ZorbelLoggerLogLevel);
  }
  static ZorbelConfig& Instance();
};
