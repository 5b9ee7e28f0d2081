#pragma once

#include <fmt/format.h>

#include <atomic>
#include <functional>
#include <set>
#include <string>
#include <vector>

enum class Severity { Information, Warning, Error };

struct LogLine {
  Severity severity;
  std::string text;
};

/// The beginning of what is too long for a line: an answer that somebody quotes may have megabytes.
std::string shortened(std::string text);

/// Where the game writes what happened. Safe from any thread. Lines below the lowest severity are dropped.
class Log {
 public:
  void write(Severity severity, std::string text);
  /// What comes again in every frame is told once.
  void writeOnce(Severity severity, const std::string& text);
  void setLowestShown(Severity severity) { _lowestShown = severity; }

  /// Tests keep what was written and ask for it; the player's run prints it.
  void keepLines(bool keep) { _keep = keep; }
  std::vector<LogLine> takeLines();
  void forgetTold();  ///< a new game may tell everything anew

 private:
  std::atomic<Severity> _lowestShown = Severity::Information;
  std::atomic<bool> _keep = false;
  std::vector<LogLine> _lines;
  std::set<std::string> _told;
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

inline std::string describe(const char* what) { return what; }

/// Calls one hook, callback or listener of the game. What it throws is logged as an error, and the next one runs.
/// `what` says what it was, as a text or as something that `describe` knows.
template <class What, class Call>
void guarded(const What& what, Call&& call) {
  std::string problem;
  try {
    return void(call());
  } catch (const std::exception& thrown) {
    problem = thrown.what();
  } catch (...) {
    problem = "unknown exception";
  }
  gameLog().writeOnce(Severity::Error, describe(what) + ": " + problem);
}
