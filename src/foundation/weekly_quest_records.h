#pragma once

#include "foundation/item.h"

/// One task of a weekly quest.
struct WeeklyQuestQuestConfig {
  int questId = 0;
  int questType = 0;  ///< a `WeeklyQuestType`
  int count = 1;      ///< to reach
  int reward = 0;     ///< stars
  int unlockLevel = 0;
  template <class F>
  void fields(F& f) {
    f("id", questId), f("type", questType), f("count", count), f("reward", reward), f("unlockLevel", unlockLevel);
  }
};

/// How far it has come.
struct WeeklyQuestProgressData {
  enum Status { InProgress = 0, Claimable = 1, Claimed = 2 };
  int progressValue = 0, status = InProgress;
  int oldProgressValue = 0;  ///< before the last change; not saved
  template <class F>
  void fields(F& f) {
    f("progressValue", progressValue), f("status", status);
  }
  void setProgress(int value) { oldProgressValue = std::exchange(progressValue, value); }
};
