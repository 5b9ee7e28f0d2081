#pragma once

#include "activities/merge/merge_config.h"
#include "foundation/dic.h"
#include "foundation/observable_list.h"

/// One thing on the board.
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
int idOf(const MergePackageElement& element);  ///< 0 for what is none

/// One cell of a board whose areas open one after another.
struct MergeOneAreaVo {
  int index = 0, group = 0, unlockId = 0;
  eMergeAreaStatus status = eMergeAreaStatus::Unlock;
  template <class F>
  void fields(F& f) {
    f("index", index), f("group", group), f("unlockId", unlockId), f("status", status);
  }
};

/// A merge board in play, as data: what lies where, what waits in the package, what was found, and how far its
/// generators, areas, stages and diggings are. `MergePlay` changes it.
struct MergeState {
  std::shared_ptr<const MergeActivityData> table;  ///< what the board is made of

  std::vector<MergeItemPointer> itemList;        ///< the board, row by row; an empty cell is none
  std::vector<MergePackageElement> packageList;  ///< a stack: the last lies on top
  std::vector<int> cacheCollect;                 ///< pieces won in levels, until the home screen has shown them
  Dic<int, int> totalLevelDic;                   ///< variety: highest level made by merging
  Dic<int, std::vector<int>> unlockItemIdDic;    ///< variety: what was found of it, in order
  int curStage = 0;

  // --- areas and the two generators ---
  std::vector<MergeOneAreaVo> areaList;
  int areaLockIndex = 0;
  int creator1RestCount = 0, creator1TotalCostCount = 0, creator1Level = 0, creator1ClickTimes = 0;
  std::vector<int> ratioLoopList, creator2RewardList;

  // --- digging ---
  int curLevel = 0, curLevelCollectedPoints = 0;
  int paidLevel = 0;  ///< the last level whose gift was paid
  bool isMaxLevel = false;
  int rakeAmount = 0, rakeUsedTimes = 0, curFirstRowDig = 0;
  bool isClearAllDigItem = false;

  Dic<int, int> usedItems;  ///< for reports: level and number of the main line's pieces that were laid out

  template <class F>
  void fields(F& f) {
    f("itemList", itemList), f("packageList", packageList), f("cacheCollect", cacheCollect);
    f("totalLevelDic", totalLevelDic), f("unlockItemIdDic", unlockItemIdDic), f("curStage", curStage);
    f("areaList", areaList), f("areaLockIndex", areaLockIndex), f("creator1RestCount", creator1RestCount);
    f("creator1TotalCostCount", creator1TotalCostCount), f("creator1Level", creator1Level);
    f("creator1ClickTimes", creator1ClickTimes), f("ratioLoopList", ratioLoopList);
    f("creator2RewardList", creator2RewardList), f("curLevel", curLevel);
    f("curLevelCollectedPoints", curLevelCollectedPoints), f("paidLevel", paidLevel), f("isMaxLevel", isMaxLevel);
    f("rakeAmount", rakeAmount), f("rakeUsedTimes", rakeUsedTimes), f("curFirstRowDig", curFirstRowDig);
    f("isClearAllDigItem", isClearAllDigItem), f("usedItems", usedItems);
  }

  /// A new event.
  void firstStart();
  /// The board of this stage as it begins.
  void initItemList();
  /// A new item from the table, in a cell, or behind all with -1.
  MergeItemPointer AddNormalItemVoInList(int itemId, int blockIndex);
  /// After reading: what doesn't fit the tables goes or begins anew, so that nothing damaged is ever played.
  void mend();

  // --- looks ---
  int rows() const { return curStage > 0 ? table->list_stage_size.at(size_t(curStage - 1)).at(0) : table->row; }
  int columns() const { return curStage > 0 ? table->list_stage_size.at(size_t(curStage - 1)).at(1) : table->col; }
  bool IsUnlockItemId(int itemId) const;
  /// Levels of the dig whose chest is full; those behind `paidLevel` are still owed.
  int fullChests() const { return isMaxLevel ? curLevel : curLevel - 1; }

 private:
  void initBlockList();
  void mendBoard();
  void mendAreas();
  void mendDig();
};
