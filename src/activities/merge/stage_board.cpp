/*
 * Adds halls that open one after another to the merge board: a door item, a strip with a lock, and
 * a board that plays the passage between halls. When the board falls quiet and the next stage has
 * become allowed, the key flies to the door; a tap on the open door brings up the next-stage
 * popup. MergeEnterNextStageEvent then sends the free things into a whirlpool, refreshes the strip
 * and rebuilds the blocks. Door, strip and board read the same curStage, and IsScrolling is held
 * while the board's animations run.
 */
#include "activities/merge/stage_board.h"

#include "activities/merge/merge_popups.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/canvas/fade.h"
#include "foundation/event_manager.h"
#include "ui/core/audio_manager.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/tips.h"

// --- the door ---

void MergeOneItemSubStage::refreshUI() {
  constexpr float DoorSize = 168, Rise = 26;
  // The base goes first, so that the door's size, height and open picture have the last word.
  MergeOneItem::refreshUI();
  if (isDoor()) img_item->object().setSize(glm::vec2(DoorSize));
  img_item->object().setLocalPosition({0, isDoor() ? Rise : 0, 0});
  if (isDoor() && activity().board().isAllowGoNextStage()) img_item->setSprite(openDoor);
}

void MergeOneItemSubStage::resetData() {
  showBubble(false);
  MergeOneItem::resetData();
}

void MergeOneItemSubStage::HandleClickLogic() {
  if (!isDoor()) return MergeOneItem::HandleClickLogic();
  // Taken before Select, because onMergeOneItemSelected closes the bubble and a second tap on the
  // door would then open it again instead of closing it.
  const bool wasShown = bool(_doorBubble);
  Select(true);
  if (activity().board().isAllowGoNextStage()) return MergeNextStagePopup::CreateAndPopup();
  AudioManager::Instance().playEffectSound(AudioNames::merge_door_lock);
  if (activity().model->curStage >= activity().config().stage_amount)  // no key fits: it leads nowhere
    return TipsController::showBlackTips(LocaleManager::L("merge_last_board"));
  showBubble(!wasShown);
  if (!wasShown) TipsController::showBlackTips(LocaleManager::L("merge_need_key"));
}

void MergeOneItemSubStage::onMergeOneItemSelected() {
  MergeOneItem::onMergeOneItemSelected();
  showBubble(false);
}

void MergeOneItemSubStage::showBubble(bool show) {
  if (show == bool(_doorBubble)) return;
  destroy(_doorBubble);
  // Cleared before loading, so a prefab that isn't found leaves no bubble on record and the next
  // call can try again.
  _doorBubble = nullptr;
  auto bubble = show ? ResManager::Instance()->LoadScenePrefab("MergeCastle", "DoorBubble") : nullptr;
  if (!bubble) return;
  _doorBubble = &instantiate(*bubble, &object());
  openBubble(_doorBubble, false);
}

// --- the strip ---

int MergeScrollProcessSubStage::aimLevel() const {
  // Stages count from 1 and the list from 0; at throws if the list has no aim for this stage.
  return MergeItemId(_act->config().list_stage_aim.at(size_t(_act->model->curStage - 1))).level;
}

int MergeScrollProcessSubStage::getLockLevel() const {
  // The key hangs one level before the lock, so at the last stage the lock must be two past the
  // end: with 20 levels it is 22, the key 21, and no picture shows either.
  constexpr int BehindAll = 2;
  const bool isLast = _act->model->curStage >= _act->config().stage_amount;
  return isLast ? getMaxLevel() + BehindAll : aimLevel() + 1;
}

void MergeScrollProcessSubStage::initAllImgLevel() {
  for (size_t i = 0; i < _images.size(); ++i) _images[i]->setLevel(int(i) + 1, getLockLevel(), getLockLevel() - 1);
}

void MergeScrollProcessSubStage::refreshProgress(bool isAnim) {
  if (!isAnim) return MergeScrollProcess::refreshProgress(false);
  // The stage may have changed, so the pictures need the new lock level before they are shown.
  initAllImgLevel();
  const double delay = refreshScroll(true);
  // Levels not reached get setVisible too: those now before the lock drop theirs once the scroll,
  // whose length is the delay, is over.
  for (size_t i = 0; i < _images.size(); ++i)
    _images[i]->setVisible(int(i) < getTotalLevel(), true, getLockLevel(), delay);
  fill(img_progress, float(getTotalLevel() - 1) / float(std::max(getMaxLevel() - 1, 1)), 0.3);
}

double MergeScrollProcessSubStage::refreshScroll(bool isAnim) {
  constexpr double Seconds = 0.5;
  const int last = getLockLevel();
  // Nothing moves when all levels up to the lock fit in the view. The second test also keeps the
  // divisor below above zero.
  if (_displayCount >= last || getMaxLevel() <= _displayCount) return 0;
  // The view ends at this level, and never beyond the lock. With 9 on display, 20 levels, the lock
  // at 14 and level 4 reached, shown is 12 and the position 3/11, which puts level 4 at the left
  // edge.
  const int shown = std::min(getTotalLevel() + _displayCount - 1, last);
  const float position = std::min(float(shown - _displayCount) / float(getMaxLevel() - _displayCount), 1.0f);
  if (isAnim) return scrollTo(scrollRect, position, Seconds), Seconds;
  scrollRect->setPosition(position);
  return 0;
}

/// Nobody looks behind the locks.
void MergeScrollProcessSubStage::OnScrollChanged() {
  if (getLockLevel() >= getMaxLevel()) return;
  const int behind = std::max(getLockLevel() - _displayCount, 0);
  // With the lock at 14, 9 on display and 20 levels, the limit is 5/11, where the lock is the last
  // picture in view.
  const float limit = float(behind) / float(std::max(getMaxLevel() - _displayCount, 1));
  // Setting the position to the limit fails this test next time, so a change raised by it ends
  // here.
  if (scrollRect->position() > limit) scrollRect->setPosition(limit);
}

// --- the hall ---

void MergeMainPopupSubStage::created() {
  MergeMainPopupController::created();
  EventManager::Instance().AddListener(EventKeys::MergeEnterNextStageEvent, this,
                                       &MergeMainPopupSubStage::onEnterNextStageEvent);
}

void MergeMainPopupSubStage::initBlocks() {
  const glm::vec2 size = CellSize * glm::vec2(_act->board().GetCol(), _act->board().GetRow());
  node_window->setSize(size);
  const glm::vec2 walls = size + glm::vec2(48, 52);
  // goThroughTheDoor rebuilds the hall with IsScrolling set, and then the frame grows in step with
  // the fade.
  IsScrolling ? void(resize(frame, walls, 0.4)) : frame->setSize(walls);  // another hall may be higher
  MergeMainPopupController::initBlocks();
  // A hall whose door is open when it is built, or the last one, gets no key flight.
  _isAllowShowKeyAnim = !_act->board().isAllowGoNextStage() && _act->model->curStage < _act->config().stage_amount;
}

Ref<MergeOneItem> MergeMainPopupSubStage::findStageItem() const {
  for (const MergeItemPointer& item : _act->model->itemList) {
    if (item && item->type == eMergeItemType::Stage) return viewOf(item);
  }
  return nullptr;
}

void MergeMainPopupSubStage::onBoardQuiet() {
  MergeMainPopupController::onBoardQuiet();
  if (_isAllowShowKeyAnim && CanScroll() && _act->board().isAllowGoNextStage()) run(this, playKeyAnim());
}

/// The key shows itself and flies into the door.
Routine MergeMainPopupSubStage::playKeyAnim() {
  // Disarmed before the first wait, so another quiet moment doesn't start a second flight.
  _isAllowShowKeyAnim = false;
  Ref<MergeOneItem> door = findStageItem();
  Ref<Object> key = node_stage_key->find("key");
  Ref<Animator> clips = key->get<Animator>();
  // Has to leave before IsScrolling is set, or it would stay set.
  if (!door) co_return;
  IsScrolling = true;
  node_progress->images().at(size_t(strip().aimLevel() - 1))->playKeyBubbleHideAnim(&door->object(), {});
  node_stage_key->setActive(true);
  node_stage_key->setLastSibling();
  const Ref<Image> darkness = node_stage_key->find("dim")->get<Image>();
  fade(darkness, darkness->colour().a, 0.2).from(0.0f);
  door->object().setParent(&*mask_stage_key);  // it stands out from the darkness
  key->setPosition(node_key_start->position());

  const Clip& flight = *clips->find("merge_stage_key1");
  // The times come from the clip's own events, so the movement keeps pace with the clip: events at
  // 0.5 and 1.1 give a flight of 0.6.
  const double toCentre = flight.timeOf("keyEndMoveCenterEvent") - flight.timeOf("keyStartMoveCenterEvent");
  const double toDoor = flight.timeOf("keyEndMoveDoorEvent") - flight.timeOf("keyStartMoveDoorEvent");
  co_await clips->event("keyStartMoveCenterEvent");
  AudioManager::Instance().playEffectSound(AudioNames::merge_key_fly);
  move(key, node_stage_bg->position(), toCentre);
  co_await clips->event("keyStartMoveDoorEvent");
  AudioManager::Instance().playEffectSound(AudioNames::merge_key_unlock_door);
  // The view may have gone during the waits, so the door is tested again here and after the last
  // one.
  if (door) move(key, door->object().position(), toDoor);
  co_await clips->event("keyAnimCompleteEvent");

  node_stage_key->setActive(false);
  IsScrolling = false;
  if (!door) co_return;
  // The door was given another parent for the flight. Its index has not changed, so it is moved to
  // its own cell, and refreshUI then gives it the open picture.
  door->MoveTo(door->index(), false);
  door->refreshUI();
  if (_act->model->curStage == 1) teach([this, door] { return startKeyGuide(&door->img_item->object()); });
}

Routine MergeMainPopupSubStage::startKeyGuide(Ref<Object> door) {
  co_await guide()->askForTap(LocaleManager::L("merge_next_board_guide"), {0, -300}, door,
                              [] { MergeNextStagePopup::CreateAndPopup(); });
  endGuide();
}

/// The event is in the next hall already; here everything is seen to go there.
void MergeMainPopupSubStage::onEnterNextStageEvent() {
  std::vector<Ref<Object>> things;
  for (const Ref<MergeOneItem>& view : views()) {
    const MergeItemPointer item = view->vo();
    // Things that aren't free, and the door itself, stay behind and fade with the hall.
    if (item->status != eMergeItemStatus::Free || item->type == eMergeItemType::Stage) continue;
    things.push_back(&view->object());
    view->object().setParent(&*node_stage_items);
  }
  run(this, goThroughTheDoor(things));
}

// The list is taken by value, because the routine runs on after the caller's vector is gone.
Routine MergeMainPopupSubStage::goThroughTheDoor(std::vector<Ref<Object>> things) {
  constexpr double Whirl = 1.5, Fade = 0.4;
  constexpr const char* Door = "onDoorAnimStatusChanged";
  IsScrolling = true;
  node_stage_door->setActive(true);
  Ref<Animator> clips = node_stage_door->get<Animator>();
  co_await clips->event(Door, "started");
  AudioManager::Instance().playEffectSound(AudioNames::merge_new_board);
  playWhirlpool(things, node_stage_door->position(), Whirl);
  co_await clips->event(Door, "completed");
  node_stage_door->setActive(false);
  // The stage has changed by now, so this refresh drops the locks of the new hall's levels.
  strip().refreshProgress(true);

  Ref<CanvasGroup> hall = content_block->get<CanvasGroup>();
  co_await fadeGroup(hall, 0, Fade);
  // The blocks are swapped while the hall is fully faded out.
  clearBlocks();
  initBlocks();
  co_await fadeGroup(hall, 1, Fade);
  IsScrolling = false;
}

void playWhirlpool(const std::vector<Ref<Object>>& things, glm::vec3 centre, double seconds) {
  constexpr double Each = 1;
  constexpr float Turn = glm::two_pi<float>(), Smallest = 0.3f;
  // Starts are spread so that the last thing ends on time: 6 things in 1.5 seconds start 0.1
  // apart, the last at 0.5. The max avoids a division by zero for a single thing.
  const double gap = (seconds - Each) / double(std::max<size_t>(things.size(), 2) - 1);
  for (size_t i = 0; i < things.size(); ++i) {
    const Ref<Object>& thing = things[i];
    const glm::vec2 way = thing->position() - centre;
    const float radius = glm::length(way), angle = std::atan2(way.y, way.x);
    tweenValue(0, 1, Each,
               [=](double progress) {
                 // Each thing turns once around the centre while its distance shrinks to nothing.
                 // Halfway it has made half a turn at half the radius and half the size; from a
                 // share of 0.7 on the size stays at 0.3.
                 const float share = float(progress), at = angle - share * Turn;
                 thing->setPosition({centre.x + radius * (1 - share) * std::cos(at),
                                     centre.y + radius * (1 - share) * std::sin(at), thing->position().z});
                 thing->setLocalScale(std::max(Smallest, 1 - share));
               })
        .ease(quadIn)
        .delay(gap * double(i))
        .owner(thing)
        .onComplete([thing] { thing->setActive(false); });
  }
}

// --- first steps ---

/// The strip's key tells what this hall asks for.
Routine MergeMainPopupSubStage::guideProgress() {
  guideProgressNode = node_progress->images().at(size_t(strip().aimLevel() - 1))->object().find("with_key");
  co_await MergeMainPopupController::guideProgress();
}

Routine MergeMainPopupSubStage::guideMovePiece() {
  constexpr int Piece = 11, Twin = 17;
  co_await guideMove(Piece, Twin, 4, {0, -100});
}
