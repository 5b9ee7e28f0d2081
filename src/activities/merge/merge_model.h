#pragma once

#include "activities/activity_model.h"
#include "activities/merge/merge_state.h"

/// Everything that a merge event remembers: its board, whose rules are `MergePlay`'s; its album; and its offers, whose
/// rules are `MergeSideOffers`'.
class MergeActivityModel : public AbstractActivityModel<MergeActivityModel, MergeActivityData, MergeActivityRewardData>,
                           public MergeState {
 public:
  using IntList = std::shared_ptr<ObservableList<int>>;

  // --- the album ---
  Dic<int, IntList> chartDic;  ///< page: pieces whose coins were taken
  ObservableList<int> chartRewardsClaim;

  // --- the pass and the tiered pack ---
  ModelValue<int> passType{_dirtyTracker};  ///< 1: for players who never paid; 2: for the others; 0: none yet
  ModelValue<int> passActivityIndex{_dirtyTracker, -1};
  ModelValue<bool> isPayPass{_dirtyTracker};
  ObservableList<int> passFreeList, passPayList;
  ModelValue<int> lastPassType{_dirtyTracker}, lastPassActivityIndex{_dirtyTracker, -1};
  ModelValue<bool> lastIsPayPass{_dirtyTracker};
  ObservableList<int> lastPassFreeList, lastPassPayList;
  ModelValue<int> lastPassIndex{_dirtyTracker};
  ModelValue<int64_t> passPopTime{_dirtyTracker};
  ModelValue<int> multiTierType{_dirtyTracker}, multiTierActivityIndex{_dirtyTracker, -1};
  ModelValue<int> multiTierCurIndex{_dirtyTracker}, multiTierAmount{_dirtyTracker};
  ModelValue<bool> multiTierFinish{_dirtyTracker}, multiTierPopOnce{_dirtyTracker};
  ModelValue<int64_t> multiTierPopTime{_dirtyTracker};
  ModelValue<int> lastMultiTierType{_dirtyTracker}, lastMultiTierIndex{_dirtyTracker, -1};

  // --- what the views remember, and what reports count ---
  ModelValue<bool> popOnce{_dirtyTracker};
  ModelValue<int> paramInt{_dirtyTracker}, item1GLv{_dirtyTracker}, item2GLv{_dirtyTracker};
  ModelValue<int> claimFrameOnce{_dirtyTracker, -1}, claimAvatarOnce{_dirtyTracker, -1};
  ModelValue<int> totalWin{_dirtyTracker}, totalFail{_dirtyTracker}, totalRevive{_dirtyTracker};
  Dic<int, int> totalRewards;

  template <class F>
  void fields(F& f) {
    AbstractActivityModel::fields(f);
    MergeState::fields(f);
    f("chartDic", chartDic), f("chartRewardsClaim", chartRewardsClaim);
    f("passType", passType), f("passActivityIndex", passActivityIndex), f("isPayPass", isPayPass);
    f("passFreeList", passFreeList), f("passPayList", passPayList), f("lastPassType", lastPassType);
    f("lastPassActivityIndex", lastPassActivityIndex), f("lastIsPayPass", lastIsPayPass);
    f("lastPassFreeList", lastPassFreeList), f("lastPassPayList", lastPassPayList), f("lastPassIndex", lastPassIndex);
    f("passPopTime", passPopTime), f("multiTierType", multiTierType);
    f("multiTierActivityIndex", multiTierActivityIndex), f("multiTierCurIndex", multiTierCurIndex);
    f("multiTierAmount", multiTierAmount), f("multiTierFinish", multiTierFinish);
    f("multiTierPopOnce", multiTierPopOnce), f("multiTierPopTime", multiTierPopTime), f("popOnce", popOnce);
    f("lastMultiTierType", lastMultiTierType), f("lastMultiTierIndex", lastMultiTierIndex);
    f("paramInt", paramInt), f("item1GLv", item1GLv), f("item2GLv", item2GLv), f("claimFrameOnce", claimFrameOnce);
    f("claimAvatarOnce", claimAvatarOnce), f("totalWin", totalWin), f("totalFail", totalFail);
    f("totalRevive", totalRevive), f("totalRewards", totalRewards);
  }

  MergeActivityModel(const Json& activityConfig, bool isRecoverLocalData);
  std::vector<MergeActivityRewardData> initRewardDataList() override { return Config->rewardList; }
  bool isAnyRewardCanGet() const override { return false; }
  bool isGetAllReward() const override { return true; }

  /// The board was changed: it is saved with the frame.
  void touch() { _dirtyTracker.ForceDirty(); }

  // --- the album ---
  void cliamChartItem(int chartId, int mergeId) { getChartItem(chartId).Add(mergeId); }
  bool isChartItemClaimed(int chartId, int mergeId) const;
  ObservableList<int>& getChartItem(int chartId);

  /// Gives the player the pass and the pack whose time it is.
  void checkSubActivityStatus();
  /// Avatars and frames that the player owns are not given a second time. Once, when the event begins.
  void rememberOnceOnlyRewards();

 private:
  void track();
  void mendOffers();
  void applyOnceOnlyRewards();
};
