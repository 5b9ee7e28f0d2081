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
  int last = 0;
  for (const auto& [wins, status] : rewardStatusDic) {
    if (wins > targetWinNum) break;
    last = wins;
  }
  return last;
}

int WinStreakActivityModel::getNextRewardWinNum(int targetWinNum) const {
  for (const auto& [wins, status] : rewardStatusDic) {
    if (wins > targetWinNum) return wins;
  }
  return maxWinNum;
}
