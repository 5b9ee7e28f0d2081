// The rules that belong to one kind of board: areas with two generators, stages, and digging.

#include "activities/merge/merge_play.h"
#include "foundation/event_params.h"

using Type = eMergeItemType;
using Status = eMergeItemStatus;

namespace {
constexpr int Creator1MaxLevel = 4;
}

// --- areas ---

bool MergePlay::isAreaIndexUnlockWtithIndex(int index) const {
  // A negative index, or a board without areas, counts as open; an index past the end counts as
  // closed.
  if (index < 0 || _state.areaList.empty()) return true;
  return size_t(index) < _state.areaList.size() && _state.areaList[size_t(index)].status == eMergeAreaStatus::Unlock;
}

// One merge can reach several aims, so this goes on until an aim lies above the main line's
// highest level. With aims of level 5, 6 and 8, none open yet and a highest level of 6, it opens
// two groups and returns 2.
int MergePlay::openReachedAreas() {
  const std::vector<int>& aims = config().area_unlock_aim;
  int opened = 0;
  while (!_state.areaList.empty() && size_t(_state.areaLockIndex) < aims.size() &&
         GetTotalLevelWithItemId(MergeMainLine) >= MergeItemId(aims[size_t(_state.areaLockIndex)]).level) {
    addAreaLockIndex();
    ++opened;
  }
  return opened;
}

void MergePlay::addAreaLockIndex() {
  constexpr float AfterTheOpening = 2.5f;
  _state.areaLockIndex += 1;
  for (MergeOneAreaVo& area : _state.areaList) {
    // With areaLockIndex at 2, group 2 gives 0 and is open, group 3 gives 1 and is Locked, group 4
    // gives 2 and is Forbidden.
    int ahead = area.group - _state.areaLockIndex;
    area.status = ahead <= 0   ? eMergeAreaStatus::Unlock
                  : ahead == 1 ? eMergeAreaStatus::Locked
                               : eMergeAreaStatus::Forbidden;
    MergeItemPointer item = GetVoWithIndex(area.index);
    if (ahead <= 0 && item && item->status == Status::Free)
      AddUnlockItemId(item, AfterTheOpening, eMergeItemSource::Default);
  }
}

// --- the generators ---

bool MergePlay::isCreatorKeyAllowRemind(const MergeOneItemVo& item) const {
  if (_state.areaList.empty()) return true;
  // A key stands for the first entry it holds, anything else for itself. It is worth a hint while
  // its generator can take it: the first below its highest level, the second when empty.
  int fed = item.type == Type::AreaCreatorKey && !item.curCreateList.empty() ? item.curCreateList.front() : item.itemId;
  if (GetItemType(fed) == Type::AreaCreator1) return _state.creator1Level < getMaxLevelWithItemId(MergeCreator1Id);
  if (GetItemType(fed) == Type::AreaCreator2) return _state.creator2RewardList.empty();
  return true;
}

void MergePlay::creator1LevelUp() {
  if (_state.creator1Level < Creator1MaxLevel) _state.creator1Level += 1;
}

bool MergePlay::addCreator1RewardItems(const std::vector<glm::vec2>& outlets) {
  int free = -1, cost = creator1Cost();
  // Both checks come before anything is spent, so a refused click costs nothing. One empty cell is
  // enough, since pieces without a cell go to the package.
  if (!TryGetOneEmptyBlockIndex(free) || _state.creator1RestCount < cost) return false;
  _state.creator1RestCount -= cost;
  _state.creator1TotalCostCount += cost;
  _state.creator1ClickTimes += 1;

  const int level = _state.creator1Level, steps = creator1Ratio - 1;
  const MergeActivityItemData& generator = config().itemData(MergeCreator1Id + level - 1);
  const std::vector<int>& rhythm = generator.random_percent;
  constexpr int FirstExtra = 5, SecondExtra = 10;
  // The count was raised above, so these are the fifth and tenth paid clicks; after them the
  // table's rhythm decides.
  bool withExtra = _state.creator1ClickTimes == FirstExtra || _state.creator1ClickTimes == SecondExtra;
  if (_state.creator1ClickTimes > SecondExtra && !rhythm.empty()) {
    // Each ratio keeps its own beat, and ratioLoopList holds three, so creator1Ratio has to be 1
    // to 3. With a rhythm of 0, 1, 0 and a beat of 1, this click brings the extra and the beat
    // goes on to 2, then back to 0.
    int& beat = _state.ratioLoopList.at(size_t(steps));
    beat %= int(rhythm.size());  // another level has another rhythm
    withExtra = rhythm[size_t(beat)] != 0;
    beat = (beat + 1) % int(rhythm.size());
  }

  for (int outlet = 0; outlet < level; ++outlet) {
    MergeCreateNewItemEvent news;
    news.from = int(eMergeItemSource::Creator1);
    if (size_t(outlet) < outlets.size()) news.sourceVec = outlets[size_t(outlet)];
    std::vector<int> ids{generator.rewards.at(0) + steps};
    if (withExtra && !generator.random_rewards.empty()) ids.push_back(generator.random_rewards[0] + steps);
    for (int id : ids) {
      if (int cell; TryGetOneEmptyBlockIndex(cell)) {
        CreateOneItemVoToItemList(id, cell, eMergeItemSource::Default);
        news.newBlockList.push_back(cell);
      } else {
        PushOneItemInPackage(MergePackageElement(id));
        news.addPackageItemIdList.push_back(id);
      }
    }
    tell(std::move(news));
  }
  return true;
}

bool MergePlay::addCreator2RewardItem(glm::vec2 outlet) {
  int cell = -1;
  if (_state.creator2RewardList.empty() || !TryGetOneEmptyBlockIndex(cell)) return false;
  CreateOneItemVoToItemList(_state.creator2RewardList.back(), cell, eMergeItemSource::Default);
  _state.creator2RewardList.pop_back();
  MergeCreateNewItemEvent news;
  news.sourceVec = outlet, news.newBlockList = {cell}, news.from = int(eMergeItemSource::Creator1);
  tell(std::move(news));
  return true;
}

// The index must hold a key with at least one reward: the first reward's variety tells which
// generator it feeds.
MergePlay::Tap MergePlay::tapCreatorKey(int index) {
  const MergeActivityItemData& key = config().itemData(GetVoWithIndex(index)->itemId);
  constexpr int FirstGenerator = 1, SecondGenerator = 2;
  int generator = 0;
  if (MergeItemId(key.rewards.at(0)).variety == MergeItemId(MergeCreator2Id).variety) {
    // A full generator waits for its things to be taken. With no cell left for them, the key may go in all the same:
    // else a board full of keys would be stuck.
    if (int cell; !_state.creator2RewardList.empty() && TryGetOneEmptyBlockIndex(cell)) return Tap::GeneratorFull;
    generator = SecondGenerator;
  } else if (MergeItemId(key.rewards.at(0)).variety == MergeItemId(MergeCreator1Id).variety) {
    if (_state.creator1Level >= getMaxLevelWithItemId(MergeCreator1Id)) return Tap::Nothing;
    generator = FirstGenerator;
  } else {
    return Tap::Nothing;
  }
  // Every refusal returns before this, so a key that isn't taken stays on the board. `key` is the
  // table's row, not the item, and can still be read afterwards.
  Discard(index);
  if (generator == FirstGenerator) {
    creator1LevelUp();
  } else {
    _state.creator2RewardList = config().itemData(MergeCreator2Id).rewards;
  }
  _tempUncreatedList.push_back(key.id);
  createItemVoWithTempList(index, eMergeItemSource::Click, generator);
  return Tap::Done;
}

// --- stages ---

bool MergePlay::isAllowGoNextStage() const {
  // Stages count from 1, and 0 is a board without them; the last has no next. Stage 1 finds its
  // aim at entry 0.
  if (_state.curStage < 1 || _state.curStage >= config().stage_amount) return false;
  int aim = config().list_stage_aim.at(size_t(_state.curStage - 1));
  return GetTotalLevelWithItemId(MergeMainLine) >= MergeItemId(aim).level;
}

// The aim is checked by isAllowGoNextStage, not here. Free pieces are packed first because
// initItemList clears the board, and what is frozen or exposed stays behind. The stage is raised
// before initItemList, which chooses the layout by it.
bool MergePlay::NextStage() {
  if (_state.curStage >= config().stage_amount) return false;
  for (int i = int(_state.itemList.size()); i-- > 0;) {
    MergeItemPointer item = at(i);
    if (item && item->status == Status::Free && item->type != Type::Stage) MoveItemToPackageWithIndex(i);
  }
  _state.curStage += 1;
  _state.initItemList();
  tell(MergeStageBegins());
  return true;
}

// --- digging ---

bool MergePlay::isTopRowAllFreeBlock(int rowCount) const {
  int cells = std::min(rowCount * GetCol(), int(_state.itemList.size()));
  return std::all_of(_state.itemList.begin(), _state.itemList.begin() + cells, [](const MergeItemPointer& item) {
    return !item || (item->status == Status::Free && item->type != Type::Dig);
  });
}

int MergePlay::GetUnlockCountDig() const {
  constexpr int RowsAbove = 6;
  int rows = 0;
  // Each entry adds its rows once the rows counted so far and the six after them are clear; the
  // first failure ends it. With entries of 2 and 3 rows, a clear top 6 gives 2, and a clear top 8
  // gives 5.
  for (const MergeRowUnlockData& entry : config().row_unlock) {
    if (!isTopRowAllFreeBlock(rows + RowsAbove)) break;
    rows += entry.row;
  }
  return std::min(rows, std::max(GetRow() - BlackMaxDisplayRow, 0));
}

bool MergePlay::MoveUp() {
  if (!CanMoveUp()) return false;
  // Set, not added, as the count runs from the top of the board. discoverVisible comes after,
  // since it looks through the new window.
  _state.curFirstRowDig = GetUnlockCountDig();
  discoverVisible();
  return true;
}

bool MergePlay::HasDigItem() const {
  Range range = GetCurItemListEnabledRange();
  for (int i = range.start; i < range.start + range.count; ++i) {
    if (auto item = GetVoWithIndex(i); item && item->type == Type::Dig) return true;
  }
  return false;
}

bool MergePlay::CanForceMoveUp() const {
  // Only digs inside the window hold it back; those buried further down don't count.
  return _state.curFirstRowDig + BlackMaxDisplayRow < GetRow() && !HasDigItem();
}

bool MergePlay::ForceMoveUp() {
  constexpr int Rows = 2;
  if (!CanForceMoveUp()) return false;
  int first = _state.curFirstRowDig * GetCol();
  for (int i = first; i < first + Rows * GetCol(); ++i) {
    if (auto item = GetVoWithIndex(i); item && item->status == Status::Expose) item->status = Status::Free;
  }
  // With one row left below the window it moves by one, not two.
  _state.curFirstRowDig = std::min(_state.curFirstRowDig + Rows, GetRow() - BlackMaxDisplayRow);
  discoverVisible();
  return true;
}

/// What thawed below the window is found when the window reaches it.
void MergePlay::discoverVisible() {
  Range range = GetCurItemListEnabledRange();
  for (int i = range.start; i < range.start + range.count; ++i) {
    if (auto item = GetVoWithIndex(i); item && item->status == Status::Free && item->type != Type::Dig)
      AddUnlockItemId(item, 0, eMergeItemSource::Default);
  }
}

/// Buried things thaw in a chain. What lies below the window thaws, too: nobody could ever dig beside it again.
void MergePlay::breakIceAround(int index, std::vector<MergeItemPointer>& freed) {
  for (int cell : neighbours(index)) {
    MergeItemPointer item = GetVoWithIndex(cell);
    if (!item || item->status != Status::Freeze) continue;
    // What thaws to Free passes the chain on, except a Dig, which has to be dug first. Anything
    // else is exposed and ends the chain there.
    bool isFreed = item->type == Type::LockedCreator || item->type == Type::Key || item->type == Type::Dig ||
                   item->type == Type::ItemNoExpose ||
                   (item->type == Type::FreeCreator && item->level() >= getMaxLevelWithItemId(item->itemId));
    // Set before the recursion, or two frozen neighbours would call each other without end.
    item->status = isFreed ? Status::Free : Status::Expose;
    if (!isFreed) continue;
    if (IsBlockIndexInCurEnabledRange(cell)) freed.push_back(item);
    if (item->type != Type::Dig) breakIceAround(cell, freed);
  }
}

MergePlay::Tap MergePlay::tapDig(int index) {
  if (_state.rakeAmount == 0) return Tap::NoRake;
  if (int cell; !TryGetOneEmptyBlockIndex(cell)) return Tap::BoardFull;
  MergeItemPointer spot = GetVoWithIndex(index);
  ChangeRakeAmount(-1);
  _tempUncreatedList = std::exchange(spot->curCreateList, {});
  createItemVoWithTempList(index, eMergeItemSource::Dig, 0);
  // With three rows in the table, a new spot has 3 digs and holds row 0. After one dig 2 remain,
  // and 3 - 2 gives row 1; then 3 - 1 gives row 2; the third dig reaches 0 and the spot goes.
  if (--spot->remainingDigs > 0) {
    const auto& rows = config().itemData(spot->itemId).rewards_list;
    spot->curCreateList = rows.at(rows.size() - size_t(spot->remainingDigs));
    return Tap::Done;
  }
  Discard(index);
  for (const MergeItemPointer& freed : CheckIceBreaking(index)) AddUnlockItemId(freed, 0, eMergeItemSource::Default);
  MergeDigItemDigUsedUpEvent news;
  news.sourceItemDigIndex = index;
  tell(news);
  return Tap::Done;
}

bool MergePlay::ChangeRakeAmount(int amount) {
  if (_state.rakeAmount + amount < 0) return false;
  // Only a change of exactly -1 counts as a use.
  _state.rakeUsedTimes += amount == -1;
  _state.rakeAmount += amount;
  tell(MergeRakesChanged());
  return true;
}

/// What one chest can't hold counts for the next ones.
void MergePlay::AddPoint(int point) {
  if (_state.isMaxLevel) return;
  const std::vector<MergeCollectData>& levels = config().mergeCollectDatas;
  auto score = [&] { return levels.at(size_t(_state.curLevel - 1)).score; };
  int& points = _state.curLevelCollectedPoints;
  // With chests of 10, 20 and 30, level 1 at 8 points and 25 more: 33 - 10 leaves 23 at level 2,
  // then 23 - 20 leaves 3 at level 3. The last level subtracts nothing; its points stop at its
  // score.
  for (points += point; points >= score() && _state.curLevel < int(levels.size()); ++_state.curLevel) points -= score();
  _state.isMaxLevel = points >= score();
  points = std::min(points, score());
}

bool MergePlay::IsNeedCollectInScrowLevel() const {
  return config().play_type != eMergePlayType::Dig || !_state.isClearAllDigItem;
}

bool MergePlay::UpdateIsClearAllDigItem() {
  if (config().play_type != eMergePlayType::Dig || _state.isClearAllDigItem) return false;
  // Looks at the whole board, unlike HasDigItem. True is returned at the call that finds no dig
  // left; the next one stops at the flag above.
  return _state.isClearAllDigItem = std::ranges::none_of(
             _state.itemList, [](const MergeItemPointer& item) { return item && item->type == Type::Dig; });
}

std::vector<Item> MergePlay::levelGifts() const {
  std::vector<Item> gifts;
  // The number of paid levels is also the index of the first unpaid one: with 2 paid and 4 full,
  // entries 2 and 3 are the gifts of levels 3 and 4.
  for (int level = _state.paidLevel; level < _state.fullChests(); ++level) {
    const std::vector<Item>& gift = config().mergeCollectDatas.at(size_t(level)).rewards;
    gifts.insert(gifts.end(), gift.begin(), gift.end());
  }
  return gifts;
}

std::vector<Item> MergePlay::takeLevelGifts() {
  std::vector<Item> gifts = levelGifts();
  // Moved on only after the gifts are gathered, or levelGifts would find nothing owed.
  _state.paidLevel = std::max(_state.paidLevel, _state.fullChests());
  return gifts;
}
