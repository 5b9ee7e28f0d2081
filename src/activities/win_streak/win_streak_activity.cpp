/*
 * Keeps the streak and its boxes. Wins and losses come from levels or from an event, and both ways
 * end in win(), lose() or setStreak(), which change the model and note which animations the popups
 * still owe. A rising streak goes through unlock(), which turns boxes from Locked to Claimable;
 * getReward() makes them Claimed. Falling never locks a box again. claimAllReward() sets finish,
 * after which the run no longer counts as open.
 */
#include "activities/win_streak/win_streak_activity.h"

#include "activities/activity_manager.h"
#include "activities/win_streak/win_streak_main_popup.h"
#include "activities/win_streak/win_streak_popups.h"
#include "analytics/log_manager.h"
#include "foundation/event_params.h"

WinStreakActivity* WinStreakActivity::getActivity() {
  return ActivityManager::Instance().get<WinStreakActivity>(ActivityType::WinStreak);
}

void WinStreakActivity::onInit(const Json& activityConfig) {
  ActivityCustom::onInit(activityConfig);
  // One that is over but not finished stays, so that its boxes can still be opened.
  if (!openRun([this] { return isTimeOut() && model->finish == 1; })) return;
  // Reached only if openRun agrees, so a run that didn't open doesn't listen for streak changes.
  EventManager::Instance().AddListener(EventKeys::UpdateWinStreakWinData, this,
                                       &WinStreakActivity::onWinComboStatusChange);
}

bool WinStreakActivity::isRunOpen() const {
  if (!model || model->finish == 1) return false;
  // The level is asked only before the start, so a higher open level can't shut out a player who
  // has begun.
  if (!model->isStart && !isLevelReached()) return false;
  return model->isStart || !isTimeOut();
}

void WinStreakActivity::addReviveTimes() {
  if (isOpen()) model->totalReviveNum += 1;
}

// --- what popups ask ---

bool WinStreakActivity::isFailConfirmPanelAvailable(bool isLevelStarted) const {
  // At the top of the tower a loss costs nothing, so there is nothing to confirm, and levelLost()
  // leaves the streak alone too.
  return isOpen() && isLevelStarted && model->curWinNum != model->maxWinNum && model->isWinCombo;
}

bool WinStreakActivity::isPlayFallAnimAvailable() const {
  // After a loss from 4 the last shown number is 4 and the current one 0, so the fall is still to
  // be played.
  return isOpen() && model->curWinNum < model->lastMainPopupWinNum;
}

bool WinStreakActivity::isNeedShowMainPopup() const {
  if (!isOpen() || !isStart() || isTimeOut()) return false;
  int shown = 1;
  // A number of wins without a tier has no entry and asks for no popup.
  return model->autoPopupDic.TryGetValue(model->curWinNum, shown) && shown != 1;
}

void WinStreakActivity::updateAutoPopupDic() {
  for (int wins : model->autoPopupDic.Keys()) {
    // Goes by the best streak, not the current one, so climbing again to a tier reached before
    // doesn't bring the popup back.
    if (wins <= model->totalWinNum) model->autoPopupDic.SetItem(wins, 1);
  }
}

// --- wins and losses ---

int WinStreakActivity::levelWon(const WonLevel&) {
  if (!counts()) return 0;
  win();
  return 1;
}

/// A level that is begun anew keeps the streak, as long as the player then wins it.
void WinStreakActivity::levelLost(LevelLoss how) {
  const bool isGivenUp = how == LevelLoss::Failed || how == LevelLoss::Left;
  // A lost level had begun, hence true.
  if (isGivenUp && isFailConfirmPanelAvailable(true)) lose();
}

/// For whoever changes the streak without a level.
void WinStreakActivity::onWinComboStatusChange(const UpdateWinStreakWinData& change) {
  if (!counts()) return;
  // -1 means that no number was given, and then isWin decides. Any other number sets the streak
  // directly.
  if (change.winNum != -1) return setStreak(change.winNum);
  change.isWin ? win() : lose();
}

void WinStreakActivity::win() {
  model->totalSuccNum += 1;
  model->isPlayEntranceAnim = model->isPlayMainPopupAnim = model->isWinCombo = true;
  // Kept before the streak grows, so that a popup can move from the old tier to the new. unlock()
  // comes last because it reads the new number.
  model->lastWinNum = model->curWinNum;
  model->curWinNum = std::min(model->curWinNum + 1, model->maxWinNum.get());
  unlock(true);
}

void WinStreakActivity::lose() {
  model->totalFailNum += 1;
  model->isWinCombo = false;
  // Both remember the streak before it is reset. From 4 they hold 4 against 0 and the fall is
  // animated; a loss at 0 leaves nothing to animate.
  model->lastWinNum = model->lastMainPopupWinNum = model->curWinNum;
  model->curWinNum = 0;
  model->isPlayMainPopupAnim = model->lastMainPopupWinNum != model->curWinNum;
}

/// By hand, for tests of the event.
void WinStreakActivity::setStreak(int winNum) {
  if (winNum == model->curWinNum) return;
  model->isPlayEntranceAnim = true;
  if (winNum > model->curWinNum) {
    model->isPlayMainPopupAnim = model->isWinCombo = true;
    model->lastWinNum = model->curWinNum;
    model->curWinNum = std::min(winNum, model->maxWinNum.get());
    // Boxes open as for real wins, but a streak set by hand isn't logged.
    return unlock(false);
  }
  model->isWinCombo = false;
  // With 0 as the last shown number isPlayFallAnimAvailable() is false: a lowered streak is shown
  // as a climb from the ground.
  model->lastWinNum = model->lastMainPopupWinNum = 0;
  model->curWinNum = winNum;
  model->isPlayMainPopupAnim = winNum != 0;
}

void WinStreakActivity::unlock(bool isReported) {
  // The best streak so far, not a sum: 5 wins, a loss and 2 wins leave it at 5.
  model->totalWinNum = std::max(model->totalWinNum.get(), model->curWinNum.get());
  for (int wins : model->rewardStatusDic.Keys()) {
    // Only locked boxes change, so one that was opened can't be earned twice and each tier is
    // logged once. A jump from 2 to 5 frees the boxes at both 3 and 5.
    if (wins > model->curWinNum || model->rewardStatusDic.Item(wins) != WinStreakActivityModel::Locked) continue;
    model->rewardStatusDic.SetItem(wins, WinStreakActivityModel::Claimable);
    if (isReported) {
      LogManager::Instance().LogWinStreakFirstCanGetRewardWinNum(wins, model->totalSuccNum, model->totalFailNum,
                                                                 model->totalReviveNum);
    }
  }
}

// --- boxes ---

bool WinStreakActivity::getReward(int winNum) {
  if (!model || model->rewardStatusDic.Item(winNum) != WinStreakActivityModel::Claimable) return false;
  // Only the status changes here; handing out the items is up to the caller.
  model->rewardStatusDic.SetItem(winNum, WinStreakActivityModel::Claimed);
  return true;
}

// Points into the config's own list, so it is valid only as long as that list stays unchanged.
// Null when no tier has this number.
const WinStreakActivityRewardData* WinStreakActivity::tier(int wins) const {
  const auto& tiers = model->Config->rewardList;
  auto found = std::ranges::find(tiers, wins, &WinStreakActivityRewardData::wins);
  return found == tiers.end() ? nullptr : &*found;
}

WinStreakActivity::Claim WinStreakActivity::claimAllReward() {
  Claim claim;
  if (!model || model->finish == 1) return claim;
  for (int wins : model->rewardStatusDic.Keys()) {
    const WinStreakActivityRewardData* reached = tier(wins);
    // The tier is looked up first, so a box without a config entry isn't marked as claimed with
    // nothing given for it.
    if (!reached || !getReward(wins)) continue;
    claim.wins.push_back(wins);
    claim.items.insert(claim.items.end(), reached->rewards.begin(), reached->rewards.end());
  }
  // Set even when no box was waiting, so a second call returns an empty claim.
  model->finish = 1;
  return claim;
}

std::string WinStreakActivity::Claim::winsText() const {
  std::string text;
  for (int tier : wins) text += (text.empty() ? "" : ",") + std::to_string(tier);
  return text;
}
