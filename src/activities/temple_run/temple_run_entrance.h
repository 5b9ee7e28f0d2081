#pragma once

#include "activities/activity_entrance.h"
#include "activities/temple_run/temple_run_activity.h"
#include "engine/time/routine.h"
#include "foundation/event_keys.h"

/// The torch rush's icon. After a won level its points fly in, and the bet of the next win slides by; for whoever has
/// just joined, a present flies to the counter of energy.
class TempleRunEntranceController : public ActivityEntranceBase {
 public:
  void created() override;
  void init(ActivityBase* activity) override;

 protected:
  void showChange(const ActivityParam& param) override;

 private:
  Routine showGain(int points, std::function<void()> ended);
  Routine showPresent();
  Routine showBet(int before, int now);
  void refresh();
  void onRefresh() { refresh(); }
  void onBetLost() { _lastBet = 1; }
  TempleRunActivity* rush() const { return dynamic_cast<TempleRunActivity*>(act.get()); }

  int _lastBet = 1;
};
