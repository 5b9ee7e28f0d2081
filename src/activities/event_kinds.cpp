/*
 * Joins the kinds of all event folders in one list, which the lookups by type and by table read.
 * The pointers and references they hand out point into that list.
 */
#include "activities/event_kinds.h"

#include <set>

#include "activities/activity_base.h"

EventKind collectKind(), questKind(), templeRunKind(), raceKind(), passKind(), weeklyQuestKind(), winStreakKind(),
    multiTierKind(), pinballKind(), mergeKind();

std::vector<EventKind>& eventKinds() {
  static WorldValue<std::vector<EventKind>> kinds{{
      collectKind(),
      questKind(),
      templeRunKind(),
      raceKind(),
      passKind(),
      weeklyQuestKind(),
      winStreakKind(),
      multiTierKind(),
      pinballKind(),
      mergeKind(),
  }};
  return kinds;
}

std::vector<EventKind::Table> eventTables() {
  std::vector<EventKind::Table> tables;
  std::set<std::string_view> files;
  for (const EventKind& kind : eventKinds()) {
    // Kinds that share a file yield one table, that of the first kind in the list.
    if (files.insert(kind.table.file).second) tables.push_back(kind.table);
  }
  return tables;
}

const EventKind* findEventKind(int type) {
  auto found = std::ranges::find(eventKinds(), type, &EventKind::type);
  return found == eventKinds().end() ? nullptr : &*found;
}

const EventKind& kindOf(const ActivityBase& activity) {
  // A type that isn't listed gets this empty kind: its function pointers are null and have to be
  // tested before a call.
  static const EventKind Unknown;
  const EventKind* kind = findEventKind(activity.getActivityType());
  return kind ? *kind : Unknown;
}
