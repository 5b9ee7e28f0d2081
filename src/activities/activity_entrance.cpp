/*
 * Runs the icons of the home screen: that of an event, the grey lock over it, and the announcement
 * of one that opens some levels later. An icon is cloned from the event's folder and bound by
 * `init`; from then on it picks its own changes out of those told to all icons. Lock and
 * announcement compare the player's level with the open level again at each level change, and take
 * the words for a tap from the same config entry. The two helpers at the end serve screens that
 * show or check the time left.
 */
#include "activities/activity_entrance.h"

#include "activities/activity_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/canvas/button.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "profile/profile_manager.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/tips.h"

namespace {

/// Of an event's announcement: from how many levels before it opens, and what a tap on the lock says.
struct Preview {
  int levels = 0;
  std::string tipKey;
  // An entry is an array of the number of levels and the key of the tip. Without one, `levels`
  // stays 0, and the lock never shows: it would have to appear at the open level, where it is
  // already gone.
  explicit Preview(const std::string& activityName) {
    const Json& entry = memberOf(TableManager::getGameConfig().events_preview_levels, activityName);
    if (!entry.is_array()) return;
    if (entry.size() > 0) levels = int(toInteger(entry[0]));
    if (entry.size() > 1) tipKey = toText(entry[1]);
  }
};

// Without a tip key the tap stays silent.
void sayWhenItOpens(const std::string& activityName, int openLevel) {
  if (std::string key = Preview(activityName).tipKey; !key.empty())
    TipsController::showBlackTips(LocaleManager::LFormat(key, openLevel));
}

int playerLevel() { return ProfileManager::Instance().getCurLevel(); }

}  // namespace

// --- the icon of an event that is open ---

Ref<ActivityEntranceBase> ActivityEntranceBase::createEntrance(const ActivityBase& activity, Object& parent) {
  return createSubEntrance(activity.getActivityRootPath(), parent);
}

Ref<ActivityEntranceBase> ActivityEntranceBase::createSubEntrance(const std::string& rootPath, Object& parent) {
  auto icon = rootPath.empty() ? nullptr : ResManager::Instance()->LoadEntrancePrefab(rootPath, "EntranceIcon");
  if (!icon) return nullptr;
  Object& instance = instantiate(*icon, &parent);
  // The class can be missing from a template. The copy is then destroyed at once, so that nothing
  // stays behind under `parent`.
  if (auto* entrance = instance.get<ActivityEntranceBase>()) return entrance;
  destroyNow(&instance);
  return nullptr;
}

// A null leaves the earlier binding as it was. The ids are copied, so that changes can be matched
// and the lock can look up the event without going through `act`.
void ActivityEntranceBase::init(ActivityBase* activity) {
  if (!activity) return;
  act = activity;
  _activityId = activity->getActivityId();
  _activityType = activity->getActivityType();
}

void ActivityEntranceBase::created() {
  UIManager::AddButtonClickSound(object());
  EventManager::Instance().AddListener(EventKeys::ActivityValueChanged, this, &ActivityEntranceBase::onValueChanged);
}

void ActivityEntranceBase::onClickEntrance() {
  if (act) act->openActivityMain({}, "click");
}

void ActivityEntranceBase::onValueChanged(const ActivityParam& change) {
  if (change.activityId == _activityId) showChange(change);
}

void ActivityEntranceBase::showChange(const ActivityParam& param) {
  // The plain icon has nothing to show, but the home screen waits for its answer. An override that
  // doesn't call this has to see to `onAnimFinish` itself.
  if (param.onAnimFinish) after(0, param.onAnimFinish);
}

// --- the lock over it ---

void ActivityEntranceLock::created() {
  if (entranceBase) entranceBase->entranceLock = this;
  EventManager::Instance().AddListener(EventKeys::LevelChanged, this, &ActivityEntranceLock::onLevelChanged);
  EventManager::Instance().AddListener(EventKeys::LanguageChanged, this, &ActivityEntranceLock::onLevelChanged);
}

// The icon must have been bound by `init` before, or the event is looked up by id 0. A lock
// without an icon relies on the name and the function it was given; if either is missing, it
// hides.
void ActivityEntranceLock::start() {
  if (entranceBase) {
    auto activity = ActivityManager::Instance().getActivity(entranceBase->getActivityId());
    if (activity) activityName = activity->getActivityName();
    // Holds the id and not the event, which may be dropped and made anew meanwhile. While there is
    // none the open level is 0, which no player is below, so the lock goes away.
    getOpenLevelFunc = [id = entranceBase->getActivityId()] {
      auto bound = ActivityManager::Instance().getActivity(id);
      return bound ? bound->getOpenLevel() : 0;
    };
    effectedImageList = entranceBase->lockEffectedImgList;
  }
  if (!getOpenLevelFunc || activityName.empty()) return object().setActive(false);
  checkPreLock();
}

// `enabled` and the listeners come here too, so it checks for itself that there are a name and a
// function.
void ActivityEntranceLock::refresh() {
  if (getOpenLevelFunc && !activityName.empty()) checkPreLock();
}

int ActivityEntranceLock::getPreLevel() const { return Preview(activityName).levels; }
bool ActivityEntranceLock::isAllowPreShow() const {
  return getOpenLevelFunc && playerLevel() >= getOpenLevelFunc() - getPreLevel();
}

// With open level 20 and 5 levels of preview, the lock is hidden up to level 14, shown from 15 to
// 19, and gone from 20 on.
void ActivityEntranceLock::checkPreLock() {
  const int openLevel = getOpenLevelFunc();
  const bool locked = isAllowPreShow() && playerLevel() < openLevel;
  constexpr Colour UsualGrey{150 / 255.0f, 150 / 255.0f, 150 / 255.0f, 1};
  const Colour grey = greyColor == Colour{0, 0, 0, 0} ? UsualGrey : greyColor;
  // Unlocked images become plain white, whatever tint they had before.
  for (const Ref<Image>& image : effectedImageList) image->setColour(locked ? grey : Colour{1, 1, 1, 1});
  img_lock->object().setActive(locked);
  if (locked) text_unlock_lv->setText(LocaleManager::LFormat(EnumTextKey::booster_unlock_level, openLevel));
  // Only a change is passed on, because `enabled` leads back here through `refresh`.
  if (object().isActive() != locked) object().setActive(locked);
}

void ActivityEntranceLock::onClickLockEntrance() {
  if (getLockVisible()) sayWhenItOpens(activityName, getOpenLevelFunc());
}

// --- announcements ---

void CommonPreShowEntrance::created() { UIManager::AddButtonClickSound(object()); }

// The record is text throughout, so its numbers are converted here;
// `ActivityManager::updatePreShowData` fills it in this order.
void CommonPreShowEntrance::setData(const std::array<std::string, 8>& record) {
  _activityId = int(toInteger(Json(record[0])));
  _activityName = record[1];
  _preShowStatus = record[2];
  _preShowLevel = int(toInteger(Json(record[3])));
  _openLevel = int(toInteger(Json(record[4])));
  if (_activityId != 1 && img_entrance) {
    // The thousands of an id are compared with the type: 10001 / 1000 gives 10. Merge events find
    // their picture by name, the others by the path of their folder. If the atlas has none, the
    // image keeps what it shows.
    const bool isMerge = _activityId / 1000 == ActivityType::Merge;
    auto atlas = ResManager::Instance()->LoadPreShowEntranceSpriteAtlas();
    if (auto picture = atlas ? atlas->find(isMerge ? _activityName : record[7]) : nullptr) {
      img_entrance->setSprite(picture);
      img_entrance->setNativeSize();
    }
  }
  showOpenLevel();
  checkPreLock();
}
void CommonPreShowEntrance::showOpenLevel() {
  text_unlock_lv->setText(LocaleManager::LFormat(EnumTextKey::booster_unlock_level, _openLevel));
}

void CommonPreShowEntrance::start() {
  // Id 0 means that `setData` was not called, as with an icon that a screen already holds. It then
  // fetches the record of its type, and without one it destroys itself before it listens to
  // anything.
  if (_activityId == 0) {
    const auto& records = ProfileManager::Instance().getPreShowDic();
    auto found = customActivityType != 0 ? records.find(customActivityType) : records.end();
    if (found == records.end()) return destroy(&object());
    setData(found->second);
  }
  EventManager::Instance().AddListener(EventKeys::LevelChanged, this, &CommonPreShowEntrance::onLevelChanged);
  EventManager::Instance().AddListener(EventKeys::LanguageChanged, this, &CommonPreShowEntrance::showOpenLevel);
}

void CommonPreShowEntrance::checkPreLock() {
  // At the open level, or with the event open ("2"), the icon goes for good. Below the preview
  // level it is only hidden, so that a later level can still bring it up.
  if (_preShowStatus == "2" || playerLevel() >= _openLevel) return destroy(&object());
  object().setActive(_preShowStatus == "1" || playerLevel() >= _preShowLevel);
}

void CommonPreShowEntrance::onClickLockEntrance() { sayWhenItOpens(_activityName, _openLevel); }

// --- what is left ---

void showLeftTime(Component& owner, const Ref<Label>& label, const Ref<ActivityBase>& activity) {
  auto refresh = [label, activity] {
    // Both handles are asked at each tick, as the label or the event may go before the owner does.
    if (label && activity) label->setText(activity->getLeftTimeInStr(true));
  };
  refresh();
  every(&owner, 1, refresh);
}

// A missing event counts as over. The tip is part of the question, so ask once for each tap.
bool isTooLateToJoin(const ActivityBase* activity) {
  if (activity && activity->getLeftTime() > 0) return false;
  TipsController::showBlackTips(EnumTextKey::common_event_over);
  return true;
}
