#pragma once

#include <functional>

#include "activities/activity_base.h"
#include "foundation/singleton.h"

/// Every timed event that there is, by id: made from the tables, opened and dropped by the clock, told what happens in
/// levels. Which class an entry becomes stands in `event_kinds.cpp`.
class ActivityManager : public Singleton<ActivityManager> {
 public:
  using TableReader = std::function<Json(const std::string& configName)>;

  /// Once, when the player's profile has been read.
  void initActivityFromLocal(const TableReader& read = loadJsonConfig);
  /// Makes an event of every entry that has none yet.
  void initActivity();
  void createOneActivity(const Json& itemCfg);
  /// Drops what is not open, and offers every entry again. Those whose time has not come yet return as new objects.
  void checkActivityExpired();

  /// The first of its type that is open, or that exists at all; none when there is none.
  ActivityBase* getActivityByType(int activityType, bool isIgnoreOpen = false) const;
  ActivityBase* getActivity(int activityId) const;
  template <class T>
  T* get(int activityType, bool isIgnoreOpen = false) const {
    return dynamic_cast<T*>(getActivityByType(activityType, isIgnoreOpen));
  }
  /// All of them as they stand now, oldest first; one that came after another had gone stands in its place.
  std::vector<ActivityBase*> getActivityMap() const;
  void deleteOneActivity(int activityId);
  void resetMergeActivityId();

  // --- the weekly quest: one at a time, one after the other ---
  int CurWeeklyQuestId();
  void setCurWeeklyQuestId(int activityId);
  void StartNewWeeklyQuest();
  ActivityBase* GetCurWeeklyQuestActivity();
  void DealWeeklyQuest(const std::map<int, int>& countsByTask);
  const Json& GetWeeklyQuestList(const std::string& ref) const { return memberOf(_weeklyQuestListsConfig, ref); }
  const Json& GetWeeklyQuestRewardList(const std::string& ref) const {
    return memberOf(_weeklyQuestRewardListsConfig, ref);
  }

  // --- told to every event ---
  void addEnterTimes() { tellAll(&ActivityBase::addEnterTimes); }
  void addReviveTimes() { tellAll(&ActivityBase::addReviveTimes); }
  /// Answers what each event has gained, by its id.
  std::map<int, int> levelWon(const WonLevel& won) const;
  void levelLost(LevelLoss how) const;
  void checkSaveData() { tellAll(&ActivityBase::checkSaveData); }

  /// Tells the home screen which events are on, and which are announced by a locked icon.
  void updatePreShowData(const ActivityBase& activity, int64_t startTime, int64_t endTime);
  static int getPreShowLevel(const std::string& activityName, int openLevel);

  // --- not called by this game, but open to whoever builds on it ---
  void initActivityFromServer() { tellAll(&ActivityBase::initFromServer); }

 private:
  static Json loadJsonConfig(const std::string& configName);
  void addEntry(const Json& entry);
  void compatibleOldVersion();
  void checkMergeActivityId();
  void checkWeeklyQuestId();
  void turnWeeklyQuest();  ///< the one after the current, round and round
  bool hasItsTurn(int activityType, int activityId);
  void add(std::shared_ptr<ActivityBase> activity);
  void remove(ActivityBase& activity);
  void tellAll(void (ActivityBase::*hook)()) const;

  std::vector<std::shared_ptr<ActivityBase>> _activities;  // with free places between them
  std::vector<size_t> _freePlaces;
  Json _activityConfig;  // entries by id
  Json _weeklyQuestListsConfig, _weeklyQuestRewardListsConfig;
  std::vector<int> _weeklyQuestIdList;
  int _curWeeklyQuestId = -1;
  Json _mergeActivityList;
  int _curMergeActivityId = -1;
};
