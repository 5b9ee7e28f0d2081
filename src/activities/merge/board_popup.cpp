// The merge board as a screen: it opens and closes, lays out its cells, and moves its window over them.

#include "activities/merge/board_popup.h"

#include "activities/merge/merge_chart.h"
#include "activities/merge/merge_offers.h"
#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "ui/core/banner_area.h"
#include "ui/core/effect_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/rules_popup.h"

// --- opening and closing ---

void MergeMainPopupController::CreateAndPopup(std::function<void()> nextCallback) {
  Ref<MergeActivity> event = MergeActivity::getActivity();
  // With no activity running nothing opens, yet the callback still runs, so a chain of popups that
  // waits for it goes on.
  if (!event) {
    if (nextCallback) nextCallback();
    return;
  }
  UIPathHelper::setUIPath("MergeMainPopupController", "UI/" + event->getActivityRootPath() + "/MergeMainPopup");
  // The setup lambda holds `nextCallback` by reference and moves it into the board, so it has to
  // run before this function returns.
  UIManager::Instance()->OpenPopup<MergeMainPopupController>(
      [&](MergeMainPopupController& board) { board.setCloseCallback(std::move(nextCallback)); });
}

void MergeMainPopupController::created() {
  _current = this;
  auto& bus = EventManager::Instance();
  bus.AddListener(EventKeys::MergeCreateNewItemEvent, this, &MergeMainPopupController::onCreateNewItem);
  bus.AddListener(EventKeys::MergeGetNewItemEvent, this, &MergeMainPopupController::onRefreshChartRedDot);
  bus.AddListener(EventKeys::UIPopupCountChangedEvent, this, &MergeMainPopupController::onPopupCount);
}

void MergeMainPopupController::DestroySelf() {
  if (_mergeGuide) _mergeGuide->DestroySelf();
  UIPopupBase::DestroySelf();
}

// The activity is fetched before anything reads it. When there is none, `_act` stays null and the
// board closes before cells or timers exist, which is why `Close()` and `isAtRest()` check `_act`.
void MergeMainPopupController::Open() {
  logicCanCloseFlag = false;  // a board is left by its button
  UIPopupBase::Open();
  _act = MergeActivity::getActivity();
  if (!_act) return delayClose();  // its time ended just now
  _act->takeWonPieces();           // the icon has not shown them yet
  coinController = CoinController::CreateCoinController(object());
  coinController->showEnergyRoot(false);
  coinController->hide();
  coinController->standInFor(titleLabel->object().parent());
  titleLabel->setText(LocaleManager::L(_act->config().title_key));
  if (package) package->Init(*this);
  adaptUI();
  // Fills in the time left at once, so that the label doesn't depend on when the timer first
  // fires.
  reduceOneSec();
  every(this, 1, [this] { reduceOneSec(); });

  initBlocks();
  if (node_progress) node_progress->init(*_act);
  refreshChart();
  // This has to follow `initBlocks()`: it puts the window in its place without a slide and
  // switches rows and item views on or off, so they must exist by now.
  refreshBlockScrollView(false);
  // From here on it is the first opening alone: the activity is marked as started and the guide
  // runs.
  if (_act->isStart()) return;
  _act->startActivity();
  teach([this] { return startGuide(); });
}

/// Where there is room for a banner, the page ends above it, and its hero above the button that removes ads.
void MergeMainPopupController::adaptUI() {
  if (!AdManager::Instance().CanShowBannerOld()) return;
  AdManager::Instance().showBanner();
  // Cuts `height` off the bottom and leaves the top where it was, given a pivot in the middle. A
  // node 800 high around 0 reaches from -400 to 400; less 100 it is 700 high around 50, from -300
  // to 400.
  auto endHigher = [](Object& node, float height) {
    Anchoring place = node.anchoring();
    place.size.y -= height, place.position.y += height / 2;
    node.setAnchoring(place);
  };
  constexpr float ButtonHeight = 44;
  endHigher(*object().find("page"), BannerArea::uiHeight());
  if (hero) endHigher(*hero, ButtonHeight);
}

void MergeMainPopupController::reduceOneSec() { text_time->setText(_act->getLeftTimeInStr(true)); }

void MergeMainPopupController::Close() {
  if (isClosing()) return;
  if (_act) _act->ClosePopup();
  if (_guideStep > 0) {
    _lesson.stop();
    UIGuider::Instance().Hide();
  }
  if (_mergeGuide) _mergeGuide->Hide();
  AdManager::Instance().hideBanner();
  const bool withOffer = MergeMultiTierMainController::isDue();
  // When an offer is due, the close callback is taken out before the base class closes and handed
  // to the offer. What waits for the board then waits for the offer too.
  std::function<void()> next = withOffer ? takeCloseCallback() : nullptr;
  UIPopupBase::Close();
  if (withOffer)
    MergeMultiTierMainController::createAndPopup(std::move(next));  // once; it goes on in the board's place
  EventManager::Instance().TriggerEvent(EventKeys::MergeMainClose);
}

void MergeMainPopupController::onClickChart() {
  // The chart may outlive the board, so the callback holds a `Ref` and does nothing once the board
  // is gone.
  MergeChartController::createAndPop(*_act, [self = Ref(this)] {
    if (!self) return;
    self->refreshChart();
    if (self->package) self->package->refreshUI();
  });
}

void MergeMainPopupController::onClickInfo() {
  RulesPopup::createAndPopup("UI/" + _act->getActivityRootPath() + "/MergeInfoPopup",
                             {{"title/text", LocaleManager::L(_act->config().title_key)}});
}

// --- cells ---

glm::vec3 MergeMainPopupController::cellPosition(int index) const {
  // The middle of a cell, measured from the top left corner with y falling row by row. Column 2 in
  // row 1 lies at 2.5 cells to the right and -1.5 cells in y.
  return {CellSize * (float(columnOf(index)) + 0.5f), -CellSize * (float(rowOf(index)) + 0.5f), 0};
}
glm::vec3 MergeMainPopupController::getBlockPosWithIndex(int index) const {
  return node_item->toWorld(cellPosition(index));
}

// The reverse of `cellPosition()`: y is turned round and both parts are rounded down. A point at
// (2.5, -1.5) cells gives column 2, row 1, which is index 9 on a board of 7 columns. Returns -1
// off the board and for cells outside the enabled range.
int MergeMainPopupController::cellAt(glm::vec3 worldPoint) const {
  const glm::vec2 cell = glm::floor(glm::vec2(1, -1) * glm::vec2(node_item->toLocal(worldPoint)) / CellSize);
  // Columns are checked on their own, because a point just past the right edge would otherwise
  // count as the first cell of the next row.
  if (cell.x < 0 || cell.y < 0 || int(cell.x) >= _act->board().GetCol() || int(cell.y) >= _act->board().GetRow())
    return -1;
  const int index = int(cell.x) + int(cell.y) * _act->board().GetCol();
  return _act->board().IsBlockIndexInCurEnabledRange(index) ? index : -1;
}

void MergeMainPopupController::initBlocks() {
  const int rows = _act->board().GetRow(), columns = _act->board().GetCol();
  const glm::vec2 size = CellSize * glm::vec2(columns, rows);
  content_block->setSize(size);
  node_item->setSize(size);
  node_block_bg->setSize(size);
  const std::shared_ptr<const Sprite> faces[] = {_act->getActivityAtlas()->find(blockSprite(0)),
                                                 _act->getActivityAtlas()->find(blockSprite(1))};
  for (int row = 0; row < rows; ++row) {
    // Rows are created from the top down, so a child's place under `node_block_bg` is its row
    // number; `showRowsInWindow()` relies on that.
    Object& line = world().create(format("row{0}", row), &*node_block_bg);
    line.setAnchoring({.min = {0, 1}, .max = {0, 1}, .pivot = {0, 1}, .position = {0, -CellSize * float(row)}});
    for (int column = 0; column < columns; ++column) {
      Object& cell = world().create(format("cell{0}", column), &line);
      cell.setAnchoring({.position = {CellSize * (float(column) + 0.5f), -CellSize / 2}, .size = glm::vec2(CellSize)});
      // Neighbours differ by one in row or column, so the two faces alternate like a chessboard.
      cell.add<Image>().setSprite(faces[(row + column) % 2]);
    }
  }
  for (const MergeItemPointer& item : _act->model->itemList) {
    if (item) showItem(item);
  }
}

std::string MergeMainPopupController::blockSprite(int shade) const {
  const eMergePlayType kind = _act->config().play_type;
  const bool hasRows = kind == eMergePlayType::Basic || kind == eMergePlayType::Dig;
  return format(hasRows ? "merge_block_type{0}" : "merge_block_{0}", shade);
}

void MergeMainPopupController::clearBlocks() {
  // `views()` hands out a copy, which this loop needs: each release erases an entry from
  // `mergeOneItemDic`.
  for (const Ref<MergeOneItem>& view : views()) releaseMergeItem(*view);
  // The children are copied first, since destroying a row changes the list being walked.
  for (Object* row : std::vector(node_block_bg->children())) destroyNow(row);
}

// --- items ---

Ref<MergeOneItem> MergeMainPopupController::viewOf(const MergeItemPointer& item) const {
  auto found = mergeOneItemDic.find(item.get());
  return found == mergeOneItemDic.end() ? nullptr : found->second;
}

std::vector<Ref<MergeOneItem>> MergeMainPopupController::views() const {
  std::vector<Ref<MergeOneItem>> all;
  for (const auto& [item, view] : mergeOneItemDic) {
    if (view) all.push_back(view);
  }
  return all;
}

MergeOneItem* MergeMainPopupController::showItem(const MergeItemPointer& item) {
  MergeOneItem* view = nullptr;
  // A pooled view may have been destroyed in the meantime; such empty references are dropped until
  // a live one turns up or the pool is empty.
  while (!view && !_pool.empty()) {
    view = _pool.back().get();
    _pool.pop_back();
  }
  if (view) {
    view->object().setParent(&*node_item, false);
    view->object().setActive(true);
  } else {
    view = instantiate(*prefab_MergeOneItem, &*node_item).get<MergeOneItem>();
  }
  // Entered before `Init()`, so that `viewOf()` already finds the view while it sets itself up.
  mergeOneItemDic[item.get()] = view;
  view->Init(item, *this);
  return view;
}

/// Its item is on the board no more; the view waits for another one.
void MergeMainPopupController::releaseMergeItem(MergeOneItem& view) {
  constexpr size_t MostKept = 200;
  // Must come before `resetData()`, because the entry is looked up by the item that the view still
  // holds.
  forget(view);
  view.resetData();
  if (_pool.size() >= MostKept) return destroy(&view.object());
  view.object().setParent(&*poolNode, false);
  view.object().setActive(false);
  _pool.push_back(&view);
}

void MergeMainPopupController::forget(const MergeOneItem& view) {
  auto shown = mergeOneItemDic.find(view.vo().get());
  // The entry goes only if it still points to this view; the same item may have been given another
  // view since.
  if (shown != mergeOneItemDic.end() && shown->second.get() == &view) mergeOneItemDic.erase(shown);
  if (heldItem.get() == &view) heldItem = nullptr;
}

void MergeMainPopupController::refreshItems(int targetIndex) {
  for (const Ref<MergeOneItem>& view : views()) {
    // The list was copied before the loop, so a view may be gone by its turn if an earlier one
    // reacted by destroying it.
    if (view) view->onMergeRefreshItem(targetIndex);
  }
}

void MergeMainPopupController::selectedAnother(const Ref<MergeOneItem>& item) {
  CurTouchingItem = item;
  for (const Ref<MergeOneItem>& view : views()) {
    if (view && view != item) view->onMergeOneItemSelected();
  }
}

std::shared_ptr<const Template> MergeMainPopupController::sharedPart(const std::string& name) {
  // Loaded on first use and kept by name. A load that gave nothing leaves a null entry, so the
  // next call tries again.
  std::shared_ptr<const Template>& part = _sharedParts[name];
  if (!part) part = ResManager::Instance()->LoadScenePrefab("MergeBoard", name);
  return part;
}

void MergeMainPopupController::spawnOneShotParticleEffect(const std::string& name, const Ref<Object>& parent) {
  constexpr float Seconds = 1.5f;
  EffectManager::Instance()->showParticleEffect(sharedPart(name), parent, parent->position(), Seconds, true);
}

// --- the window ---

bool MergeMainPopupController::CanScroll() const { return _newItemCount == 0 && isAtRest(); }

bool MergeMainPopupController::isAtRest() const {
  // The board itself counts as one popup, so two or more mean that something else is open as well.
  return _act && !isPlayRakeAnim && !_isPlayBookAnim && _guideStep == 0 && !IsScrolling &&
         UIManager::Instance()->getPopupCount() < 2;
}

bool MergeMainPopupController::isMoveDue() const {
  const MergePlay& play = _act->board();
  // Digging asks the board whether it can move up. Other kinds compare the first enabled row with
  // the one shown: with 7 columns, a range starting at cell 14 begins at row 2, so a move is due
  // while `_firstRow` is 0.
  return _act->config().play_type == eMergePlayType::Dig ? play.CanMoveUp() || play.CanForceMoveUp()
                                                         : rowOf(play.GetCurItemListEnabledRange().start) != _firstRow;
}

void MergeMainPopupController::refreshBlockScrollView(bool isAnim) {
  if (!isAnim) return moveWindow(false);
  after(this, 0, [this] {  // when all that belongs to this change has been told
    if (IsTouching()) return quietDown();
    if (CanScroll()) return moveWindow(true);
    // At rest but unable to scroll means that new items are still on their way, so they are waited
    // for.
    if (isAtRest() && isMoveDue()) letAllLand();
  });
}

/// Whoever goes on emptying the bag would hold up the board for as long: nothing more sets off until it is quiet.
void MergeMainPopupController::letAllLand() {
  if (!_letAllLand.isRunning()) _letAllLand = run(this, quietly(until([this] { return _newItemCount == 0; })));
}

void MergeMainPopupController::moveWindow(bool isAnim) {
  // Copied before anything moves or is packed, because `packWhatLeft()` needs to know which item
  // lay in a cell that may be empty afterwards.
  const std::vector<MergeItemPointer> before = _act->model->itemList;
  const int lastRow = _firstRow;
  if (_act->config().play_type == eMergePlayType::Dig) _act->MoveUp();
  _firstRow = rowOf(_act->board().GetCurItemListEnabledRange().start);
  if (!isAnim) {
    content_block->setAnchoredPosition({content_block->anchoredPosition().x, CellSize * float(_firstRow)});
    packWhatLeft(before, {});
    return showRowsInWindow(false);
  }
  if (_firstRow == lastRow) return;
  stopAllRemind();
  // Must run before `packWhatLeft()`, which forgets the leaving views; after that `views()` would
  // miss them and they could not be switched on.
  showRowsInWindow(true);
  packWhatLeft(before, lastRow);
  run(this, slideWindow(_firstRow - lastRow));
}

namespace {
/// However many rows pass, nobody waits for longer than two seconds.
double secondsARow(int rows) { return std::min(1.0, 2.0 / std::abs(rows)); }
}  // namespace

// One row takes 1 second; four rows take half a second each, 2 in all. `rows` may be negative,
// which slides the other way.
Routine MergeMainPopupController::slideWindow(int rows) {
  constexpr double Before = 1.2;
  TouchLock lock;
  // Makes `isAtRest()` false, so a refresh during the slide can't start a second one.
  IsScrolling = true;
  co_await seconds(Before);
  const double time = secondsARow(rows) * std::abs(rows);
  // The two children shake while their parent `content_block` slides, so the two movements don't
  // write to the same position.
  for (const Ref<Object>& part : {node_block_bg, node_item}) shakePosition(part, time, {2, 2, 0}, 20, 0, false);
  co_await moveLocalY(content_block, CellSize * float(rows), time).relative().ease(sineInOut);
  // Cleared before `onWindowMoved()`, so that this slide no longer keeps `CanScroll()` false when
  // that runs.
  IsScrolling = false;
  showRowsInWindow(false);
  onWindowMoved();
}

/// What can be moved and is out of reach now goes into the bag; in a movement the rows at the edge go first.
void MergeMainPopupController::packWhatLeft(const std::vector<MergeItemPointer>& before, std::optional<int> firstRow) {
  const int shownRows = _act->board().GetCurItemListEnabledRange().count / _act->board().GetCol();
  for (int cell : _act->packWhatLeftTheWindow()) {
    Ref<MergeOneItem> view = viewOf(before[size_t(cell)]);
    if (!view) continue;
    // Without an old first row there is no movement to keep time with, so the view goes straight
    // back to the pool.
    if (!firstRow) {
      releaseMergeItem(*view);
      continue;
    }
    const bool goesDown = _act->config().play_type == eMergePlayType::Dig;
    // Digging counts from the old top row, other kinds from the old bottom one. With first row 3
    // and 5 rows shown the bottom is row 7, so an item in row 6 is 1 row away; in a slide of 2
    // rows it sets off after 1 second.
    const int rowsFromEdge = goesDown ? rowOf(cell) - *firstRow : *firstRow + shownRows - 1 - rowOf(cell);
    // Forgotten but not released: the view still has to fly to the bag and must not be reused from
    // the pool meanwhile.
    forget(*view);
    view->PlayMovePackageAnim(package->object().position(),
                              secondsARow(_firstRow - *firstRow) * std::max(rowsFromEdge, 0));
  }
}

/// At rest only the rows in the window exist, so that tall things may reach over its edge; on the way it cuts them.
void MergeMainPopupController::showRowsInWindow(bool all) {
  const MergePlay::Range range = _act->board().GetCurItemListEnabledRange();
  node_window->get<RectangleMask>()->setEnabled(all);
  // A row is judged by its first cell, so the enabled range is expected to consist of whole rows.
  for (size_t row = 0; row < node_block_bg->children().size(); ++row)
    node_block_bg->child(row)->setActive(all || range.holds(int(row) * _act->board().GetCol()));
  for (const Ref<MergeOneItem>& view : views()) view->object().setActive(all || range.holds(view->index()));
}
