/*
 * Lays out a merge board from its table and repairs one that was read from a record. A new event
 * goes through firstStart, which fills the package and the board and then sets up areas or digging
 * as the play type asks. A record goes through mend, which holds the saved values against the same
 * table and clamps, drops or rebuilds what doesn't fit. Both need `table` to be set beforehand,
 * and share initItemList and initBlockList for what has to begin anew.
 */
#include "activities/merge/merge_state.h"

int idOf(const MergePackageElement& element) {
  if (auto* id = std::get_if<int>(&element)) return *id;
  auto* item = std::get_if<MergeItemPointer>(&element);
  return item && *item ? (*item)->itemId : 0;
}

bool MergeState::IsUnlockItemId(int itemId) const {
  return itemId == 0 || std::ranges::count(unlockItemIdDic.Item(MergeItemId(itemId).variety), itemId) > 0;
}

// --- a new board ---

void MergeState::firstStart() {
  // Reversed because the package is a stack: a table list of 11, 12, 13 is stored as 13, 12, 11,
  // and 11 comes out first.
  packageList.assign(table->origin_package.rbegin(), table->origin_package.rend());
  initItemList();
  if (table->play_type == eMergePlayType::AreaLock) {
    packageList.clear();
    // Here the package's pieces are not handed out; their number becomes what the first generator
    // can spend.
    creator1RestCount = int(table->origin_package.size());
    creator1Level = 1;
    ratioLoopList.assign(3, 0);
    initBlockList();
  } else if (table->play_type == eMergePlayType::Dig) {
    curLevel = 1;
    // Rakes are a count, not pieces: of 5 entries with 2 rakes, 3 stay in the package and
    // rakeAmount becomes 2.
    rakeAmount = int(std::erase_if(packageList, [this](const MergePackageElement& element) {
      return table->itemData(idOf(element)).type == eMergeItemType::Rake;
    }));
  }
}

void MergeState::initItemList() {
  itemList.clear();
  if (curStage == 0 && table->stage_amount > 0) curStage = 1;
  const size_t stage = size_t(std::max(curStage - 1, 0));
  const std::vector<int>& ids = curStage > 0 ? table->list_origin_item.at(stage) : table->origin_item;
  const std::vector<int>& states = curStage > 0 ? table->list_origin_status.at(stage) : table->origin_status;
  for (size_t i = 0; i < ids.size(); ++i) {
    if (ids[i] == 0) {
      // Empty cells need an entry too, since the position in the list is the cell.
      itemList.push_back(nullptr);
    } else {
      AddNormalItemVoInList(ids[i], -1)->status = eMergeItemStatus(states.at(i));
    }
  }
}

MergeItemPointer MergeState::AddNormalItemVoInList(int itemId, int blockIndex) {
  auto item = std::make_shared<MergeOneItemVo>();
  item->itemId = itemId;
  // The test item is made without asking the table for a row.
  if (itemId == MergeTestItem) {
    item->type = eMergeItemType::Test;
  } else {
    const MergeActivityItemData& row = table->itemData(itemId);
    item->type = row.type;
    item->curCreateList = row.drawContent();
    if (!row.rewards_list.empty()) {
      // One dig for each row. The first row is loaded right away; tapDig brings the later ones.
      item->remainingDigs = int(row.rewards_list.size());
      const std::vector<int>& first = row.rewards_list.front();
      item->curCreateList.insert(item->curCreateList.end(), first.begin(), first.end());
    }
  }
  if (blockIndex < 0) return itemList.emplace_back(item);
  return itemList.at(size_t(blockIndex)) = item;
}

/// Groups open one after another, so that how many are open tells all about each cell.
void MergeState::initBlockList() {
  areaList.clear();
  for (size_t i = 0; i < table->origin_area_lock.size(); ++i) {
    const int group = table->origin_area_lock[i];
    // Group 0 needs no aim, and group 2 opens with aim 1. With areaLockIndex at 1, groups 1, 2 and
    // 3 give states 0, 1 and 2, and everything further stays at 2.
    areaList.push_back({.index = int(i),
                        .group = group,
                        .unlockId = group > 0 ? table->area_unlock_aim.at(size_t(group - 1)) : 0,
                        .status = eMergeAreaStatus(std::clamp(group - areaLockIndex, 0, 2))});
  }
}

// --- damaged records ---

namespace {

/// Far above what anybody reaches, and far below where numbers turn over.
constexpr int MostOfAnything = 1'000'000'000;

void keepCount(int& count) { count = std::clamp(count, 0, MostOfAnything); }

bool isKnown(const MergeActivityData& table, int itemId) {
  return itemId == MergeTestItem || table.getOneItemData(itemId);
}

/// As the table says it can be; what it holds is drawn anew where that can't be.
void mendItem(const MergeActivityData& table, MergeOneItemVo& item) {
  item.isUsed = false;
  item.status = eMergeItemStatus(std::clamp(int(item.status), 0, 2));
  if (item.itemId == MergeTestItem) return;
  const MergeActivityItemData& row = table.itemData(item.itemId);
  const int digs = int(row.rewards_list.size());
  // A spot with 3 rows may have 1 to 3 digs left, for at 0 it would be gone; an item without rows
  // must have 0.
  const bool isWhole =
      item.type == row.type && item.remainingDigs == std::clamp(item.remainingDigs, std::min(digs, 1), digs);
  // What rewards and points hold is not looked up as item ids.
  const bool holdsPieces = row.type != eMergeItemType::Reward && row.type != eMergeItemType::Point;
  const bool mustHold = row.type == eMergeItemType::FreeCreator || row.type == eMergeItemType::Reward;
  if (isWhole && (!mustHold || !item.curCreateList.empty()) &&
      (!holdsPieces || std::ranges::all_of(item.curCreateList, [&](int id) { return isKnown(table, id); })))
    return;
  item.type = row.type;
  item.remainingDigs = digs;
  item.curCreateList = digs > 0 ? row.rewards_list.front() : row.drawContent();
}

}  // namespace

void MergeState::mend() {
  // The board comes first: it puts curStage in range, and rows() in mendDig reads the stage's size
  // by it.
  mendBoard();
  mendAreas();
  if (table->play_type == eMergePlayType::Dig) mendDig();
  auto isUnknown = [this](int id) { return !isKnown(*table, id); };
  // Unknown ids go before mendItem, which needs the item's table row.
  std::erase_if(packageList, [&](const MergePackageElement& element) { return isUnknown(idOf(element)); });
  for (MergePackageElement& element : packageList) {
    if (auto* creator = std::get_if<MergeItemPointer>(&element)) mendItem(*table, **creator);
  }
  std::erase_if(cacheCollect, isUnknown);
  for (int variety : unlockItemIdDic.Keys()) {
    std::vector<int> found = unlockItemIdDic.Item(variety);
    std::erase_if(found, [&](int id) { return isUnknown(id) || MergeItemId(id).variety != variety; });
    unlockItemIdDic.SetItem(variety, std::move(found));
  }
  for (int variety : totalLevelDic.Keys()) {
    // A highest level of 0 means the table has no such variety. Otherwise a saved 12 with a
    // highest of 9 becomes 9.
    const int highest = table->maxLevelOf(variety);
    if (highest == 0) totalLevelDic.Remove(variety);
    if (highest > 0) totalLevelDic.SetItem(variety, std::clamp(totalLevelDic.Item(variety), 1, highest));
  }
  for (int level : usedItems.Keys()) usedItems.SetItem(level, std::clamp(usedItems.Item(level), 0, MostOfAnything));
}

/// A board of another size, or a hall without its door, could not be played: it begins anew.
void MergeState::mendBoard() {
  // With stages the range is 1 to their number; without, both bounds are 0.
  curStage = std::clamp(curStage, std::min(table->stage_amount, 1), table->stage_amount);
  for (MergeItemPointer& item : itemList) {
    // Emptied rather than erased, so that the items behind it keep their cells.
    if (item && !isKnown(*table, item->itemId)) item = nullptr;
    if (item) mendItem(*table, *item);
  }
  const bool hasDoor = std::ranges::any_of(
      itemList, [](const MergeItemPointer& item) { return item && item->type == eMergeItemType::Stage; });
  if (int(itemList.size()) != rows() * columns() || hasDoor != (curStage > 0)) initItemList();
}

void MergeState::mendAreas() {
  if (table->play_type != eMergePlayType::AreaLock) return;
  areaLockIndex = std::clamp(areaLockIndex, 0, int(table->area_unlock_aim.size()));
  // Saved areas are not mended but rebuilt, as areaLockIndex settles their states; that is why it
  // is clamped first.
  initBlockList();
  creator1Level = std::clamp(creator1Level, 1, table->maxLevelOf(MergeItemId(MergeCreator1Id).variety));
  for (int* count : {&creator1RestCount, &creator1TotalCostCount, &creator1ClickTimes}) keepCount(*count);
  // Missing beats are filled with 0. A beat beyond its rhythm does no harm, since
  // addCreator1RewardItems wraps it.
  ratioLoopList.resize(3);
  for (int& beat : ratioLoopList) keepCount(beat);
  std::erase_if(creator2RewardList, [this](int id) { return !isKnown(*table, id); });
}

void MergeState::mendDig() {
  constexpr int RowsInWindow = 8;
  for (int* count : {&rakeAmount, &rakeUsedTimes}) keepCount(*count);
  curFirstRowDig = std::clamp(curFirstRowDig, 0, std::max(rows() - RowsInWindow, 0));
  // Clamped before the points, whose limit is this level's score.
  curLevel = std::clamp(curLevel, 1, int(table->mergeCollectDatas.size()));
  curLevelCollectedPoints =
      std::clamp(curLevelCollectedPoints, 0, table->mergeCollectDatas[size_t(curLevel - 1)].score);
  // Last, because fullChests depends on curLevel: at level 4, not yet full, at most 3 can have
  // been paid.
  paidLevel = std::clamp(paidLevel, 0, fullChests());
}
