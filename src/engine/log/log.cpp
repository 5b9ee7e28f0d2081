/*
 * Shortens each line, then keeps it for takeLines or prints it to stderr, with one mutex guarding
 * the kept and the told lines.
 */
#include "engine/log/log.h"

#include <cstdio>
#include <mutex>

namespace {
std::mutex logMutex;
}

std::string shortened(std::string text) {
  constexpr size_t LongestLine = 4000;
  if (text.size() <= LongestLine) return text;
  // If the byte at index 4000 is the second of a letter in UTF-8, the end moves back to 3999 and
  // the whole letter is cut.
  size_t end = LongestLine;
  while (end > 0 && (text[end] & 0xC0) == 0x80) --end;  // no half letter
  std::string rest = fmt::format("... ({} more bytes)", text.size() - end);
  text.resize(end);
  return text + rest;
}

void Log::write(Severity severity, std::string text) {
  if (severity < _lowestShown) return;
  text = shortened(std::move(text));
  std::lock_guard lock(logMutex);
  static constexpr const char* Prefix[] = {"", "warning: ", "error: "};
  if (_keep) {
    _lines.push_back({severity, std::move(text)});
  } else {
    std::fprintf(stderr, "%s%s\n", Prefix[int(severity)], text.c_str());
  }
}

void Log::writeOnce(Severity severity, const std::string& text) {
  const std::string line = shortened(text);
  {
    // The lock ends with this block, because write takes the same mutex, which is not recursive,
    // and would wait forever.
    std::lock_guard lock(logMutex);
    if (!_told.insert(line).second) return;
  }
  write(severity, line);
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
