#pragma once

#include <string>

#include "foundation/item.h"
#include "foundation/singleton.h"

/// Reports what happens in the game, and keeps the record of the level in play.
class LogManager : public Singleton<LogManager> {
 public:
  void logItemChange(const std::string&, const std::string&, int, int, const std::string&) {}
  void LogUserCreate() {}
  void updateIapInfo() {}
};
