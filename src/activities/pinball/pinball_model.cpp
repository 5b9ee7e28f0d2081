/*
 * Brings a saved run back into a playable state and tells in which stage a score lies. The
 * constructor loads, returns the price of a ball that was still rolling, and then settles the
 * flags and the paid list. The stage lookups read the config's reward list and need it sorted by
 * rising `counts`.
 */
#include "activities/pinball/pinball_model.h"
#include "assets/res_manager.h"

#include <algorithm>

PinballActivityModel::PinballActivityModel(bool isRecoverLocalData) {
  init(ConfigName, isRecoverLocalData);
  if (!isLoadLocalCacheSucc) {
    maxScore = Config->rewardList.empty() ? 0 : Config->rewardList.back().counts;
    grantedBalls = 0;
  }
  // The game ended while a ball rolled, or in the last chance: both come back. What was won is no news any more.
  giveBackBall();
  // Needed here too: `giveBackBall` returns early when no ball was in play and then leaves this
  // count alone.
  lastBallCount = curBallCount;
  if (curScore < maxScore && TimeUtil::getTimeStampUTC() <= endTime) finish = 0;  // a wrong clock has ended it
  if (finish != 1) isUsedLastChanceOpenPanel = false;
  while (rewardStatusList.Count() < int(Config->rewardList.size())) rewardStatusList.AddWithoutNotify(0);
  if (pinballOfferTimeStamp->empty()) pinballOfferTimeStamp = "0";
  _dirtyTracker.TrackList(rewardStatusList);
}

/// Stages that were paid stay paid.
void PinballActivityModel::mendSaved() {
  // The order matters: `maxScore` bounds `curScore`, which bounds `lastScore`, and both ball
  // counts bound `grantedBalls`. With 8 balls left and 2 in play, at most 10 can be granted.
  const int last = Config->rewardList.empty() ? 0 : Config->rewardList.back().counts;
  maxScore = within(maxScore, 1, WithinReason::Most, last);
  curScore = within(curScore, 0, finish == 1 ? WithinReason::Most : maxScore.get(), 0);  // one ball can bring 10,000
  lastScore = within(lastScore, 0, curScore, curScore);
  curBallCount = within(curBallCount, 0, WithinReason::Most / 2, FirstBalls);
  ballsInPlay = within(ballsInPlay, 0, Config->bet.empty() ? 0 : std::ranges::max(Config->bet), 0);
  const int balls = curBallCount + ballsInPlay;
  grantedBalls = within(grantedBalls, NotCounted, balls, balls);
}

std::vector<PinballActivityRewardData> PinballActivityModel::initRewardDataList() {
  return ResManager::Instance()->LoadJsonConfigList<PinballActivityRewardData>(Config->rewards);
}

void PinballActivityModel::setBallCount(int count) {
  lastBallCount = curBallCount;
  curBallCount = std::max(count, 0);
}

void PinballActivityModel::giveBackBall() {
  if (ballsInPlay == 0) return;
  setBallCount(curBallCount + ballsInPlay);
  // `setBallCount` has just stored the old count here. With 3 balls and a price of 2, both counts
  // end at 5.
  lastBallCount = curBallCount;
  ballsInPlay = 0;
}

// With stages at 100 and 300, a score of 100 or 299 gives 100, and 99 gives 0.
int PinballActivityModel::getScoreRangeLeft(int score) const {
  int left = 0;
  for (const auto& stage : Config->rewardList) {
    if (stage.counts > score) break;
    left = stage.counts;
  }
  return left;
}

// Strictly above the score: with stages at 100 and 300, a score of 100 gives 300.
int PinballActivityModel::getScoreRangeRight(int score) const {
  if (score >= maxScore) return maxScore;
  auto next = std::ranges::find_if(Config->rewardList, [=](const auto& stage) { return stage.counts > score; });
  return next == Config->rewardList.end() ? maxScore.get() : next->counts;
}

// Exact matches only; a score between two stages gives null. The pointer leads into the config's
// own list.
const PinballActivityRewardData* PinballActivityModel::stageEndingAt(int score) const {
  auto found = std::ranges::find(Config->rewardList, score, &PinballActivityRewardData::counts);
  return found == Config->rewardList.end() ? nullptr : &*found;
}
