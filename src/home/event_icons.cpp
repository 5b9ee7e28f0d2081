/*
 * Matches the home screen's icons to the events. A refresh hides the icons it knows, shows those
 * of open events again, making missing ones on the way, then sets their order and last handles the
 * previews of coming events. Icons are kept in a map by key and reused, so a closed event's icon
 * is merely hidden until deleteActivityIcon removes it.
 */
#include "home/event_icons.h"

#include "activities/activity_manager.h"
#include "activities/event_kinds.h"
#include "assets/res_manager.h"
#include "profile/profile_manager.h"

void EventIcons::refresh(Object& left, Object& right) {
  for (auto& [key, icon] : activityIconDic) {
    if (icon) icon->object().setActive(false);  // unless its event is still open
  }
  for (ActivityBase* activity : ActivityManager::Instance().getActivityMap()) {
    if (!kindOf(*activity).icon.isShown || !activity->isOpen()) continue;
    const int id = activity->getActivityId();
    // Event 12 has its own icon under 12, and its further ones under 121, 122 and so on.
    int key = id * 10;
    for (const std::string& rootPath : activity->getSubEntrances()) {
      show(iconFor(++key, rootPath, right), activity);
    }
    Object& column = activity->entranceLocation() == 1 ? right : left;
    show(iconFor(id, activity->getActivityRootPath(), column), activity);
  }
  putInOrder();
  announce(left, right);
}

/// Each stands where the event's own icon will.
void EventIcons::announce(Object& left, Object& right) {
  for (const auto& [type, record] : ProfileManager::Instance().getPreShowDic()) {
    const ActivityBase* activity = ActivityManager::Instance().getActivity(int(toInteger(Json(record[0]))));
    // Done before record[2] is read below, so that a change to the record counts in this same
    // pass.
    if (activity)  // its level may just have come, or its end
      ActivityManager::Instance().updatePreShowData(*activity, toInteger(Json(record[5])), toInteger(Json(record[6])));
    const bool isComing = activity && record[2] == "1";
    const Ref<CommonPreShowEntrance> shown = preShowDic[type];
    // A preview that exists gets the new data, or goes when its event is no longer coming. What
    // follows is for a coming event without a preview.
    if (shown) isComing ? shown->setData(record) : destroy(&shown->object());
    if (!isComing || shown) continue;
    const EventKind::Icon& look = kindOf(*activity).icon;
    if (!look.isShown) continue;
    if (ProfileManager::Instance().getCurLevel() >= activity->getOpenLevel()) continue;
    auto icon = ResManager::Instance()->LoadScenePrefab("ActivityCommon", "CommonPreShowEntrance");
    // All previews come from this one prefab, so without it the remaining records could not get
    // one either.
    if (!icon) return;
    auto* preview = instantiate(*icon, activity->entranceLocation() == 1 ? &right : &left).get<CommonPreShowEntrance>();
    preShowDic[type] = preview;
    preview->setData(record);
    if (look.place >= 0) preview->object().setSiblingIndex(size_t(look.place));
    if (look.isAnnouncedWithProgress) preview->showProgressBack();
  }
}

void EventIcons::show(ActivityEntranceBase* icon, ActivityBase* activity) {
  if (!icon) return;
  // Must come before init: the other way round, an icon that had hidden itself would be shown
  // again.
  icon->object().setActive(true);
  icon->init(activity);  // may hide itself
}

ActivityEntranceBase* EventIcons::iconFor(int key, const std::string& rootPath, Object& column) {
  // A reference into the map, so a newly made icon is stored by the assignment. A slot that stayed
  // empty is tried again at the next refresh.
  Ref<ActivityEntranceBase>& icon = activityIconDic[key];
  if (!icon) icon = ActivityEntranceBase::createSubEntrance(rootPath, column);
  return icon.get();
}

void EventIcons::putInOrder() const {
  for (const EventKind& kind : eventKinds()) {
    for (const auto& [key, icon] : activityIconDic) {
      // A negative place leaves the icon where it is. Moving one icon can shift its neighbours, so
      // the order of the kinds matters.
      if (kind.icon.place >= 0 && icon && icon->getActivityType() == kind.type)
        icon->object().setSiblingIndex(size_t(kind.icon.place));
    }
  }
}

// Looks up with find, since the index operator would add an empty slot for an unknown id.
Ref<ActivityEntranceBase> EventIcons::getActivityEntrance(int activityId) const {
  auto found = activityIconDic.find(activityId);
  return found == activityIconDic.end() ? nullptr : found->second;
}

void EventIcons::deleteActivityIcon(int activityId) {
  for (int key : {activityId, activityId * 10 + 1, activityId * 10 + 2}) {
    auto found = activityIconDic.find(key);
    if (found == activityIconDic.end()) continue;
    if (found->second) destroy(&found->second->object());
    // With the slot gone, a later refresh makes a new icon if the event is open.
    activityIconDic.erase(found);
  }
}
