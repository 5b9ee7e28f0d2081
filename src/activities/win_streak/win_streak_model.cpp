/*
 * Sets up and repairs the saved state of the streak and answers questions about its tiers. A fresh
 * model gets each tier of the table as Locked, while mendSaved fits a loaded one to the present
 * table. Both dictionaries are keyed by a tier's wins, and the two tier lookups rely on walking
 * them in rising order.
 */
#include "activities/win_streak/win_streak_model.h"
#include "assets/res_manager.h"

WinStreakActivityModel::WinStreakActivityModel(bool isRecoverLocalData) {
  init(configName, isRecoverLocalData);
  if (!isLoadLocalCacheSucc) {
    for (const WinStreakActivityRewardData& tier : Config->rewardList) {
      maxWinNum = std::max(maxWinNum.get(), tier.wins);
      rewardStatusDic.Add(tier.wins, Locked);
      autoPopupDic.Add(tier.wins, 0);
    }
  }
  _dirtyTracker.TrackDictionary(rewardStatusDic);
}

/// The table may also have changed since: each of its tiers is there, and no other.
void WinStreakActivityModel::mendSaved() {
  // Copied because the dictionaries are cleared next. A tier missing from the copy reads as 0,
  // which is Locked: saved tiers 3 and 5 with a table of 3 and 10 keep 3, drop 5 and add 10 as
  // Locked.
  std::map<int, int> boxes(rewardStatusDic.begin(), rewardStatusDic.end());
  std::map<int, int> popups(autoPopupDic.begin(), autoPopupDic.end());
  rewardStatusDic.Clear(), autoPopupDic.Clear();
  maxWinNum = 0;
  for (const WinStreakActivityRewardData& tier : Config->rewardList) {
    rewardStatusDic.Add(tier.wins, within(boxes[tier.wins], Locked, Claimed, Locked));
    autoPopupDic.Add(tier.wins, popups[tier.wins] == 1 ? 1 : 0);
    maxWinNum = std::max(maxWinNum.get(), tier.wins);
  }
  // These limits need the new maxWinNum, so this follows the loop.
  for (ModelValue<int>* wins : {&curWinNum, &lastWinNum, &totalWinNum, &markWinNum, &lastMainPopupWinNum})
    *wins = within(*wins, 0, maxWinNum, 0);
}

std::vector<WinStreakActivityRewardData> WinStreakActivityModel::initRewardDataList() {
  return ResManager::Instance()->LoadJsonConfigList<WinStreakActivityRewardData>(Config->rewards);
}

bool WinStreakActivityModel::isGetAllReward() const {
  return std::ranges::all_of(rewardStatusDic, [](const auto& tier) { return tier.second == Claimed; });
}

int WinStreakActivityModel::countClaimable(int aboveWins) const {
  return int(std::ranges::count_if(
      rewardStatusDic, [=](const auto& tier) { return tier.second == Claimable && tier.first > aboveWins; }));
}

int WinStreakActivityModel::getLastRewardWinNum(int targetWinNum) const {
  // With tiers 3, 5 and 10, a streak of 7 or 5 gives 5, and 2 gives 0.
  int last = 0;
  for (const auto& [wins, status] : rewardStatusDic) {
    if (wins > targetWinNum) break;
    last = wins;
  }
  return last;
}

int WinStreakActivityModel::getNextRewardWinNum(int targetWinNum) const {
  for (const auto& [wins, status] : rewardStatusDic) {
    // A streak standing exactly on a tier looks to the one above: 5 gives 10.
    if (wins > targetWinNum) return wins;
  }
  return maxWinNum;
}
