#pragma once

#include "activities/activity_model.h"

/// A tier of the tower: how many wins in a row reach it, and what its box holds.
struct WinStreakActivityRewardData : BaseActivityRewardData {
  int wins = 0;
  int box_ref = 1;  ///< its box's picture
  template <class F>
  void fields(F& f) {
    BaseActivityRewardData::fields(f);
    f("wins", wins), f("box_ref", box_ref);
  }
};
using WinStreakActivityData = BaseActivityData<WinStreakActivityRewardData>;

/// What is saved of a run of the win streak.
class WinStreakActivityModel
    : public AbstractActivityModel<WinStreakActivityModel, WinStreakActivityData, WinStreakActivityRewardData> {
 public:
  static constexpr const char* configName = "win_streak";
  enum BoxStatus { Locked, Claimable, Claimed };

  ModelValue<int> curWinNum{_dirtyTracker};    ///< the streak
  ModelValue<int> lastWinNum{_dirtyTracker};   ///< before its last change
  ModelValue<int> totalWinNum{_dirtyTracker};  ///< the best one
  ModelValue<int> maxWinNum{_dirtyTracker};    ///< the top of the tower
  ModelValue<int> totalSuccNum{_dirtyTracker}, totalFailNum{_dirtyTracker}, totalReviveNum{_dirtyTracker};
  ModelValue<int> markWinNum{_dirtyTracker};  ///< the best streak that the icon's badge counts
  ModelValue<bool> isWinCombo{_dirtyTracker};
  ModelValue<bool> isPlayMainPopupAnim{_dirtyTracker};  ///< the main popup has a change to show
  ModelValue<int> lastMainPopupWinNum{_dirtyTracker};   ///< what it showed last
  ModelValue<bool> isPlayEntranceAnim{_dirtyTracker};   ///< the icon has one
  Dic<int, int> rewardStatusDic;                        ///< of each tier, by its wins: `BoxStatus`
  Dic<int, int> autoPopupDic;                           ///< 1 once the main popup was open at or above it

  explicit WinStreakActivityModel(bool isRecoverLocalData);
  template <class F>
  void fields(F& f) {
    AbstractActivityModel::fields(f);
    f("curWinNum", curWinNum), f("lastWinNum", lastWinNum), f("totalWinNum", totalWinNum), f("maxWinNum", maxWinNum);
    f("totalSuccNum", totalSuccNum), f("totalFailNum", totalFailNum), f("totalReviveNum", totalReviveNum);
    f("markWinNum", markWinNum), f("isWinCombo", isWinCombo), f("isPlayMainPopupAnim", isPlayMainPopupAnim);
    f("lastMainPopupWinNum", lastMainPopupWinNum), f("isPlayEntranceAnim", isPlayEntranceAnim);
    f("rewardStatusDic", rewardStatusDic), f("autoPopupDic", autoPopupDic);
  }

  std::vector<WinStreakActivityRewardData> initRewardDataList() override;
  bool isGetAllReward() const override;
  bool isAnyRewardCanGet() const override { return countClaimable() > 0; }
  /// Boxes that wait; those of tiers above a streak alone, if one is given.
  int countClaimable(int aboveWins = 0) const;

  int getLastRewardWinNum(int targetWinNum) const;  ///< the tier at or below; 0 is the ground
  int getNextRewardWinNum(int targetWinNum) const;  ///< the tier above, or the top

 private:
  void mendSaved() override;
};
