#pragma once

#include "activities/activity_custom.h"
#include "activities/win_streak/win_streak_model.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_keys.h"
#include "foundation/item.h"

/// Wins in a row lead up a tower with a box on each tier. A loss leads back to the ground; boxes that were reached
/// stay.
class WinStreakActivity : public ActivityCustom<WinStreakActivityModel> {
 public:
  static inline WorldValue<int> RemoteOpenLevel;  ///< as the remote settings say

  static WinStreakActivity* getActivity();  ///< the one that is open, or none

  void onInit(const Json& activityConfig) override;
  /// Once started it stays open, also after its time, until it is finished.
  bool isRunOpen() const override;
  void addReviveTimes() override;
  int levelWon(const WonLevel& won) override;
  void levelLost(LevelLoss how) override;
  void openActivityMain(Callback closed, const std::string& openType) override;

  /// A streak is on that the player would lose by giving up this level.
  bool isFailConfirmPanelAvailable(bool isLevelStarted) const;
  bool isPlayFallAnimAvailable() const;  ///< a loss that was not shown yet
  bool isNeedShowMainPopup() const;      ///< a tier was reached for the first time
  void updateAutoPopupDic();

  /// Opens the box of one tier. False when there is nothing to open.
  bool getReward(int winNum);
  struct Claim {
    std::vector<Item> items;
    std::vector<int> wins;
    std::string winsText() const;
  };
  /// Opens every box that waits, and ends the event.
  Claim claimAllReward();
  const WinStreakActivityRewardData* tier(int wins) const;

 private:
  void onWinComboStatusChange(const UpdateWinStreakWinData& change);
  bool counts() const { return isOpen() && isStart() && model->curWinNum != model->maxWinNum; }
  void win();
  void lose();
  void setStreak(int winNum);
  void unlock(bool isReported);
};
