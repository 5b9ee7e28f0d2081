#pragma once

#include <optional>

#include "activities/activity_base.h"
#include "activities/weekly_quest/weekly_quest_data.h"

class OwedReward;

/// The weekly quest: tasks that everything in the game counts for, stars for each that is done, and chests along the
/// way. When its time is up the next one begins.
class WeeklyQuestActivity : public ActivityBase {
 public:
  std::vector<WeeklyQuestQuestConfig> QuestList;
  std::vector<WeeklyQuestRewardConfig> RewardList;  ///< the nearest chest first

  template <class F>
  void fields(F& f) {
    ActivityBase::fields(f);
    f("quests", _quests), f("rewards", _rewards);
  }
  void onInit(const Json& activityConfig) override;
  void initActivityData() override;
  bool isRunOpen() const override;
  bool isStart() const override { return isOpen() && _activityData->status > 1; }
  bool showReddot() const override { return GetUnclaimedQuestCount() > 0; }
  void openActivityMain(Callback closed, const std::string& openType) override;
  void DealQuest(const std::map<int, int>& countsByTask) override;
  int levelWon(const WonLevel& won) override;
  void levelLost(LevelLoss how) override;

  static bool isUnlocked(const WeeklyQuestQuestConfig& task);
  void startActivity();
  void CheckLogin();
  bool ShowNewMark() const { return isOpen() && record()->newShowed == 0; }
  void markShown();
  int GetUnclaimedQuestCount() const;
  /// -1: closed; 100: something can be claimed; 1000: all is done; else how far the furthest task has come, in percent.
  int getTaskProgress() const;

  struct ReachedChest {
    size_t place;
    std::shared_ptr<OwedReward> reward;  ///< owed from the moment that the stars reach the chest
  };
  /// Takes a finished task's stars, and opens the chests that they reach. None when there is nothing to take.
  std::optional<std::vector<ReachedChest>> claimTask(size_t task);

  static void CheckActivityEnd();  ///< begins the next one when the last is over
  static WeeklyQuestActivity* getCurrent();

  const WeeklyQuestActivityData* record() const { return static_cast<WeeklyQuestActivityData*>(_activityData.get()); }

  // --- not called by this game, but open to whoever builds on it ---
  static void CheckOpen();  ///< the player has reached a new level

 private:
  WeeklyQuestActivityData* data() { return static_cast<WeeklyQuestActivityData*>(_activityData.get()); }
  ActivityWindow nextWindow() const override;
  void mendRecord(ActivityData& record) const override;
  bool advance(const WeeklyQuestQuestConfig& task, WeeklyQuestProgressData& progress, int amount);

  std::string _quests, _rewards;  // the names of both lists
};
