#pragma once

#include <functional>

#include "engine/object/component.h"

class ActivityBase;
class ActivityEntranceBase;
class CollectActivityInfoController;

/// What the home screen lends to the events that have something to show there.
class EventHome {
 public:
  virtual ~EventHome() = default;
  /// What happens over time there ends with it.
  virtual Component& screen() = 0;
  virtual Ref<ActivityEntranceBase> getActivityEntrance(int activityId) const = 0;
  virtual CollectActivityInfoController& keyBar() const = 0;
};

/// One thing that the home screen's queues look after when the player arrives. Their order names it
/// (`home_queues.cpp`).
struct HomeCheck {
  using Next = std::function<void()>;
  const char* name;
  /// Opens something and calls `next` once that has closed, or calls it at once.
  void (*run)(EventHome& home, Next next);
};

/// Opens an event's own popup, and the queue goes on when that is closed; at once without an event.
void openOrGoOn(ActivityBase* event, HomeCheck::Next next);

/// Event icons that show what a level has brought, all at once. The queue goes on when the last one has reported.
class EntranceAnimations {
 public:
  explicit EntranceAnimations(std::function<void()> finished) : _finished(std::move(finished)) {}
  /// Counts first and asks the icon then: it may answer inside the call. `ended` runs once.
  static void play(const std::shared_ptr<EntranceAnimations>& all, int activityId, int doubleRewardFactor, float delay,
                   std::function<void()> ended);
  /// Call it after the last `play`: without any, the queue goes on at once.
  static void wait(const std::shared_ptr<EntranceAnimations>& all);

 private:
  void onOtherActivityFinishCollect();
  int otherActivityNum = 1;  // one for whoever still adds
  std::function<void()> _finished;
};
