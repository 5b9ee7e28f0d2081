#pragma once

#include <functional>
#include "foundation/event_keys.h"

#include "activities/activity_data.h"
#include "activities/activity_type.h"
#include "activities/activity_window.h"
#include "activities/level_result.h"
#include "engine/object/reference.h"

class OwedReward;

/// One timed event: its entry in the tables, the record of its run, and what it does when the player enters, wins or
/// loses a level. `ActivityManager` makes and drops them, so whoever keeps one keeps a `Ref`. Timers and listeners that
/// name it end with it.
class ActivityBase : public Referable {
 public:
  using Callback = std::function<void()>;

  std::string activityResPath = "Activity";
  std::string flyIconName = "flyActivityIcon";

  /// What its entry holds. An event with more of its own lists that after these.
  template <class F>
  void fields(F& f) {
    f("id", _activityId), f("activityName", _activityName), f("activityType", _activityType);
    f("appVersion", _appVersion), f("openLevel", _openLevel), f("collectTarget", _collectTarget);
    f("startTime", _startTimes), f("duration", _duration);
  }
  /// Called once, when its fields hold the entry. An override calls this one first.
  virtual void onInit(const Json& activityConfig);
  /// Reads or makes the record of the run. Called once, after `onInit`.
  virtual void initActivityData() {}
  virtual void release() {}  ///< it is dropped now

  // --- what it is ---
  const std::string& getActivityName() const { return _activityName; }
  int getActivityType() const { return _activityType; }
  int getActivityId() const { return _activityId; }
  int getCollectTarget() const { return _collectTarget; }
  /// Its folder of templates; empty when it has none.
  virtual std::string getActivityRootPath() const { return _activityRootPath; }
  virtual std::string getSubActivityResPath() const { return {}; }
  /// Folders of further icons, which all stand in the right column.
  virtual std::vector<std::string> getSubEntrances() { return {}; }
  virtual int entranceLocation() const { return 0; }  ///< of its icon on the home screen: 0 left, 1 right

  // --- whether it runs ---
  bool isOpen() const { return !isForceCloseActivity() && isRunOpen(); }
  virtual int getOpenLevel() const;                               ///< the remote settings may move it
  bool isForceCloseActivity() const { return _openLevel == -1; }  ///< switched off
  virtual bool isFinished() const { return _activityData && _activityData->finish > 0; }
  virtual bool isStart() const { return false; }  ///< of events that begin with a tap: the player has joined
  bool isAllowPreShow() const { return false; }
  int getPreLevel() const;  ///< how many levels before it opens its icon is seen, under a lock
  /// Milliseconds; below 0 once it is over.
  virtual int64_t getLeftTime() const;
  virtual std::string getLeftTimeInStr(bool showHour = false) const;
  /// By the weekly starts of its entry.
  virtual ActivityWindow initActivityTime(const std::vector<int>& openWeekDays = {}) const;

  // --- its run ---
  const std::shared_ptr<ActivityData>& getActivityData() const { return _activityData; }
  virtual void setActivityData(std::shared_ptr<ActivityData> data) { _activityData = std::move(data); }
  virtual void saveToLocal();
  /// Fires an event that is about this one.
  void tellAbout(EventKey<ActivityParam> event) const;
  virtual void DeleteFromLocal();
  /// What a claim gives. First mark it as claimed in the record, then call this in the same step: both are kept
  /// together, or neither.
  std::shared_ptr<OwedReward> owe(std::vector<Item> items, const std::string& reason, const std::string& param = {});

  // --- what its icon and the home screen ask ---
  virtual float getProgress() const { return 0; }
  virtual bool showReddot() const { return false; }
  virtual const CollectItem* getCurrentSectionItem() const { return nullptr; }
  /// What the last level has brought, until the home screen has shown it.
  int getChangedValue() const { return _changedValue; }
  virtual void clearChangedValue() { _changedValue = 0; }
  /// Opens its main popup; the callback runs when that is closed. "click": the player tapped the icon; "auto": a queue
  /// opens it.
  virtual void openActivityMain(Callback /*closed*/, const std::string& /*openType*/) {}

  // --- what happens in levels; every event hears it, open or not ---
  virtual void addEnterTimes() {}  ///< the first screw of a level has moved
  virtual void addReviveTimes() {}
  /// Takes what the level has brought, for good; the home screen only shows it. Answers how much that was. An event
  /// whose time has begun since the player was last at home has no record yet, and hears it all the same.
  virtual int levelWon(const WonLevel&) { return 0; }
  virtual void levelLost(LevelLoss) {}  ///< one that had begun
  virtual void DealQuest(const std::map<int, int>& /*countsByTask*/) {}
  virtual void checkSaveData() {}  ///< the game goes to the background, or ends

  // --- not called by this game, but open to whoever builds on it ---
  bool isInActivityTime() const;
  int64_t getInstanceId() const { return _activityData ? _activityData->instanceId : 0; }
  virtual void initFromServer() {}

 protected:
  /// There is a run for this player at this moment.
  virtual bool isRunOpen() const;
  bool isLevelReached() const;
  bool isKnownVersion() const;  ///< an entry for a later version of the game stays closed

  // --- the record of its run, for those whose record is an `ActivityData` ---
  /// Finds the run that is saved. One that `isOver` for the player is left, and the next one may begin: what he has
  /// not claimed of it is paid there, at the latest.
  void findRecord(const std::function<bool()>& isOver);
  /// What doesn't fit into the event's tables begins anew; what was paid for stays.
  virtual void mendRecord(ActivityData& /*record*/) const {}
  /// Of a run that begins now.
  virtual ActivityWindow nextWindow() const { return initActivityTime(); }
  /// A new record; none unless its time is now.
  void beginRecord();

  std::string _activityName;
  int _activityId = 0, _activityType = 0, _appVersion = 0;
  std::vector<ActivityStartTime> _startTimes;
  int64_t _duration = 0;
  int _collectTarget = 0, _openLevel = 0;
  std::string _activityRootPath;
  std::shared_ptr<ActivityData> _activityData;
  int _changedValue = 0;
  Json _activityConfig;

 private:
  friend class ActivityManager;  // which ends it
};
