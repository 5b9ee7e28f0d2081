/*
 * Adds the win streak's bar and badge to the general activity entrance, whose init and showChange
 * it overrides. The animation's handle is kept as a member, so that a later change can stop it or
 * let it run on.
 */
#pragma once

#include "activities/activity_entrance.h"
#include "activities/win_streak/win_streak_activity.h"
#include "engine/time/routine.h"
#include "foundation/event_keys.h"

/// The event's icon: how far it is to the next tier, and how many boxes wait.
class WinStreakEntrance : public ActivityEntranceBase {
 public:
  Ref<Label> text_time, text_mark;
  Ref<Image> img_progress;
  Ref<Object> node_mark, node_root;
  template <class F>
  void fields(F& f) {
    ActivityEntranceBase::fields(f);
    f("text_time", text_time), f("text_mark", text_mark), f("img_progress", img_progress);
    f("node_mark", node_mark), f("node_root", node_root);
  }
  void init(ActivityBase* activity) override;

 protected:
  void showChange(const ActivityParam& param) override;

 private:
  // Null if there is no activity or it is of another type, so callers test it before they reach
  // for the model.
  WinStreakActivity* event() const { return dynamic_cast<WinStreakActivity*>(act.get()); }
  Routine showProgress(int from, int to);
  void rest();
  void showMark(int boxes);
  float share(int wins, int ofStreak) const;

  RoutineHandle _progress;
};
