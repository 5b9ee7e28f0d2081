#pragma once

#include "activities/merge/merge_state.h"
#include "foundation/event_params.h"
#include "foundation/item.h"

/// Something that a move has changed on a merge board. Everybody who shows it hears it on the bus, in order.
struct MergePackageChanged {};  ///< also the charges of the first generator
struct MergeRakesChanged {};
struct MergeStageBegins {};
using MergeHappening = std::variant<MergeGetNewItemEvent, MergeCreateNewItemEvent, MergeDigItemDigUsedUpEvent,
                                    MergePackageChanged, MergeRakesChanged, MergeStageBegins>;

/// A merge board under the player's hands, by the rules alone: what may be moved and merged, what a tap gives, and
/// where new things land (merge_play.cpp); areas with two generators, stages and digging (merge_play_modes.cpp).
/// `MergeActivity`, its tests and its views all play with this.
class MergePlay {
 public:
  static constexpr int BlackMaxDisplayRow = 8;

  /// `state` is the caller's, who saves it.
  explicit MergePlay(MergeState& state) : _state(state) {}

  // --- items ---
  const MergeState& state() const { return _state; }
  const MergeActivityData& config() const { return *_state.table; }
  eMergeItemType GetItemType(int itemId) const;
  int getMaxLevelWithItemId(int itemId) const { return config().maxLevelOf(MergeItemId(itemId).variety); }

  // --- cells ---
  struct Range {
    int start = 0, count = 0;
    bool holds(int index) const { return index >= start && index < start + count; }
  };
  int GetRow() const { return _state.rows(); }
  int GetCol() const { return _state.columns(); }
  MergeItemPointer GetVoWithIndex(int blockIndex) const;
  int GetBlockIndex(const MergeItemPointer& item) const;
  /// The cells in play; only these are searched, moved, merged or hinted.
  Range GetCurItemListEnabledRange() const;
  bool IsBlockIndexInCurEnabledRange(int index) const { return GetCurItemListEnabledRange().holds(index); }
  int GetCurLockedRowCount() const;
  std::vector<int> FindAllEmptyBlockIndex() const;
  bool TryGetOneEmptyBlockIndex(int& index) const;
  bool TryGetOneEmptyBlockIndexAround(int originIndex, int& index) const;
  bool TryGetOneEmptyBlockIndexForCreateSource(int targetIndex, int from, int& findIndex) const;
  bool isAreaIndexUnlockWtithIndex(int index) const;

  // --- what may be done ---
  bool IsAllowMerge(int start, int end) const;
  bool isAllowExchange(int start, int end) const;
  bool isAllowGoNextStage() const;
  int creator1Cost() const { return 1 << (creator1Ratio - 1); }

  // --- what was found ---
  bool IsUnlockItemId(int itemId) const { return _state.IsUnlockItemId(itemId); }
  int GetTotalLevelWithItemId(int itemId) const;
  int GetOneItemIdInPackage() const;  ///< on top; 0 when it is empty
  bool IsNeedCollectInScrowLevel() const;
  /// The pieces that ride on the boxes of a new level.
  std::vector<int> piecesOfLevel(bool hardLevel) const;

  // --- moves; false when they are not allowed now ---
  int creator1Ratio = 1;                 ///< 1 to 3: a tap costs 1, 2 or 4 charges, for pieces as many levels higher
  bool MoveOneItem(int start, int end);  ///< merges, swaps or moves
  /// What a tap did, or why it did nothing.
  enum class Tap { Nothing, Done, NextStage, NeedKey, BoardFull, NoRake, GeneratorFull };
  Tap tapOneItem(int index);
  bool PushOneItemInPackage(const MergePackageElement& element);
  bool PushOneItemInPackage(const std::vector<int>& wonPieces);
  /// Takes the top onto the first free cell; the cell, or -1.
  int takeFromPackage();
  bool addCreator1RewardItems(const std::vector<glm::vec2>& outlets);
  bool addCreator2RewardItem(glm::vec2 outlet);
  /// What can be moved goes into the package, and the next board begins, in one step.
  bool NextStage();
  bool ChangeRakeAmount(int amount);
  /// Pieces won in levels, which the home screen has not shown yet; once taken they are in the package.
  bool keepWonPieces(std::vector<int> pieces);
  std::vector<int> takeWonPieces();
  /// The gifts of the dig's levels that are reached and not paid yet; once taken they are the player's.
  std::vector<Item> takeLevelGifts();

  // --- what follows from moves, when the player has seen them ---
  /// Opens every group of areas that the main line has reached; how many opened.
  int openReachedAreas();
  /// What can be moved and lies in rows that the window has left goes into the package; the cells that were emptied.
  std::vector<int> packWhatLeftTheWindow();
  bool MoveUp();
  bool ForceMoveUp();
  /// No mound is left: levels bring no rakes any more.
  bool UpdateIsClearAllDigItem();

  /// All that happened since this was last asked, in order.
  std::vector<MergeHappening> happened() { return std::exchange(_happened, {}); }

  // --- steps of moves, for whoever sets up a board ---
  MergeItemPointer CreateOneItemVoToItemList(int itemId, int blockIndex, eMergeItemSource from);
  void AddOneItemVoToItemList(const MergeItemPointer& item, int blockIndex);
  bool Discard(int blockIndex);
  bool AddUnlockItemId(const MergeItemPointer& item, float animDelay, eMergeItemSource from);
  void AddPoint(int point);

  // --- hints ---
  MergeItemPointer GetOneItemVoWhichIsMaxLevelAndHasReward() const;
  std::vector<MergeItemPointer> GetTwoItemVoWhichIsKeyAndLockedCreator() const;
  std::vector<MergeItemPointer> GetTwoItemVoWhichCanMerge() const { return mergingPair(false); }
  std::vector<MergeItemPointer> GetTwoItemVoWhichCanMergeInMask() const { return mergingPair(true); }
  std::vector<MergeItemPointer> getItems(const std::vector<MergeItemPointer>& items, eMergeItemType type,
                                         eMergeItemStatus status) const;

  // --- digging ---
  int GetUnlockCountDig() const;
  bool isTopRowAllFreeBlock(int rowCount) const;
  bool CanMoveUp() const { return _state.curFirstRowDig < GetUnlockCountDig(); }
  bool HasDigItem() const;
  bool CanForceMoveUp() const;
  std::vector<Item> levelGifts() const;

  // --- not called by this game, but open to whoever builds on it ---
  void ForceUpdateStatusToFree(const MergeItemPointer& item);

 private:
  MergeItemPointer& at(int index);
  const MergeItemPointer& at(int index) const;
  void tell(MergeHappening happening) { _happened.push_back(std::move(happening)); }
  bool isAreaOpen(int index) const { return isAreaIndexUnlockWtithIndex(index); }
  bool isCreatorKeyAllowRemind(const MergeOneItemVo& item) const;
  bool isKnown(int itemId) const;
  bool isGeneratorCharge(int itemId) const;
  std::vector<int> neighbours(int index) const;
  std::vector<MergeItemPointer> mergingPair(bool withExposed) const;

  bool itemLevelUp(int index);
  void updateVo(MergeOneItemVo& item);
  int takeLast(MergeOneItemVo& creator);
  Tap tapCreator(int index);
  Tap tapCreatorKey(int index);
  Tap tapDig(int index);
  /// Thaws what lies around a cell; the items that became free, none when nothing was frozen there.
  std::vector<MergeItemPointer> CheckIceBreaking(int index);
  void breakIceAround(int index, std::vector<MergeItemPointer>& freed);
  void setTotalLevelWithItemId(int itemId);
  void createItemVoWithTempList(int targetIndex, eMergeItemSource from, int to);
  void sortPackageList();
  void MoveItemToPackageWithIndex(int blockIndex);
  void addAreaLockIndex();
  void creator1LevelUp();
  void discoverVisible();

  MergeState& _state;
  std::vector<int> _tempUncreatedList;  ///< ids that wait for a place
  std::vector<MergeHappening> _happened;
};
