/*
 * Lets the player make new items from two generators, and drops the lock from an area that opens.
 * The charges, levels and ratio belong to MergeActivity; a generator gets it through init, asks it
 * for items on a tap, and redraws itself from the model once that has succeeded. A refusal ends in
 * a short message or a bubble and plays no generator animation.
 */
#include "activities/merge/generators.h"

#include "activities/merge/board_popup.h"
#include "assets/locale_manager.h"
#include "foundation/event_manager.h"
#include "foundation/util.h"
#include "ui/core/audio_manager.h"
#include "ui/widgets/tips.h"

namespace {

void say(const char* textKey) { TipsController::showBlackTips(LocaleManager::L(textKey)); }

/// Opens a bubble for a while, or closes one that is open.
Sequence toggleBubble(Component& owner, const Ref<Object>& bubble, Sequence& last) {
  constexpr double Seconds = 0.3, Shown = 2;
  // A bubble that is smaller than a tenth counts as closed, so a tap at the very end of its
  // closing opens it again.
  const bool isOpen = bubble->isActive() && bubble->localScale().x >= 0.1f;
  // The earlier sequence has to stop first, or both would pull at the same scale.
  last.kill();
  Sequence story = sequence(&owner);
  if (!isOpen) {
    bubble->setActive(true);
    bubble->setLocalScale(0);
    story.append(scale(bubble, 1, Seconds).ease(backOut)).wait(Shown);
  }
  // Both cases share this end. A bubble that was closed is gone after 0.3 + 2 + 0.3 seconds, one
  // that was open after 0.3.
  return story.append(scale(bubble, 0, Seconds)).onComplete([bubble] { bubble->setActive(false); });
}

}  // namespace

// --- the first generator ---

void MergeCreator1Item::created() {
  if (!anim) anim = object().get<Animator>();
}

void MergeCreator1Bubble::onClickTipsButton() {
  say("merge_gen_upgrade_tips");
  _seq = toggleBubble(*this, node_bubble, _seq);
}

void MergeCreator1::created() {
  EventManager::Instance().AddListener(EventKeys::MergeRefreshPackgeVisibleEvent, this,
                                       &MergeCreator1::onRefreshPackage);
}

void MergeCreator1::init(MergeActivity& activity) {
  _act = &activity;
  // Without animation, or outlets that were opened long ago would play their opening on every
  // start.
  refreshUI(false);
}

void MergeCreator1::refreshUI(bool animate) {
  if (!_act) return;
  // Comes before the count, which sets the effect only on outlets that are already active.
  refreshItem(animate);
  refreshRestCount();
  refreshRatio();
}

void MergeCreator1::refreshItem(bool animate) {
  for (size_t i = 0; i < rect_source_arr.size(); ++i) {
    // The old state is read before it is overwritten; only an outlet that changes from closed to
    // open is animated.
    const bool isOpen = int(i) < _act->model->creator1Level, wasOpen = rect_source_arr[i]->isActive();
    rect_source_arr[i]->setActive(isOpen);
    // The first outlet has no button, so button i - 1 belongs to outlet i. At level 2, outlets 0
    // and 1 are open, button 0 is hidden and button 1 shows.
    if (i > 0 && i <= rect_tips_button.size()) rect_tips_button[i - 1]->setActive(!isOpen);
    if (!animate || !isOpen || wasOpen) continue;
    outlet(i).playCreateAnim();
    AudioManager::Instance().playEffectSound(AudioNames::item_generator1_upgrade);
  }
}

void MergeCreator1::refreshRestCount() {
  const int charges = _act->model->creator1RestCount;
  text_rest_count->setText(format("x{0}", charges));
  for (size_t i = 0; i < rect_source_arr.size(); ++i) {
    if (rect_source_arr[i]->isActive()) outlet(i).setEffect(charges > 0);
  }
}

void MergeCreator1::refreshRatio() {
  constexpr int FirstChoice = 9;
  // Below this level there is no choice, so the signs stay hidden. The ratio counts from 1 and the
  // signs from 0: ratio 2 lights sign 1.
  node_ratio->setActive(_act->board().GetTotalLevelWithItemId(MergeMainLine) >= FirstChoice);
  for (size_t i = 0; i < rect_ratio_arr.size(); ++i)
    rect_ratio_arr[i]->setActive(int(i) == _act->board().creator1Ratio - 1);
}

void MergeCreator1::onClickCreateItem() {
  if (!_act) return;
  // Having exactly as many charges as it costs is enough.
  if (_act->board().creator1Cost() > _act->model->creator1RestCount) return say("merge_gen_not_enough_tips");
  if (auto board = MergeMainPopupController::current()) {
    // A tap on a moving board is dropped without a message.
    if (board->IsScrolling) return;
    board->ResetTouchingThreshold = true;
  }
  std::vector<glm::vec2> outlets;
  // Closed outlets are listed too, so that an index in the list is the same as in rect_source_arr.
  for (const Ref<Object>& source : rect_source_arr) outlets.emplace_back(source->position());
  if (!_act->addCreator1RewardItems(outlets)) return say("merge_tips_board_full");
  for (size_t i = 0; i < rect_source_arr.size(); ++i) {
    if (rect_source_arr[i]->isActive()) outlet(i).playClickAnim();  // a new one may still be on its way
  }
  // Follows the click animation, so an outlet that opens here plays only its opening.
  refreshUI(true);
  AudioManager::Instance().playEffectSound(AudioNames::item_generator1);
}

void MergeCreator1::onClickRatio() {
  const int level = _act->board().GetTotalLevelWithItemId(MergeMainLine);
  if (level < showRatio_x1x2) return;
  const int highest = level >= showRatio_x4 ? 3 : 2;
  // Goes round from the highest back to 1: with three choices 1, 2, 3, 1, with two 1, 2, 1.
  _act->setCreator1Ratio(_act->board().creator1Ratio % highest + 1);
  Tips2Controller::createAndPopup(
      LocaleManager::L(format("merge_gen_tool_multiplier_{0}", _act->board().creator1Ratio - 1)), {}, false);
  refreshRatio();
}

void MergeCreator1Ratio::playMove(std::function<void()> arrived) {
  Ref<Object> sign = &object();
  sign->setLocalScale(0);
  sequence(this)
      .append(scale(sign, 2, 0.5).ease(backOut))
      .wait(0.8)
      .append(move(sign, node_target->position(), 0.5))
      .join(scale(sign, 0.5f, 0.5))
      .onComplete([sign, arrived = std::move(arrived)] {
        // The sign is removed before the callback runs, so what follows does not find it still on
        // screen.
        destroy(sign);
        if (arrived) arrived();
      });
}

// --- the second generator ---

void MergeCreator2::created() {
  if (!anim) anim = object().get<Animator>();
  if (!rect_source) rect_source = &object();
  node_bubble->setActive(false);
}

void MergeCreator2::init(MergeActivity& activity) {
  _act = &activity;
  // Remembers whether there were charges at the start, so a generator that was already open goes
  // to idle without its opening and sound.
  _originShowStatus = restCount() > 0;
  anim->setNumber("restcount", restCount());
  refreshUI();
}

void MergeCreator2::refreshUI() {
  if (restCount() == 0) return anim->trigger("close");
  // Reads the old state and marks the generator as shown in one step: the first charges after an
  // empty start play the opening, later calls idle.
  if (std::exchange(_originShowStatus, true)) return anim->trigger("idle");
  anim->trigger("open");
  AudioManager::Instance().playEffectSound(AudioNames::item_generator2);
}

void MergeCreator2::onClickCreateItem() {
  if (!_act) return;
  if (restCount() == 0) {
    _seq = toggleBubble(*this, node_bubble, _seq);
    return;
  }
  if (!_act->addCreator2RewardItem(rect_source->position())) return say("merge_tips_board_full");
  AudioManager::Instance().playEffectSound(AudioNames::item_gen);
  anim->trigger("click");
  // The animator gets the new count directly; refreshUI is not called here, so no other trigger
  // follows the click.
  anim->setNumber("restcount", restCount());
}

// --- the lock ---

void MergeAreaLock::setVisible(bool show, Object& layer) {
  // Only a visible lock that has to go falls down; in the other cases the state is simply set.
  if (show || !object().isActive()) return object().setActive(show);
  playLockAnim(layer);
}

void MergeAreaLock::playLockAnim(Object& layer) {
  if (!rect_lock) return object().setActive(false);
  constexpr double Up = 0.375, Down = 1.125;
  AudioManager::Instance().playEffectSound(AudioNames::MultipackUnlock);
  Ref<Object> lock = &object();
  lock->setParent(&layer);
  // Read after the change of parent, because a local position depends on the parent.
  const glm::vec3 from = lock->localPosition();
  moveLocalX(lock, from.x + Util::getRandomFloat(-50, 50), Up + Down).ease(linear);
  turnLocal(lock, {0, 0, Util::getRandomFloat(-360, -180)}, Up + Down).ease(linear);
  // The height runs in two parts while the sideways drift and the turn last the whole 1.5 seconds.
  // Both heights are measured from the start: 40 up, then down to 1200 below it, a fall of 1240.
  sequence(this)
      .append(moveLocalY(lock, from.y + 40, Up).ease(quadOut))
      .append(moveLocalY(lock, from.y - 1200, Down).ease(quadIn))
      .onComplete([lock] { lock->setActive(false); });
}
