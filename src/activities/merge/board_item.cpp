/*
 * Shows one thing on a merge board and turns touches into moves and uses. A touch runs through
 * pressed, drag and released: a first tap selects, a second uses, and a drop on another cell asks
 * the activity to move the item. The activity's board holds the truth; the view remembers the
 * cell, id and status it showed last, and onMergeRefreshItem compares them to choose between
 * gliding, melting away and bursting out. Init has to come first, and resetData empties the view.
 * While _isPlayingAnim is set, the item can't be pressed.
 */
#include "activities/merge/board_item.h"

#include "activities/event_tips.h"
#include "activities/merge/board_popup.h"
#include "assets/locale_manager.h"
#include "engine/canvas/fade.h"
#include "engine/time/clock.h"
#include "foundation/device_helper.h"
#include "profile/owed_reward.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/fly_effects.h"
#include "ui/widgets/tips.h"

using Type = eMergeItemType;
using Status = eMergeItemStatus;

MergeActivity& MergeOneItem::activity() const { return _controller->activity(); }

// --- what it shows ---

void MergeOneItem::Init(const MergeItemPointer& item, MergeMainPopupController& board) {
  _controller = &board;
  _vo = item;
  // Done before refreshUI, so that a new view finds no change of status and doesn't break ice that
  // was never shown.
  copyVo();
  MoveTo(activity().board().GetBlockIndex(item), false);
  refreshUI();
}

void MergeOneItem::copyVo() { _shownId = _vo->itemId, _shownStatus = _vo->status; }

void MergeOneItem::refreshUI() {
  refreshIcon();
  refreshIceStatus();
  refreshKeyBar();
  refreshSelect();
  refreshLevelMax();
  // Last, because refreshIceStatus still needs the status that was shown before.
  copyVo();
}

void MergeOneItem::refreshIcon() {
  constexpr float Usual = 124, InIce = 100;  // nothing looks out of the ice, even while a hint lets it grow
  img_item->object().setActive(_vo->status != Status::Freeze);
  img_item->setSprite(_controller->pictureOf(_vo->itemId));
  // Ice changes the size and not the scale, since hints, presses and merges all animate the scale
  // and end it at 1.
  img_item->object().setSize(glm::vec2(_vo->status == Status::Expose ? InIce : Usual));
}

void MergeOneItem::refreshIceStatus() {
  const bool isFree = _vo->status == Status::Free;
  img_status->object().setActive(!isFree);
  if (!isFree)
    img_status->setSprite(activity().getActivityAtlas()->find(format("merge_item_status_{0}", int(_vo->status))));
  if (!hasStatusChange()) return;
  playEffect("EffectIceBreak");
  // Only a direct step from frozen to free counts here; by way of Expose the ice breaks twice, but
  // the board isn't told. The board then sends off the flights to the album that are waiting.
  if (_shownStatus == Status::Freeze && isFree) _controller->onFreezeToFree();
}

void MergeOneItem::refreshKeyBar() {
  const bool needsMarks =
      _vo->type == Type::LockedCreator ||
      (_vo->type != Type::Stage && _vo->level() == activity().board().getMaxLevelWithItemId(_vo->itemId));
  // The marks are made at first need and stay with the view. After it has been reset they may
  // belong to an item that needs none, so they are refreshed whenever they exist.
  if (!_lockedCreatorItem && needsMarks) {
    auto marks = _controller->sharedPart("MergeLockedCreatorItem");
    if (marks) _lockedCreatorItem = instantiate(*marks, &object()).get<MergeLockedCreatorItem>();
  }
  if (_lockedCreatorItem) _lockedCreatorItem->refresh(*_vo, activity());
}

void MergeOneItem::refreshSelect() {
  img_select->object().setActive(_isSelected);
  // A frame animation that was cut short may have left the frame small or faint.
  img_select->object().setLocalScale(1);
  img_select->setAlpha(1);
}

void MergeOneItem::refreshLevelMax() {
  const int highest = activity().board().getMaxLevelWithItemId(_vo->itemId);
  // In a line with a single level everything is at the top, so that doesn't glow: level 5 of 5
  // does, 1 of 1 does not.
  setLevelMaxEffect(_vo->type != Type::Stage && _vo->status == Status::Free && highest > 1 && _vo->level() == highest);
}

void MergeOneItem::resetData() {
  // Cleared before the flight is killed: its end callback then neither moves the item nor lets it
  // bounce, but still reports the landing, which the board counts.
  _isPlayingAnim = false;
  _flight.kill();
  _sequence.kill();
  _gripTween.kill();
  // Not every animation is kept in a member; those on the object and its pictures have to be
  // stopped here, or they would go on moving the view for its next item.
  killTweens(&object());
  for (const Ref<Image>& image : {img_item, img_select, img_status}) {
    killTweens(image);
    killTweens(&image->object());
    image->object().setActive(false);
    image->object().setLocalScale(1);
    image->object().setLocalPosition({0, 0, 0});
    image->setAlpha(1);
  }
  object().setLocalScale(1);
  SetMergeEffect(false);
  setLevelMaxEffect(false);
  if (_lockedCreatorItem) _lockedCreatorItem->resetData();
  _isPointerDown = _hasMovedPastThreshold = _isSelected = false;
  targetMergeIndex = _index = -1;
  // Without an item the view ignores presses, releases and refreshes.
  _vo = nullptr;
}

void MergeOneItem::releaseToBoard() { _controller->releaseMergeItem(*this); }

void MergeOneItem::leaveAfter(double seconds) {
  _sequence.kill();
  // Keeps fingers off during the wait, as the view is about to go.
  _isPlayingAnim = true;
  _sequence = sequence(this).wait(seconds).onComplete([this] { releaseToBoard(); });
}

// --- where it lies ---

void MergeOneItem::MoveTo(int index, bool animate) {
  constexpr double Seconds = 0.22;
  // An item that is not on the board has no cell; the view stays where it is.
  if (index < 0) return;
  _index = index;
  const Ref<Object>& board = _controller->node_item;
  // Drags and flights hang the view in the air layer. It has to be back under node_item before its
  // position is set, because cell positions are local to that.
  if (object().parent() != board.get()) object().setParent(&*board);
  // Stops a lift or an earlier glide, which would pull against the new place.
  killTweens(&object());
  const glm::vec3 place = _controller->cellPosition(index);
  if (!animate) {
    object().setLocalPosition(place);
    return object().setLocalScale(1);
  }
  moveLocal(&object(), place, Seconds).ease(quadOut);
  scale(&object(), 1, Seconds).ease(backOut);
}

void MergeOneItem::MoveBack() {
  resetPointerStatus();
  // A drag leaves _index alone, so this is still the cell that the item was taken from.
  MoveTo(_index, true);
}

void MergeOneItem::flyFrom(glm::vec3 from, double delay, std::function<void()> landed) {
  constexpr float Speed = 12, Longest = 0.45f, Rise = 0.7f;
  Ref<Object> self = &object();
  // The view must already lie in its cell: the goal is read here, before it is moved to the start.
  const glm::vec3 to = self->position();
  // In seconds, for world distances: 1 would take 0.08 and is raised to 0.22, 3 takes 0.25, and 12
  // would take 1 and is cut to 0.45.
  const float seconds = std::clamp(glm::distance(from, to) / Speed, 0.22f, Longest);
  _isPlayingAnim = true;
  self->setParent(&_controller->air());
  self->setPosition(from);
  self->setLocalScale(0);
  _flight = sequence(this)
                .wait(delay)
                .append(moveInArc(self, to, Rise, seconds).ease(sineInOut))
                .join(scale(self, 1.1f, seconds).ease(quadOut))
                .onEnd([item = Ref(this), landed = std::move(landed)] {
                  // If the view was reset during the flight, the flag is already down and it isn't
                  // put back into a cell.
                  if (item && std::exchange(item->_isPlayingAnim, false)) {
                    item->MoveTo(item->_index, false);
                    item->landWithABounce();
                  }
                  // Outside the condition, because the board counts what is in the air and would
                  // otherwise never become quiet.
                  landed();
                });
}

/// It squashes a little where it lands, and springs back.
void MergeOneItem::landWithABounce() {
  // The picture is squashed and not the whole object, whose scale belongs to MoveTo and the
  // flights.
  Ref<Object> picture = &img_item->object();
  sequence(this)
      .append(scale(picture, glm::vec3(1.12f, 0.86f, 1), 0.07))
      .append(scale(picture, glm::vec3(0.95f, 1.07f, 1), 0.09))
      .append(scale(picture, 1, 0.08));
  playEffect("EffectDrop");
  DeviceHelper::Instance()->lightVibrate();
}

void MergeOneItem::PlayMovePackageAnim(glm::vec3 package, double delay) {
  constexpr double Seconds = 0.4;
  Ref<Object> self = &object();
  // The item stays in its layer until the delay is over and only then rises above the board. The
  // view goes back to the board on arrival.
  sequence(this)
      .wait(delay)
      .call([this] { object().setParent(&_controller->air()); })
      .append(moveInArc(self, package, 0.5f, Seconds).ease(sineIn))
      .join(scale(self, 0.6f, Seconds).ease(quadIn))
      .onComplete([this] { releaseToBoard(); });
}

// --- touches ---

void MergeOneItem::pressed(const PointerEvent& event) {
  // One item at a time: while another is held, a second finger does nothing.
  if (!_vo || _vo->isUsed || _isPlayingAnim || _controller->IsScrolling || _controller->IsTouching()) return;
  // Frozen things and those in a closed area answer with a tip and are never held, so neither drag
  // nor released goes on with them.
  if (_vo->status == Status::Freeze || !activity().board().isAreaIndexUnlockWtithIndex(_index))
    return TipsController::showBlackTips(LocaleManager::L("merge_board_locked"));
  resetPointerStatus();
  _isPointerDown = true;
  _finger = event.world;
  _controller->heldItem = this;
  img_select->object().setActive(true);
  object().setLastSibling();
  _controller->selectedAnother(this);
  scale(&img_item->object(), 0.9f, 0.06);
  DeviceHelper::Instance()->lightVibrate();
}

// What fails this can still be pressed. It never passes the threshold, so letting go counts as a
// tap, however far the finger has gone.
bool MergeOneItem::canBeDragged() const { return _vo->status == Status::Free && _vo->type != Type::Stage; }

void MergeOneItem::drag(const PointerEvent& event) {
  if (!_isPointerDown || !canBeDragged()) return;
  _finger = event.world;
  if (!_hasMovedPastThreshold) {
    // Measured from where the press began. Once passed, the touch remains a drag, even if the
    // finger comes back.
    if (glm::distance(event.position, event.pressPosition) <= dragThreshold) return;
    lift();
  }
  follow();
  hoverOver(_controller->cellAt(_finger));
}

/// It comes up to the finger, larger, above everything.
void MergeOneItem::lift() {
  constexpr double Seconds = 0.1;
  _hasMovedPastThreshold = true;
  _sequence.kill();
  img_select->object().setActive(false);
  if (_lockedCreatorItem) _lockedCreatorItem->hideBubble();
  killTweens(&object());
  object().setParent(&_controller->air());
  // The way from the finger to the item's middle. It shrinks to nothing within 0.1 seconds, so the
  // item slides under the finger and doesn't jump: with 0.4 at first, a share of 0.5 leaves 0.2.
  const glm::vec3 grip = object().position() - _finger;
  _gripTween = tweenValue(1, 0, Seconds, [this, grip](double share) {
    _grip = grip * float(share);
    // A resting finger sends no drag events, so the tween has to move the item itself.
    follow();
  });
  _gripTween.owner(this);
  // drag() calls follow() right after this, perhaps before the tween's first step; an old grip
  // would make the item jump.
  _grip = grip;
  scale(&object(), 1.14f, Seconds).ease(backOut);
  scale(&img_item->object(), 1, Seconds);
}

void MergeOneItem::follow() { object().setPosition({glm::vec2(_finger + _grip), object().position().z}); }

void MergeOneItem::hoverOver(int cell) {
  constexpr double LongEnough = 0.3;
  // Cells that allow no merge count as no target, the same as a place off the board.
  const int target = cell >= 0 && activity().board().IsAllowMerge(_index, cell) ? cell : -1;
  if (target == targetMergeIndex) return;
  if (Ref<MergeOneItem> last = _controller->viewAt(targetMergeIndex)) {
    last->SetMergeEffect(false);
    // The parting effect is for a target that was hovered over for at least 0.3 seconds; sweeping
    // across the board sets off none.
    if (!_vo->isUsed && gameClock().gameSeconds() - _hoveringSince >= LongEnough) last->playEffect("EffectMergeRemove");
  }
  targetMergeIndex = target;
  _hoveringSince = gameClock().gameSeconds();
  if (Ref<MergeOneItem> next = _controller->viewAt(target)) next->SetMergeEffect(true);
}

void MergeOneItem::released(const PointerEvent& event) {
  if (!_isPointerDown || !_vo) return;
  // Read before resetPointerStatus, which clears it.
  const bool wasDragged = _hasMovedPastThreshold;
  // A lost touch counts as a drop on the item's own cell, so it goes home and never merges or is
  // used by accident.
  const int cell = event.isLost ? _index : _controller->cellAt(event.world);
  resetPointerStatus();
  scale(&img_item->object(), 1, 0.1).ease(backOut);
  if (!wasDragged && !event.isLost) return HandleClickLogic();
  cell >= 0 && cell != _index ? CheckMove(cell) : MoveBack();
  // The drop may have used the item up or emptied the view, so both are asked again.
  if (_vo && !_vo->isUsed) Select(false);
}

void MergeOneItem::resetPointerStatus() {
  if (Ref<MergeOneItem> target = _controller->viewAt(targetMergeIndex)) target->SetMergeEffect(false);
  targetMergeIndex = -1;
  _gripTween.kill();
  _hasMovedPastThreshold = _isPointerDown = false;
  // Another item may be the held one by now; only its own entry is taken out.
  if (_controller->heldItem.get() == this) _controller->heldItem = nullptr;
}

void MergeOneItem::CheckMove(int target) {
  if (!activity().MoveOneItem(_index, target)) return MoveBack();
  // A used item was merged into the target. It is not sent there by a glide; onMergeRefreshItem
  // puts it there and lets it melt.
  if (!_vo->isUsed) MoveTo(target, true);
  _controller->refreshItems(target);
}

void MergeOneItem::HandleClickLogic() {
  if (_isSelected) return Use();
  Select(true);
  switchBubbleDisplay();
}

void MergeOneItem::Select(bool animate) {
  _isSelected = true;
  refreshSelect();
  if (animate) mergeItemClickAnim();
  _controller->selectedAnother(this);
}

void MergeOneItem::onMergeOneItemSelected() {
  // Even an unselected item goes on if it has marks, since their bubble may be open.
  if (!std::exchange(_isSelected, false) && !_lockedCreatorItem) return;
  refreshSelect();
  if (_lockedCreatorItem) _lockedCreatorItem->hideBubble();
}

void MergeOneItem::switchBubbleDisplay() {
  if (_lockedCreatorItem) _lockedCreatorItem->switchBubbleDisplay(*_vo, activity(), _controller->columnOf(_index) == 0);
}

void MergeOneItem::Use() {
  if (activity().board().GetVoWithIndex(_index) != _vo) return releaseToBoard();  // it has left the board
  if (_vo->type == Type::Reward) return useReward();
  // Asked before the use, which may change the item.
  const bool isCreator = _vo->isCreator();
  // When nothing could be done, the bubble is switched instead.
  if (!activity().UseOneItem(_index)) return switchBubbleDisplay();
  if (isCreator) AudioManager::Instance().playEffectSound(AudioNames::item_gen);
  if (_vo->isUsed) return releaseToBoard();
  refreshUI();
  if (isCreator) mergeItemClickAnim();
}

void MergeOneItem::useReward() {
  constexpr int CoinVariety = 3;
  constexpr const char* Reason = "collect_merge_item";
  const std::vector<Item> held = MergeActivity::GetItemReward(_vo->curCreateList);
  // An item that holds nothing or isn't free yet stays on the board, untouched.
  if (held.empty() || _vo->status != Status::Free) return;
  const Item reward = held.front();
  const std::string event = std::to_string(activity().getActivityId());
  if (_vo->variety() == CoinVariety) AudioManager::Instance().playEffectSound(AudioNames::coin_click);
  if (reward.itemType == ItemType::Coin) {
    auto coins = EffectManager::Instance()->coinFlyEffect(reward.itemCount, 0, {}, Reason, event,
                                                          _controller->showCoinBar(), true, false, 0.8f);
    if (coins) coins->object().setPosition(object().position());
    activity().UseOneItem(_index);
  } else {
    // It lives to the end of this block, so it spans both the use of the item and the start of the
    // animation.
    OwedReward owed({reward}, Reason, event);  // given as soon as the item is gone
    activity().UseOneItem(_index);
    BattlePassRewardAnim::createRewardAnim(reward, _controller->object(), object().position() - glm::vec3(0, 0.7f, 0),
                                           0);
  }
  activity().addGetRewards(reward);
  // Last, because the lines above still need the view's position and its activity.
  releaseToBoard();
}

// --- what a drop did ---

void MergeOneItem::onMergeRefreshItem(int targetIndex) {
  constexpr int LoudestMerge = 10;
  if (!_vo) return;
  if (_vo->isUsed) {
    // Already melting or leaving: a second refresh must not start that again.
    if (_isPlayingAnim) return;
    MoveTo(targetIndex, false);
    return mergeItemUseAnim();
  }
  const int index = activity().board().GetBlockIndex(_vo);
  // The item now lies in a cell that is neither its old one nor the target, so it has been pushed
  // aside and glides there.
  if (index >= 0 && index != _index && index != targetIndex) MoveTo(index, true);
  // Taken before refreshUI, which overwrites the shown id; afterwards no rise in level could be
  // noticed.
  const int before = MergeItemId(_shownId).level;
  if (_vo->itemId != _shownId || hasStatusChange()) refreshUI();
  if (_vo->level() <= before) return;
  mergeItemAnim([board = _controller] {
    if (board) board->onItemLevelUp();
  });
  if (_vo->level() == activity().board().getMaxLevelWithItemId(_vo->itemId)) playEffect("EffectLevelMaxOnce");
  // The sound goes by the level before the merge: two of level 3 play number 3, and from level 10
  // on it is number 10.
  AudioManager::Instance().playEffectSound(AudioNames::merge + std::to_string(std::min(before, LoudestMerge)));
}

// --- its looks ---

Ref<Object> MergeOneItem::effectBelow(const char* name) {
  auto effect = _controller->sharedPart(name);
  if (!effect) return nullptr;
  Object& instance = instantiate(*effect, &object());
  // The first sibling is drawn first, so the effect lies behind the picture.
  instance.setFirstSibling();
  return &instance;
}

void MergeOneItem::SetMergeEffect(bool show) {
  // Nothing to do if it is already so; this also keeps a second effect from being laid over the
  // first.
  if (show == bool(_instEffectMerge)) return;
  destroy(_instEffectMerge);
  _instEffectMerge = show ? effectBelow("EffectMerge") : nullptr;
  scale(&img_item->object(), show ? 1.12f : 1, 0.12).ease(backOut);
}

void MergeOneItem::setLevelMaxEffect(bool show) {
  if (show == bool(_instEffectLevelMax)) return;
  destroy(_instEffectLevelMax);
  _instEffectLevelMax = show ? effectBelow("EffectLevelMax") : nullptr;
}

void MergeOneItem::playEffect(const char* name) { _controller->spawnOneShotParticleEffect(name, &object()); }

namespace {

/// The frame springs open around an item.
void frameAnim(const Ref<Image>& frame, double firstSeconds) {
  Ref<Object> object = &frame->object();
  object->setActive(true);
  object->setLocalScale(0.2f);
  // The frame starts at about a fifth of its full opacity and is solid when it reaches its largest
  // size.
  frame->setAlpha(50.0f / 255);
  sequence(frame)
      .append(scale(object, 1.1f, firstSeconds))
      .join(fade(frame, 1, firstSeconds))
      .append(scale(object, 0.9f, 0.05))
      .append(scale(object, 1, 0.05));
}

}  // namespace

void MergeOneItem::mergeItemClickAnim() {
  _sequence.kill();
  // The press and the release scale the same picture outside _sequence and would disturb the
  // bounce.
  killTweens(&img_item->object());
  frameAnim(img_select, 0.13);
  Ref<Object> picture = &img_item->object();
  _sequence = sequence(this)
                  .append(scale(picture, 0.9f, 0.1))
                  .append(scale(picture, 1.15f, 0.14))
                  .append(scale(picture, 0.95f, 0.12))
                  .append(scale(picture, 1.03f, 0.1))
                  .append(scale(picture, 1, 0.08));
}

/// What came of a merge bursts out where the two have met. However it ends, `risen` runs once.
void MergeOneItem::mergeItemAnim(std::function<void()> risen) {
  constexpr double UntilTheyMeet = 0.1;
  // If an earlier merge is still being shown, ending it here runs its callback, so the board hears
  // of that one too.
  _sequence.kill();
  killTweens(&img_item->object());
  // Must come before the scales are set to 0, because it brings the frame back to full size.
  Select(false);
  Ref<Object> picture = &img_item->object();
  // Nothing is seen for 0.1 seconds, just as long as the other item takes to melt in
  // mergeItemUseAnim.
  picture->setLocalScale(0);
  img_select->object().setLocalScale(0);
  _sequence = sequence(this)
                  .wait(UntilTheyMeet)
                  .call([this] {
                    frameAnim(img_select, 0.1);
                    img_item->object().setLocalScale(0.2f);
                    playEffect("EffectDrop");
                  })
                  .append(scale(picture, 1.32f, 0.16).ease(quadOut))
                  .append(scale(picture, 0.94f, 0.1))
                  .append(scale(picture, 1, 0.08))
                  .onEnd(std::move(risen));
}

/// It was merged away: it melts into the other.
void MergeOneItem::mergeItemUseAnim() {
  _sequence.kill();
  // Blocks presses, and makes onMergeRefreshItem turn back, so the view is handed in once.
  _isPlayingAnim = true;
  img_select->object().setActive(false);
  _sequence = sequence(this).append(scale(&img_item->object(), 0.2f, 0.1).ease(linear)).onComplete([this] {
    releaseToBoard();
  });
}

void MergeOneItem::PlayHandGuide(std::function<void()> ended) {
  // Without a hand on this board nothing is shown, and `ended` isn't called.
  if (_controller->remindHand) _controller->remindHand->PlayHandAnim(object().position(), std::move(ended));
}
