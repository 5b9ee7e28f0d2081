#pragma once

#include <string>

/// One reminder to schedule.
struct LocalNotification {
  std::string notifyId;
  int notifySeconds = 0;
  std::string title, content;
};
