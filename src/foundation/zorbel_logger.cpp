/*
 * Writes log lines that carry the time, a fixed prefix and the place of the call. The three log
 * methods differ only in severity and in the level they need; write compares that level with
 * CurrentLevel and has Format build the line only if it passes. CurrentLevel is taken once from
 * the settings at start-up, so a later change to the settings doesn't move it.
 */
#include "foundation/zorbel_logger.h"

#include <filesystem>

#include "engine/format/format.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/time/clock.h"

// The value is made at the first call, so the initialiser of CurrentLevel can use it during static
// initialisation.
ZorbelConfig& ZorbelConfig::Instance() {
  static DeviceValue<ZorbelConfig> config;
  return config;
}

ZorbelLogger::LogLevel ZorbelLogger::CurrentLevel =
    ZorbelConfig::Instance().ZorbelLoggerLogLevel != LogLevel::NotImplemented
        ? ZorbelConfig::Instance().ZorbelLoggerLogLevel
        : LogLevel::Error;

namespace {

/// The bare name of a function that the compiler gives with its result, class and arguments.
std::string bareName(std::string function) {
  // "void AppLoader::InitSDK()" is cut at the bracket to "void AppLoader::InitSDK", and what
  // follows the last blank or colon is "InitSDK".
  function = function.substr(0, function.find('('));
  size_t start = function.find_last_of(" :");
  return start == std::string::npos ? function : function.substr(start + 1);
}

void write(Severity severity, ZorbelLogger::LogLevel least, const std::string& message,
           const std::source_location& caller) {
  // Levels are compared by their order: at Error, a call that needs Warning returns here.
  if (ZorbelLogger::CurrentLevel < least) return;
  gameLog().write(severity, ZorbelLogger::Format(message, bareName(caller.function_name()), caller.file_name()));
}

}  // namespace

std::string ZorbelLogger::Format(const std::string& message, const std::string& caller, const std::string& file) {
  int64_t now = gameClock().utcMilliseconds() / 1000;
  // The offset is asked for this very moment and added to the UTC seconds, so the line shows local
  // time.
  return format("[{0:HH:mm:ss}] [{1}] ({2}.{3}) :: {4}", calendarTime(now + gameClock().localOffsetSeconds(now)),
                PrefixLog, std::filesystem::path(file).stem().string(), caller, message);
}

void ZorbelLogger::Log(const std::string& message, std::source_location caller) {
  write(Severity::Information, LogLevel::Info, message, caller);
}
void ZorbelLogger::LogWarning(const std::string& message, std::source_location caller) {
  write(Severity::Warning, LogLevel::Warning, message, caller);
}
void ZorbelLogger::LogError(const std::string& message, std::source_location caller) {
  write(Severity::Error, LogLevel::Error, message, caller);
}
