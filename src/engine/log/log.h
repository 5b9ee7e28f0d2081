#pragma once

#include <fmt/format.h>

#include <functional>
#include <string>
#include <vector>

enum class Severity { Information, Warning, Error };

struct LogLine {
  Severity severity;
  std::string text;
};

/// Where the game writes what happened. Safe from any thread. Lines below the lowest severity are dropped.
class Log {
 public:
  void write(Severity severity, std::string text);
  void setLowestShown(Severity severity) { _lowestShown = severity; }
  Severity lowestShown() const { return _lowestShown; }

  /// Tests keep what was written and ask for it; the player's run prints it.
  void keepLines(bool keep) { _keep = keep; }
  std::vector<LogLine> takeLines();

 private:
  Severity _lowestShown = Severity::Information;
  bool _keep = false;
  std::vector<LogLine> _lines;
};

Log& gameLog();

template <class... Arguments>
void logInformation(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  gameLog().write(Severity::Information, fmt::format(text, std::forward<Arguments>(arguments)...));
}
template <class... Arguments>
void logWarning(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  gameLog().write(Severity::Warning, fmt::format(text, std::forward<Arguments>(arguments)...));
}
template <class... Arguments>
void logError(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
  gameLog().write(Severity::Error, fmt::format(text, std::forward<Arguments>(arguments)...));
}

/// Calls one hook, callback or listener of the game. What it throws is logged as an error, and the next one runs.
template <class Call>
void guarded(const char* what, Call&& call) {
  try {
    call();
  } catch (const std::exception& problem) {
    logError("{}: {}", what, problem.what());
  } catch (...) {
    logError("{}: unknown exception", what);
  }
}
