#pragma once

#include "activities/activity_base.h"
#include "foundation/rank_info.h"
#include "foundation/server_clock.h"

class OwedReward;

/// What the places from one to another earn.
struct TempleRunReward {
  std::array<int, 2> places{};
  int boxId = 0;
  std::vector<Item> items;
  template <class F>
  void fields(F& f) {
    f("rank", places), f("boxId", boxId), f("items", items);
  }
};

/// The torch rush: a weekly tournament that the game's server ranks. Each won level scores by the bet, which grows from
/// win to win and falls back with a loss. The first win joins.
class TempleRunActivity : public ActivityBase {
 public:
  enum Status { Fresh = 1, Introduced = 2, Joined = 3, TooLate = 4 };

  static constexpr const char* ERR_SUCCESS = "ERR_SUCCESS";
  static constexpr const char* ERR_TOURNAMENT_NOT_OPEN = "ERR_TOURNAMENT_NOT_OPEN";
  static constexpr const char* ERR_TOURNAMENT_LAST_HOUR = "ERR_TOURNAMENT_LAST_HOUR";
  static constexpr const char* ERR_TOURNAMENT_INVALID_NAME = "ERR_TOURNAMENT_INVALID_NAME";

  using Answer = std::function<void(bool succeeded)>;

  template <class F>
  void fields(F& f) {
    ActivityBase::fields(f);
    f("multiples", _multiples), f("rankRewardsRef", _rankRewardsRef);
  }
  void onInit(const Json& activityConfig) override;
  void initActivityData() override;
  int getOpenLevel() const override;
  bool isRunOpen() const override;
  int64_t getLeftTime() const override;
  /// Shortly after the end the server knows the final ranking. Whoever shows the time left asks for it each second; one
  /// request is sent.
  void fetchFinalRank();
  bool hasAskedInVain() const { return _finalRankAsked && _asking == 0; }  ///< while the final places are unknown
  bool showReddot() const override;
  void openActivityMain(Callback closed, const std::string& openType) override;
  void addReviveTimes() override;
  int levelWon(const WonLevel& won) override;
  void levelLost(LevelLoss how) override;
  void initFromServer() override;

  static TempleRunActivity* getTempleRunActivity();  ///< the open one, or none
  static void levelWin(int difficultFactor);

  void updateScore(int difficultFactor);
  void updateRank(Answer answer = {});
  bool needUpdateRank() const;
  void handleServerResult(bool succeeded, const Json& reply, const std::string& type, const Answer& answer = {});

  bool inCompetition() const;
  bool isCompetitionEnd() const;  ///< over, and the reward waits
  int getBet() const { return _multiples[size_t(getBetIndex())]; }
  int getBetIndex() const;
  const std::vector<int>& getMultiples() const { return _multiples; }
  void resetBetIndex();
  /// Ends the event. What the place has earned is owed from that moment on; none when it has earned nothing.
  std::shared_ptr<OwedReward> claimReward();
  void addTempleRunEnergy();  ///< the present for joining has arrived

  /// None for a place without a reward.
  const std::vector<Item>* getRankRewards(int rank) const;
  int getRankBox(int rank) const;                         ///< 0: the reward is shown as it is, not as a box
  std::string getLeftTimeInStr(const char* place) const;  ///< "entrance" or "main"
  using ActivityBase::getLeftTimeInStr;

  int64_t getServerTime() const;
  int64_t getEndTime() const;
  void setStatus(int status);
  int getStatus() const { return _activityData ? _activityData->status : 0; }
  int getScore() const { return _activityData ? _activityData->score : 0; }
  int getRank() const { return _activityData ? _activityData->rank : -1; }
  const std::vector<RankInfo>& getRankList() const { return _rankList; }

  int lastBetIndex = 0;   ///< as the main popup showed it last
  bool JoinFlag = false;  ///< the icon has not told yet that the player has joined

 private:
  ActivityWindow nextWindow() const override;
  void mendRecord(ActivityData& run) const override;
  const TempleRunReward* rewardOf(int rank) const;
  void takeReply(const Json& reply);
  void join(int score);
  std::string topScores() const;

  std::shared_ptr<OwedReward> _joinPresent;
  std::vector<int> _multiples{1};
  std::string _rankRewardsRef;
  std::vector<TempleRunReward> _rankRewards;
  std::vector<RankInfo> _rankList;
  std::string _rankStatus;   ///< as the server has told it last
  ServerClock _serverClock;  ///< as the tournament's own answers tell it
  int64_t _endTime = 0;      ///< in milliseconds
  int _lastScore = 0;
  int64_t _lastUpdateTime = 0;
  bool _finalRankAsked = false;
  int _asking = 0;  ///< requests for the ranking that are under way
};
