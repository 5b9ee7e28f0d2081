#pragma once

#include <map>

#include "activities/activity_entrance.h"

/// The icons of open events in the home screen's two columns. Each kind has its icon class in its own room.
class EventIcons {
 public:
  /// Makes what is missing and binds all to the events as they are now.
  void refresh(Object& left, Object& right);
  Ref<ActivityEntranceBase> getActivityEntrance(int activityId) const;
  void deleteActivityIcon(int activityId);

 private:
  ActivityEntranceBase* iconFor(int key, const std::string& rootPath, Object& column);
  static void show(ActivityEntranceBase* icon, ActivityBase* activity);
  void putInOrder() const;
  /// By event; further icons of the same event have its id with one more digit.
  std::map<int, Ref<ActivityEntranceBase>> activityIconDic;
};
