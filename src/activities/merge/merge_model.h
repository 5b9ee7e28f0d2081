#pragma once

#include "activities/merge/merge_config.h"

/// One thing on the board. Whoever changes it tells the model, which is saved at its next check.
struct MergeOneItemVo {
  int itemId = 0;
  eMergeItemType type = eMergeItemType::Item;
  eMergeItemStatus status = eMergeItemStatus::Free;
  bool isUsed = false;  ///< merged away or emptied: it is on no board any more
  int remainingDigs = 0;
  std::vector<int> curCreateList;  ///< what it still holds; the last goes first

  int variety() const { return MergeItemId(itemId).variety; }
  int level() const { return MergeItemId(itemId).level; }
  bool isPlain() const { return type == eMergeItemType::Item || type == eMergeItemType::ItemNoExpose; }
  bool isCreator() const { return type == eMergeItemType::LockedCreator || type == eMergeItemType::FreeCreator; }
  template <class F>
  void fields(F& f) {
    f("itemId", itemId), f("type", type), f("status", status), f("isUsed", isUsed);
    f("remainingDigs", remainingDigs), f("curCreateList", curCreateList);
  }
};
using MergeItemPointer = std::shared_ptr<MergeOneItemVo>;
/// The package holds plain pieces as numbers, and creators that left the board with what they hold.
using MergePackageElement = MixedElement<MergeOneItemVo>;

/// One cell of a board whose areas open one after another.
struct MergeOneAreaVo {
  int index = 0, group = 0, unlockId = 0;
  eMergeAreaStatus status = eMergeAreaStatus::Unlock;
  template <class F>
  void fields(F& f) {
    f("index", index), f("group", group), f("unlockId", unlockId), f("status", status);
  }
};

/// Everything that a merge event remembers. It is data: the rules are `MergeActivity`'s.
class MergeActivityModel
    : public AbstractActivityModel<MergeActivityModel, MergeActivityData, MergeActivityRewardData> {
 public:
  using IntList = std::shared_ptr<ObservableList<int>>;

  ObservableList<MergeItemPointer> itemList;        ///< the board, row by row; an empty cell is none
  ObservableList<MergePackageElement> packageList;  ///< a stack: the last lies on top
  ObservableList<int> cacheCollect;                 ///< pieces won in levels, until the home screen has shown them
  Dic<int, int> totalLevelDic;                      ///< variety: highest level made by merging
  Dic<int, IntList> unlockItemIdDic;                ///< variety: what was found of it, in order
  ModelValue<int> curStage{_dirtyTracker};

  // --- areas and the two generators ---
  std::vector<MergeOneAreaVo> areaList;
  ModelValue<int> areaLockIndex{_dirtyTracker};
  ModelValue<int> creator1RestCount{_dirtyTracker}, creator1TotalCostCount{_dirtyTracker}, creator1Level{_dirtyTracker},
      creator1ClickTimes{_dirtyTracker};
  ObservableList<int> ratioLoopList, creator2RewardList;

  // --- digging ---
  ModelValue<int> curLevel{_dirtyTracker}, curLevelCollectedPoints{_dirtyTracker};
  ModelValue<int> paidLevel{_dirtyTracker};  ///< the last level whose gift was paid
  ModelValue<bool> isMaxLevel{_dirtyTracker};
  ModelValue<int> rakeAmount{_dirtyTracker}, rakeUsedTimes{_dirtyTracker}, curFirstRowDig{_dirtyTracker};
  ModelValue<bool> isClearAllDigItem{_dirtyTracker};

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

  // --- what the views remember, and what reports count ---
  ModelValue<bool> popOnce{_dirtyTracker};
  ModelValue<int> paramInt{_dirtyTracker}, item1GLv{_dirtyTracker}, item2GLv{_dirtyTracker};
  ModelValue<int> claimFrameOnce{_dirtyTracker, -1}, claimAvatarOnce{_dirtyTracker, -1};
  ModelValue<int> totalWin{_dirtyTracker}, totalFail{_dirtyTracker}, totalRevive{_dirtyTracker};
  Dic<int, int> usedItems, totalRewards;

  template <class F>
  void fields(F& f) {
    AbstractActivityModel::fields(f);
    f("itemList", itemList), f("packageList", packageList), f("cacheCollect", cacheCollect);
    f("totalLevelDic", totalLevelDic), f("unlockItemIdDic", unlockItemIdDic), f("curStage", curStage);
    f("areaList", areaList), f("areaLockIndex", areaLockIndex), f("creator1RestCount", creator1RestCount);
    f("creator1TotalCostCount", creator1TotalCostCount), f("creator1Level", creator1Level);
    f("creator1ClickTimes", creator1ClickTimes), f("ratioLoopList", ratioLoopList);
    f("creator2RewardList", creator2RewardList), f("curLevel", curLevel);
    f("curLevelCollectedPoints", curLevelCollectedPoints), f("paidLevel", paidLevel), f("isMaxLevel", isMaxLevel);
    f("rakeAmount", rakeAmount), f("rakeUsedTimes", rakeUsedTimes), f("curFirstRowDig", curFirstRowDig);
    f("isClearAllDigItem", isClearAllDigItem), f("chartDic", chartDic), f("chartRewardsClaim", chartRewardsClaim);
    f("passType", passType), f("passActivityIndex", passActivityIndex), f("isPayPass", isPayPass);
    f("passFreeList", passFreeList), f("passPayList", passPayList), f("lastPassType", lastPassType);
    f("lastPassActivityIndex", lastPassActivityIndex), f("lastIsPayPass", lastIsPayPass);
    f("lastPassFreeList", lastPassFreeList), f("lastPassPayList", lastPassPayList), f("lastPassIndex", lastPassIndex);
    f("passPopTime", passPopTime), f("multiTierType", multiTierType);
    f("multiTierActivityIndex", multiTierActivityIndex), f("multiTierCurIndex", multiTierCurIndex);
    f("multiTierAmount", multiTierAmount), f("multiTierFinish", multiTierFinish);
    f("multiTierPopOnce", multiTierPopOnce), f("multiTierPopTime", multiTierPopTime), f("popOnce", popOnce);
    f("paramInt", paramInt), f("item1GLv", item1GLv), f("item2GLv", item2GLv), f("claimFrameOnce", claimFrameOnce);
    f("claimAvatarOnce", claimAvatarOnce), f("totalWin", totalWin), f("totalFail", totalFail);
    f("totalRevive", totalRevive), f("usedItems", usedItems), f("totalRewards", totalRewards);
  }

  MergeActivityModel(const Json& activityConfig, bool isRecoverLocalData);
  std::vector<MergeActivityRewardData> initRewardDataList() override { return Config->rewardList; }
  bool isAnyRewardCanGet() const override { return false; }
  bool isGetAllReward() const override { return true; }

  /// Rows and columns of the board of this stage.
  int rows() const { return curStage > 0 ? Config->list_stage_size.at(size_t(curStage - 1)).at(0) : Config->row; }
  int columns() const { return curStage > 0 ? Config->list_stage_size.at(size_t(curStage - 1)).at(1) : Config->col; }
  /// The board of this stage as it begins.
  void initItemList();
  /// A new item from the table, in a cell, or behind all with -1.
  MergeItemPointer AddNormalItemVoInList(int itemId, int blockIndex);
  /// An item was changed in place.
  void touch() { _dirtyTracker.ForceDirty(); }

  // --- digging ---
  void AddPoint(int point);
  void ChangeRakeAmount(int amount);
  void UpdateIsClearAllDigItem();
  bool IsClearAllDigItem() const { return isClearAllDigItem; }
  void SetCurFirstRowDig(int row) { curFirstRowDig = row; }

  // --- the album ---
  void cliamChartItem(int chartId, int mergeId) { getChartItem(chartId).Add(mergeId); }
  bool isChartItemClaimed(int chartId, int mergeId) const;
  ObservableList<int>& getChartItem(int chartId);

  // --- side offers ---
  /// Gives the player the pass and the pack whose time it is.
  void checkSubActivityStatus();
  void assignPassActivity();
  void assignMultiTierActivity();
  bool isScheduleOpen(int type, int index) const;

  /// Avatars and frames that the player owns are not given a second time. Once, when the event begins.
  void rememberOnceOnlyRewards();

 private:
  void initBlockList();
  void firstStart();
  void track();
  void copyPassToLast();
  void applyOnceOnlyRewards();
  void mendPackage();
  int openRow(int type, bool pass) const;
};
