#pragma once

#include "activities/activity_base.h"
#include "engine/lifetime/world_value.h"

class OwedReward;

/// The jungle quest: a hundred players cross a river on seven stones, one for each level that the player wins. At each
/// stone some of them fall in; those who reach the treasure share it. A lost level ends the run, until the next one.
class QuestActivity : public ActivityBase {
 public:
  enum Status { Fresh = 1, Introduced = 2, Lost = 4 };
  static constexpr int Levels = 7, Players = 100, Treasure = 10000;  ///< coins
  static inline WorldValue<int> remoteOpenLevel;  ///< as the remote settings say; below 1: they say nothing

  template <class F>
  void fields(F& f) {
    ActivityBase::fields(f);
    f("eventTime", _eventTime), f("fail_cooldown", _failCooldown);
    f("finalPlayersRange", _finalPlayersRange), f("finalPlayersWeight", _finalPlayersWeight);
  }
  void onInit(const Json& activityConfig) override;
  void initActivityData() override;
  bool isRunOpen() const override;
  bool showReddot() const override;
  int64_t getLeftTime() const override;
  float getProgress() const override;
  void openActivityMain(Callback closed, const std::string& openType) override;
  void addEnterTimes() override { enterLevel(); }
  void addReviveTimes() override;
  int levelWon(const WonLevel& won) override;
  void levelLost(LevelLoss) override { levelFail(); }

  static QuestActivity* getQuestActivity();  ///< the open one, or none
  static void cacheWinInfo();                ///< a level is won; `finishLevel` settles it

  void startQuest();
  void setStatus(int status);
  void enterLevel();
  bool inQuest() const;  ///< a level is under way that counts
  void finishLevel();    ///< settles a won level
  void levelFail();      ///< settles a level that was entered and not won
  bool lastLevelWin() const { return _activityData && _activityData->winCacheParam1 > 0; }
  /// How the last level has ended was not seen on the river yet.
  bool hasResult() const { return _activityData && _activityData->winCacheParam2 > 0; }
  bool takeResult();
  /// Ends the quest; the player's share is owed from that moment on.
  std::shared_ptr<OwedReward> claimPrize();
  int getPrize() const;  ///< the player's share of the treasure, in whole tens

  int getQuestLevel() const { return _activityData ? _activityData->level : 0; }
  int getStatus() const { return _activityData ? _activityData->status : 0; }

 private:
  void keepWin();
  void mendRecord(ActivityData& quest) const override;
  void goToNextLevel();
  void tellProgress() const;

  std::vector<int> _finalPlayersRange{2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
  std::vector<int> _finalPlayersWeight{5, 10, 15, 25, 35, 50, 65, 80, 100, 120, 150};
  int _failCooldown = 0, _eventTime = 0;  // milliseconds
};
