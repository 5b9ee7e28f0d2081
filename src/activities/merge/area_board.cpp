#include "activities/merge/area_board.h"
#include "foundation/event_params.h"

#include "assets/locale_manager.h"
#include "engine/object/bind_by_name.h"
#include "engine/time/timers.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/tips.h"

// --- leaves ---

void MergeOneArea::created() { bindByName(*this); }

const MergeOneAreaVo& MergeOneArea::vo() const { return _board->activity().model->areaList[size_t(_index)]; }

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
  if (!object().isActive()) return;
  if (object().isActiveInTree())
    EffectManager::Instance()->showParticleEffect(Effect_AreaBreak, object().parent(), object().position(), 2, true);
  object().setActive(false);
}

void MergeOneArea::onClickArea() {
  if (vo().status == eMergeAreaStatus::Locked)
    TipsController::showBlackTips(LocaleManager::L("merge_gen_area_unlock_tips"));
}

// --- the strip ---

void MergeOneProcessImgSubArea::setStatus(int reachedLevel) {
  MergeOneProcessImg::setStatus(reachedLevel);
  showKeyBubble(reachedLevel < _level && _level == _keyLevel);
}

void MergeOneProcessImgSubArea::playKeyBubbleHideAnim(const Ref<Object>& target, std::function<void()> callback) {
  if (!target || !rect_stage_key || !node_stage_bubble->isActive()) return callback();
  auto board = MergeMainPopupController::current();
  Ref<Object> key = &world().create("key", &board->object());
  key->setAnchoring({.size = rect_stage_key->size()});
  key->add<Image>().setSprite(rect_stage_key->get<Image>()->sprite());
  key->setPosition(rect_stage_key->position());
  showKeyBubble(false);
  AudioManager::Instance().playEffectSound(AudioNames::merge_key_fly);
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
  return next < aims.size() ? MergeItemId(aims[next]).level : 0;
}

void MergeScrollProcessSubArea::initAllImgLevel() {
  MergeScrollProcess::initAllImgLevel();
  refreshKeyLevel();
}

void MergeScrollProcessSubArea::refreshKeyLevel() {
  for (const Ref<MergeOneProcessImg>& image : _images)
    dynamic_cast<MergeOneProcessImgSubArea&>(*image).setKeyLevel(getCurAreaUnlockLevel());
}

// --- the garden ---

void MergeMainPopupSubArea::created() {
  constexpr int EndOfTheLines = 9;
  MergeMainPopupController::created();
  bindByName(*this);
  maxLevelText = EndOfTheLines;
}

void MergeMainPopupSubArea::initBlocks() {
  _act->openReachedAreas();  // what a board that was closed too early has not shown
  MergeMainPopupController::initBlocks();
  mergeCreator1->init(*_act);
  mergeCreator2->init(*_act);
  for (const MergeOneAreaVo& area : _act->model->areaList) {
    if (area.status == eMergeAreaStatus::Unlock) continue;
    auto* leaves = instantiate(*Prefab_MergeOneArea, &*node_area).get<MergeOneArea>();
    leaves->init(*this, area.index);
    _areas.push_back(leaves);
  }
  showNextLock();
}

/// One lock hangs in the middle of what opens next, with a picture of what opens it.
void MergeMainPopupSubArea::showNextLock() {
  const std::vector<int>& aims = _act->config().area_unlock_aim;
  const size_t next = size_t(_act->model->areaLockIndex);
  if (next >= aims.size()) return;
  glm::vec3 middle{0};
  int cells = 0;
  for (const MergeOneAreaVo& area : _act->model->areaList) {
    if (area.status == eMergeAreaStatus::Locked) middle += cellPosition(area.index), ++cells;
  }
  if (cells == 0) return;
  middle /= float(cells);
  Object& lock = instantiate(*Prefab_MergeAreaLock, &*node_area_lock);
  lock.setLocalPosition(middle);
  const int level = MergeItemId(aims[next]).level;
  lock.findDeep("key")->get<Image>()->setSprite(
      _act->getActivityAtlas()->find(format("merge_item_{0}_small", 100 + level)));
  _lock = lock.get<MergeAreaLock>();
  _lockRow = int(-middle.y / CellSize);
  showRowsInWindow(IsScrolling);
}

void MergeMainPopupSubArea::showRowsInWindow(bool all) {
  MergeMainPopupController::showRowsInWindow(all);
  const MergePlay::Range range = _act->board().GetCurItemListEnabledRange();
  auto isShown = [&](int cell) { return all || range.holds(cell); };
  for (const Ref<MergeOneArea>& leaves : _areas) {
    const bool isClosed = _act->model->areaList[size_t(leaves->index())].status != eMergeAreaStatus::Unlock;
    leaves->object().setActive(isClosed && isShown(leaves->index()));
  }
  if (_lock) _lock->object().setActive(isShown(_lockRow * _act->board().GetCol()));
}

// --- what a new height clears ---

void MergeMainPopupSubArea::onBoardQuiet() {
  const int level = strip().getCurAreaUnlockLevel();
  if (level == 0 || strip().getTotalLevel() < level) return MergeMainPopupController::onBoardQuiet();
  if (CanScroll()) run(this, openAreas(level));
}

/// The garden is open at once; then it is seen: a key flies into the lock, which falls, and the leaves go.
Routine MergeMainPopupSubArea::openAreas(int level) {
  IsScrolling = true;
  stopAllRemind();
  Ref<MergeAreaLock> lock = _lock;
  _act->openReachedAreas();
  auto arrived = std::make_shared<bool>(false);
  node_progress->images().at(size_t(level - 1))->playKeyBubbleHideAnim(lock ? &lock->object() : nullptr, [arrived] {
    *arrived = true;
  });
  co_await until([arrived] { return *arrived; });
  AudioManager::Instance().playEffectSound(AudioNames::merge_grass_disappear);
  if (lock) lock->setVisible(false, object());
  for (const Ref<MergeOneArea>& leaves : _areas) leaves->refreshUI();
  showNextLock();
  strip().refreshKeyLevel();
  strip().refreshProgress(false);
  co_await seconds(1);
  PlayBookFloatAnims();
  if (strip().getTotalLevel() >= mergeCreator1->showRatio_x4 && tellOnce(RatioSign)) {
    auto* sign = instantiate(*Prefab_MergeCreator1Ratio, &object()).get<MergeCreator1Ratio>();
    sign->node_target = mergeCreator1->node_ratio;
    auto landed = std::make_shared<bool>(false);
    sign->playMove([landed] { *landed = true; });
    co_await until([landed] { return *landed; });
  }
  mergeCreator1->refreshUI(true);
  IsScrolling = false;
  refreshBlockScrollView(true);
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
    createTempItemAndMove(id, getBlockPosWithIndex(news.sourceBlockIndex), generator.position(), delay += Turn,
                          [this, isForHive] { keyArrived(isForHive); });
  }
  if (!isForHive) AudioManager::Instance().playEffectSound(AudioNames::item_generator1_fly);
}

void MergeMainPopupSubArea::keyArrived(bool isForHive) {
  constexpr int WithTwoPots = 2, WithThreePots = 3;
  if (isForHive) {
    mergeCreator2->refreshUI();
    if (tellOnce(Hive)) run(this, explain(&mergeCreator2->object(), 6, [this] { mergeCreator2->onClickCreateItem(); }));
    return;
  }
  mergeCreator1->refreshUI(true);
  const int pots = _act->model->creator1Level;
  if (pots == WithThreePots && mergeCreator1->node_ratio->isActive() && tellOnce(Ratio))
    run(this, explain(mergeCreator1->node_ratio, 8, [this] { mergeCreator1->onClickRatio(); }));
  if (pots == WithTwoPots && tellOnce(FirstPot))
    run(this, explain(mergeCreator1->guide_mask, 7, [this] { mergeCreator1->onClickCreateItem(); }));
}

bool MergeMainPopupSubArea::tellOnce(Told what) {
  const int told = _act->model->paramInt;
  if (told & what) return false;
  _act->model->paramInt = told | what;
  return true;
}

Routine MergeMainPopupSubArea::explain(Ref<Object> target, int text, std::function<void()> tapped) {
  if (_guideStep > 0) co_return;
  _guideStep = 1;
  co_await guide()->askForTap(guideText(text), {0, 0}, target);
  endGuide();
  tapped();
}

// --- hints ---

bool MergeMainPopupSubArea::checkHandGuideAnim() {
  int cell = -1;
  if (_act->model->creator2RewardList.empty() || !_act->board().TryGetOneEmptyBlockIndex(cell))
    return MergeMainPopupController::checkHandGuideAnim();
  remindHand->PlayHandAnim(mergeCreator2->object().position(), hintEnds());
  return true;
}

bool MergeMainPopupSubArea::showPackageBubbleAnim() {
  if (MergeMainPopupController::showPackageBubbleAnim()) return true;
  if (_act->model->creator1RestCount < _act->board().creator1Cost()) return false;
  remindHand->PlayHandAnim(mergeCreator1->guide_mask->position(), hintEnds());
  return true;
}

// --- first steps ---

Routine MergeMainPopupSubArea::startGuide() {
  constexpr int Piece = 91, Twin = 84;
  auto pointAt = [](const Ref<Object>& place) {
    UIGuider::Instance().GetOrCreateMaskGuide()->Show(place, UIGuider::MaskType::RoundedRect, {}, false, false);
  };
  _guideStep = 1;
  co_await seconds(0.3);
  co_await guide()->say(guideText(1), {0, 0});
  co_await guide()->askForTap(guideText(2), {0, 100}, mergeCreator1->guide_mask);
  mergeCreator1->onClickCreateItem();
  co_await seconds(0.7);
  co_await guideMove(Piece, Twin, 3);
  co_await seconds(1);
  pointAt(guide_area);
  co_await guide()->say(guideText(4), {0, -240}, MergeGuide::Behind::AsItIs);
  pointAt(guideProgressNode);
  co_await guide()->say(guideText(5), {0, -200}, MergeGuide::Behind::AsItIs);
  endGuide();
}
