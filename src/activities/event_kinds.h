#pragma once

#include "activities/event_home.h"
#include "engine/lifetime/world_value.h"
#include "foundation/add_components.h"

class ActivityBase;
class ActivityData;
class EventEntryCheck;

/// A kind of timed event, with everything that the rest of the game has to know about it. Each event's folder holds its
/// own, in the file whose name ends with `_kind`; `event_kinds.cpp` lists them. So a new event is a folder and a line.
struct EventKind {
  int type = 0;  ///< `ActivityType`
  std::shared_ptr<ActivityBase> (*make)(const Json& entry) = nullptr;

  /// Where its entries stand. Kinds may share a list.
  struct Table {
    const char *file = "", *list = "";
    bool firstOnly = false;  ///< further entries are not read
  } table{};

  /// The remote setting that moves the level from which on it opens.
  struct RemoteLevel {
    const char* setting = nullptr;
    WorldValue<int>* level = nullptr;  ///< below 1: the entry's own counts
  } remoteOpenLevel{};

  /// What it keeps of a run beside what all keep, for those whose record is a plain `ActivityData`.
  std::vector<const char*> savedFields{};
  std::shared_ptr<ActivityData> (*makeRecord)() = nullptr;  ///< for a record with more than that
  /// Whether a run holds something that was bought, by its record, of whatever kind that is.
  bool (*isPaid)(const Json& run) = nullptr;

  // --- what it shows ---
  struct Popup {
    std::string className;
    const char* name;  ///< of its template
    void (*addClass)();
  };
  const char* popupFolder = "";  ///< its icon has one beside it, named the same with "_entrance"
  std::vector<Popup> popups{};
  void (*addComponents)() = nullptr;  ///< whatever else its templates are made of

  // --- on the home screen ---
  struct Icon {
    bool isShown = true;
    int place = -1;  ///< in its column, from the top; -1: wherever there is room
    bool isAnnouncedWithProgress = false;
  } icon{};
  /// After a won level its icon leaps with what the level has brought.
  struct Leap {
    bool isShown = false, onlyWithGain = false;
    bool inTurn = false;  ///< these begin one after the other
  } leap{};
  std::vector<HomeCheck> homeChecks{};

  /// What an entry has to hold for its rules to work.
  void (*checkEntry)(EventEntryCheck& entry) = nullptr;
};

/// In the order in which their events are made.
std::vector<EventKind>& eventKinds();
/// Each file with entries, once, in that order.
std::vector<EventKind::Table> eventTables();
/// None for a type that this game doesn't know.
const EventKind* findEventKind(int type);

/// Of an event that there is.
const EventKind& kindOf(const ActivityBase& activity);

template <class Activity>
std::shared_ptr<ActivityBase> makeEvent(const Json& entry) {
  auto event = std::make_shared<Activity>();
  readValue(entry, *event);
  return event;
}
template <class Popup>
EventKind::Popup popup(const char* templateName) {
  return {classNameOf<Popup>(), templateName, &addComponents<Popup>};
}
