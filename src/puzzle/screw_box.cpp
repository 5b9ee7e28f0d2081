/*
 * Draws one slot of the box row and reads its colour, lock and screws from the level in play
 * instead of keeping them. Init puts everything at rest and has to come first, since it notes the
 * resting height that dropIn and arrived use. After that a box closes, then slideIn or dropIn
 * brings the next one and arrived settles it, or leave hides the slot. Each of these begins with
 * stop(), so one show never runs into another, but what a killed tween leaves behind must be set
 * right by the caller.
 */
#include "puzzle/screw_box.h"

#include "activities/merge/merge_activity.h"
#include "assets/res_manager.h"
#include "foundation/device_helper.h"
#include "foundation/view_extension_methods.h"
#include "puzzle/screens/game_ui_controller.h"
#include "puzzle/screw_game.h"
#include "rules/level_times.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/core/ui_manager.h"

namespace {

constexpr float AwayY = 2.5f;  // where closed boxes go and new ones come from: off the screen

const LevelPlay& play() { return ScrewGame::Instance()->play(); }

}  // namespace

// --- what the level in play says of it ---

const LevelState::BoxInfo& ScrewBox::info() const { return play().state().boxes.at(size_t(boxIndex)); }
// Three holes with two screws listed leave one.
int ScrewBox::AvailableHoleCount() const { return int(holesPos.size()) - int(info().boxScrews.size()); }
bool ScrewBox::AnimFlag() const { return play().isBusy(boxIndex); }
bool ScrewBox::CanReceiveScrew(ScrewColor screwColor) const {
  // The row handed over holds just this slot, so index 0 is the only answer that means yes.
  return slotForWaiting({play().row().at(size_t(boxIndex))}, screwColor) == 0;
}

// --- at rest ---

void ScrewBox::stop() {
  _sequence.kill();
  killTweens(&object());
  if (boxRenderer) killTweens(&boxRenderer->object());
}

void ScrewBox::Init() {
  stop();
  // Noted once: a later Init may find the slot halfway through a drop, and that height must not
  // become the resting one.
  if (!_restY) _restY = object().localPosition().y;
  ViewExtensionMethods::SetLocalPositionY(object(), *_restY);
  ResetBox();
  ViewExtensionMethods::SetLocalPositionY(boxRenderer->object(), 0);
  boxRenderer->object().setLocalScale(1);
  // ResetBox has just shown the box and hidden the lock, so a locked slot is switched over after
  // it.
  lockNode->setActive(!IsUnlocked());
  boxRenderer->object().setActive(IsUnlocked());
  SetColor(Color());
  object().setActive(!isOver() || play().countScrews() == 0);
}

void ScrewBox::ResetBox() {
  for (const Ref<Object>& node : {Ref<Object>(&object()), holesParent, Ref<Object>(&boxRenderer->object())})
    node->setActive(true);
  for (const Ref<Object>& node : {lockNode, Ref<Object>(&coverRenderer->object()), mergeNode}) node->setActive(false);
  // Whatever hangs in the holes goes with the old box, so the next one starts empty.
  for (const Ref<Object>& hole : holesPos) ViewExtensionMethods::RemoveAllChildren(*hole);
}

void ScrewBox::SetColor(ScrewColor newColor) {
  auto atlas = ResManager::Instance()->LoadScrewBoxAtlas();
  if (!atlas) return;
  // The number of the colour is part of the sprite name: colour 3 needs screw_box_3 and
  // screw_box_cover_3. Renumbering the colours would mix up the sprites.
  boxRenderer->sprite = atlas->find(format("screw_box_{0}", int(newColor)));
  coverRenderer->sprite = atlas->find(format("screw_box_cover_{0}", int(newColor)));
}

/// It gives way under the screw, and comes back.
void ScrewBox::feelLanding() {
  // A box that is closing or arriving must not be disturbed: stop() would cut its sequence short.
  if (AnimFlag()) return;
  stop();
  Ref<Object> box = &boxRenderer->object();
  ViewExtensionMethods::SetLocalPositionY(*box, 0);
  _sequence = sequence(this)
                  .append(moveLocalY(box, -0.07f, 0.06).ease(sineOut))
                  .join(scale(box, glm::vec3(1.05f, 0.93f, 1), 0.06))
                  .append(moveLocalY(box, 0, 0.2).ease(backOut))
                  .join(scale(box, 1, 0.2).ease(backOut));
}

// --- full: the lid, and away ---

void ScrewBox::close(int piece) {
  stop();
  Ref<Object> lid = &coverRenderer->object(), box = &boxRenderer->object();
  ViewExtensionMethods::SetLocalPositionY(*box, 0);
  box->setLocalScale(1);
  const double time = AnimTimeScale;
  lid->setActive(true);
  ViewExtensionMethods::SetLocalPositionY(*lid, AwayY);
  _sequence =
      sequence(this)
          .append(moveLocalY(lid, 0, LevelTimes::LidDown * time).ease(sineIn))
          .call([this, piece] {
            AudioManager::Instance().playEffectSound(AudioNames::BoxClose);
            // The holes vanish only once the lid is down and covers them.
            holesParent->setActive(false);
            mergeNode->setActive(false);
            // A piece of -1 means that this box carried none.
            if (piece >= 0) hud().CollectMergePiece(piece, mergeNode->position());
            EffectManager::Instance()->showParticleEffect("ScrewBoxFull", object().parent(), object().position(), true);
            DeviceHelper::Instance()->mediumVibrate();
          })
          .append(moveLocalY(box, -0.2f, LevelTimes::Pressed * time).ease(sineOut))
          .join(scale(box, glm::vec3(1.08f, 0.9f, 1), LevelTimes::Pressed * time))
          .append(moveLocalY(box, AwayY, LevelTimes::Away * time).ease(sineIn))
          .join(scale(box, 1, 0.15 * time));
}

void ScrewBox::leave() {
  stop();
  object().setActive(false);
}

// --- the next one ---

void ScrewBox::slideIn() {
  stop();
  ResetBox();
  // The colour comes from the level, which must already hold the next box when this is called.
  SetColor(Color());
  // Has to follow ResetBox, which hides mergeNode.
  CheckMergePiece();
  Ref<Object> box = &boxRenderer->object();
  ViewExtensionMethods::SetLocalPositionY(*box, AwayY);
  box->setLocalScale(1);
  _sequence = sequence(this)
                  .wait(LevelTimes::BeforeSlideIn)
                  .call([] { AudioManager::Instance().playEffectSound(AudioNames::BoxFly); })
                  .append(moveLocalY(box, 0, LevelTimes::SlideIn * AnimTimeScale).ease(sineInOut));
}

void ScrewBox::dropIn() {
  stop();
  ResetBox();
  SetColor(Color());
  CheckMergePiece();
  AudioManager::Instance().playEffectSound(AudioNames::BoxFly);
  // Here the whole slot comes down, not just the box inside it as in slideIn, so the target is the
  // noted height and not 0.
  ViewExtensionMethods::SetLocalPositionY(object(), 3);
  _sequence = sequence(this).append(moveLocalY(&object(), *_restY, LevelTimes::DropIn).ease(quartOut));
}

void ScrewBox::arrived() {
  stop();
  // Sets both heights outright, since either way of coming in may have been cut short.
  ViewExtensionMethods::SetLocalPositionY(object(), *_restY);
  ViewExtensionMethods::SetLocalPositionY(boxRenderer->object(), 0);
  OnShowMergeAnim();
}

void ScrewBox::ClickBox() {
  int step = ScrewGame::Instance()->GetGuideStep();
  // Only a locked slot that an ad can open reacts, and not during guide steps 1 and 2.
  if (IsUnlocked() || !openByAd || !UIManager::Instance()->canTouchPanel() || step == 1 || step == 2) return;
  if (!ScrewGame::Instance()->canSellBox()) {  // no colour is left that would use it
    killTweens(lockNode);
    // Puts the lock back before shaking it, so repeated taps do not push it further aside; its
    // depth is kept.
    lockNode->setLocalPosition({0, 0, lockNode->localPosition().z});
    return void(shakePosition(lockNode, 0.3, {0.08f, 0, 0}, 12, 0, true));
  }
  hud().BoosterSupple(ItemType::AddBox);
}

// --- merge pieces ---

void ScrewBox::CheckMergePiece() {
  const auto& pieces = play().state().merge;
  if (!IsUnlocked() || !pieces || !pieces->contains(info().boxNumber)) return;
  const int piece = pieces->at(info().boxNumber);
  mergeNode->setActive(true);
  // Active but at size 0, the piece stays unseen until arrived() lets it pop up.
  mergeNode->setLocalScale(0);
  if (auto merge = MergeActivity::getActivity()) {
    mergeItem->sprite = merge->getMergeIcon(piece);
    mergeItem->object().setLocalScale(0.8f * MergeActivity::IconScale);
  }
}

void ScrewBox::OnShowMergeAnim() {
  // The active flag is what CheckMergePiece leaves behind for a box with a piece. The piece then
  // grows to 1.1, dips to 0.95 and rests at 1 after 0.55 seconds.
  if (!mergeNode->isActive()) return;
  sequence(mergeNode)
      .append(scale(mergeNode, 1.1f, 0.35))
      .append(scale(mergeNode, 0.95f, 0.1))
      .append(scale(mergeNode, 1, 0.1));
}
