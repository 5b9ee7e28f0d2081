#pragma once

#include "activities/activity_custom.h"
#include "activities/merge/merge_model.h"
#include "engine/drawing/sprite.h"
#include "engine/lifetime/world_value.h"
#include "foundation/event_params.h"

/// The merge event: its life (merge_activity.cpp), the rules of every board (merge_board.cpp), and those that belong to
/// one kind of board alone (merge_modes.cpp). Nothing here draws; what happened travels on the bus, and the views show
/// it.
class MergeActivity : public ActivityCustom<MergeActivityModel> {
 public:
  static inline WorldValue<int> RemoteOpenLevel;
  static constexpr int64_t popInterval = 86400000;  ///< least time between two openings of an offer by itself
  static constexpr int BlackMaxDisplayRow = 8;
  static constexpr float IconScale = 0.7f;  ///< of its pieces in levels

  // --- its life ---
  void onInit(const Json& activityConfig) override;
  bool isOpen() const override;
  int getOpenLevel() const override;
  int remoteOpenLevel() const override { return RemoteOpenLevel; }
  void startActivity() { model->isStart = true; }
  bool activityTimeOver() const { return model && model->finish == 0 && isTimeOut(); }
  std::string getSubActivityResPath() const override;
  std::vector<std::string> getSubEntrances() override;
  void checkSaveData() override;
  void release() override;
  void openActivityMain(Callback closed, const std::string& openType) override;
  /// Over, and every reward paid: the next event can come.
  void finishActivity();
  void addWinTimes() override;
  void addFailTimes() override;
  void addReviveTimes() override;

  /// The one that is open; and the one whose time is over but which was not finished yet.
  static Ref<MergeActivity> getActivity();
  static Ref<MergeActivity> getFinishActivity();

  // --- items ---
  const MergeActivityData& config() const { return *MergeActivityModel::Config; }
  eMergeItemType GetItemType(int itemId) const;
  static int GetItemVariety(int itemId) { return MergeItemId(itemId).variety; }
  static int GetItemLevel(int itemId) { return MergeItemId(itemId).level; }
  static int getLevelWithItemId(int itemId) { return MergeItemId(itemId).level; }
  int getMaxLevelWithItemId(int itemId) const { return config().maxLevelOf(GetItemVariety(itemId)); }
  static bool isBasicPointItem(int itemId) { return itemId == MergeBasicPoint; }
  static std::vector<Item> GetItemReward(const std::vector<int>& reward);
  int GetRow() const { return model->rows(); }
  int GetCol() const { return model->columns(); }
  std::shared_ptr<const Atlas> getActivityAtlas();
  std::shared_ptr<const Sprite> getMergeIcon(int mergeId, bool big = false);

  // --- the board ---
  struct Range {
    int start = 0, count = 0;
    bool holds(int index) const { return index >= start && index < start + count; }
  };
  MergeItemPointer GetVoWithIndex(int blockIndex) const;
  int GetBlockIndex(const MergeItemPointer& item) const { return model->itemList.IndexOf(item); }
  /// The cells in play; only these are searched, moved, merged or hinted.
  Range GetCurItemListEnabledRange() const;
  /// What can be moved and lies in rows that the window has left goes into the package; the cells that were emptied.
  std::vector<int> packWhatLeftTheWindow();
  bool IsBlockIndexInCurEnabledRange(int index) const { return GetCurItemListEnabledRange().holds(index); }
  int GetCurLockedRowCount() const;
  std::vector<int> FindAllEmptyBlockIndex() const;
  bool TryGetOneEmptyBlockIndex(int& index) const;
  bool TryGetOneEmptyBlockIndexAround(int originIndex, int& index) const;
  bool TryGetOneEmptyBlockIndexForCreateSource(int targetIndex, int from, int& findIndex) const;

  // --- moves ---
  bool IsAllowMerge(int start, int end) const;
  bool isAllowExchange(int start, int end) const;
  /// Merges, swaps or moves; false when nothing happened.
  bool MoveOneItem(int start, int end);
  bool itemLevelUp(int index);

  // --- taps ---
  /// What a tap did, or why it did nothing.
  enum class Tap { Nothing, Done, NextStage, NeedKey, BoardFull, NoRake, GeneratorFull };
  Tap tapOneItem(int index);
  /// The same for a player: he is told why nothing happened.
  bool UseOneItem(int index);

  // --- items come and go ---
  MergeItemPointer CreateOneItemVoToItemList(int itemId, int blockIndex, eMergeItemSource from);
  void AddOneItemVoToItemList(const MergeItemPointer& item, int blockIndex) {
    model->itemList.SetItem(blockIndex, item);
  }
  void Discard(int blockIndex);
  void ForceUpdateStatusToFree(const MergeItemPointer& item);
  void createItemVoWithTempList(int targetIndex, eMergeItemSource from, int to);

  // --- what was found ---
  bool AddUnlockItemId(const MergeItemPointer& item, float animDelay, eMergeItemSource from);
  bool IsUnlockItemId(int itemId) const;
  bool isMergePieceUnlock(int mergeId) const { return IsUnlockItemId(mergeId); }
  bool isInChart(int itemId) const { return _chartItemIds.contains(itemId); }
  void setTotalLevelWithItemId(int itemId);
  int GetTotalLevelWithItemId(int itemId) const;

  // --- the package ---
  void PushOneItemInPackage(const MergePackageElement& element);
  void PushOneItemInPackage(const std::vector<int>& wonPieces);
  void sortPackageList();
  int GetOneItemIdInPackage() const;  ///< on top; 0 when it is empty
  void MoveItemToPackageWithIndex(int blockIndex);
  /// Takes the top onto the first free cell; the cell, or -1.
  int takeFromPackage();
  /// Pieces won in levels that the home screen has not shown yet; they are in the package from now on.
  std::vector<int> takeWonPieces();
  void keepWonPieces(std::vector<int> pieces);
  /// The pieces that ride on the boxes of a new level.
  std::vector<int> piecesOfLevel(bool hardLevel) const;

  // --- hints ---
  MergeItemPointer GetOneItemVoWhichIsMaxLevelAndHasReward() const;
  std::vector<MergeItemPointer> GetTwoItemVoWhichIsKeyAndLockedCreator() const;
  std::vector<MergeItemPointer> GetTwoItemVoWhichCanMerge() const { return mergingPair(false); }
  std::vector<MergeItemPointer> GetTwoItemVoWhichCanMergeInMask() const { return mergingPair(true); }
  std::vector<MergeItemPointer> getItems(const std::vector<MergeItemPointer>& items, eMergeItemType type,
                                         eMergeItemStatus status) const;

  // --- areas and generators ---
  bool isAreaIndexUnlockWtithIndex(int index) const;
  bool isCreatorKeyAllowRemind(const MergeOneItemVo& item) const;
  /// Opens every group that the main line has reached; how many opened.
  int openReachedAreas();
  void addAreaLockIndex();
  int creator1Ratio = 1;  ///< 1 to 3: a tap costs 1, 2 or 4 charges, for pieces as many levels higher
  int creator1Cost() const { return 1 << (creator1Ratio - 1); }
  bool addCreator1RewardItems(const std::vector<glm::vec2>& outlets);
  bool addCreator2RewardItem(glm::vec2 outlet);
  void creator1LevelUp();

  // --- stages ---
  int GetStageAmount() const { return config().stage_amount; }
  bool isAllowGoNextStage() const;
  /// What can be moved goes into the package, and the next board begins, in one step.
  void NextStage();

  // --- digging ---
  int GetUnlockCountDig() const;
  bool isTopRowAllFreeBlock(int rowCount) const;
  bool CanMoveUp() const { return model->curFirstRowDig < GetUnlockCountDig(); }
  void MoveUp();
  bool HasDigItem() const;
  bool CanForceMoveUp() const;
  void ForceMoveUp();
  bool IsNeedCollectInScrowLevel() const;
  void ClosePopup();
  /// The gifts of the dig's levels that are reached and not paid yet; they are the player's from now on.
  std::vector<Item> takeLevelGifts();

  /// Thaws what lies around a cell; the items that became free, none when nothing was frozen there.
  std::vector<MergeItemPointer> CheckIceBreaking(int index);

  // --- album, pass and tiers ---
  const std::vector<MergePassData>* getPassCfg(int passType, int passActivityIndex) const;
  const std::vector<MergeMultiTiersData>* getMultiTierCfg() const;
  int64_t getPassActLeftTime() const;
  int64_t getMultiActLeftTime() const;
  /// The paid side of the pass is the player's. False when it was before.
  bool buyPass();
  void claimPassStep(int mergeId, bool isFree);
  bool isMultiActFinish() const { return model->multiTierFinish; }
  int getPassUnClaimRewardCount() const;
  void onMultiTierStatusChange(const PurchaseEventParam& purchase);
  std::vector<Item> getUnClaimReward() const;
  std::vector<Item> getPassUnClaimReward(int& count) const;
  bool hasUnClaimReward() const { return !getUnClaimReward().empty(); }
  int coinsFor(const Item& pieces) const;  ///< what pieces are worth once the event is over

  // --- reports ---
  void addGetRewards(const Item& item);
  void addUsedItem(int itemId);
  void sendMergeNewItemEvent(int itemId) const;
  static std::string getRewardKey(ItemType itemType);

 private:
  static void count(Dic<int, int>& counts, int key, int more);
  Json leftItems(bool perLevel) const;
  int64_t offerLeftTime(int type, int index) const;
  bool isAreaOpen(int index) const { return isAreaIndexUnlockWtithIndex(index); }
  void updateVo(MergeOneItemVo& item);
  void consume(int index);
  int takeLast(MergeOneItemVo& creator);
  Tap tapCreator(int index);
  Tap tapCreatorKey(int index);
  Tap tapDig(int index);
  void breakIceAround(int index, std::vector<MergeItemPointer>& freed);
  void discoverVisible();
  std::vector<int> neighbours(int index) const;
  std::vector<MergeItemPointer> mergingPair(bool withExposed) const;
  bool isGeneratorCharge(int itemId) const;

  std::vector<int> _tempUncreatedList;  ///< ids that wait for a place
  std::set<int> _chartItemIds;
  std::shared_ptr<const Atlas> _spriteAtlas;
};
