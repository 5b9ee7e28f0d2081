#pragma once

#include "activities/activity_data.h"
#include "foundation/weekly_quest_records.h"

/// A chest on the track of stars.
struct WeeklyQuestRewardConfig {
  int rewardId = 0, points = 0;
  std::vector<Item> items;
  template <class F>
  void fields(F& f) {
    f("id", rewardId), f("points", points), f("reward", items);
  }
};

class WeeklyQuestActivityData : public ActivityData {
 public:
  int newShowed = 0;  ///< 1: its popup was opened
  int totalStarCount = 0;
  int claimedRewardIndex = -1;                                    ///< of the highest chest that was opened
  std::vector<WeeklyQuestProgressData> weeklyQuestProgressDatas;  ///< of each task, in the order of their list
  int lastLoginDay = -1, consecutiveLoginDay = 0;
  int consecutiveWinCount = 0, totalWinLevelCount = 0, playFlag = 0;
  bool isWinCombo = false;  ///< a task counts wins in a row at this moment

  Json ToJson() const override;
  void Parse(const Json& json) override;

 private:
  template <class F>
  void ownFields(F& f) {
    f("newShowed", newShowed), f("totalStarCount", totalStarCount), f("claimedRewardIndex", claimedRewardIndex);
    f("weeklyQuestProgressDatas", weeklyQuestProgressDatas), f("lastLoginDay", lastLoginDay);
    f("consecutiveLoginDay", consecutiveLoginDay), f("consecutiveWinCount", consecutiveWinCount);
    f("totalWinLevelCount", totalWinLevelCount), f("playFlag", playFlag), f("isWinCombo", isWinCombo);
  }
};
