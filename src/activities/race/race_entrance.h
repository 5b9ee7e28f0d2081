#pragma once

#include "activities/activity_entrance.h"
#include "activities/race/race_activity.h"

/// The race's icon: the time that is left, and the player's place.
class RaceEntranceController : public ActivityEntranceBase {
 public:
  void created() override;
  void init(ActivityBase* activity) override;

 private:
  void refresh();
  void refreshRank();
  void onRefresh() { refresh(), refreshRank(); }
  void onOver() { object().setActive(false); }
  RaceActivity* race() const { return dynamic_cast<RaceActivity*>(act.get()); }
};
