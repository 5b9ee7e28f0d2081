// What comes flying on a merge board: new things to their cells, what found no place to the bag, first finds to the
// album, coins to the bar.

#include "activities/merge/board_popup.h"
#include "activities/merge/merge_popups.h"
#include "assets/locale_manager.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/logging.h"
#include "ui/core/audio_manager.h"
#include "ui/core/ui_manager.h"

// --- new things ---

void MergeMainPopupController::onCreateNewItem(const MergeCreateNewItemEvent& news) {
  constexpr double UntilTheSandFlies = 0.25, UntilTheMergeIsSeen = 0.3;
  if (!_act) return;
  ResetTouchingThreshold = true;
  const auto from = eMergeItemSource(news.from);
  const bool isDug = from == eMergeItemSource::Dig;
  const bool fromCell = news.sourceBlockIndex >= 0;
  if (fromCell || news.sourceVec != glm::vec2(0)) {
    const glm::vec3 start = fromCell ? getBlockPosWithIndex(news.sourceBlockIndex) : glm::vec3(news.sourceVec, 0);
    for (int id : news.addPackageItemIdList)
      createTempItemAndMove(id, start, package->object().position(), isDug ? UntilTheSandFlies : 0);
  }
  for (int cell : news.newBlockList) {
    const MergeItemPointer item = _act->board().GetVoWithIndex(cell);
    if (!isDug) {
      addItem(item, news);
      continue;
    }
    ++_newItemCount, ++_newItemCountFromDig;  // already under way, though nobody sees it yet
    after(this, UntilTheSandFlies, [this, item, news] {
      --_newItemCount, --_newItemCountFromDig;
      addItem(item, news);
      if (_newItemCount == 0) quietDown();
    });
  }
  if (from == eMergeItemSource::Merge)
    after(this, UntilTheMergeIsSeen, [] { AudioManager::Instance().playEffectSound(AudioNames::item_gen); });
}

/// Wherever it lies by now: something may have been dropped on its cell before it was seen.
void MergeMainPopupController::addItem(const MergeItemPointer& item, const MergeCreateNewItemEvent& news) {
  if (_act->board().GetBlockIndex(item) < 0 || viewOf(item)) return;
  MergeOneItem* view = showItem(item);
  const bool fromCell = news.sourceBlockIndex >= 0;
  if (!fromCell && news.sourceVec == glm::vec2(0)) return;
  const bool isDug = eMergeItemSource(news.from) == eMergeItemSource::Dig;
  ++_newItemCount, _newItemCountFromDig += isDug;
  const double delay = eMergeItemSource(news.from) == eMergeItemSource::Merge ? 0.2 : 0;  // until the two have met
  view->flyFrom(fromCell ? getBlockPosWithIndex(news.sourceBlockIndex) : glm::vec3(news.sourceVec, 0), delay,
                [self = Ref(this), isDug] {
                  if (self) self->landed(isDug);
                });
}

void MergeMainPopupController::landed(bool isDug) {
  --_newItemCount, _newItemCountFromDig -= isDug;
  PlayBookFloatAnims();  // before the board is quiet: a new height is celebrated first
  if (_newItemCount == 0) quietDown();
}

void MergeMainPopupController::onItemLevelUp() {
  EventManager::Instance().TriggerEvent(EventKeys::MergeItemLevelUpEvent);
  PlayBookFloatAnims();
  DeviceHelper::Instance()->mediumVibrate();
  if (_isPlayBookAnim) return;  // it goes on when the album has its new piece
  if (node_progress) node_progress->refreshProgress(true);
  quietDown();
}

void MergeMainPopupController::setRaking(bool raking) {
  isPlayRakeAnim = raking;
  if (!raking) quietDown();
}

void MergeMainPopupController::quietDown() {
  if (isClosing()) return;
  if (!IsTouching()) {
    if (!std::exchange(_isFindNew, false) || !checkNewItemRewardShow()) onBoardQuiet();  // else when that popup is gone
  } else if (!_waitForTheHand.isRunning()) {
    _waitForTheHand = run(this, waitForTheHand());
  }
}

/// What the hand lets go is seen first. One that never rests is not waited for: the board moves between two moves.
Routine MergeMainPopupController::waitForTheHand() {
  constexpr double UntilAMergeIsSeen = 0.45;
  const auto isFree = [this] { return !IsTouching(); };
  co_await until(isFree);
  co_await seconds(UntilAMergeIsSeen);
  co_await until(isFree);
  PlayBookFloatAnims();  // before the board is quiet: a new height is celebrated first
  quietDown();
}

void MergeMainPopupController::onFreezeToFree() {
  after(this, 0.3, [this] { PlayBookFloatAnims(); });
}

/// A picture that winds up and flies, and is gone when it arrives.
void MergeMainPopupController::createTempItemAndMove(int itemId, glm::vec3 from, glm::vec3 to, double delay,
                                                     std::function<void()> arrived) {
  Ref<Object> picture = &world().create("flying", &air());
  picture->setAnchoring({.size = glm::vec2(1.2f * CellSize)});
  picture->add<Image>().setSprite(pictureOf(itemId));
  picture->setPosition(from);
  picture->setLocalScale(0);
  sequence(this)
      .wait(delay)
      .append(scale(picture, 1.15f, 0.16).ease(backOut))
      .append(turnLocal(picture, {0, 0, 10}, 0.12))
      .append(turnLocal(picture, {0, 0, -6}, 0.1))
      .append(turnLocal(picture, {0, 0, 0}, 0.06))
      .append(moveInArc(picture, to, 0.6f, 0.5).ease(sineIn))
      .join(scale(picture, 0.6f, 0.5).ease(quadIn))
      .onComplete([picture, arrived = std::move(arrived)] {
        destroy(picture);
        if (arrived) arrived();
      });
}

// --- the album ---

void MergeMainPopupController::refreshChart() {
  const auto& pages = _act->config().chartCfg;
  int total = 0, found = 0, claimed = 0;
  for (size_t i = 0; i + 1 < pages.size(); ++i) {
    total += int(pages[i].items.size());
    found += int(std::ranges::count_if(pages[i].items, [&](int id) { return _act->board().IsUnlockItemId(id); }));
    claimed += _act->model->getChartItem(pages[i].id).Count();
  }
  chartLabel->setText(format("{0}/{1}", claimed, total));
  chartMark->setActive(claimed < found);
}

void MergeMainPopupController::onRefreshChartRedDot(const MergeGetNewItemEvent& news) {
  if (!_act) return;
  refreshChart();
  const MergeItemPointer item = _act->board().GetVoWithIndex(news.index);
  if (!item) return;
  _act->sendMergeNewItemEvent(news.itemId);
  const bool isCollected = _act->isInChart(news.itemId) && item->type != eMergeItemType::Dig;
  if (item->isUsed || !isCollected || news.from == eMergeItemSource::Dig || news.itemId == MergeMainLine) return;
  _bookFloatAnimList.push_back([this, item, id = news.itemId, cell = news.index] {
    const int now = _act->board().GetBlockIndex(item);
    flyToBook(id, getBlockPosWithIndex(now < 0 ? cell : now));
  });
}

void MergeMainPopupController::PlayBookFloatAnims() {
  for (const auto& flight : std::exchange(_bookFloatAnimList, {})) flight();
}

void MergeMainPopupController::flyToBook(int itemId, glm::vec3 from) {
  _isPlayBookAnim = true;
  createTempItemAndMove(itemId, from, img_book->position(), 0.1, [this, itemId] {
    if (node_progress) node_progress->refreshProgress(true);
    if (MergeItemId(itemId).variety == 1) AudioManager::Instance().playEffectSound(AudioNames::merge_item_new);
    if (anim_book) return anim_book->play("bookcollect", [this] { OnBookAnimComplete(); });
    OnBookAnimComplete();
  });
}

void MergeMainPopupController::OnBookAnimComplete() {
  _isPlayBookAnim = false;
  _isFindNew = true;
  quietDown();
}

void MergeMainPopupController::onPopupCount(const UIPopupCountChangedEvent& change) {
  showLessonInFront();
  const bool heroMaySpeak = UIManager::Instance()->ExistsUI<MergeGetNewItemController>();  // then it goes on there
  if (_act && !isClosing() && change.count == 1 && !heroMaySpeak) quietDown();
}
void MergeMainPopupController::onBoardQuiet() { refreshBlockScrollView(true); }

// --- a new highest level is celebrated ---

bool MergeMainPopupController::checkNewItemRewardShow() {
  constexpr int FirstCelebrated = 6, SecondLine = 201;
  MergeActivityModel& model = *_act->model;
  auto celebrate = [&](int firstId, int level, int text) {
    const bool isLast = level >= _act->board().getMaxLevelWithItemId(firstId);
    const std::string path = "UI/" + _act->getActivityRootPath() + "/MergeNewItemPopup";
    MergeGetNewItemController::createAndPopup(path, pictureOf(firstId + level - 1), [self = Ref(this), isLast, text] {
      if (!self || self->isClosing()) return;
      if (isLast) self->teach([self, text] { return self->showMaxLevelDialog(text); });
      self->quietDown();  // unless the hero speaks: then when he is done
    });
  };
  const int level = _act->board().GetTotalLevelWithItemId(MergeMainLine);
  if (level >= FirstCelebrated && model.item1GLv < level) {
    model.item1GLv = level;
    celebrate(MergeMainLine, level, maxLevelText);
    return true;
  }
  const int second = _act->board().GetTotalLevelWithItemId(SecondLine);
  const bool isNew = second >= _act->board().getMaxLevelWithItemId(SecondLine) && model.item2GLv < second;
  if (!isNew || _act->config().play_type == eMergePlayType::Dig) return false;
  model.item2GLv = second;
  celebrate(SecondLine, second, maxLevelText + 2);
  return true;
}

/// The hero says two sentences about the end of a line; on the beach there is one.
Routine MergeMainPopupController::showMaxLevelDialog(int text) {
  const bool isShort = _act->config().play_type == eMergePlayType::Dig;
  co_await guide()->say(guideText(text), {0, 0});
  if (!isShort) co_await guide()->say(guideText(text + 1), {0, 0});
  endGuide();
}

// --- coins ---

Ref<Object> MergeMainPopupController::showCoinBar() {
  constexpr double Seconds = 2.5;
  coinController->show();
  coinController->object().setLastSibling();
  _coinShowDt = Seconds;
  return coinController->coinNode;
}
