#pragma once

#include <string>

#include "engine/format/format.h"
#include "engine/log/log.h"
#include "engine/object/object.h"

/// The game's own log calls.
struct Logging {
  static void Log(std::string message) { gameLog().write(Severity::Information, std::move(message)); }
  static void LogWarning(std::string message) { gameLog().write(Severity::Warning, std::move(message)); }
  static void LogError(std::string message) { gameLog().write(Severity::Error, std::move(message)); }
  /// About an object of the scene.
  static void LogError(std::string message, const Object& context) { LogError(message + " (" + context.name + ")"); }
  template <class... Values>
  static void LogFormat(const std::string& text, const Values&... values) {
    Log(format(text, values...));
  }
  template <class... Values>
  static void LogErrorFormat(const std::string& text, const Values&... values) {
    LogError(format(text, values...));
  }

  // --- not called by this game, but open to whoever builds on it ---
  template <class... Values>
  static void LogWarningFormat(const std::string& text, const Values&... values) {
    LogWarning(format(text, values...));
  }
};
