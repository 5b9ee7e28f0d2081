#pragma once

#include "activities/activity_model.h"
#include "assets/table_manager.h"
#include "foundation/observable_list.h"

/// A stage of the score and what it pays.
struct PinballActivityRewardData : BaseActivityRewardData {
  int counts = 0;  ///< the score that reaches it
  template <class F>
  void fields(F& f) {
    BaseActivityRewardData::fields(f);
    f("counts", counts);
  }
};

/// A pack of balls in the store.
struct PinballOfferData {
  std::string productId;
  template <class F>
  void fields(F& f) {
    f("productId", productId);
  }
  const TableStoreItem* data() const { return TableManager::getStoreItem(productId); }
};

struct PinballActivityData : BaseActivityData<PinballActivityRewardData> {
  std::vector<int> bet;  ///< balls for one launch, as the button goes through them
  std::vector<int> multiplier;
  int score_times = 0;                       ///< hits that fill the bumpers
  std::vector<int> score_levels;             ///< what a hit pays before that, and after
  std::vector<PinballOfferData> offer_data;  ///< three single ones, then all of them together
  template <class F>
  void fields(F& f) {
    BaseActivityData::fields(f);
    f("bet", bet), f("multiplier", multiplier), f("score_times", score_times), f("score_levels", score_levels);
    f("offer_data", offer_data);
  }
};

/// What is saved of a run of the pinball event.
class PinballActivityModel
    : public AbstractActivityModel<PinballActivityModel, PinballActivityData, PinballActivityRewardData> {
 public:
  static constexpr const char* ConfigName = "pinball_activity";
  static constexpr int FirstBalls = 5, NotCounted = -1;

  ModelValue<int> lastBallCount{_dirtyTracker, FirstBalls}, curBallCount{_dirtyTracker, FirstBalls};
  ModelValue<int> ballsInPlay{_dirtyTracker};               ///< the price of the one that rolls
  ModelValue<int> grantedBalls{_dirtyTracker, NotCounted};  ///< how many of them outlast it: see `takeGrantedBalls`
  ModelValue<int> lastScore{_dirtyTracker}, curScore{_dirtyTracker}, maxScore{_dirtyTracker};
  ModelValue<bool> isUsedLastChanceOpenPanel{_dirtyTracker};  ///< the board was opened after the end
  ModelValue<int> totalWin{_dirtyTracker}, totalFail{_dirtyTracker}, totalRevive{_dirtyTracker};
  ModelValue<std::string> pinballOfferTimeStamp{_dirtyTracker, "0"};  ///< when the offer opened by itself
  ObservableList<int> rewardStatusList;                               ///< of each stage: 1 once it is paid

  explicit PinballActivityModel(bool isRecoverLocalData);
  template <class F>
  void fields(F& f) {
    AbstractActivityModel::fields(f);
    f("lastBallCount", lastBallCount), f("curBallCount", curBallCount), f("ballsInPlay", ballsInPlay);
    f("grantedBalls", grantedBalls);
    f("lastScore", lastScore), f("curScore", curScore), f("maxScore", maxScore),
        f("isUsedLastChanceOpenPanel", isUsedLastChanceOpenPanel);
    f("totalWin", totalWin), f("totalFail", totalFail), f("totalRevive", totalRevive);
    f("pinballOfferTimeStamp", pinballOfferTimeStamp), f("rewardStatusList", rewardStatusList);
  }

  std::vector<PinballActivityRewardData> initRewardDataList() override;
  bool isGetAllReward() const override { return true; }  // stages pay by themselves
  bool isAnyRewardCanGet() const override { return false; }

  void setBallCount(int count);
  void giveBackBall();  ///< the one that rolls never came into a hole

  /// The bounds of the stage in which a score lies; equal once all are reached.
  int getScoreRangeLeft(int score) const;
  int getScoreRangeRight(int score) const;
  const PinballActivityRewardData* stageEndingAt(int score) const;

 private:
  void mendSaved() override;
};
