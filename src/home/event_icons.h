#pragma once

#include <map>

#include "activities/activity_entrance.h"

/// The icons of events in the home screen's two columns: of those that are open, each kind with a class of its own, and
/// under a lock those that open some levels later.
class EventIcons {
 public:
  /// Makes what is missing and binds all to the events as they are now.
  void refresh(Object& left, Object& right);
  Ref<ActivityEntranceBase> getActivityEntrance(int activityId) const;
  void deleteActivityIcon(int activityId);

 private:
  ActivityEntranceBase* iconFor(int key, const std::string& rootPath, Object& column);
  static void show(ActivityEntranceBase* icon, ActivityBase* activity);
  void announce(Object& left, Object& right);
  void putInOrder() const;
  /// By event; further icons of the same event have its id with one more digit.
  std::map<int, Ref<ActivityEntranceBase>> activityIconDic;
  std::map<int, Ref<CommonPreShowEntrance>> preShowDic;  ///< by kind of event
};
