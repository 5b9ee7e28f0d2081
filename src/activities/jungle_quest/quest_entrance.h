#pragma once

#include "activities/activity_entrance.h"

/// The quest on the home screen: the time left, and how far the player has come.
class QuestActivityEntranceController : public ActivityEntranceBase {
 public:
  void created() override;
  void init(ActivityBase* activity) override;

 private:
  void refresh();
  void onChange() { refresh(); }
};
