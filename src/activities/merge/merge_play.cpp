// The rules of every merge board: what may be moved and merged, what a tap gives, where new things land.

#include "activities/merge/merge_play.h"

#include "foundation/event_params.h"
#include "foundation/util.h"

using Type = eMergeItemType;
using Status = eMergeItemStatus;

namespace {
bool contains(const std::vector<int>& ids, int id) { return std::ranges::count(ids, id) > 0; }
}  // namespace

// --- items ---

eMergeItemType MergePlay::GetItemType(int itemId) const {
  // The test piece is answered here, before the table is asked for a row.
  return itemId == MergeTestItem ? Type::Test : config().itemData(itemId).type;
}

// --- cells ---

MergeItemPointer& MergePlay::at(int index) { return _state.itemList.at(size_t(index)); }
const MergeItemPointer& MergePlay::at(int index) const { return _state.itemList.at(size_t(index)); }

// Items are compared by pointer, so two pieces with the same id are told apart. Without the check
// for null the search would stop at the first empty cell, because empty cells hold null too; -1
// means that the item is not on the board.
int MergePlay::GetBlockIndex(const MergeItemPointer& item) const {
  const auto found = std::ranges::find(_state.itemList, item);
  return !item || found == _state.itemList.end() ? -1 : int(found - _state.itemList.begin());
}

// An empty cell and an index outside the board both give null, so callers may pass neighbours or
// range ends unchecked. `at` is for indices already known to be good.
MergeItemPointer MergePlay::GetVoWithIndex(int index) const {
  return index >= 0 && index < int(_state.itemList.size()) ? at(index) : nullptr;
}

// Rows open from the bottom up, one table entry at a time. An entry opens when its item was found
// and the opened rows, its own rows and two more hold nothing but free items or gaps. With 72
// cells in rows of six, nothing opened and an entry of one row, the cells from 72 - 3 * 6 = 54 on
// must be clear. What remains of the total is the number of locked rows at the top.
int MergePlay::GetCurLockedRowCount() const {
  constexpr int RowsBelow = 2;
  int total = 0, opened = 0, cells = int(_state.itemList.size());
  for (const MergeRowUnlockData& entry : config().row_unlock) {
    total += entry.row;
    int first = cells - (opened + entry.row + RowsBelow) * GetCol();
    bool isClear = true;
    // The clamp to 0 is for boards with fewer rows than the entry asks to be clear.
    for (int i = std::max(first, 0); i < cells && isClear; ++i) isClear = !at(i) || at(i)->status == Status::Free;
    if (isClear && IsUnlockItemId(entry.itemId)) opened += entry.row;
  }
  return total - opened;
}

// The window starts at the first open row: two locked rows of six columns give start 12 and, on a
// board of 72 cells, count 48, so cells 12 to 59. The count is not shortened by the start, so the
// range can reach past the last cell; loops over it must clamp their end or read through
// `GetVoWithIndex`.
MergePlay::Range MergePlay::GetCurItemListEnabledRange() const {
  int firstRow = config().play_type == eMergePlayType::Dig ? _state.curFirstRowDig : GetCurLockedRowCount();
  // Eight rows of six, or seven of seven.
  int shown = config().play_type == eMergePlayType::AreaLock ? 49 : 48;
  return {firstRow * GetCol(), std::min(shown, GetRow() * GetCol())};
}

std::vector<int> MergePlay::packWhatLeftTheWindow() {
  if (config().play_type == eMergePlayType::Stage) return {};
  Range range = GetCurItemListEnabledRange();
  bool isDig = config().play_type == eMergePlayType::Dig;
  // A dig leaves rows above its window, the other boards leave rows below it. With start 12 and
  // count 48 on 72 cells, a dig packs from cells 0 to 11, the others from 60 to 71.
  int first = isDig ? 0 : range.start + range.count, end = isDig ? range.start : int(_state.itemList.size());
  std::vector<int> emptied;
  for (int i = first; i < end; ++i) {
    MergeItemPointer item = GetVoWithIndex(i);
    // Iced or merely exposed items and those of type Dig stay where they are.
    if (!item || item->status != Status::Free || item->type == Type::Dig) continue;
    MoveItemToPackageWithIndex(i);
    emptied.push_back(i);
  }
  return emptied;
}

// The cells come in ascending order, so the first one is the topmost and, in its row, the
// leftmost; `TryGetOneEmptyBlockIndex` relies on that.
std::vector<int> MergePlay::FindAllEmptyBlockIndex() const {
  Range range = GetCurItemListEnabledRange();
  std::vector<int> empty;
  for (int i = range.start; i < std::min(range.start + range.count, int(_state.itemList.size())); ++i) {
    if (!at(i) && isAreaOpen(i)) empty.push_back(i);
  }
  return empty;
}

bool MergePlay::TryGetOneEmptyBlockIndex(int& index) const {
  std::vector<int> empty = FindAllEmptyBlockIndex();
  index = empty.empty() ? -1 : empty.front();
  return index >= 0;
}

// Finds the empty cell nearest to the origin, ring by ring; the origin itself is not tried. In
// rows of six, origin 14 is row 2, column 2, and the first ring goes 7, 8, 9, 15, 21, 20, 19, 13.
// An origin outside the window falls back to the first empty cell.
bool MergePlay::TryGetOneEmptyBlockIndexAround(int origin, int& index) const {
  Range range = GetCurItemListEnabledRange();
  if (!range.holds(origin)) return TryGetOneEmptyBlockIndex(index);
  const int rows = GetRow(), columns = GetCol(), row = origin / columns, column = origin % columns;
  index = -1;
  // Once a cell is found the remaining calls do nothing, so the first hit of a ring stands. Row
  // and column are checked before they become an index, or a column past the edge would turn into
  // a cell of the next row.
  auto tryCell = [&](int r, int c) {
    if (index >= 0 || r < 0 || c < 0 || r >= rows || c >= columns) return;
    int cell = r * columns + c;
    if (range.holds(cell) && !at(cell) && isAreaOpen(cell)) index = cell;
  };
  // Rings around the cell, each clockwise from its upper left corner.
  for (int i = 1; i <= std::max(rows, columns) && index < 0; ++i) {
    for (int c = column - i; c <= column + i; ++c) tryCell(row - i, c);
    for (int r = row - i + 1; r <= row + i; ++r) tryCell(r, column + i);
    for (int c = column + i - 1; c >= column - i; --c) tryCell(row + i, c);
    for (int r = row + i - 1; r >= row - i + 1; --r) tryCell(r, column - i);
  }
  return index >= 0;
}

// What comes out of a play on the board appears beside its origin; other sources fill the first
// empty cell.
bool MergePlay::TryGetOneEmptyBlockIndexForCreateSource(int target, int from, int& index) const {
  auto source = eMergeItemSource(from);
  bool isNear =
      source == eMergeItemSource::Merge || source == eMergeItemSource::Click || source == eMergeItemSource::Dig;
  return isNear ? TryGetOneEmptyBlockIndexAround(target, index) : TryGetOneEmptyBlockIndex(index);
}

// The column checks keep the ends of rows apart: in rows of six, cell 6 has no left neighbour,
// though cell 5 exists.
std::vector<int> MergePlay::neighbours(int index) const {
  const int columns = GetCol(), row = index / columns, column = index % columns;
  std::vector<int> cells;
  if (row > 0) cells.push_back(index - columns);
  if (row + 1 < GetRow()) cells.push_back(index + columns);
  if (column > 0) cells.push_back(index - 1);
  if (column + 1 < columns) cells.push_back(index + 1);
  return cells;
}

// --- moves ---

bool MergePlay::IsAllowMerge(int start, int end) const {
  // The order of the arguments matters. The moved item must be free, while the target may also be
  // exposed; just a frozen one is refused. A key can be moved onto something but is no target
  // itself.
  MergeItemPointer moved = GetVoWithIndex(start), target = GetVoWithIndex(end);
  if (start == end || !moved || !target || moved->status != Status::Free || target->status == Status::Freeze ||
      target->type == Type::Key || !isAreaOpen(start) || !isAreaOpen(end))
    return false;
  bool isEmpty = target->curCreateList.empty(), canRise = target->level() < getMaxLevelWithItemId(target->itemId);
  // The test piece raises what it is dropped on, whatever the variety or level, as long as there
  // is a higher level. A creator must have given out its contents first, since rising replaces
  // them.
  if (moved->type == Type::Test) return target->type != Type::Test && canRise && (isEmpty || !target->isCreator());
  if (target->type == Type::Test) return false;

  // Across varieties just one merge exists: a key onto an empty locked creator whose id stands
  // among the key's rewards.
  if (moved->variety() != target->variety())
    return moved->type == Type::Key && target->type == Type::LockedCreator && isEmpty && canRise &&
           contains(config().itemData(moved->itemId).rewards, target->itemId);
  // Within a variety, a plain piece may feed an empty locked creator. Levels are not compared
  // here, unlike in the ordinary merge below.
  if (moved->type == Type::LockedCreator || moved->type != target->type)
    return moved->isPlain() && target->type == Type::LockedCreator && isEmpty && canRise;
  constexpr int HighestMerging = 50;
  return moved->level() <= HighestMerging && moved->level() == target->level() && canRise &&
         (isEmpty || !target->isCreator());
}

// Any open empty cell will do as a target. An occupied one must hold a free item that is not of
// type Stage, and a pair that could merge is not swapped.
bool MergePlay::isAllowExchange(int start, int end) const {
  MergeItemPointer moved = GetVoWithIndex(start), target = GetVoWithIndex(end);
  if (!moved || moved->status != Status::Free || !isAreaOpen(start) || !isAreaOpen(end)) return false;
  if (!target) return true;
  return target->status == Status::Free && target->type != Type::Stage && !IsAllowMerge(start, end);
}

// Call this after the id has changed: type and contents are both taken from the row of the new id,
// and the old contents are overwritten.
void MergePlay::updateVo(MergeOneItemVo& item) {
  const MergeActivityItemData& row = config().itemData(item.itemId);
  item.type = row.type;
  item.curCreateList = row.drawContent();
}

// The next level is the next id, so 103 becomes 104. A creator that still holds something is
// refused, because `updateVo` would replace what is left in it.
bool MergePlay::itemLevelUp(int index) {
  MergeItemPointer item = GetVoWithIndex(index);
  if (!item || item->level() >= getMaxLevelWithItemId(item->itemId)) return false;
  if (item->isCreator() && !item->curCreateList.empty()) return false;
  ++item->itemId;
  updateVo(*item);
  // A plain piece can't be tapped for its contents, so they are handed out at once. They wait in
  // the temporary list until the caller runs `createItemVoWithTempList`.
  if (item->isPlain()) {
    _tempUncreatedList.insert(_tempUncreatedList.end(), item->curCreateList.begin(), item->curCreateList.end());
    item->curCreateList.clear();
  }
  return true;
}

bool MergePlay::MoveOneItem(int start, int end) {
  if (start == end || !IsBlockIndexInCurEnabledRange(start) || !IsBlockIndexInCurEnabledRange(end)) return false;
  MergeItemPointer moved = GetVoWithIndex(start), target = GetVoWithIndex(end);
  if (!moved || moved->status != Status::Free) return false;
  if (target && target->type == Type::Dig) return false;
  // A merge comes before a swap: places are exchanged only when the two can't merge.
  if (!target || !IsAllowMerge(start, end)) {
    if (!isAllowExchange(start, end)) return false;
    at(start) = target;
    at(end) = moved;
    return true;
  }
  // `IsAllowMerge` has already asked for a higher level and an emptied creator, so a failure here
  // means that the two sets of rules disagree. It is raised before the moved item is discarded.
  if (!itemLevelUp(end)) throw std::logic_error(fmt::format("merge item {} can't rise a level", target->itemId));
  // From here the order counts: the cell of the moved item becomes empty before the contents of
  // the risen one look for a place, so they may land there.
  Discard(start);
  // The target may have been merely exposed; the merge sets it free.
  target->status = Status::Free;
  setTotalLevelWithItemId(target->itemId);
  AddUnlockItemId(target, 0, eMergeItemSource::Default);
  for (const MergeItemPointer& freed : CheckIceBreaking(end)) AddUnlockItemId(freed, 0, eMergeItemSource::Default);
  createItemVoWithTempList(end, eMergeItemSource::Merge, 0);
  return true;
}

// Outside a dig, one merge thaws the frozen cells directly above, below, left and right of it.
// Items that are already exposed are skipped; they become free by being merged onto.
std::vector<MergeItemPointer> MergePlay::CheckIceBreaking(int index) {
  std::vector<MergeItemPointer> freed;
  if (config().play_type == eMergePlayType::Dig) {
    breakIceAround(index, freed);
    return freed;
  }
  for (int cell : neighbours(index)) {
    MergeItemPointer item = GetVoWithIndex(cell);
    if (!item || !IsBlockIndexInCurEnabledRange(cell) || !isAreaOpen(cell) || item->status != Status::Freeze) continue;
    bool isFull = item->level() >= getMaxLevelWithItemId(item->itemId);
    // These are freed at once instead of being exposed. For a key and a creator at its highest
    // level there is no other way, since neither can be a merge target.
    bool isFreed = item->type == Type::LockedCreator || item->type == Type::Key || item->type == Type::Dig ||
                   (item->type == Type::FreeCreator && isFull);
    item->status = isFreed ? Status::Free : Status::Expose;
    if (isFreed) freed.push_back(item);
  }
  return freed;
}

// --- taps ---

bool MergePlay::Discard(int index) {
  if (!GetVoWithIndex(index)) return false;
  // The cell is emptied first, then the item is marked, so whoever still holds the pointer can
  // tell that it was used up.
  std::exchange(at(index), nullptr)->isUsed = true;
  return true;
}

// Contents leave from the back: a list of 101, 102, 103 gives 103 first. The list must not be
// empty; `tapCreator` checks that.
int MergePlay::takeLast(MergeOneItemVo& creator) {
  int id = creator.curCreateList.back();
  creator.curCreateList.pop_back();
  return id;
}

// Gives one piece per tap. It reads the item without a check for null, which `tapOneItem` has made
// before.
MergePlay::Tap MergePlay::tapCreator(int index) {
  MergeItemPointer creator = GetVoWithIndex(index);
  if (creator->curCreateList.empty()) return Tap::Nothing;
  // Room is looked for before a piece is taken, so a tap on a full board costs the creator
  // nothing.
  if (int free; !TryGetOneEmptyBlockIndex(free)) return Tap::BoardFull;
  _tempUncreatedList.push_back(takeLast(*creator));
  // An emptied creator vanishes if it is a free one or can't rise any more. A locked one below its
  // highest level stays, empty, to be merged up and filled again.
  bool isLast = creator->type == Type::FreeCreator || creator->level() >= getMaxLevelWithItemId(creator->itemId);
  if (creator->curCreateList.empty() && isLast) Discard(index);
  createItemVoWithTempList(index, eMergeItemSource::Click, 0);
  return Tap::Done;
}

MergePlay::Tap MergePlay::tapOneItem(int index) {
  MergeItemPointer item = GetVoWithIndex(index);
  if (!item || item->status != Status::Free || !isAreaOpen(index)) return Tap::Nothing;
  switch (item->type) {
    case Type::LockedCreator:
    case Type::FreeCreator:
      return tapCreator(index);
    case Type::Reward:
      Discard(index);
      return Tap::Done;
    // The stage is not changed here; the caller learns that it may call `NextStage`, or that the
    // key is missing.
    case Type::Stage:
      return isAllowGoNextStage() ? Tap::NextStage : Tap::NeedKey;
    case Type::AreaCreatorKey:
      return tapCreatorKey(index);
    case Type::Dig:
      return tapDig(index);
    case Type::Point:
      // The first entry of the rewards is the number of points.
      AddPoint(config().itemData(item->itemId).rewards.at(0));
      Discard(index);
      return Tap::Done;
    default:
      return Tap::Nothing;
  }
}

// --- new items ---

MergeItemPointer MergePlay::CreateOneItemVoToItemList(int itemId, int index, eMergeItemSource from) {
  MergeItemPointer item = _state.AddNormalItemVoInList(itemId, index);
  item->status = Status::Free;
  AddUnlockItemId(item, 0, from);
  constexpr int LastOfMainLine = 199;
  int before = 0;
  // Uses are counted by the last two digits, for ids up to 199: 103 counts under 3, while 203 is
  // not counted.
  _state.usedItems.TryGetValue(itemId % 100, before);
  if (itemId <= LastOfMainLine) _state.usedItems.SetItem(itemId % 100, before + 1);
  return item;
}

// The cell must be empty: whatever lies there is overwritten without being marked as used.
void MergePlay::AddOneItemVoToItemList(const MergeItemPointer& item, int index) { at(index) = item; }

void MergePlay::ForceUpdateStatusToFree(const MergeItemPointer& item) {
  item->status = Status::Free;
  AddUnlockItemId(item, 0, eMergeItemSource::Default);
}

// Gives every waiting id a place. With `to` at 0 it goes onto the board while there is room and
// then into the package; with any other value the ids are just reported as package items, and
// storing them is left to the caller.
void MergePlay::createItemVoWithTempList(int target, eMergeItemSource from, int to) {
  if (_tempUncreatedList.empty()) return;
  MergeCreateNewItemEvent news;
  news.sourceBlockIndex = target, news.from = int(from), news.to = to;
  // The list is emptied before the loop, so no id can be placed twice.
  for (int id : std::exchange(_tempUncreatedList, {})) {
    int cell = -1;
    if (to == 0 && TryGetOneEmptyBlockIndexForCreateSource(target, int(from), cell)) {
      CreateOneItemVoToItemList(id, cell, from);
      news.newBlockList.push_back(cell);
      continue;
    }
    news.addPackageItemIdList.push_back(id);
    if (to == 0) PushOneItemInPackage(MergePackageElement(id));
  }
  // This comes last, so listeners hear of new finds and package changes before the event that sums
  // up the whole batch.
  tell(std::move(news));
}

// --- what was found ---

bool MergePlay::AddUnlockItemId(const MergeItemPointer& item, float animDelay, eMergeItemSource from) {
  // Just the first find of an id is recorded and told; for later ones the result is false and
  // nothing happens.
  if (IsUnlockItemId(item->itemId)) return false;
  std::vector<int> found = _state.unlockItemIdDic.Item(item->variety());
  found.push_back(item->itemId);
  _state.unlockItemIdDic.SetItem(item->variety(), std::move(found));
  MergeGetNewItemEvent news;
  // The index is looked up on the board, so an item must lie in its cell before this is called, or
  // the news carries -1.
  news.itemId = item->itemId, news.index = GetBlockIndex(item), news.delay = animDelay, news.from = from;
  tell(news);
  return true;
}

void MergePlay::setTotalLevelWithItemId(int itemId) {
  MergeItemId id(itemId);
  // An unknown variety reads as level 1, so a first item of level 1 would not count as higher; the
  // second condition gets it recorded all the same. A lower level does not replace a higher one.
  if (id.level > GetTotalLevelWithItemId(itemId) || !_state.totalLevelDic.ContainsKey(id.variety))
    _state.totalLevelDic.SetItem(id.variety, id.level);
}

int MergePlay::GetTotalLevelWithItemId(int itemId) const {
  int level = 0;
  return _state.totalLevelDic.TryGetValue(MergeItemId(itemId).variety, level) ? level : 1;
}

// --- the package ---

bool MergePlay::isKnown(int itemId) const { return itemId == MergeTestItem || config().getOneItemData(itemId); }

/// Pieces that feed the first generator or the rakes never lie in the package.
bool MergePlay::isGeneratorCharge(int itemId) const {
  eMergePlayType mode = config().play_type;
  return itemId == MergeCreator1Id && (mode == eMergePlayType::AreaLock || mode == eMergePlayType::Dig);
}

bool MergePlay::PushOneItemInPackage(const MergePackageElement& element) {
  if (!isKnown(idOf(element))) return false;  // a piece of another event, given late
  if (!isGeneratorCharge(idOf(element))) {
    _state.packageList.push_back(element);
    sortPackageList();
  } else if (config().play_type == eMergePlayType::Dig) {
    ChangeRakeAmount(1);
  } else {
    // `isGeneratorCharge` accepts two modes, and the dig was handled above, so this is the board
    // with areas.
    ++_state.creator1RestCount;
  }
  tell(MergePackageChanged());
  return true;
}

// Each mode keeps what it can use: a board with areas counts charges, a dig counts rakes, and both
// pass over other pieces. The result says whether there were any pieces at all, not whether one
// was kept.
bool MergePlay::PushOneItemInPackage(const std::vector<int>& wonPieces) {
  const eMergePlayType mode = config().play_type;
  for (int id : wonPieces) {
    const Type type = GetItemType(id);
    if (mode == eMergePlayType::AreaLock) {
      _state.creator1RestCount += type == Type::AreaCreator1;
    } else if (mode == eMergePlayType::Dig) {
      if (type == Type::Rake) ChangeRakeAmount(1);
    } else {
      _state.packageList.emplace_back(id);
    }
  }
  if (mode == eMergePlayType::Basic || mode == eMergePlayType::Stage) sortPackageList();
  tell(MergePackageChanged());
  return !wonPieces.empty();
}

// The back of the list is the top of the package. Known pieces go there in the order they came,
// and new ones lie beneath, the lowest last two digits uppermost. New 105 and 102 with a known 101
// become 105, 102, 101, so 101 is taken first, then 102, then 105.
void MergePlay::sortPackageList() {
  std::vector<MergePackageElement> known, fresh;
  for (const MergePackageElement& element : _state.packageList)
    (IsUnlockItemId(idOf(element)) ? known : fresh).push_back(element);
  std::ranges::stable_sort(fresh, std::greater(), [](const MergePackageElement& one) { return idOf(one) % 100; });
  fresh.insert(fresh.end(), known.begin(), known.end());
  _state.packageList = std::move(fresh);
}

int MergePlay::GetOneItemIdInPackage() const {
  return _state.packageList.empty() ? 0 : idOf(_state.packageList.back());
}

void MergePlay::MoveItemToPackageWithIndex(int index) {
  MergeItemPointer item = GetVoWithIndex(index);
  if (!item) return;
  // A creator is stored as the object itself, so what it still holds is kept; of other items the
  // id is enough.
  PushOneItemInPackage(item->isCreator() ? MergePackageElement(item) : MergePackageElement(item->itemId));
  // `Discard` would be wrong here, because it would mark as used a creator that lives on in the
  // package.
  at(index) = nullptr;
}

int MergePlay::takeFromPackage() {
  int cell = -1;
  // The free cell is found before the top is removed, so a full board leaves the package as it
  // was.
  if (_state.packageList.empty() || !TryGetOneEmptyBlockIndex(cell)) return -1;
  const MergePackageElement top = _state.packageList.back();
  _state.packageList.pop_back();
  if (const auto* creator = std::get_if<MergeItemPointer>(&top)) {
    // The creator returns with its remaining contents and isn't counted as used again. It is put
    // in its cell first, so that the news of a find can name the index.
    AddOneItemVoToItemList(*creator, cell);
    AddUnlockItemId(*creator, 0, eMergeItemSource::Package);
  } else {
    CreateOneItemVoToItemList(std::get<int>(top), cell, eMergeItemSource::Package);
  }
  tell(MergePackageChanged());
  return cell;
}

/// A level that was saved in an earlier event may bring what this one doesn't know.
bool MergePlay::keepWonPieces(std::vector<int> pieces) {
  std::erase_if(pieces, [&](int id) { return !isKnown(id); });
  _state.cacheCollect.insert(_state.cacheCollect.end(), pieces.begin(), pieces.end());
  return !pieces.empty();
}

std::vector<int> MergePlay::takeWonPieces() {
  // The cache is emptied as it is read, so a second call returns nothing and doesn't fill the
  // package twice.
  std::vector<int> pieces = std::exchange(_state.cacheCollect, {});
  if (!pieces.empty()) PushOneItemInPackage(pieces);
  return pieces;
}

std::vector<int> MergePlay::piecesOfLevel(bool hardLevel) const {
  const auto& lists = hardLevel ? config().key_hard : config().key_normal;
  // The check for empty lists also keeps the random choice below from indexing into nothing.
  if (lists.empty() || !IsNeedCollectInScrowLevel()) return {};
  return lists[size_t(Util::getRandomNum(0, int(lists.size())))];
}

// --- hints ---

MergeItemPointer MergePlay::GetOneItemVoWhichIsMaxLevelAndHasReward() const {
  Range range = GetCurItemListEnabledRange();
  for (int i = range.start; i < range.start + range.count; ++i) {
    MergeItemPointer item = GetVoWithIndex(i);
    if (!item || item->status != Status::Free || item->type == Type::Key || item->type == Type::Dig) continue;
    // A locked creator is ready at any level, other items at their highest one. The first match in
    // cell order is returned.
    bool isReady = item->type == Type::LockedCreator || item->level() >= getMaxLevelWithItemId(item->itemId);
    if (isReady && !item->curCreateList.empty() && isAreaOpen(i) && isCreatorKeyAllowRemind(*item)) return item;
  }
  return nullptr;
}

std::vector<MergeItemPointer> MergePlay::getItems(const std::vector<MergeItemPointer>& items, Type type,
                                                  Status status) const {
  std::vector<MergeItemPointer> found;
  for (const MergeItemPointer& item : items) {
    if (item && item->type == type && item->status == status && isAreaOpen(GetBlockIndex(item))) found.push_back(item);
  }
  return found;
}

std::vector<MergeItemPointer> MergePlay::GetTwoItemVoWhichIsKeyAndLockedCreator() const {
  Range range = GetCurItemListEnabledRange();
  std::vector<MergeItemPointer> inPlay;
  for (int i = range.start; i < range.start + range.count; ++i) inPlay.push_back(GetVoWithIndex(i));
  std::vector<MergeItemPointer> keys = getItems(inPlay, Type::Key, Status::Free);
  // This is the same test of the key's rewards that `IsAllowMerge` makes for a key on a locked
  // creator.
  auto keyFor = [&](const MergeItemPointer& creator) {
    auto found = std::ranges::find_if(keys, [&](const MergeItemPointer& key) {
      return contains(config().itemData(key->itemId).rewards, creator->itemId);
    });
    return found == keys.end() ? nullptr : *found;
  };
  // Exposed creators are preferred to free ones. A free one counts only when it is empty and can
  // still rise. The pair is returned key first, and the list is empty when nothing fits.
  for (Status status : {Status::Expose, Status::Free}) {
    for (const MergeItemPointer& creator : getItems(inPlay, Type::LockedCreator, status)) {
      bool isWaiting = status == Status::Expose ||
                       (creator->curCreateList.empty() && creator->level() < getMaxLevelWithItemId(creator->itemId));
      if (!isWaiting) continue;
      if (MergeItemPointer key = keyFor(creator)) return {key, creator};
    }
  }
  return {};
}

std::vector<MergeItemPointer> MergePlay::mergingPair(bool withExposed) const {
  Range range = GetCurItemListEnabledRange();
  auto isCandidate = [&](int cell) {
    MergeItemPointer item = GetVoWithIndex(cell);
    if (!item || item->type == Type::Dig || item->status == Status::Freeze || !isAreaOpen(cell)) return false;
    return (withExposed || item->status == Status::Free) && item->level() < getMaxLevelWithItemId(item->itemId);
  };
  std::vector<MergeItemPointer> best;
  for (int a = range.start; a < range.start + range.count; ++a) {
    // The pair with the lowest id wins, and the earlier one among equals: a pair of 102 found
    // after a pair of 105 replaces it.
    if (!isCandidate(a) || (!best.empty() && GetVoWithIndex(a)->itemId >= best[0]->itemId)) continue;
    for (int b = a + 1; b < range.start + range.count; ++b) {
      if (!isCandidate(b) || GetVoWithIndex(a)->itemId != GetVoWithIndex(b)->itemId) continue;
      std::vector pair{GetVoWithIndex(a), GetVoWithIndex(b)};
      // With exposed items allowed, at least one of the two must be exposed; pairs of two free
      // items belong to the other hint.
      if (withExposed && std::ranges::count(pair, Status::Expose, [](auto& item) { return item->status; }) == 0)
        continue;
      // Both directions are tried because the moved item must be free: an exposed first and a free
      // second item merge only from second to first. Two exposed ones fail both ways. The pair
      // stays in cell order, so its first item isn't necessarily the one to move.
      if (!IsAllowMerge(a, b) && !IsAllowMerge(b, a)) continue;
      best = std::move(pair);
      break;
    }
  }
  return best;
}
