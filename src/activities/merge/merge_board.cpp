// The rules of every merge board: what may be moved and merged, what a tap gives, where new things land.

#include "activities/merge/merge_activity.h"
#include "assets/locale_manager.h"
#include "foundation/event_params.h"
#include "foundation/logging.h"
#include "foundation/util.h"
#include "ui/widgets/tips.h"

using Type = eMergeItemType;
using Status = eMergeItemStatus;

namespace {

// A package element is either a bare id or a whole item; an empty pointer counts as id 0.
int idOf(const MergePackageElement& element) {
  if (auto* id = std::get_if<int>(&element)) return *id;
  auto* item = std::get_if<MergeItemPointer>(&element);
  return item && *item ? (*item)->itemId : 0;
}

void refreshPackage() { EventManager::Instance().TriggerEvent(EventKeys::MergeRefreshPackgeVisibleEvent); }

bool contains(const std::vector<int>& ids, int id) { return std::ranges::count(ids, id) > 0; }

}  // namespace

// --- items ---

eMergeItemType MergeActivity::GetItemType(int itemId) const {
  return itemId == MergeTestItem ? Type::Test : config().itemData(itemId).type;
}

std::vector<Item> MergeActivity::GetItemReward(const std::vector<int>& reward) {
  std::vector<Item> items;
  for (size_t i = 0; i + 1 < reward.size(); i += 2) items.emplace_back(ItemType(reward[i]), reward[i + 1]);
  return items;
}

// --- cells ---

MergeItemPointer MergeActivity::GetVoWithIndex(int index) const {
  // An index off the board reads like an empty cell, so callers need one test for both.
  return index >= 0 && index < model->itemList.Count() ? model->itemList[index] : nullptr;
}

// The window starts below the rows counted here. An entry of `row_unlock` opens its rows once the
// lowest `opened + row + 2` rows hold nothing but free items and its own item was found. On 10
// rows of 6 cells, a first entry of 1 row looks at cells from 60 - 3 * 6 = 42 on; if it opens, a
// second one of 1 row looks from 36 on. An entry that fails adds to the total only, and later ones
// are still tested.
int MergeActivity::GetCurLockedRowCount() const {
  constexpr int RowsBelow = 2;
  int total = 0, opened = 0, cells = model->itemList.Count();
  for (const MergeRowUnlockData& entry : config().row_unlock) {
    total += entry.row;
    int first = cells - (opened + entry.row + RowsBelow) * GetCol();
    bool isClear = true;
    for (int i = std::max(first, 0); i < cells && isClear; ++i)
      isClear = !model->itemList[i] || model->itemList[i]->status == Status::Free;
    if (isClear && IsUnlockItemId(entry.itemId)) opened += entry.row;
  }
  return total - opened;
}

MergeActivity::Range MergeActivity::GetCurItemListEnabledRange() const {
  int firstRow = config().play_type == eMergePlayType::Dig ? model->curFirstRowDig.get() : GetCurLockedRowCount();
  // Eight rows of six, or seven of seven.
  int shown = config().play_type == eMergePlayType::AreaLock ? 49 : 48;
  return {firstRow * GetCol(), std::min(shown, GetRow() * GetCol())};
}

std::vector<int> MergeActivity::packWhatLeftTheWindow() {
  if (config().play_type == eMergePlayType::Stage) return {};
  Range range = GetCurItemListEnabledRange();
  bool isDig = config().play_type == eMergePlayType::Dig;
  // A dig moves its window down and leaves cells above it; elsewhere opened rows pull the window
  // up and leave cells below. With 60 cells, 6 columns and one locked row the range is 6 to 53, so
  // cells 54 to 59 are packed.
  int first = isDig ? 0 : range.start + range.count, end = isDig ? range.start : model->itemList.Count();
  std::vector<int> emptied;
  for (int i = first; i < end; ++i) {
    MergeItemPointer item = GetVoWithIndex(i);
    if (!item || item->status != Status::Free || item->type == Type::Dig) continue;
    MoveItemToPackageWithIndex(i);
    emptied.push_back(i);
  }
  return emptied;
}

std::vector<int> MergeActivity::FindAllEmptyBlockIndex() const {
  Range range = GetCurItemListEnabledRange();
  std::vector<int> empty;
  for (int i = range.start; i < std::min(range.start + range.count, model->itemList.Count()); ++i) {
    if (!model->itemList[i] && isAreaOpen(i)) empty.push_back(i);
  }
  return empty;
}

bool MergeActivity::TryGetOneEmptyBlockIndex(int& index) const {
  std::vector<int> empty = FindAllEmptyBlockIndex();
  index = empty.empty() ? -1 : empty.front();
  return index >= 0;
}

bool MergeActivity::TryGetOneEmptyBlockIndexAround(int origin, int& index) const {
  Range range = GetCurItemListEnabledRange();
  // For an origin outside the window, the first free cell in reading order is taken instead.
  if (!range.holds(origin)) return TryGetOneEmptyBlockIndex(index);
  const int rows = GetRow(), columns = GetCol(), row = origin / columns, column = origin % columns;
  index = -1;
  auto tryCell = [&](int r, int c) {
    // The first hit ends the search. Rows and columns are tested apart, since a column past the
    // edge would otherwise turn into a cell of the next row.
    if (index >= 0 || r < 0 || c < 0 || r >= rows || c >= columns) return;
    int cell = r * columns + c;
    if (range.holds(cell) && !model->itemList[cell] && isAreaOpen(cell)) index = cell;
  };
  // Rings around the cell, each clockwise from its upper left corner.
  for (int i = 1; i <= std::max(rows, columns) && index < 0; ++i) {
    // On 7 columns, cell 24 is row 3, column 3. Its first ring is 16, 17, 18, then 25, 32, then
    // 31, 30, and last 23. The origin itself isn't tried.
    for (int c = column - i; c <= column + i; ++c) tryCell(row - i, c);
    for (int r = row - i + 1; r <= row + i; ++r) tryCell(r, column + i);
    for (int c = column + i - 1; c >= column - i; --c) tryCell(row + i, c);
    for (int r = row + i - 1; r >= row - i + 1; --r) tryCell(r, column - i);
  }
  return index >= 0;
}

bool MergeActivity::TryGetOneEmptyBlockIndexForCreateSource(int target, int from, int& index) const {
  auto source = eMergeItemSource(from);
  bool isNear =
      source == eMergeItemSource::Merge || source == eMergeItemSource::Click || source == eMergeItemSource::Dig;
  return isNear ? TryGetOneEmptyBlockIndexAround(target, index) : TryGetOneEmptyBlockIndex(index);
}

// The order is above, below, left, right, as far as the board reaches. The window and locked areas
// aren't considered, so the caller has to test each cell.
std::vector<int> MergeActivity::neighbours(int index) const {
  const int columns = GetCol(), row = index / columns, column = index % columns;
  std::vector<int> cells;
  if (row > 0) cells.push_back(index - columns);
  if (row + 1 < GetRow()) cells.push_back(index + columns);
  if (column > 0) cells.push_back(index - 1);
  if (column + 1 < columns) cells.push_back(index + 1);
  return cells;
}

// --- moves ---

bool MergeActivity::IsAllowMerge(int start, int end) const {
  MergeItemPointer moved = GetVoWithIndex(start), target = GetVoWithIndex(end);
  // Only the moved item has to be free; an exposed target is allowed and becomes free through the
  // merge. A key can be moved onto things but is no target itself.
  if (start == end || !moved || !target || moved->status != Status::Free || target->status == Status::Freeze ||
      target->type == Type::Key || !isAreaOpen(start) || !isAreaOpen(end))
    return false;
  bool isEmpty = target->curCreateList.empty(), canRise = target->level() < getMaxLevelWithItemId(target->itemId);
  if (moved->type == Type::Test) return target->type != Type::Test && canRise && (isEmpty || !target->isCreator());
  if (target->type == Type::Test) return false;

  // Across varieties just one merge is left here: a key on an empty locked generator that the
  // key's row names in `rewards`.
  if (moved->variety() != target->variety())
    return moved->type == Type::Key && target->type == Type::LockedCreator && isEmpty && canRise &&
           contains(config().itemData(moved->itemId).rewards, target->itemId);
  // Within a variety, a plain piece may raise an empty locked generator whatever the piece's own
  // level is.
  if (moved->type == Type::LockedCreator || moved->type != target->type)
    return moved->isPlain() && target->type == Type::LockedCreator && isEmpty && canRise;
  constexpr int HighestMerging = 50;
  return moved->level() <= HighestMerging && moved->level() == target->level() && canRise &&
         (isEmpty || !target->isCreator());
}

bool MergeActivity::isAllowExchange(int start, int end) const {
  MergeItemPointer moved = GetVoWithIndex(start), target = GetVoWithIndex(end);
  if (!moved || moved->status != Status::Free || !isAreaOpen(start) || !isAreaOpen(end)) return false;
  if (!target) return true;
  // What could merge is refused a swap, so this and `IsAllowMerge` don't both say yes to the same
  // pair.
  return target->status == Status::Free && target->type != Type::Stage && !IsAllowMerge(start, end);
}

// This has to follow a change of `itemId`, because type and contents depend on it. The contents
// are drawn anew and replace what was there.
void MergeActivity::updateVo(MergeOneItemVo& item) {
  const MergeActivityItemData& row = config().itemData(item.itemId);
  item.type = row.type;
  item.curCreateList = row.drawContent();
  model->touch();
}

bool MergeActivity::itemLevelUp(int index) {
  MergeItemPointer item = GetVoWithIndex(index);
  if (!item || item->level() >= getMaxLevelWithItemId(item->itemId)) return false;
  // A generator that still holds something can't rise, for the contents of the new level would
  // overwrite the old ones.
  if (item->isCreator() && !item->curCreateList.empty()) return false;
  ++item->itemId;
  updateVo(*item);
  // A plain item doesn't keep its contents: they go to `_tempUncreatedList`, and the caller has to
  // place them with `createItemVoWithTempList`.
  if (item->isPlain()) {
    _tempUncreatedList.insert(_tempUncreatedList.end(), item->curCreateList.begin(), item->curCreateList.end());
    item->curCreateList.clear();
  }
  return true;
}

bool MergeActivity::MoveOneItem(int start, int end) {
  if (start == end || !IsBlockIndexInCurEnabledRange(start) || !IsBlockIndexInCurEnabledRange(end)) return false;
  MergeItemPointer moved = GetVoWithIndex(start), target = GetVoWithIndex(end);
  if (!moved || moved->status != Status::Free) return false;
  if (target && target->type == Type::Dig) return false;
  if (!target || !IsAllowMerge(start, end)) {
    if (!isAllowExchange(start, end)) return false;
    // A move to an empty cell is a swap too: `target` is null then and clears `start`.
    model->itemList.SetItem(start, target);
    model->itemList.SetItem(end, moved);
    return true;
  }
  // The target rises before the moved item is consumed, so if this throws, nothing is lost.
  if (!itemLevelUp(end)) throw std::logic_error(fmt::format("merge item {} can't rise a level", target->itemId));
  consume(start);
  target->status = Status::Free;
  setTotalLevelWithItemId(target->itemId);
  AddUnlockItemId(target, 0, eMergeItemSource::Default);
  for (const MergeItemPointer& freed : CheckIceBreaking(end)) AddUnlockItemId(freed, 0, eMergeItemSource::Default);
  // This comes after `start` was emptied, so that cell can take one of the pieces.
  createItemVoWithTempList(end, eMergeItemSource::Merge, 0);
  return true;
}

// A merge thaws the frozen items on its four sides. Locked generators, keys, dig items and free
// generators at their top level become free; the rest are only exposed, which means they can be
// merged onto but not moved. Only those that are free now are returned, for the caller to record
// as found.
std::vector<MergeItemPointer> MergeActivity::CheckIceBreaking(int index) {
  std::vector<MergeItemPointer> freed;
  if (config().play_type == eMergePlayType::Dig) {
    breakIceAround(index, freed);
    return freed;
  }
  for (int cell : neighbours(index)) {
    MergeItemPointer item = GetVoWithIndex(cell);
    if (!item || !IsBlockIndexInCurEnabledRange(cell) || !isAreaOpen(cell) || item->status != Status::Freeze) continue;
    bool isFull = item->level() >= getMaxLevelWithItemId(item->itemId);
    bool isFreed = item->type == Type::LockedCreator || item->type == Type::Key || item->type == Type::Dig ||
                   (item->type == Type::FreeCreator && isFull);
    item->status = isFreed ? Status::Free : Status::Expose;
    if (isFreed) freed.push_back(item);
    model->touch();
  }
  return freed;
}

// --- taps ---

void MergeActivity::consume(int index) {
  // The cell must hold an item. `isUsed` tells whoever still keeps a pointer to it that it has
  // left the board.
  model->itemList[index]->isUsed = true;
  model->itemList.SetItem(index, nullptr);
}
void MergeActivity::Discard(int index) {
  if (GetVoWithIndex(index)) consume(index);
}

int MergeActivity::takeLast(MergeOneItemVo& creator) {
  // `creator` must hold something. Pieces come from the back: {101, 102} gives 102 first.
  int id = creator.curCreateList.back();
  creator.curCreateList.pop_back();
  model->touch();
  return id;
}

MergeActivity::Tap MergeActivity::tapCreator(int index) {
  MergeItemPointer creator = GetVoWithIndex(index);
  if (creator->curCreateList.empty()) return Tap::Nothing;
  // This is asked before a piece is taken, so a full board leaves the generator as it is.
  if (int free; !TryGetOneEmptyBlockIndex(free)) return Tap::BoardFull;
  _tempUncreatedList.push_back(takeLast(*creator));
  // An emptied free generator goes, and so does a locked one at its top level. Below that level a
  // locked one stays and waits for a key.
  bool isLast = creator->type == Type::FreeCreator || creator->level() >= getMaxLevelWithItemId(creator->itemId);
  if (creator->curCreateList.empty() && isLast) consume(index);
  createItemVoWithTempList(index, eMergeItemSource::Click, 0);
  return Tap::Done;
}

MergeActivity::Tap MergeActivity::tapOneItem(int index) {
  MergeItemPointer item = GetVoWithIndex(index);
  if (!item || item->status != Status::Free || !isAreaOpen(index)) return Tap::Nothing;
  switch (item->type) {
    case Type::LockedCreator:
    case Type::FreeCreator:
      return tapCreator(index);
    case Type::Reward:
      consume(index);
      model->checkSave();  // before it is paid
      return Tap::Done;
    case Type::Stage:
      // This only tells whether the stage may be left; going on is up to the caller, through
      // `NextStage`.
      return isAllowGoNextStage() ? Tap::NextStage : Tap::NeedKey;
    case Type::AreaCreatorKey:
      return tapCreatorKey(index);
    case Type::Dig:
      return tapDig(index);
    case Type::Point:
      // `at(0)` throws on a row without rewards, and the piece is still on the board then.
      model->AddPoint(config().itemData(item->itemId).rewards.at(0));
      consume(index);
      return Tap::Done;
    default:
      return Tap::Nothing;
  }
}

bool MergeActivity::UseOneItem(int index) {
  static constexpr std::pair<Tap, const char*> Reasons[] = {{Tap::NeedKey, "merge_need_key"},
                                                            {Tap::BoardFull, "merge_tips_board_full"},
                                                            {Tap::NoRake, "merge_dig_not_enough_tips"},
                                                            {Tap::GeneratorFull, "merge_tips_item2_gen_claim"}};
  Tap tap = tapOneItem(index);
  for (auto [reason, text] : Reasons) {
    if (tap == reason) TipsController::showBlackTips(LocaleManager::L(text));
  }
  return tap == Tap::Done || tap == Tap::NextStage;
}

// --- new items ---

MergeItemPointer MergeActivity::CreateOneItemVoToItemList(int itemId, int index, eMergeItemSource from) {
  // The item lies in its cell before `AddUnlockItemId` runs, because the news sent there looks up
  // the item's cell.
  MergeItemPointer item = model->AddNormalItemVoInList(itemId, index);
  item->status = Status::Free;
  AddUnlockItemId(item, 0, from);
  addUsedItem(itemId);
  return item;
}

void MergeActivity::ForceUpdateStatusToFree(const MergeItemPointer& item) {
  item->status = Status::Free;
  model->touch();
  AddUnlockItemId(item, 0, eMergeItemSource::Default);
}

void MergeActivity::createItemVoWithTempList(int target, eMergeItemSource from, int to) {
  if (_tempUncreatedList.empty()) return;
  MergeCreateNewItemEvent news;
  news.sourceBlockIndex = target, news.from = int(from), news.to = to;
  // The list is emptied before the loop: placing a piece can trigger events, and a listener that
  // comes back here must not find the same pieces again.
  for (int id : std::exchange(_tempUncreatedList, {})) {
    int cell = -1;
    // With `to` 0, three pieces and two free cells put two on the board and one in the package.
    // Any other `to` only names the pieces in the news and stores none of them here.
    if (to == 0 && TryGetOneEmptyBlockIndexForCreateSource(target, int(from), cell)) {
      CreateOneItemVoToItemList(id, cell, from);
      news.newBlockList.push_back(cell);
      continue;
    }
    news.addPackageItemIdList.push_back(id);
    if (to == 0) PushOneItemInPackage(MergePackageElement(id));
  }
  EventManager::Instance().TriggerEvent(EventKeys::MergeCreateNewItemEvent, news);
}

// --- what was found ---

bool MergeActivity::IsUnlockItemId(int itemId) const {
  // Id 0 means no item, so a `row_unlock` entry without one asks only for clear rows.
  if (itemId == 0) return true;
  auto known = model->unlockItemIdDic.Item(GetItemVariety(itemId));
  return known && known->Contains(itemId);
}

bool MergeActivity::AddUnlockItemId(const MergeItemPointer& item, float animDelay, eMergeItemSource from) {
  if (IsUnlockItemId(item->itemId)) return false;
  auto& found = model->unlockItemIdDic;
  if (!found.ContainsKey(item->variety())) found.Add(item->variety(), std::make_shared<ObservableList<int>>());
  // The id is recorded before the news goes out, so a listener that asks `IsUnlockItemId` hears
  // yes, and a second item of the kind isn't told again.
  found.Item(item->variety())->Add(item->itemId);
  MergeGetNewItemEvent news;
  news.itemId = item->itemId, news.index = GetBlockIndex(item), news.delay = animDelay, news.from = from;
  EventManager::Instance().TriggerEvent(EventKeys::MergeGetNewItemEvent, news);
  return true;
}

void MergeActivity::setTotalLevelWithItemId(int itemId) {
  MergeItemId id(itemId);
  // `GetTotalLevelWithItemId` answers 1 for an unknown variety, which a first piece of level 1
  // doesn't exceed; the second test gets it recorded all the same.
  if (id.level > GetTotalLevelWithItemId(itemId) || !model->totalLevelDic.ContainsKey(id.variety))
    model->totalLevelDic.SetItem(id.variety, id.level);
}

int MergeActivity::GetTotalLevelWithItemId(int itemId) const {
  int level = 0;
  return model->totalLevelDic.TryGetValue(GetItemVariety(itemId), level) ? level : 1;
}

// --- the package ---

/// Pieces that feed the first generator or the rakes never lie in the package.
bool MergeActivity::isGeneratorCharge(int itemId) const {
  eMergePlayType mode = config().play_type;
  return itemId == MergeCreator1Id && (mode == eMergePlayType::AreaLock || mode == eMergePlayType::Dig);
}

void MergeActivity::PushOneItemInPackage(const MergePackageElement& element) {
  // A charge isn't stored but counted at once: as a rake in a dig, otherwise as a charge of the
  // first generator.
  if (!isGeneratorCharge(idOf(element))) {
    model->packageList.Push(element);
    sortPackageList();
  } else if (config().play_type == eMergePlayType::Dig) {
    model->ChangeRakeAmount(1);
  } else {
    model->creator1RestCount += 1;
  }
  refreshPackage();
}

void MergeActivity::PushOneItemInPackage(const std::vector<int>& wonPieces) {
  eMergePlayType mode = config().play_type;
  for (int id : wonPieces) {
    Type type = GetItemType(id);
    // With locked areas or in a dig, a won piece is counted if it is a charge and passed over
    // otherwise. The other modes store each piece and sort once at the end.
    if (mode == eMergePlayType::AreaLock) {
      if (type == Type::AreaCreator1) model->creator1RestCount += 1;
    } else if (mode == eMergePlayType::Dig) {
      if (type == Type::Rake) model->ChangeRakeAmount(1);
    } else {
      model->packageList.Push(id);
    }
  }
  if (mode == eMergePlayType::Basic || mode == eMergePlayType::Stage) sortPackageList();
  refreshPackage();
}

void MergeActivity::sortPackageList() {
  // The end of the list is the top, where pieces are taken. Found kinds go there in their old
  // order; below them lie the new ones, the highest level deepest. Known 101 with new 103 and 105
  // becomes 105, 103, 101, so 101 comes out first.
  std::vector<MergePackageElement> known, fresh;
  for (const MergePackageElement& element : model->packageList)
    (IsUnlockItemId(idOf(element)) ? known : fresh).push_back(element);
  std::ranges::stable_sort(fresh, std::greater(), [](const MergePackageElement& one) { return idOf(one) % 100; });
  fresh.insert(fresh.end(), known.begin(), known.end());
  model->packageList.copy(&fresh);
}

int MergeActivity::GetOneItemIdInPackage() const {
  return model->packageList.Count() == 0 ? 0 : idOf(model->packageList.items().back());
}

void MergeActivity::MoveItemToPackageWithIndex(int index) {
  MergeItemPointer item = GetVoWithIndex(index);
  if (!item) return;
  // A generator is packed whole and keeps its contents; anything else shrinks to its id.
  PushOneItemInPackage(item->isCreator() ? MergePackageElement(item) : MergePackageElement(item->itemId));
  model->itemList.SetItem(index, nullptr);
}

int MergeActivity::takeFromPackage() {
  int cell = -1;
  // The cell is looked up before `Pop`, so a piece leaves the package only when it has a place to
  // go. An empty package and a full board both give -1.
  if (model->packageList.Count() == 0 || !TryGetOneEmptyBlockIndex(cell)) return -1;
  MergePackageElement top = model->packageList.Pop();
  if (auto* creator = std::get_if<MergeItemPointer>(&top)) {
    AddOneItemVoToItemList(*creator, cell);
    AddUnlockItemId(*creator, 0, eMergeItemSource::Package);
  } else {
    CreateOneItemVoToItemList(std::get<int>(top), cell, eMergeItemSource::Package);
  }
  refreshPackage();
  return cell;
}

/// A level that was saved in an earlier event may bring what this one doesn't know.
void MergeActivity::keepWonPieces(std::vector<int> pieces) {
  std::erase_if(pieces, [&](int id) { return !config().getOneItemData(id); });
  // The pieces wait here until `takeWonPieces` moves them to the package.
  model->cacheCollect.AddRange(pieces);
  model->checkSave();
}

std::vector<int> MergeActivity::takeWonPieces() {
  std::vector<int> pieces = model->cacheCollect.items();
  if (pieces.empty()) return pieces;
  PushOneItemInPackage(pieces);
  model->cacheCollect.Clear();
  model->checkSave();
  return pieces;
}

std::vector<int> MergeActivity::piecesOfLevel(bool hardLevel) const {
  const auto& lists = hardLevel ? config().key_hard : config().key_normal;
  if (lists.empty() || !IsNeedCollectInScrowLevel()) return {};
  return lists[size_t(Util::getRandomNum(0, int(lists.size())))];
}

// --- hints ---

MergeItemPointer MergeActivity::GetOneItemVoWhichIsMaxLevelAndHasReward() const {
  Range range = GetCurItemListEnabledRange();
  for (int i = range.start; i < range.start + range.count; ++i) {
    MergeItemPointer item = GetVoWithIndex(i);
    if (!item || item->status != Status::Free || item->type == Type::Key || item->type == Type::Dig) continue;
    // A locked generator counts at any level, others only at their top. The first in reading order
    // that still has contents and may be hinted at wins.
    bool isReady = item->type == Type::LockedCreator || item->level() >= getMaxLevelWithItemId(item->itemId);
    if (isReady && !item->curCreateList.empty() && isAreaOpen(i) && isCreatorKeyAllowRemind(*item)) return item;
  }
  return nullptr;
}

std::vector<MergeItemPointer> MergeActivity::getItems(const std::vector<MergeItemPointer>& items, Type type,
                                                      Status status) const {
  std::vector<MergeItemPointer> found;
  for (const MergeItemPointer& item : items) {
    if (item && item->type == type && item->status == status && isAreaOpen(GetBlockIndex(item))) found.push_back(item);
  }
  return found;
}

std::vector<MergeItemPointer> MergeActivity::GetTwoItemVoWhichIsKeyAndLockedCreator() const {
  Range range = GetCurItemListEnabledRange();
  std::vector<MergeItemPointer> inPlay;
  for (int i = range.start; i < range.start + range.count; ++i) inPlay.push_back(GetVoWithIndex(i));
  std::vector<MergeItemPointer> keys = getItems(inPlay, Type::Key, Status::Free);
  auto keyFor = [&](const MergeItemPointer& creator) {
    auto found = std::ranges::find_if(keys, [&](const MergeItemPointer& key) {
      return contains(config().itemData(key->itemId).rewards, creator->itemId);
    });
    return found == keys.end() ? nullptr : *found;
  };
  // Exposed generators come first; the merge frees them as well. A free one counts when it is
  // empty and can still rise. The key is first in the result, and no match gives an empty list.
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

std::vector<MergeItemPointer> MergeActivity::mergingPair(bool withExposed) const {
  Range range = GetCurItemListEnabledRange();
  auto isCandidate = [&](int cell) {
    MergeItemPointer item = GetVoWithIndex(cell);
    if (!item || item->type == Type::Dig || item->status == Status::Freeze || !isAreaOpen(cell)) return false;
    return (withExposed || item->status == Status::Free) && item->level() < getMaxLevelWithItemId(item->itemId);
  };
  std::vector<MergeItemPointer> best;
  for (int a = range.start; a < range.start + range.count; ++a) {
    // The pair with the lowest id wins: once two of 103 are found, only cells with a lower id are
    // tried.
    if (!isCandidate(a) || (!best.empty() && GetVoWithIndex(a)->itemId >= best[0]->itemId)) continue;
    for (int b = a + 1; b < range.start + range.count; ++b) {
      if (!isCandidate(b) || GetVoWithIndex(a)->itemId != GetVoWithIndex(b)->itemId) continue;
      std::vector pair{GetVoWithIndex(a), GetVoWithIndex(b)};
      // With `withExposed`, two free items don't count as a pair; at least one must be exposed.
      if (withExposed && std::ranges::count(pair, Status::Expose, [](auto& item) { return item->status; }) == 0)
        continue;
      // Both directions are asked, since only the moved item has to be free. With an exposed `a`
      // and a free `b`, only `b` onto `a` works, yet the pair keeps the order of the cells.
      if (!IsAllowMerge(a, b) && !IsAllowMerge(b, a)) continue;
      best = std::move(pair);
      break;
    }
  }
  return best;
}
