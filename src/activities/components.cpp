/*
 * Registers the entrance components, then each event kind's components and popups, with the path
 * under UI where each popup is found.
 */
#include "activities/components.h"

#include "activities/activity_entrance.h"
#include "activities/event_kinds.h"
#include "ui/core/ui_manager.h"

void registerActivityComponents() {
  addComponents<ActivityEntranceBase, ActivityEntranceLock, CommonPreShowEntrance>();
  for (const EventKind& kind : eventKinds()) {
    // A kind may have no components of its own.
    if (kind.addComponents) kind.addComponents();
    for (const EventKind::Popup& popup : kind.popups) {
      popup.addClass();
      UIPathHelper::setUIPath(popup.className, format("UI/{0}/{1}", kind.popupFolder, popup.name));
    }
  }
}
