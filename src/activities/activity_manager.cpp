/*
 * Makes the events from the game's tables, finds them by id or type, passes level results on to
 * them, and drops those that have closed. Loading fills the configuration first, then settles
 * which weekly quest and which merge event has its turn, and makes the objects last, because
 * making one asks whose turn it is. When events close, the same steps run again, so that the next
 * ones can begin. For each event that begins, a record goes to the profile, from which the home
 * screen announces it.
 */
#include "activities/activity_manager.h"

#include "activities/event_kinds.h"
#include "activities/saved_runs.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

// --- what the tables hold ---

Json ActivityManager::loadJsonConfig(const std::string& configName) {
  return ResManager::Instance()->LoadJsonConfig(configName);
}

// An entry with an id that is already there replaces the former one in `_activityConfig`, but the
// two lists would hold both. The weekly quests take turns in the order in which they are added
// here.
void ActivityManager::addEntry(const Json& entry) {
  _activityConfig[toText(memberOf(entry, "id"))] = entry;
  const int64_t type = readInteger(entry, "activityType");
  if (type == ActivityType::WeeklyQuest) _weeklyQuestIdList.push_back(int(readInteger(entry, "id")));
  if (type == ActivityType::Merge) _mergeActivityList.push_back(entry);
}

void ActivityManager::initActivityFromLocal(const TableReader& read) {
  // All three are emptied first, since `addEntry` only adds, and a second load would double the
  // lists.
  _activityConfig = Json::object();
  _mergeActivityList = Json::array();
  _weeklyQuestIdList.clear();
  for (const auto& [file, list, firstOnly] : eventTables()) {
    // Kept in a variable of its own, because `entries` refers into it.
    const Json table = read(file);
    const Json& entries = memberOf(table, list);
    if (!entries.is_array() || entries.empty()) Logging::LogErrorFormat("no events in the table {0}", file);
    for (const Json& entry : entries) {
      addEntry(entry);
      if (firstOnly) break;
    }
  }
  // Needs the ids and names that the loop has just gathered.
  checkWeeklyQuestId();
  _weeklyQuestListsConfig = read("weekly_quest_lists");
  _weeklyQuestRewardListsConfig = read("weekly_quest_rewards");

  // Comes before the choice of the merge event, which looks for a saved run under the present id.
  compatibleOldVersion();
  checkMergeActivityId();
  initActivity();
}

// --- the merge event: one at a time ---

/// Earlier versions gave each week of this event an id of its own.
void ActivityManager::compatibleOldVersion() {
  constexpr const char* Name = "ActivityMergeValentine";
  constexpr int Id = 10001;
  // Saves under 10002 to 10005 move to 10001. Each overwrites the one before: of 10002 and 10004,
  // that of 10004 stays.
  for (int oldId = Id + 1; oldId <= Id + 4; ++oldId) {
    std::string text = LocalStorage::GetString(ActivityData::storageKey(Name, oldId));
    if (text.empty()) continue;
    // Deleted before it is parsed, so text that can't be read goes as well and isn't met again at
    // the next start.
    ActivityData::DeleteLocalData(Name, oldId);
    Json saved = parseJson(text);
    if (!saved.is_object()) continue;
    saved["activityId"] = Id;
    // The record inside the model's save carries the id a second time.
    if (memberOf(saved, "oldData").is_object()) saved["oldData"]["activityId"] = Id;
    ActivityData::SaveToLocal(Name, Id, saved);
  }
}

/// An event that the player has not finished goes on; else the calendar says whose turn it is.
void ActivityManager::checkMergeActivityId() {
  // An event once chosen stays; `resetMergeActivityId` puts -1 here to have the choice made anew.
  if (_curMergeActivityId >= 0) return;
  for (const Json& entry : _mergeActivityList) {
    const int id = int(readInteger(entry, "id"));
    const std::string key = ActivityData::storageKey(readText(entry, "activityName"), id);
    const Json saved = SavedRuns::bringUp(key) ? parseJson(LocalStorage::GetString(key)) : Json();
    const ActivityWindow run{readInteger(saved, "startTime"), readInteger(saved, "endTime")};
    // A run whose window has ended still counts, as long as its `finish` is 0.
    if (saved.is_object() && readInteger(saved, "finish") == 0 && !run.liesAhead()) {
      _curMergeActivityId = id;
      return;
    }
  }
  for (const auto& turn : TableManager::GetTableMergeActivityTime().timeItemList) {
    // If no turn is on, the id stays -1, and `hasItsTurn` then turns the merge entries away.
    if (!ActivityWindow::between(turn.startTime, turn.endTime).isNow) continue;
    _curMergeActivityId = turn.activityId;
    return;
  }
}

void ActivityManager::resetMergeActivityId() {
  _curMergeActivityId = -1;
  checkMergeActivityId();
}

// --- making and dropping them ---

void ActivityManager::initActivity() {
  bool offered = false;
  for (const auto& [key, entry] : _activityConfig.items()) {
    // Events that exist are passed over, so a further call only fills the gaps.
    if (getActivity(int(readInteger(entry, "id")))) continue;
    // Set for an entry that is tried, not for one that succeeds: the two events below go out even
    // if nothing was made.
    offered = true;
    createOneActivity(entry);
  }
  if (!offered) return;
  EventManager::Instance().TriggerEvent(EventKeys::CreateNewActivity);
  EventManager::Instance().TriggerEvent(EventKeys::RefreshCollectActivity);
}

// Of these two kinds only one event runs at a time; all others may run side by side.
bool ActivityManager::hasItsTurn(int activityType, int activityId) {
  if (activityType == ActivityType::WeeklyQuest) return activityId == CurWeeklyQuestId();
  if (activityType == ActivityType::Merge) return activityId == _curMergeActivityId;
  return true;
}

void ActivityManager::createOneActivity(const Json& itemCfg) {
  int type = int(readInteger(itemCfg, "activityType"));
  const EventKind* kind = findEventKind(type);
  if (!kind || !hasItsTurn(type, int(readInteger(itemCfg, "id")))) return;
  std::shared_ptr<ActivityBase> activity = kind->make(itemCfg);
  // Added before `onInit`, so that whatever runs during it can already find the event, and so that
  // `remove` finds it if it fails.
  add(activity);
  try {
    activity->onInit(itemCfg);
    activity->initActivityData();
  } catch (const std::exception& problem) {  // an event with broken tables must not keep the game from starting
    Logging::LogErrorFormat("event {0} can't begin: {1}", readText(itemCfg, "activityName"), problem.what());
    return remove(*activity);
  }

  // The window of a run that has begun comes before the schedule in the table. A weekly quest
  // without one is announced from now on, with -1 for no end.
  if (auto data = activity->getActivityData(); data && data->startTime != 0 && data->endTime != 0) {
    updatePreShowData(*activity, data->startTime, data->endTime);
  } else if (type == ActivityType::WeeklyQuest) {
    updatePreShowData(*activity, TimeUtil::getTimeStampUTC(), -1);
  } else {
    ActivityWindow window = ActivityWindow::of(itemCfg);
    updatePreShowData(*activity, window.startTime, window.endTime);
  }
}

void ActivityManager::checkActivityExpired() {
  // A list of its own, because `release` and `remove` work on the events while the loop is under
  // way.
  std::vector<ActivityBase*> closed = getActivityMap();
  std::erase_if(closed, [](const ActivityBase* activity) { return activity->isOpen(); });
  if (closed.empty()) return;
  for (ActivityBase* activity : closed) {
    activity->release();
    if (activity->getActivityType() == ActivityType::Race) tell(ActivityIconGone(activity->getActivityId()));
    remove(*activity);
  }
  // Both turns are settled before `initActivity`, which would otherwise ask with the old ones. The
  // entries of the dropped events are tried again there too, so one that is due comes back as a
  // new object.
  checkWeeklyQuestId();
  checkMergeActivityId();
  initActivity();
}

void ActivityManager::deleteOneActivity(int activityId) {
  ActivityBase* activity = getActivity(activityId);
  if (!activity) return;
  // `release` comes first, while the event is still in the list. Unlike `checkActivityExpired`,
  // this starts no successor.
  activity->release();
  remove(*activity);
}

// The place freed last is filled first, so the order of the list is not the order in which the
// events were made.
void ActivityManager::add(std::shared_ptr<ActivityBase> activity) {
  if (_freePlaces.empty()) return _activities.push_back(std::move(activity));
  _activities[_freePlaces.back()] = std::move(activity);
  _freePlaces.pop_back();
}

/// From here on handles, timers and listeners know it no more; its memory stays until the caller, which may be itself,
/// has returned.
void ActivityManager::remove(ActivityBase& activity) {
  auto place = std::ranges::find(_activities, &activity, &std::shared_ptr<ActivityBase>::get);
  if (place == _activities.end()) return;
  // The place is emptied and not erased, because `_freePlaces` holds indexes that would shift. An
  // event that isn't in the list has already returned above, so no place is listed twice.
  _freePlaces.push_back(size_t(place - _activities.begin()));
  activity.retire();
  after(0, [gone = std::exchange(*place, nullptr)] {});
}

// --- finding them ---

std::vector<ActivityBase*> ActivityManager::getActivityMap() const {
  std::vector<ActivityBase*> activities;
  for (const auto& activity : _activities) {
    if (activity) activities.push_back(activity.get());
  }
  return activities;
}

ActivityBase* ActivityManager::getActivity(int activityId) const {
  for (const auto& activity : _activities) {
    if (activity && activity->getActivityId() == activityId) return activity.get();
  }
  return nullptr;
}

// Takes the first match by place in the list. Unless `isIgnoreOpen` is set, closed events are
// passed over.
ActivityBase* ActivityManager::getActivityByType(int activityType, bool isIgnoreOpen) const {
  for (const auto& activity : _activities) {
    if (activity && activity->getActivityType() == activityType && (isIgnoreOpen || activity->isOpen()))
      return activity.get();
  }
  return nullptr;
}

// Goes through a copy of the list. An event that a hook adds isn't told in this round; one that a
// hook removes still is, as its memory lasts until the timer set in `remove` has run.
void ActivityManager::tellAll(void (ActivityBase::*hook)()) const {
  for (ActivityBase* activity : getActivityMap()) (activity->*hook)();
}

std::map<int, int> ActivityManager::levelWon(const WonLevel& won) const {
  std::map<int, int> gains;
  for (ActivityBase* activity : getActivityMap()) {
    // Every event hears of the level, but only those that gained something are in the result, by
    // event id.
    if (const int gain = activity->levelWon(won); gain > 0) gains[activity->getActivityId()] = gain;
  }
  return gains;
}

void ActivityManager::levelLost(LevelLoss how) const {
  for (ActivityBase* activity : getActivityMap()) activity->levelLost(how);
}

// --- the weekly quest ---

int ActivityManager::CurWeeklyQuestId() {
  // Below 0 means not read yet. Afterwards the stored number isn't asked again, so changes go
  // through `setCurWeeklyQuestId`, which sets both.
  if (_curWeeklyQuestId < 0) _curWeeklyQuestId = LocalStorage::GetInt("CurWeeklyQuestId");
  return _curWeeklyQuestId;
}

void ActivityManager::setCurWeeklyQuestId(int activityId) {
  _curWeeklyQuestId = activityId;
  LocalStorage::SetInt("CurWeeklyQuestId", activityId);
}

/// The quest whose run is on at this moment, though the clock was wrong meanwhile; else the one whose turn it is.
void ActivityManager::checkWeeklyQuestId() {
  const int current = CurWeeklyQuestId();
  bool isOver = std::ranges::count(_weeklyQuestIdList, current) == 0;  // the first one, or its entry is gone
  // More than a question: runs of this quest that are past are left on the way, until one that
  // isn't past, or none, comes up. If the current quest loses a run like this, its turn is over.
  auto isOn = [&](int id) {
    const std::string name = readText(memberOf(_activityConfig, std::to_string(id)), "activityName");
    std::shared_ptr<ActivityData> run;
    while ((run = ActivityData::ReadFromLocal(name, id)) && run->isPast()) {  // one of this moment may lie behind it
      SavedRuns::leave(ActivityData::storageKey(name, id));
      isOver |= id == current;
    }
    return run && run->isOpen();
  };
  // The current quest is asked first and wins over others that are on. If no quest is on, the turn
  // passes only when `isOver`; a current quest with no run yet, or one that lies ahead, keeps it.
  if (isOn(current)) return;
  auto other = std::ranges::find_if(_weeklyQuestIdList, isOn);
  if (other != _weeklyQuestIdList.end()) return setCurWeeklyQuestId(*other);
  if (isOver) turnWeeklyQuest();
}

void ActivityManager::turnWeeklyQuest() {
  if (_weeklyQuestIdList.empty()) return;
  auto current = std::ranges::find(_weeklyQuestIdList, CurWeeklyQuestId());
  // The turns go in a circle: with 301, 302 and 303, 303 follows 302 and 301 follows 303. A
  // current id that isn't in the list leads to the first.
  bool isLast = current == _weeklyQuestIdList.end() || current + 1 == _weeklyQuestIdList.end();
  setCurWeeklyQuestId(isLast ? _weeklyQuestIdList.front() : current[1]);
}

void ActivityManager::StartNewWeeklyQuest() {
  if (_weeklyQuestIdList.empty()) return;
  if (ActivityBase* old = getActivity(CurWeeklyQuestId())) {
    // The saved run is left along with the object, or `checkWeeklyQuestId` could find it still on
    // and go back to it. The old event has to be gone before `initActivity`: if the list holds a
    // single quest, its id comes up again and would be passed over as existing.
    SavedRuns::leave(ActivityData::storageKey(old->getActivityName(), old->getActivityId()));
    remove(*old);
  }
  turnWeeklyQuest();
  initActivity();
}

ActivityBase* ActivityManager::GetCurWeeklyQuestActivity() {
  ActivityBase* activity = getActivity(CurWeeklyQuestId());
  // The type is checked because the stored number may by now belong to another kind of event. A
  // closed quest is returned as well.
  return activity && activity->getActivityType() == ActivityType::WeeklyQuest ? activity : nullptr;
}

void ActivityManager::DealWeeklyQuest(const std::map<int, int>& countsByTask) {
  // While no quest is open, the counts are lost.
  if (ActivityBase* quest = getActivityByType(ActivityType::WeeklyQuest)) quest->DealQuest(countsByTask);
}

// --- what the home screen announces ---

int ActivityManager::getPreShowLevel(const std::string& activityName, int openLevel) {
  constexpr int Never = 999999;
  // An open level of -1 stands for none and is moved out of reach. With 5 levels of preview, 20
  // gives 15 and -1 gives 999994.
  int level = openLevel == -1 ? Never : openLevel;
  const Json& preview = memberOf(TableManager::getGameConfig().events_preview_levels, activityName);
  return preview.is_array() && !preview.empty() ? level - int(toInteger(preview[0])) : level;
}

void ActivityManager::updatePreShowData(const ActivityBase& activity, int64_t startTime, int64_t endTime) {
  ProfileManager& profile = ProfileManager::Instance();
  const int openLevel = activity.getOpenLevel();
  const int previewLevel = getPreShowLevel(activity.getActivityName(), openLevel);
  // "2" is open, "1" is to be announced, "0" is not yet. The end of the window lies outside, and
  // with an end of -1 the start isn't looked at.
  auto state = [&] {
    if (activity.isOpen()) return "2";
    if (profile.getCurLevel() < previewLevel) return "0";
    int64_t now = TimeUtil::getTimeStampUTC();
    return endTime == -1 || (startTime <= now && now < endTime) ? "1" : "0";
  };
  // Events of one kind share a record; the first that fills it keeps it as long as it is there.
  ProfileManager::PreShowData record = profile.getOnePreShowData(activity.getActivityId());
  const ActivityBase* owner = getActivity(int(toInteger(Json(record[0]))));
  // The record is written anew when it is this event's own, or when the event it names no longer
  // exists.
  if (!owner || owner == &activity) {
    // `CommonPreShowEntrance::setData` reads these by position: status at 2, preview and open
    // level at 3 and 4, the folder at 7. A change of order has to be made there too.
    record = {std::to_string(activity.getActivityId()),
              activity.getActivityName(),
              state(),
              std::to_string(previewLevel),
              std::to_string(openLevel),
              std::to_string(startTime),
              std::to_string(endTime),
              activity.getActivityRootPath()};
  }
  // Also reached with a record that another event keeps: its other parts stay, but a "0" gives way
  // to the state of this event.
  if (record[2] == "0") record[2] = state();
  profile.setOnePreShowData({record.begin(), record.end()});
  EventManager::Instance().TriggerEvent(EventKeys::PreShowDataUpdated);
}
