// A merge board's hints for who hesitates, and the first steps that its hero teaches.

#include "activities/merge/board_popup.h"
#include "assets/locale_manager.h"
#include "engine/time/clock.h"
#include "foundation/event_params.h"
#include "ui/core/touch_lock.h"
#include "ui/guide/ui_guider.h"

// --- hints ---

void MergeMainPopupController::update() {
  // With nothing touched, the first hint comes after 2.5 seconds. Each round of checks sets the
  // count to 1, so the next round, after a fruitless one or after a hint has run out, comes 1.5
  // seconds later.
  constexpr double Patience = 2.5, AfterAFailure = 1;
  UIPopupBase::update();
  if (!_act || isClosing()) return;
  const double passed = gameClock().frameTime();
  // This stands before the lesson's early return, so the coin bar also goes away while the hero is
  // teaching. The first test keeps hide() from being called again once the time has run out.
  if (_coinShowDt > 0 && (_coinShowDt -= passed) <= 0) coinController->hide();
  const bool isCovered = UIManager::Instance()->getPopupCount() > 1;
  // MoveBack clears heldItem, so this happens once per popup and the drag ends there.
  if (isCovered && heldItem) heldItem->MoveBack();
  if (_guideStep > 0) return;
  // The flag is tested last and so is taken only when nothing else holds the hints back. News that
  // arrives during a touch still restarts the count once the hand has let go.
  if (IsTouching() || IsScrolling || isCovered || std::exchange(ResetTouchingThreshold, false)) {
    _touchingDuration = 0;
    return stopAllRemind();
  }
  if (_isPlayingRemindAnim || (_touchingDuration += passed) < Patience) return;
  _touchingDuration = AfterAFailure;
  // Each check starts its own hint when it returns true, so the order is the priority and at most
  // one kind runs at a time.
  _isPlayingRemindAnim =
      checkHandGuideAnim() || checkTwoItemMergeTipsAnim() || showPackageBubbleAnim() || checkDigItemTip();
}

void MergeMainPopupController::stopAllRemind() {
  // Called on every frame of a touch; only the first call after a hint has begun goes further.
  if (!std::exchange(_isPlayingRemindAnim, false)) return;
  // They are finished, not just dropped: their last steps bring the picture back to scale 1 and to
  // its home, so nothing is left leaning.
  for (Sequence& hint : std::exchange(_seqList, {})) hint.complete();
  if (package) package->OnBubbleAnimComplete();
  if (remindHand) remindHand->OnHandAnimComplete();
  mergeItemDigTip(false);
}

/// What is full and waits for a tap.
bool MergeMainPopupController::checkHandGuideAnim() {
  Ref<MergeOneItem> view = viewOf(_act->board().GetOneItemVoWhichIsMaxLevelAndHasReward());
  if (!view || !remindHand) return false;
  remindHand->PlayHandAnim(view->object().position(), hintEnds());
  return true;
}

bool MergeMainPopupController::checkTwoItemMergeTipsAnim() {
  // Each search runs only if those before it found nothing, so their order decides which pair is
  // shown.
  std::vector<MergeItemPointer> pair = _act->board().GetTwoItemVoWhichCanMergeInMask();
  if (pair.empty()) pair = _act->board().GetTwoItemVoWhichIsKeyAndLockedCreator();
  if (pair.empty()) pair = _act->board().GetTwoItemVoWhichCanMerge();
  if (pair.size() < 2) return false;
  nudge(pair[0], pair[1]);
  nudge(pair[1], pair[0]);
  return true;
}

/// It leans towards the other; what can't be moved grows where it is.
void MergeMainPopupController::nudge(const MergeItemPointer& item, const MergeItemPointer& other) {
  constexpr float Reach = 10;  // canvas units
  Ref<MergeOneItem> view = viewOf(item), otherView = viewOf(other);
  if (!view || !otherView) return;
  // Normalizing makes the lean 10 units at any distance: a partner further along x in the same row
  // gives (1, 0) and so (10, 0). The two must lie in different cells, as a zero vector has no
  // direction.
  const glm::vec2 way = cellPosition(otherView->index()) - cellPosition(view->index());
  const bool stays = item->status != eMergeItemStatus::Free ||
                     (item->type == eMergeItemType::LockedCreator && item->curCreateList.empty());
  const glm::vec3 lean = stays ? glm::vec3(0) : glm::vec3(Reach * glm::normalize(way), 0);
  Ref<Object> picture = &view->img_item->object();
  // Home is read as the hint begins, so an earlier one must have ended by then, or the picture
  // would settle off its place.
  const glm::vec3 home = picture->localPosition();
  // One round takes 0.4 + 0.2 + 0.4 = 1 second, three of them 3 seconds. The sequence is kept in
  // _seqList so that stopAllRemind can end it early.
  _seqList.push_back(sequence(view)
                         .append(scale(picture, stays ? 1.2f : 1.1f, 0.4))
                         .join(moveLocal(picture, home + lean, 0.4))
                         .wait(0.2)
                         .append(scale(picture, 1, 0.4))
                         .join(moveLocal(picture, home, 0.4))
                         .loops(3)
                         .onComplete(hintEnds()));
}

bool MergeMainPopupController::showPackageBubbleAnim() {
  if (!package || _act->model->packageList.empty()) return false;
  package->PlayBubbleAnim(hintEnds());
  return true;
}

bool MergeMainPopupController::checkDigItemTip() {
  const auto& items = _act->model->itemList;
  // Things still on their way out of the sand count as well, so the tip waits until the last dig
  // is over.
  const bool canDig = _act->config().play_type == eMergePlayType::Dig && !isPlayRakeAnim && _newItemCountFromDig == 0 &&
                      !_act->board().getItems(items, eMergeItemType::Dig, eMergeItemStatus::Free).empty();
  // This hint gets no end callback: it stays until a touch or a popup lets stopAllRemind send the
  // event with 0.
  if (canDig) mergeItemDigTip(true);
  return canDig;
}

void MergeMainPopupController::mergeItemDigTip(bool show) {
  CommonIntParam param;
  param.param = show;
  EventManager::Instance().TriggerEvent(EventKeys::MergeDigItemTip, param);
}

// Hints may outlast the board, so the callback looks whether it is still there. Clearing the flag
// lets update() count again.
std::function<void()> MergeMainPopupController::hintEnds() {
  return [self = Ref(this)] {
    if (self) self->_isPlayingRemindAnim = false;
  };
}

// --- first steps ---

Ref<MergeGuide> MergeMainPopupController::guide() {
  if (!_mergeGuide) _mergeGuide = MergeGuide::createMergeGuide("UI/" + _act->getActivityRootPath() + "/MergeGuide");
  return _mergeGuide;
}

std::string MergeMainPopupController::guideText(int step) const {
  // The step is the number in the text's key: a guide_key of "abc" and step 2 look up "abc_desc2".
  return LocaleManager::L(format("{0}_desc{1}", _act->config().guide_key, step));
}

// One lesson at a time: false means that it was not started and will not be queued. A lesson has
// to finish with endGuide(), or hints and further lessons stay shut out.
bool MergeMainPopupController::teach(const std::function<Routine()>& lesson) {
  if (_guideStep > 0 || isClosing()) return false;
  // Set before the lesson runs, because showLessonInFront and update() both go by it.
  _guideStep = 1;
  showLessonInFront();
  _lesson = run(this, lesson());
  return true;
}

/// It waits behind other popups, as the goods of an order that the store has answered late.
void MergeMainPopupController::showLessonInFront() const {
  auto screens = UIManager::Instance();
  // The node belongs to the UIManager and not to this board, so without a lesson of its own the
  // board leaves it switched on.
  screens->_guideNode->setActive(_guideStep == 0 || isClosing() || screens->frontPopup().get() == this);
}

void MergeMainPopupController::endGuide() {
  UIGuider::Instance().Hide();
  // Asks the member and not guide(), which would create a guide only to hide it.
  if (_mergeGuide) _mergeGuide->Hide();
  // Must come before quietDown(): a quiet board may want to teach something, and teach() refuses
  // while the step is above 0.
  _guideStep = 0;
  quietDown();
}

Routine MergeMainPopupController::startGuide() {
  co_await quietly(seconds(0.3));  // the board has opened
  co_await guide()->say(guideText(1), {0, 0});
  if (_act->config().play_type == eMergePlayType::Dig) {
    // First something with one dig left, then something with two. A step that finds no such thing
    // is passed over.
    co_await guideDig(1, 2);
    co_await guideDig(2, 3);
    co_await guide()->say(guideText(4), {0, 0});
  } else {
    co_await guideProgress();
    co_await guideBubble();
    co_await guideMovePiece();
  }
  endGuide();
}

Routine MergeMainPopupController::guideProgress() {
  UIGuider::Instance().GetOrCreateMaskGuide()->Show(guideProgressNode, UIGuider::MaskType::RoundedRect, {}, false,
                                                    false);
  co_await guide()->say(guideText(2), {0, -200}, MergeGuide::Behind::AsItIs);
  UIGuider::Instance().Hide();
}

Routine MergeMainPopupController::guideBubble() {
  co_await guide()->askForTap(guideText(3), {0, 100}, guideBubbleNode, [this] { package->onClick(); });
  // The next step looks for its pair on the board, so what the bag gave has to land first.
  co_await quietly(until([this] { return _newItemCount == 0; }));
}

/// The last two things on the board are twins.
Routine MergeMainPopupController::guideMovePiece() {
  // Searched from the last cell down: with things in 3, 7 and 8, `to` becomes 8 and `from` 7. With
  // fewer than two things `from` stays -1, and guideMove ends without a word.
  int from = -1, to = -1;
  for (int cell = int(_act->model->itemList.size()); cell-- > 0 && from < 0;) {
    if (_act->board().GetVoWithIndex(cell)) (to < 0 ? to : from) = cell;
  }
  co_await guideMove(from, to);
}

Routine MergeMainPopupController::guideMove(int from, int to, int text, glm::vec2 words) {
  Ref<MergeOneItem> moved = viewAt(from), target = viewAt(to);
  if (!moved || !target) co_return;
  // The items are remembered, not their cells, so isPossible looks up where they lie each time it
  // is asked.
  const MergeItemPointer twins[] = {moved->vo(), target->vo()};
  co_await guide()->askForDrag(guideText(text), words,
                               {.area = guideMoveNode,
                                .moved = &moved->object(),
                                .target = &target->object(),
                                .isPossible =
                                    [this, twins] {
                                      const MergePlay& board = _act->board();
                                      return board.IsAllowMerge(board.GetBlockIndex(twins[0]),
                                                                board.GetBlockIndex(twins[1]));
                                    },
                                .dropped = [moved, target] { moved->guideDrop(target->index()); }});
}

/// Buried things can be raked up, some of them more than once.
Routine MergeMainPopupController::guideDig(int digs, int step) {
  const std::vector<MergeItemPointer> spots =
      _act->board().getItems(_act->model->itemList, eMergeItemType::Dig, eMergeItemStatus::Free);
  // Looks for exactly this number of digs left, not for at least as many.
  auto spot = std::ranges::find(spots, digs, &MergeOneItemVo::remainingDigs);
  Ref<MergeOneItem> view = spot == spots.end() ? nullptr : viewOf(*spot);
  if (!view) co_return;
  co_await guide()->askForTap(guideText(step), {0, -150}, &view->object(), [view] { view->guideDrop(view->index()); });
  // Dug things appear 0.25 seconds after the news and fly for at most 0.45, so they lie still
  // before the hero goes on.
  co_await quietly(seconds(1.2));
}
