#pragma once

#include "activities/activity_custom.h"
#include "activities/pinball/pinball_model.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_keys.h"

/// Won levels bring balls, balls bring points, and points lead through stages that pay. With balls left at the end, the
/// board opens once more.
class PinballActivity : public ActivityCustom<PinballActivityModel> {
 public:
  // As the remote settings say.
  static inline WorldValue<int> RemoteOpenLevel;
  static inline WorldValue<int> NormalBall{1}, DifficultBall{2};  ///< for a won level

  int betIndex = 0;

  static PinballActivity* getActivity();  ///< the one that is open, or none
  static PinballActivity* existing();     ///< also one that is over

  void onInit(const Json& activityConfig) override;
  bool isRunOpen() const override;
  std::vector<std::string> getSubEntrances() override { return {"ActivityPinballOffer"}; }
  void openActivityMain(Callback closed, const std::string& openType) override;
  int levelWon(const WonLevel& won) override;
  void levelLost(LevelLoss how) override;
  void addReviveTimes() override;
  /// Its icons go when it is finished, or opened for the last time.
  bool hasIcons() const { return isOpen() && !isFinished() && !model->isUsedLastChanceOpenPanel; }

  void startActiivity() { model->isStart = true; }
  void finishActivity() { model->finish = 1; }
  void useLastChanceOpenPanel() { model->isUsedLastChanceOpenPanel = true; }

  void takeGrantedBalls();  ///< plays with all that the player has bought or was given, also before this run
  void addBall(int addBallCount) { model->setBallCount(model->curBallCount + addBallCount); }
  void costBall(int costBall);
  void changeBet() { betIndex = (betIndex + 1) % int(model->Config->bet.size()); }
  int getCurBetCount() const { return model->Config->bet.at(size_t(betIndex)); }

  /// A ball has ended in a hole: `ratio` is the hole's multiplier, `lengthPer` how far the lever was pulled, in
  /// percent.
  void addScore(int score, int ratio, int lengthPer);
  void checkGetReward();  ///< pays every stage that is reached
  int getCurRewardProcessWithScore(int score) const;
  int getAllRewardProcess() const { return int(model->Config->rewardList.size()); }

  int64_t getPinballOfferTimeStamp() const;
  void setPinballOfferTimeStamp(int64_t milliseconds);
  bool isUseGuide() const;

 private:
  void countGrantedBalls();
  void payGrantedBalls();
};
