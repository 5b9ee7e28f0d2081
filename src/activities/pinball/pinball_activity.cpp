#include "activities/pinball/pinball_activity.h"

#include <algorithm>

#include "activities/activity_manager.h"
#include "activities/pinball/pinball_main_popup.h"
#include "analytics/log_manager.h"
#include "engine/store/store.h"
#include "foundation/event_params.h"
#include "foundation/local_storage.h"

PinballActivity* PinballActivity::getActivity() {
  return ActivityManager::Instance().get<PinballActivity>(ActivityType::Pinball);
}

PinballActivity* PinballActivity::existing() {
  auto* activity = ActivityManager::Instance().get<PinballActivity>(ActivityType::Pinball, true);
  return activity && activity->model ? activity : nullptr;
}

void PinballActivity::onInit(const Json& activityConfig) {
  ActivityCustom::onInit(activityConfig);
  auto isOver = [this] {
    countGrantedBalls();
    return !isOpen();
  };
  if (openRun(isOver)) takeGrantedBalls();
}

/// Earlier versions kept them in the run, among its own. So that nobody loses one, all of them count.
void PinballActivity::countGrantedBalls() {
  if (model->grantedBalls != PinballActivityModel::NotCounted) return;
  model->grantedBalls = model->curBallCount;
  ProfileManager::Instance().addItem(ItemType::PinBall, model->grantedBalls, "pinball", "");
}

/// Played to its last stage it stays until its time is over: else another would begin in its place. It outlasts its
/// time for whoever still has balls. One that a wrong clock has ended is closed, and goes on when it is read again.
bool PinballActivity::isRunOpen() const {
  if (!model || ActivityWindow{model->startTime, model->endTime}.liesAhead()) return false;  // a wrong clock began it
  if (isTimeOut()) return !isFinished() && isStart() && (model->curBallCount != 0 || model->ballsInPlay != 0);
  return !isFinished() || model->curScore >= model->maxScore;
}

bool PinballActivity::isUseGuide() const { return isOpen() && ProfileManager::Instance().getPinballGuideStatus() == 0; }

// --- balls ---

void PinballActivity::costBall(int costBall) {
  model->ballsInPlay = std::min(costBall, model->curBallCount.get());
  model->setBallCount(model->curBallCount - costBall);
}

int PinballActivity::levelWon(const WonLevel& won) {
  if (!isOpen() || isTimeOut() || !isStart()) return 0;
  const int balls = won.difficulty ? DifficultBall : NormalBall;
  addBall(balls);
  model->totalWin += 1;
  return balls;
}
void PinballActivity::levelLost(LevelLoss how) {
  if (how == LevelLoss::Failed && isOpen() && !isTimeOut()) model->totalFail += 1;
}
void PinballActivity::addReviveTimes() {
  if (isOpen() && !isTimeOut()) model->totalRevive += 1;
}

void PinballActivity::takeGrantedBalls() {
  if (!isOpen() || isFinished()) return;  // they wait for the next run
  const int balls = ProfileManager::Instance().getPinballs();
  if (balls == model->grantedBalls) return;
  addBall(balls - model->grantedBalls);
  model->grantedBalls = balls;
  model->lastBallCount = model->curBallCount;  // its icon counts them at once: no level has brought them
  EventManager::Instance().TriggerEvent(EventKeys::PinballRefreshBall);
}

/// The event's own are played first. Whatever ends the run, the others are the player's still.
void PinballActivity::payGrantedBalls() {
  const int played = model->grantedBalls - model->curBallCount;
  if (played <= 0) return;
  model->grantedBalls = model->curBallCount;
  ProfileManager& profile = ProfileManager::Instance();
  profile.setPinballs(profile.getPinballs() - played);
}

// --- points ---

void PinballActivity::addScore(int score, int ratio, int lengthPer) {
  model->lastScore = model->curScore;
  model->curScore += score;
  model->ballsInPlay = 0;
  payGrantedBalls();
  const int bet = getCurBetCount();
  LogManager::Instance().logPinballBallFinished(getCurRewardProcessWithScore(model->curScore), bet, score,
                                                score / bet / ratio, ratio, model->curBallCount, lengthPer);
  checkGetReward();
  if (model->curScore >= model->maxScore) finishActivity();
}

void PinballActivity::checkGetReward() {
  const auto& stages = model->Config->rewardList;
  for (size_t i = 0; i < stages.size() && stages[i].counts <= model->curScore; ++i) {
    if (model->rewardStatusList[int(i)] != 0) continue;
    model->rewardStatusList.SetItem(int(i), 1);
    for (const Item& item : stages[i].rewards) {
      ProfileManager::Instance().addItem(item.itemType, item.itemCount, "pinball", std::to_string(stages[i].counts),
                                         true, 0);
    }
  }
}

int PinballActivity::getCurRewardProcessWithScore(int score) const {
  const auto& stages = model->Config->rewardList;
  auto next = std::ranges::find_if(stages, [=](const auto& stage) { return stage.counts > score; });
  return std::min(int(next - stages.begin()) + 1, getAllRewardProcess());
}

int64_t PinballActivity::getPinballOfferTimeStamp() const {
  return std::strtoll(model->pinballOfferTimeStamp->c_str(), nullptr, 10);
}
void PinballActivity::setPinballOfferTimeStamp(int64_t milliseconds) {
  model->pinballOfferTimeStamp = std::to_string(milliseconds);
}
