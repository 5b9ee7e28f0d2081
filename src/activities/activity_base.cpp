/*
 * Decides whether a timed event is open, and finds, begins and saves the record of its run.
 * `_activityData` is what the methods share: null means that there is no run, and most answers
 * then fall back to closed, zero or the entry's times. `onInit` comes first; after it an event can
 * look for a saved run with `findRecord` and begin one with `beginRecord`. Derived events steer
 * both through `nextWindow` and `mendRecord`.
 */
#include "activities/activity_base.h"

#include "activities/event_kinds.h"
#include "activities/saved_runs.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"

namespace {
constexpr int NewestVersion = 2;  // of entries that this game understands
}

void ActivityBase::onInit(const Json& activityConfig) {
  _activityConfig = activityConfig;
  if (const EventKind& kind = kindOf(*this); kind.icon.isShown) _activityRootPath = kind.popupFolder;
}

bool ActivityBase::isKnownVersion() const { return _appVersion <= NewestVersion; }

int ActivityBase::getOpenLevel() const {
  const WorldValue<int>* remote = kindOf(*this).remoteOpenLevel.level;
  // A remote level counts from 1 upwards: with 0 there and 20 in the entry, the answer is 20.
  // Switching off by -1 goes by the entry alone.
  return remote && *remote >= 1 ? *remote : _openLevel;
}

bool ActivityBase::isLevelReached() const {
  return !isForceCloseActivity() && ProfileManager::Instance().getCurLevel() >= getOpenLevel();
}

bool ActivityBase::isRunOpen() const {
  return isKnownVersion() && _activityData && isLevelReached() && _activityData->isOpen();
}

bool ActivityBase::isInActivityTime() const {
  // The times of a run come first, then a fixed end in the entry, then the weekly starts. A
  // negative end counts as set.
  if (_activityData && _activityData->startTime != 0 && _activityData->endTime != 0) return _activityData->isOpen();
  int64_t endTime = readInteger(_activityConfig, "endTime");
  if (endTime == 0) return initActivityTime().isNow;
  return ActivityWindow::between(readInteger(_activityConfig, "startTime"), endTime).isNow;
}

int ActivityBase::getPreLevel() const {
  const Json& preview = memberOf(TableManager::getGameConfig().events_preview_levels, _activityName);
  return preview.is_array() && !preview.empty() ? int(toInteger(preview[0])) : 0;
}

int64_t ActivityBase::getLeftTime() const {
  if (!_activityData) return 0;
  // A negative end means no end. The 1 stands for "still running", as callers test for more than
  // 0.
  return _activityData->endTime < 0 ? 1 : _activityData->endTime - TimeUtil::getTimeStampUTC();
}

std::string ActivityBase::getLeftTimeInStr(bool showHour) const {
  int64_t left = getLeftTime();
  return left > 0 ? TimeUtil::getLetterTime(left / 1000, showHour) : LocaleManager::L(EnumTextKey::common_finished);
}

ActivityWindow ActivityBase::initActivityTime(const std::vector<int>& openWeekDays) const {
  return ActivityWindow::weekly(_startTimes, _duration, openWeekDays);
}

void ActivityBase::saveToLocal() {
  if (_activityData) ActivityData::SaveToLocal(_activityName, _activityId, _activityData->ToJson());
}

std::shared_ptr<OwedReward> ActivityBase::owe(std::vector<Item> items, const std::string& reason,
                                              const std::string& param) {
  // Writes the record as it is now, so a claim marked only after this call would not be in it.
  saveToLocal();
  return std::make_shared<OwedReward>(std::move(items), reason, param, true);
}

void ActivityBase::findRecord(const std::function<bool()>& isOver) {
  // Each pass takes up one saved run. `leave` has to take a finished one out of storage, or the
  // next pass would read it again.
  while (auto record = ActivityData::ReadFromLocal(_activityName, _activityId, _activityType)) {
    if (!ActivityWindow{record->startTime, record->endTime}.isSound()) {
      const ActivityWindow window = nextWindow();
      record->startTime = window.startTime, record->endTime = window.endTime;
      // Saved at once, so that the next start finds sound times instead of choosing a window anew.
      ActivityData::SaveToLocal(_activityName, _activityId, record->ToJson());
    }
    mendRecord(*record);
    // Set before the question, so that `isOver` can look at the run through the event itself.
    setActivityData(std::move(record));
    if (!isOver()) return;
    SavedRuns::leave(ActivityData::storageKey(_activityName, _activityId));
  }
  // The last pass may have left a finished run in memory; it must not count as the current one.
  setActivityData(nullptr);
  DeleteFromLocal();  // it held nothing, or nothing that can be read
}

void ActivityBase::beginRecord() {
  const ActivityWindow window = nextWindow();
  // Outside its time, or switched off, the event keeps whatever record it had, so a caller can't
  // take a new one for granted.
  if (!window.isNow || isForceCloseActivity()) return;
  std::shared_ptr<ActivityData> record = ActivityData::make(_activityType);
  record->activityId = _activityId;
  record->activityType = _activityType;
  record->startTime = window.startTime;
  record->endTime = window.endTime;
  record->index = window.activityDayOfWeek;
  record->status = 1;
  // Has to come before saving, which writes `_activityData`.
  setActivityData(std::move(record));
  saveToLocal();
}

void ActivityBase::tellAbout(EventKey<ActivityParam> event) const {
  ActivityParam param;
  param.activityId = _activityId;
  EventManager::Instance().TriggerEvent(event, param);
}

// Clears the storage only. The record in memory stays, and a later `saveToLocal` would write it
// again.
void ActivityBase::DeleteFromLocal() { ActivityData::DeleteLocalData(_activityName, _activityId); }
