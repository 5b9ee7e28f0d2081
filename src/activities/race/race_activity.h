#pragma once

#include "activities/activity_base.h"
#include "engine/lifetime/world_value.h"
#include "foundation/item.h"

class OwedReward;

/// The boat race: the player against four others, whose wins the server has told beforehand. Where everybody is at a
/// moment follows from the clock, also after a restart.
class RaceActivity : public ActivityBase {
 public:
  enum Status { Joinable = 1, Introduced = 2, Racing = 3 };
  static inline WorldValue<int> RaceGoalLevel{5};  ///< levels to win
  static inline WorldValue<int> remoteOpenLevel;   ///< as the remote settings say; below 1: they say nothing

  std::array<std::vector<Item>, 3> rewardList;  ///< of places 1 to 3

  template <class F>
  void fields(F& f) {
    ActivityBase::fields(f);
    f("eventTime", _eventTime), f("entry", _entry), f("beatLevels", _beatLevels);
    f("rankReward1", rewardList[0]), f("rankReward2", rewardList[1]), f("rankReward3", rewardList[2]);
  }
  void onInit(const Json& activityConfig) override;
  void initActivityData() override;
  bool isRunOpen() const override;
  bool showReddot() const override;
  int64_t getLeftTime() const override;
  void openActivityMain(Callback closed, const std::string& openType) override;
  void addEnterTimes() override;
  void addReviveTimes() override;
  int levelWon(const WonLevel& won) override;

  static void levelWin(int score);  ///< of the open one
  /// The open one; none when there is none.
  static RaceActivity* getRaceActivity();
  /// One whose time has run out while the player was still racing.
  static RaceActivity* getFinishedRaceActivity();

  int getStatus() const { return _activityData ? _activityData->status : 0; }
  void setStatus(int status);
  void startRace(const Json& joinReply);
  int getPlayTime() const;  ///< seconds since the join

  /// Everybody, the first one first. `reduce` ranks the player as before his last win.
  std::vector<ActivityPlayer*> getSortedPlayer(bool reduce = false) const;
  int getSelfRank() const;  ///< from 1; 0 outside a race
  bool goalComplete() const;
  bool curRoundFinish() const;  ///< decided: the player or three others have arrived
  bool activityEnd() const;     ///< the player's time is up
  void updateLastScore();

  /// Ends a decided race. True when there is no further one before the next window.
  bool finishCurRound();
  /// The same for somebody on the podium: his reward is owed from that moment on.
  std::shared_ptr<OwedReward> claimReward();
  void finishActivity();  ///< the time ran out before anything was decided

  const std::vector<Item>& getRankReward(int place) const { return rewardList.at(size_t(place)); }  ///< from 0
  int takeLastRank() { return std::exchange(_lastRank, 0); }  ///< the podium that was claimed last, told once
  int getEntry() const { return _entry; }

  // --- not called by this game, but open to whoever builds on it ---
  int getSelfScore() const;

 private:
  void mendRecord(ActivityData& race) const override;
  struct Standings;
  Standings standings() const;
  bool takeScore(int score);
  bool isRacing() const { return getStatus() == Racing && !goalComplete(); }
  void syncToServer(bool claim);
  void saveHistoryData(int firstTime, int rank) const;
  void logRaceUpdate() const;

  int64_t _eventTime = 0;  ///< of one race, in milliseconds
  int _entry = 0;          ///< 1: one race in each window
  int _beatLevels = 0;
  int _lastRank = 0;
};
