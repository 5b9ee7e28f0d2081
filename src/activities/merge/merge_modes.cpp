// The rules that belong to one kind of board: areas with two generators, stages, and digging.

#include "activities/merge/merge_activity.h"
#include "foundation/event_params.h"

using Type = eMergeItemType;
using Status = eMergeItemStatus;

namespace {
constexpr int Creator1MaxLevel = 4;
}

// --- areas ---

bool MergeActivity::isAreaIndexUnlockWtithIndex(int index) const {
  // Cells outside any area (negative index) and boards without areas count as open; an index past
  // the end of the list counts as closed.
  if (index < 0 || model->areaList.empty()) return true;
  return size_t(index) < model->areaList.size() && model->areaList[size_t(index)].status == eMergeAreaStatus::Unlock;
}

int MergeActivity::openReachedAreas() {
  const std::vector<int>& aims = config().area_unlock_aim;
  int opened = 0;
  // One merge can pass several aims, hence a loop. With areaLockIndex 0, a total level of 9 and
  // aims of levels 5, 8 and 12, two areas open and the third aim stops it. addAreaLockIndex moves
  // the index on, which is what ends the loop when the aims run out.
  while (!model->areaList.empty() && size_t(model->areaLockIndex.get()) < aims.size() &&
         GetTotalLevelWithItemId(MergeMainLine) >= GetItemLevel(aims[size_t(model->areaLockIndex.get())])) {
    addAreaLockIndex();
    ++opened;
  }
  return opened;
}

void MergeActivity::addAreaLockIndex() {
  constexpr float AfterTheOpening = 2.5f;
  model->areaLockIndex += 1;
  for (MergeOneAreaVo& area : model->areaList) {
    // The status follows from the distance to the lock index. With the index at 2, group 2 and
    // lower are Unlock, group 3 is Locked and group 4 is Forbidden.
    int ahead = area.group - model->areaLockIndex;
    area.status = ahead <= 0   ? eMergeAreaStatus::Unlock
                  : ahead == 1 ? eMergeAreaStatus::Locked
                               : eMergeAreaStatus::Forbidden;
    MergeItemPointer item = GetVoWithIndex(area.index);
    // Free items in opened areas count as found now; the delay leaves time for the opening to be
    // seen.
    if (ahead <= 0 && item && item->status == Status::Free)
      AddUnlockItemId(item, AfterTheOpening, eMergeItemSource::Default);
  }
}

// --- the generators ---

bool MergeActivity::isCreatorKeyAllowRemind(const MergeOneItemVo& item) const {
  if (model->areaList.empty()) return true;
  // A key that holds something is judged by the first thing in it, any other item by its own id.
  int fed = item.type == Type::AreaCreatorKey && !item.curCreateList.empty() ? item.curCreateList.front() : item.itemId;
  // No reminder when feeding would be refused or wasted: the first generator must be below its top
  // level, the second must be empty.
  if (GetItemType(fed) == Type::AreaCreator1) return model->creator1Level < getMaxLevelWithItemId(MergeCreator1Id);
  if (GetItemType(fed) == Type::AreaCreator2) return model->creator2RewardList.Count() == 0;
  return true;
}

void MergeActivity::creator1LevelUp() {
  if (model->creator1Level < Creator1MaxLevel) model->creator1Level += 1;
}

bool MergeActivity::addCreator1RewardItems(const std::vector<glm::vec2>& outlets) {
  int free = -1, cost = creator1Cost();
  // A single empty cell is enough to start; whatever finds no cell later goes to the package.
  // Nothing is charged before this test has passed.
  if (!TryGetOneEmptyBlockIndex(free) || model->creator1RestCount < cost) return false;
  model->creator1RestCount += -cost;
  model->creator1TotalCostCount += cost;
  model->creator1ClickTimes += 1;

  // The ratio raises the level of what comes out: ratio 1 gives steps 0 and the configured reward,
  // ratio 3 gives steps 2 and the id two higher.
  const int level = model->creator1Level, steps = creator1Ratio - 1;
  const MergeActivityItemData& generator = config().itemData(MergeCreator1Id + level - 1);
  const std::vector<int>& rhythm = generator.random_percent;
  constexpr int FirstExtra = 5, SecondExtra = 10;
  // Clicks 5 and 10 bring an extra, the other clicks up to 10 do not. From click 11 on, the
  // generator's rhythm list decides.
  bool withExtra = model->creator1ClickTimes == FirstExtra || model->creator1ClickTimes == SecondExtra;
  if (model->creator1ClickTimes > SecondExtra && !rhythm.empty()) {
    // Each ratio keeps its own place in the rhythm, so changing the ratio does not disturb the
    // others. With a rhythm of 4 entries the beats run 0, 1, 2, 3 and then 0 again.
    int beat = model->ratioLoopList[steps];
    withExtra = rhythm.at(size_t(beat)) != 0;
    model->ratioLoopList.SetItem(steps, (beat + 1) % int(rhythm.size()));
  }

  // One batch and one event per outlet, and as many outlets as the generator has levels. At level
  // 3 a click gives 3 items, or 6 with the extra, for the same single cost.
  for (int outlet = 0; outlet < level; ++outlet) {
    MergeCreateNewItemEvent news;
    news.from = int(eMergeItemSource::Creator1);
    if (size_t(outlet) < outlets.size()) news.sourceVec = outlets[size_t(outlet)];
    std::vector<int> ids{generator.rewards.at(0) + steps};
    if (withExtra && !generator.random_rewards.empty()) ids.push_back(generator.random_rewards[0] + steps);
    for (int id : ids) {
      // The cell is looked up anew for each item, because the item before may have taken the last
      // one.
      if (int cell; TryGetOneEmptyBlockIndex(cell)) {
        CreateOneItemVoToItemList(id, cell, eMergeItemSource::Default);
        news.newBlockList.push_back(cell);
      } else {
        PushOneItemInPackage(MergePackageElement(id));
        news.addPackageItemIdList.push_back(id);
      }
    }
    EventManager::Instance().TriggerEvent(EventKeys::MergeCreateNewItemEvent, news);
  }
  return true;
}

bool MergeActivity::addCreator2RewardItem(glm::vec2 outlet) {
  int cell = -1;
  // The cell is secured before Pop, so a full board never costs the player an item from the list.
  if (model->creator2RewardList.Count() == 0 || !TryGetOneEmptyBlockIndex(cell)) return false;
  CreateOneItemVoToItemList(model->creator2RewardList.Pop(), cell, eMergeItemSource::Default);
  MergeCreateNewItemEvent news;
  news.sourceVec = outlet, news.newBlockList = {cell}, news.from = int(eMergeItemSource::Creator1);
  EventManager::Instance().TriggerEvent(EventKeys::MergeCreateNewItemEvent, news);
  return true;
}

// Every refusal returns before consume, so a key is spent only when a generator takes it.
MergeActivity::Tap MergeActivity::tapCreatorKey(int index) {
  // This is the config's entry rather than the item on the board, so key.id can still be read
  // after the item is consumed.
  const MergeActivityItemData& key = config().itemData(GetVoWithIndex(index)->itemId);
  constexpr int FirstGenerator = 1, SecondGenerator = 2;
  int generator = 0;
  if (GetItemVariety(key.rewards.at(0)) == GetItemVariety(MergeCreator2Id)) {
    // A full generator waits for its things to be taken. With no cell left for them, the key may go in all the same:
    // else a board full of keys would be stuck.
    if (int cell; model->creator2RewardList.Count() > 0 && TryGetOneEmptyBlockIndex(cell)) return Tap::GeneratorFull;
    generator = SecondGenerator;
  } else if (GetItemVariety(key.rewards.at(0)) == GetItemVariety(MergeCreator1Id)) {
    if (model->creator1Level >= getMaxLevelWithItemId(MergeCreator1Id)) return Tap::Nothing;
    generator = FirstGenerator;
  } else {
    return Tap::Nothing;
  }
  consume(index);
  if (generator == FirstGenerator) {
    creator1LevelUp();
  } else {
    model->creator2RewardList.AddRange(config().itemData(MergeCreator2Id).rewards);
  }
  _tempUncreatedList.push_back(key.id);
  createItemVoWithTempList(index, eMergeItemSource::Click, generator);
  return Tap::Done;
}

// --- stages ---

bool MergeActivity::isAllowGoNextStage() const {
  // Stages count from 1 and their aims from 0: stage 1 is measured against list_stage_aim[0]. The
  // last stage has no next one, whatever the level.
  if (model->curStage < 1 || model->curStage >= GetStageAmount()) return false;
  int aim = config().list_stage_aim.at(size_t(model->curStage - 1));
  return GetTotalLevelWithItemId(MergeMainLine) >= GetItemLevel(aim);
}

// Tests only that a stage is left; whether the aim was reached is for isAllowGoNextStage to say.
void MergeActivity::NextStage() {
  if (model->curStage >= GetStageAmount()) return;
  for (int i = model->itemList.Count(); i-- > 0;) {
    MergeItemPointer item = model->itemList[i];
    // Loose pieces are rescued into the package before initItemList sets up the board again. Items
    // that are not Free, and those of type Stage, are not carried over.
    if (item && item->status == Status::Free && item->type != Type::Stage) MoveItemToPackageWithIndex(i);
  }
  model->curStage += 1;
  model->initItemList();
  model->checkSave();
  EventManager::Instance().TriggerEvent(EventKeys::MergeEnterNextStageEvent);
}

// --- digging ---

bool MergeActivity::isTopRowAllFreeBlock(int rowCount) const {
  // Clamped to the list, so asking for more rows than the board has tests the whole board. An
  // empty cell passes; a dig spot does not, even when it is Free.
  int cells = std::min(rowCount * GetCol(), model->itemList.Count());
  return std::all_of(model->itemList.begin(), model->itemList.begin() + cells, [](const MergeItemPointer& item) {
    return !item || (item->status == Status::Free && item->type != Type::Dig);
  });
}

int MergeActivity::GetUnlockCountDig() const {
  constexpr int RowsAbove = 6;
  int rows = 0;
  for (const MergeRowUnlockData& entry : config().row_unlock) {
    // Each entry needs the rows opened so far plus six more to be clear. With entries of 2 and 3
    // rows, six clear rows open 2, eight open 5. The first entry that fails ends the count, and
    // the result never moves the window past the bottom of the board.
    if (!isTopRowAllFreeBlock(rows + RowsAbove)) break;
    rows += entry.row;
  }
  return std::min(rows, std::max(GetRow() - BlackMaxDisplayRow, 0));
}

void MergeActivity::MoveUp() {
  if (!CanMoveUp()) return;
  model->SetCurFirstRowDig(GetUnlockCountDig());
  discoverVisible();
}

bool MergeActivity::HasDigItem() const {
  Range range = GetCurItemListEnabledRange();
  for (int i = range.start; i < range.start + range.count; ++i) {
    if (auto item = GetVoWithIndex(i); item && item->type == Type::Dig) return true;
  }
  return false;
}

bool MergeActivity::CanForceMoveUp() const {
  // Forcing is for a window with no dig spot left in it while rows remain below.
  return model->curFirstRowDig + BlackMaxDisplayRow < GetRow() && !HasDigItem();
}

void MergeActivity::ForceMoveUp() {
  constexpr int Rows = 2;
  if (!CanForceMoveUp()) return;
  int first = model->curFirstRowDig * GetCol();
  for (int i = first; i < first + Rows * GetCol(); ++i) {
    // These rows are about to scroll out at the top, so what is only exposed there is freed first.
    if (auto item = GetVoWithIndex(i); item && item->status == Status::Expose) item->status = Status::Free;
  }
  model->SetCurFirstRowDig(std::min(model->curFirstRowDig + Rows, GetRow() - BlackMaxDisplayRow));
  discoverVisible();
}

/// What thawed below the window is found when the window reaches it.
void MergeActivity::discoverVisible() {
  Range range = GetCurItemListEnabledRange();
  for (int i = range.start; i < range.start + range.count; ++i) {
    if (auto item = GetVoWithIndex(i); item && item->status == Status::Free && item->type != Type::Dig)
      AddUnlockItemId(item, 0, eMergeItemSource::Default);
  }
}

/// Buried things thaw in a chain. What lies below the window thaws, too: nobody could ever dig beside it again.
void MergeActivity::breakIceAround(int index, std::vector<MergeItemPointer>& freed) {
  for (int cell : neighbours(index)) {
    MergeItemPointer item = GetVoWithIndex(cell);
    if (!item || item->status != Status::Freeze) continue;
    bool isFreed = item->type == Type::LockedCreator || item->type == Type::Key || item->type == Type::Dig ||
                   item->type == Type::ItemNoExpose ||
                   (item->type == Type::FreeCreator && item->level() >= getMaxLevelWithItemId(item->itemId));
    // The status changes before the recursion, so a cell is never visited twice and the chain
    // ends. Exposed items stop the chain, and so do dig spots, although these are freed.
    item->status = isFreed ? Status::Free : Status::Expose;
    model->touch();
    if (!isFreed) continue;
    // Only items within the window are reported; discoverVisible picks up the others when the
    // window gets there.
    if (IsBlockIndexInCurEnabledRange(cell)) freed.push_back(item);
    if (item->type != Type::Dig) breakIceAround(cell, freed);
  }
}

MergeActivity::Tap MergeActivity::tapDig(int index) {
  // Both refusals come before the rake is spent.
  if (model->rakeAmount == 0) return Tap::NoRake;
  if (int cell; !TryGetOneEmptyBlockIndex(cell)) return Tap::BoardFull;
  MergeItemPointer spot = GetVoWithIndex(index);
  model->ChangeRakeAmount(-1);
  // The contents are moved out, leaving the spot's own list empty until the next row is loaded
  // below.
  _tempUncreatedList = std::exchange(spot->curCreateList, {});
  createItemVoWithTempList(index, eMergeItemSource::Dig, 0);
  if (--spot->remainingDigs > 0) {
    const auto& rows = config().itemData(spot->itemId).rewards_list;
    // Rows are taken in order, counted from the end: with 3 rows, 2 digs left load row 1 and 1 dig
    // left loads row 2.
    spot->curCreateList = rows.at(rows.size() - size_t(spot->remainingDigs));
    model->touch();
    return Tap::Done;
  }
  // The spot must be gone before the ice around it is tested and listeners hear that it was used
  // up.
  consume(index);
  for (const MergeItemPointer& freed : CheckIceBreaking(index)) AddUnlockItemId(freed, 0, eMergeItemSource::Default);
  MergeDigItemDigUsedUpEvent news;
  news.sourceItemDigIndex = index;
  EventManager::Instance().TriggerEvent(EventKeys::MergeDigItemDigUsedUp, news);
  return Tap::Done;
}

bool MergeActivity::IsNeedCollectInScrowLevel() const {
  return config().play_type != eMergePlayType::Dig || !model->IsClearAllDigItem();
}

void MergeActivity::ClosePopup() {
  if (config().play_type == eMergePlayType::Dig) model->UpdateIsClearAllDigItem();
}

std::vector<Item> MergeActivity::takeLevelGifts() {
  // A level is paid once it is completed; at the maximum the current one counts too. With curLevel
  // 3 and paidLevel 0, the gifts of entries 0 and 1 are taken and paidLevel becomes 2, or 3
  // entries if the maximum is reached.
  int reached = model->isMaxLevel ? model->curLevel : model->curLevel - 1;
  std::vector<Item> gifts;
  for (int level = model->paidLevel; level < reached; ++level) {
    const std::vector<Item>& gift = config().mergeCollectDatas.at(size_t(level)).rewards;
    gifts.insert(gifts.end(), gift.begin(), gift.end());
  }
  // Never lowered, so a level that was paid cannot be paid again.
  model->paidLevel = std::max(reached, model->paidLevel.get());
  if (!gifts.empty()) model->checkSave();  // before they are handed out
  return gifts;
}
