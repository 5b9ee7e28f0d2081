#include "engine/log/log.h"

#include <cstdio>
#include <mutex>

namespace {
std::mutex logMutex;
}

void Log::write(Severity severity, std::string text) {
  if (severity < _lowestShown) return;
  std::lock_guard lock(logMutex);
  static constexpr const char* Prefix[] = {"", "warning: ", "error: "};
  if (_keep) {
    _lines.push_back({severity, std::move(text)});
  } else {
    std::fprintf(stderr, "%s%s\n", Prefix[int(severity)], text.c_str());
  }
}

void Log::writeOnce(Severity severity, const std::string& text) {
  {
    std::lock_guard lock(logMutex);
    if (!_told.insert(text).second) return;
  }
  write(severity, text);
}

void Log::forgetTold() {
  std::lock_guard lock(logMutex);
  _told.clear();
}

std::vector<LogLine> Log::takeLines() {
  std::lock_guard lock(logMutex);
  _told.clear();
  return std::exchange(_lines, {});
}

Log& gameLog() {
  static auto* log = new Log();  // outlives everything that may still want to write
  return *log;
}
