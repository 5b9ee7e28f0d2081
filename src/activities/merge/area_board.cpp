/*
 * This is a merge board on which part of the cells is closed: leaves cover them, and one lock
 * hangs on what opens next. The total level of the strip decides when the lock opens, and
 * onBoardQuiet() is where that and the other news of the board are shown, one at a time. The model
 * holds what lasts: the status of the areas, the index of the next lock, and in paramInt a bit for
 * each hint already given. The longer shows raise IsScrolling while they run and lower it before
 * they call quietDown(). Pieces may also fly to the two generators instead of the board.
 */
#include "activities/merge/area_board.h"

#include "activities/activity_entrance.h"
#include "assets/locale_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_params.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/tips.h"

// --- leaves ---

const MergeOneAreaVo& MergeOneArea::vo() const { return _board->activity().model->areaList[size_t(_index)]; }

// The index is both the cell on the board and the place in areaList, which vo() reads by it, so
// the list has to be in the order of the cells.
void MergeOneArea::init(MergeMainPopupController& board, int index) {
  _board = &board, _index = index;
  object().setLocalPosition(board.cellPosition(index));
  refreshUI();
}

void MergeOneArea::refreshUI() {
  const eMergeAreaStatus status = vo().status;
  if (status != eMergeAreaStatus::Unlock)
    return img_area->setSprite(
        _board->activity().getActivityAtlas()->find(format("merge_area_status_{0}", int(status))));
  // Leaves outside the window are inactive already and go without a burst. If they are active but
  // something above them is hidden, they are switched off without it too.
  if (!object().isActive()) return;
  if (object().isActiveInTree())
    EffectManager::Instance()->showParticleEffect(Effect_AreaBreak, object().parent(), object().position(), 2, true);
  object().setActive(false);
}

void MergeOneArea::onClickArea() {
  // Locked marks the leaves that open next, and a tap on them says what is missing. With another
  // status the tap has no answer.
  if (vo().status == eMergeAreaStatus::Locked)
    TipsController::showBlackTips(LocaleManager::L("merge_gen_area_unlock_tips"));
}

// --- the strip ---

void MergeOneProcessImgSubArea::setStatus(int reachedLevel) {
  MergeOneProcessImg::setStatus(reachedLevel);
  // The key hangs on one step of the strip, the one that opens the next area, and only until that
  // level is reached.
  showKeyBubble(reachedLevel < _level && _level == _keyLevel);
}

void MergeOneProcessImgSubArea::playKeyBubbleHideAnim(const Ref<Object>& target, std::function<void()> callback) {
  // The callback is run on this path too, because showOpenAreas() waits for it before it goes on.
  if (!target || !rect_stage_key || !node_stage_bubble->isActive()) return callback();
  auto board = MergeMainPopupController::current();
  // What flies is a copy on the board's air layer. Size, picture and position are taken from the
  // key in the bubble before the bubble is hidden.
  Ref<Object> key = &world().create("key", &board->air());
  key->setAnchoring({.size = rect_stage_key->size()});
  key->add<Image>().setSprite(rect_stage_key->get<Image>()->sprite());
  key->setPosition(rect_stage_key->position());
  showKeyBubble(false);
  AudioManager::Instance().playEffectSound(AudioNames::merge_key_fly);
  // The key grows to 3 in 0.7 seconds, then flies for 0.6 while it shrinks to 1.6. It is destroyed
  // after 1.3 seconds in all, just before the callback.
  sequence(board)
      .append(scale(key, 3, 0.7).ease(backOut))
      .append(moveInArc(key, target->position(), 0.8f, 0.6).ease(sineIn))
      .join(scale(key, 1.6f, 0.6))
      .onEnd([key, callback = std::move(callback)] {
        destroy(key);
        callback();
      });
}

int MergeScrollProcessSubArea::getCurAreaUnlockLevel() const {
  const std::vector<int>& aims = _act->config().area_unlock_aim;
  const size_t next = size_t(_act->model->areaLockIndex);
  // 0 means that no area is left to open; isMoveDue() tests for it, as otherwise any total level
  // would count as enough.
  return next < aims.size() ? MergeItemId(aims[next]).level : 0;
}

void MergeScrollProcessSubArea::initAllImgLevel() {
  MergeScrollProcess::initAllImgLevel();
  refreshKeyLevel();
}

void MergeScrollProcessSubArea::refreshKeyLevel() {
  // The cast is to a reference and throws on any other kind of image, so this strip must be built
  // from MergeOneProcessImgSubArea.
  for (const Ref<MergeOneProcessImg>& image : _images)
    dynamic_cast<MergeOneProcessImgSubArea&>(*image).setKeyLevel(getCurAreaUnlockLevel());
}

// --- the garden ---

void MergeMainPopupSubArea::created() {
  constexpr int EndOfTheLines = 9;
  MergeMainPopupController::created();
  maxLevelText = EndOfTheLines;
}

void MergeMainPopupSubArea::initBlocks() {
  // Must come before the loop below, which makes leaves for closed cells only: what is opened here
  // gets none.
  _act->openReachedAreas();  // what a board that was closed too early has not shown
  MergeMainPopupController::initBlocks();
  mergeCreator1->init(*_act);
  mergeCreator2->init(*_act);
  if (Ref<ActivityEntranceBase> parcels =
          ActivityEntranceBase::createSubEntrance(_act->getSubActivityResPath(), *node_multitier))
    parcels->init(&*_act);
  for (const MergeOneAreaVo& area : _act->model->areaList) {
    if (area.status == eMergeAreaStatus::Unlock) continue;
    auto* leaves = instantiate(*Prefab_MergeOneArea, &*node_area).get<MergeOneArea>();
    leaves->init(*this, area.index);
    _areas.push_back(leaves);
  }
  showNextLock();
}

/// Four closed cells have room for a lock: those nearest to the middle of what opens next. What is open stays in sight.
std::optional<glm::vec3> MergeMainPopupSubArea::placeForLock() const {
  glm::vec3 middle{0};
  std::vector<int> next;
  for (const MergeOneAreaVo& area : _act->model->areaList) {
    // The sum of the positions becomes their mean below, and the lock is to hang as near to it as
    // it can.
    if (area.status == eMergeAreaStatus::Locked) next.push_back(area.index), middle += cellPosition(area.index);
  }
  if (next.empty()) return {};
  middle /= float(next.size());
  const int columns = _act->board().GetCol();
  std::optional<glm::vec3> nearest;
  for (int cell : next) {
    // The cell is the upper left of a square of four. On a board of 7 columns cell 9 gives 9, 10,
    // 16 and 17, and the lock hangs halfway between 9 and 17. Just the first must open next; the
    // other three need only be closed.
    const int square[] = {cell, cell + 1, cell + columns, cell + columns + 1};
    // The last column is left out because cell + 1 would be in the next row: with 7 columns, 6
    // would be joined with 7. Below the last row isClosed() answers false, so no test for that is
    // needed.
    if (columnOf(cell) + 1 == columns || !std::ranges::all_of(square, [&](int i) { return isClosed(i); })) continue;
    const glm::vec3 place = (cellPosition(cell) + cellPosition(square[3])) / 2.0f;
    if (!nearest || glm::distance(place, middle) < glm::distance(*nearest, middle)) nearest = place;
  }
  // Where no square of four is closed, the lock goes on a single cell from the middle of the list.
  return nearest ? nearest : cellPosition(next[next.size() / 2]);
}

/// One lock hangs on what opens next, with a picture of what opens it.
void MergeMainPopupSubArea::showNextLock() {
  _lock = nullptr;  // the last one falls by itself
  const std::optional<glm::vec3> place = placeForLock();
  if (!place) return;
  Object& lock = instantiate(*Prefab_MergeAreaLock, &*node_area_lock);
  lock.setLocalPosition(*place);
  // As long as areas are Locked, area_unlock_aim must have an entry for the current index; at()
  // throws if it has none.
  const int opener = _act->config().area_unlock_aim.at(size_t(_act->model->areaLockIndex));
  lock.findDeep("key")->get<Image>()->setSprite(_act->getActivityAtlas()->find(format("merge_item_{0}_small", opener)));
  _lock = lock.get<MergeAreaLock>();
  _lockLevel = MergeItemId(opener).level;
  // y falls from row to row, hence the minus. A place at -2.4 times CellSize is in row 2.
  _lockRow = int(-place->y / CellSize);
  // The new lock may lie outside the window and is hidden then, unless all rows are being shown
  // during a show.
  showRowsInWindow(IsScrolling);
}

bool MergeMainPopupSubArea::isClosed(int cell) const {
  const std::vector<MergeOneAreaVo>& areas = _act->model->areaList;
  // Cells beyond the list count as not closed, so callers may ask for neighbours past the edge.
  return size_t(cell) < areas.size() && areas[size_t(cell)].status != eMergeAreaStatus::Unlock;
}

void MergeMainPopupSubArea::showRowsInWindow(bool all) {
  MergeMainPopupController::showRowsInWindow(all);
  const MergePlay::Range range = _act->board().GetCurItemListEnabledRange();
  auto isShown = [&](int cell) { return all || range.holds(cell); };
  for (const Ref<MergeOneArea>& leaves : _areas) leaves->object().setActive(isShown(leaves->index()));
  // The lock spans two rows but goes by one of them, tested by its first cell: row 3 of 7 columns
  // is cell 21.
  if (_lock) _lock->object().setActive(isShown(_lockRow * _act->board().GetCol()));
}

// --- what a new height clears ---

void MergeMainPopupSubArea::onBoardQuiet() {
  mergeCreator1->refreshUI(true);  // the main line may have brought its switch
  // The order is one of rank: opening an area, then the sign for the switch, then its hint, and
  // last what the base has to show. The first that starts a show returns, and since the show ends
  // with quietDown() the rest can have its turn later.
  if (CanScroll() && _lock && strip().getTotalLevel() >= _lockLevel) {
    _act->openReachedAreas();  // saved before it is seen: the window may have to move there
    if (_lock->object().isActiveInTree()) return void(run(this, showOpenAreas()));
  }
  const bool hasSign = _act->model->paramInt & RatioSign;
  if (CanScroll() && !hasSign && strip().getTotalLevel() >= mergeCreator1->showRatio_x4)
    return void(run(this, showRatioSign()));
  if (CanScroll() && mergeCreator1->node_ratio->isActive())
    tellOnce(Ratio, 8, mergeCreator1->node_ratio, [this] { mergeCreator1->onClickRatio(); });
  MergeMainPopupController::onBoardQuiet();
}

/// A lock out of sight hangs there until the player sees it fall, though its area is open: then the next one counts.
bool MergeMainPopupSubArea::isMoveDue() const {
  const int opener = _lock && _lock->object().isActiveInTree() ? _lockLevel : strip().getCurAreaUnlockLevel();
  // An opener of 0 means that nothing is left to open, and then the base alone decides.
  return (opener > 0 && strip().getTotalLevel() >= opener) || MergeMainPopupController::isMoveDue();
}

/// A key flies into the lock, which falls, and the leaves go.
Routine MergeMainPopupSubArea::showOpenAreas() {
  // While this is set, showNextLock() shows all rows, not just those in the window; the window is
  // narrowed again at the end.
  IsScrolling = true;
  stopAllRemind();
  // Shared with the callback, so the flag still exists for the key's landing even if this routine
  // is gone by then.
  auto arrived = std::make_shared<bool>(false);
  // Level 1 is the first image, hence the minus one. _lockLevel still belongs to the old lock
  // here; showNextLock() will overwrite it.
  node_progress->images().at(size_t(_lockLevel - 1))->playKeyBubbleHideAnim(&_lock->object(), [arrived] {
    *arrived = true;
  });
  co_await until([arrived] { return *arrived; });
  AudioManager::Instance().playEffectSound(AudioNames::merge_grass_disappear);
  _lock->setVisible(false, object());
  for (const Ref<MergeOneArea>& leaves : _areas) leaves->refreshUI();
  // Opened leaves must burst first and then leave the list before showNextLock(): it calls
  // showRowsInWindow(), which would switch on again whatever is still listed.
  std::erase_if(_areas, [this](const Ref<MergeOneArea>& leaves) { return !isClosed(leaves->index()); });
  showNextLock();
  strip().refreshKeyLevel();
  strip().refreshProgress(false);
  co_await seconds(1);
  PlayBookFloatAnims();
  IsScrolling = false;
  showRowsInWindow(false);
  quietDown();
}

/// A tap may cost four charges from now on: the sign of that flies to the switch.
Routine MergeMainPopupSubArea::showRatioSign() {
  IsScrolling = true;
  stopAllRemind();
  // Noted before the flight, so that the sign does not come a second time if the board is closed
  // during it.
  _act->model->paramInt = _act->model->paramInt | RatioSign;
  auto* sign = instantiate(*Prefab_MergeCreator1Ratio, &air()).get<MergeCreator1Ratio>();
  sign->node_target = mergeCreator1->node_ratio;
  sign->playMove({});
  // The sign is gone when its flight is over, and a Ref to it then tests as false.
  co_await until([sign = Ref(sign)] { return !sign; });
  IsScrolling = false;
  quietDown();
}

// --- keys for the generators ---

void MergeMainPopupSubArea::onCreateNewItem(const MergeCreateNewItemEvent& news) {
  enum Destination { Board = 0, Pots = 1, HiveItself = 2 };
  constexpr double Turn = 0.1;
  if (!_act || news.to == Board) return MergeMainPopupController::onCreateNewItem(news);
  const bool isForHive = news.to == HiveItself;
  const Object& generator = isForHive ? mergeCreator2->object() : mergeCreator1->object();
  double delay = 0;
  for (int id : news.addPackageItemIdList) {
    // The pieces leave one after another, the first after 0.1 seconds, the next after 0.2. Each
    // one calls keyArrived() as it lands; tellOnce() keeps the hint from being repeated.
    createTempItemAndMove(id, getBlockPosWithIndex(news.sourceBlockIndex), generator.position(), delay += Turn,
                          [this, isForHive] { keyArrived(isForHive); });
  }
  if (!isForHive) AudioManager::Instance().playEffectSound(AudioNames::item_generator1_fly);
}

void MergeMainPopupSubArea::keyArrived(bool isForHive) {
  if (isForHive) {
    mergeCreator2->refreshUI();
    return tellOnce(Hive, 6, &mergeCreator2->object(), [this] { mergeCreator2->onClickCreateItem(); });
  }
  mergeCreator1->refreshUI(true);
  tellOnce(
      FirstPot, 7, mergeCreator1->guide_mask, [this] { mergeCreator1->onClickCreateItem(); },
      mergeCreator1->lastOutlet());
}

void MergeMainPopupSubArea::tellOnce(Told what, int text, const Ref<Object>& target, std::function<void()> tapped,
                                     const Ref<Object>& spot) {
  const int told = _act->model->paramInt;
  // The bit is stored only if teach() takes the lesson. One that is turned down stays untold and
  // is offered again the next time.
  if (!(told & what) && teach([&] { return explain(target, text, std::move(tapped), spot); }))
    _act->model->paramInt = told | what;
}

// The arguments are taken by value, since the routine waits for a tap long after tellOnce() has
// returned.
Routine MergeMainPopupSubArea::explain(Ref<Object> target, int text, std::function<void()> tapped, Ref<Object> spot) {
  co_await guide()->askForTap(guideText(text), {0, 0}, target, std::move(tapped), spot);
  endGuide();
}

// --- the parcels ---

void MergeMainPopupSubArea::reduceOneSec() {
  MergeMainPopupController::reduceOneSec();
  // When the offers are finished or their time is up, the arrow goes, and with it the way to
  // unfold them.
  const bool isOver = _act->offers().isMultiActFinish() || _act->offers().getMultiActLeftTime() <= 0;
  if (isOver) node_purchase_arrow->setActive(false);
}

void MergeMainPopupSubArea::onClickPurchaseArrow() {
  constexpr float Folded = -77, Open = -222;
  constexpr double Seconds = 0.2;
  // The arrow's scale holds the state: 1 is folded, -1 is open. It is turned at once and not by a
  // tween, so a tap in the middle of the movement still reads the right direction.
  const bool opens = node_purchase_arrow->localScale().x > 0;  // it points where the next tap leads
  // Without this, a quick second tap could be undone by the first: the end of a folding would hide
  // the icon while it is being opened again.
  for (const Ref<Object>& part : {node_multitier, node_purchase_arrow}) killTweens(part);
  node_multitier->setActive(true);
  // The flag serves as the size, 1 or 0. The icon is switched on before this, so that it is seen
  // shrinking, and off only at the end.
  scale(node_multitier, opens, Seconds).onComplete([icon = node_multitier, opens] { icon->setActive(opens); });
  moveLocalX(node_purchase_arrow, opens ? Open : Folded, Seconds);
  node_purchase_arrow->setLocalScale({opens ? -1 : 1, 1, 1});
}

// --- hints ---

bool MergeMainPopupSubArea::checkHandGuideAnim() {
  int cell = -1;
  // The hand points at the second generator only if it has something to give and the board has an
  // empty cell for it. The cell found is not used further.
  if (_act->model->creator2RewardList.empty() || !_act->board().TryGetOneEmptyBlockIndex(cell))
    return MergeMainPopupController::checkHandGuideAnim();
  remindHand->PlayHandAnim(mergeCreator2->object().position(), hintEnds());
  return true;
}

bool MergeMainPopupSubArea::showPackageBubbleAnim() {
  if (MergeMainPopupController::showPackageBubbleAnim()) return true;
  // The first generator is pointed at only if its charges pay for a whole tap at the current cost.
  if (_act->model->creator1RestCount < _act->board().creator1Cost()) return false;
  remindHand->PlayHandAnim(mergeCreator1->lastOutlet()->position(), hintEnds());
  return true;
}

// --- first steps ---

Routine MergeMainPopupSubArea::startGuide() {
  constexpr int Piece = 91, Twin = 84;
  auto pointAt = [](const Ref<Object>& place) {
    UIGuider::Instance().GetOrCreateMaskGuide()->Show(place, UIGuider::MaskType::RoundedRect, {}, false, false);
  };
  co_await quietly(seconds(0.3));
  co_await guide()->say(guideText(1), {0, 0});
  // The tap asked for is a real one: it runs onClickCreateItem(), so the lesson changes the board
  // as play does.
  co_await guide()->askForTap(
      guideText(2), {0, 100}, mergeCreator1->guide_mask, [this] { mergeCreator1->onClickCreateItem(); },
      mergeCreator1->lastOutlet());
  co_await quietly(seconds(0.7));
  co_await guideMove(Piece, Twin, 3);
  co_await quietly(seconds(1));
  // The book's animation has to be over before the masks point at the area and then at the strip.
  co_await quietly(until([this] { return !_isPlayBookAnim; }));
  pointAt(guide_area);
  co_await guide()->say(guideText(4), {0, -240}, MergeGuide::Behind::AsItIs);
  pointAt(guideProgressNode);
  co_await guide()->say(guideText(5), {0, -200}, MergeGuide::Behind::AsItIs);
  endGuide();
}
