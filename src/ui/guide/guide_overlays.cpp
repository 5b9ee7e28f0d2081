/*
 * Points a hand or an arrow at places in a lesson and shows text bubbles beside them. The pointing
 * modes share one hand image, so its alpha, scale and animator are set anew whenever a mode
 * starts. Looped motion lives in two handles: `_animSeq` for the drag and `handSeq` for the two
 * taps. The bubbles build on a common `Show`, which keeps the caller's action until `OnOK` runs
 * it, and `late` pulls a bubble back inside the screen. Showing and hiding go through the soft
 * fades.
 */
#include "ui/guide/guide_overlays.h"
#include "ui/core/banner_area.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/fade.h"
#include "foundation/device_helper.h"
#include "foundation/view_extension_methods.h"
#include "ui/guide/soft_change.h"

// --- the hand ---

void GuideArrowController::Hide() {
  // The two-tap routine loops without end, so it has to be stopped here or it would go on moving
  // the hand.
  handSeq.stop();
  vanishSoftly(&object());
}

// Takes a world position into this object's own space and flattens it: z becomes 0, so the hand
// stays in the plane of the canvas.
glm::vec3 GuideArrowController::toCanvas(glm::vec3 worldPos) const {
  return {glm::vec2(object().toLocal(worldPos)), 0};
}

// True for `handOrArrow` means the hand, false the arrow. Both loops end first, since either would
// pull the hand away from its new place.
void GuideArrowController::point(glm::vec3 worldPos, bool handOrArrow, glm::vec2 offset) {
  handSeq.stop();
  _animSeq.kill();
  appearSoftly(&object());
  handImage->object().setActive(handOrArrow);
  arrow->setActive(!handOrArrow);
  (handOrArrow ? handNode : arrow)->setLocalPosition(toCanvas(worldPos) + glm::vec3(offset, 0));
  // The drag and the two-tap loop both fade the image out, so it may still be invisible from one
  // of them.
  handImage->setAlpha(1);
  handImage->object().setLocalScale(0);  // its own clip grows it and taps
  if (auto* animator = handImage->object().get<Animator>()) animator->setEnabled(true);
  // The last sibling is drawn over the others, so overlays opened later don't cover the hand.
  object().setLastSibling();
}

void GuideArrowController::Show(const Ref<Object>& target, bool handOrArrow, glm::vec2 offset) {
  object().setLocalScale(1);
  point(target->position(), handOrArrow, offset);
}

void GuideArrowController::Show(glm::vec3 worldPos, bool handOrArrow, glm::vec2 offset, float scale) {
  if (scale != 1) handNode->setLocalScale({scale, scale, 1});
  point(worldPos, handOrArrow, offset);
}

// `baseScale` is the size of the hand at rest; while it drags it is pressed to nine tenths of
// that, so 1.2 becomes 1.08.
void GuideArrowController::ShowDrag(const Ref<Object>& target1, const Ref<Object>& target2, float baseScale,
                                    bool enableAnim) {
  _animSeq.kill();
  appearSoftly(&object());
  handImage->object().setActive(true);
  arrow->setActive(false);
  if (auto* animator = handImage->object().get<Animator>()) animator->setEnabled(enableAnim);
  // Both ends are read once: if the targets move later, the hand keeps to the old path until this
  // is called again.
  glm::vec3 from = toCanvas(target1->position()), to = toCanvas(target2->position());
  handNode->setLocalScale(baseScale);
  handNode->setLocalPosition(from);
  handImage->object().setLocalScale(1);
  // Starts unseen, because each turn begins by fading the hand in.
  handImage->setColour({1, 1, 1, 0});
  // One turn takes 2 seconds: 0.3 to press and fade in, 1 to travel, 0.2 to let go and fade out,
  // 0.5 of rest.
  _animSeq = sequence(this)
                 .append(scale(handNode, 0.9f * baseScale, 0.3))
                 .join(fade(handImage, 1, 0.2))
                 .append(moveLocal(handNode, to, 1))
                 .append(scale(handNode, baseScale, 0.2))
                 .join(fade(handImage, 0, 0.2))
                 .wait(0.5)
                 .loops(Forever);
}

// Lasts 0.4 + 0.25 = 0.65 seconds, the time `demonstrateTwo` waits after each call. Change them
// together.
void GuideArrowController::handClickAnim() {
  Ref<Object> hand = &handImage->object();
  sequence(this).append(scale(hand, 0.9f, 0.4)).append(scale(hand, 1, 0.25));
}

void GuideArrowController::showHandGuideTwoNumber(glm::vec3 pos1, glm::vec3 pos2) {
  appearSoftly(&object());
  object().setLastSibling();
  handSeq.stop();
  handImage->object().setActive(true);
  arrow->setActive(false);
  // The animator's clip changes the scale of the hand too, and would fight with `handClickAnim`.
  if (auto* animator = handImage->object().get<Animator>()) animator->setEnabled(false);
  handImage->object().setLocalScale(1);
  handSeq = run(this, demonstrateTwo(pos1, pos2));
}

// Never returns by itself; it ends through `handSeq`. One round takes 8.1 seconds, 5 of them the
// pause at the end. Both places are in world space, unlike the start in the middle of the parent.
Routine GuideArrowController::demonstrateTwo(glm::vec3 pos1, glm::vec3 pos2) {
  while (true) {
    handImage->setAlpha(0);
    handNode->setLocalPosition({0, 0, 0});
    co_await seconds(0.3);
    // Not awaited, so that the hand travels while the fade of the same 0.4 seconds is awaited.
    move(handNode, pos1, 0.4);
    co_await fade(handImage, 1, 0.4);
    handClickAnim();
    co_await seconds(0.65 + 0.3);
    co_await move(handNode, pos2, 0.3);
    handClickAnim();
    co_await seconds(0.65);
    co_await fade(handImage, 0, 0.5);
    co_await seconds(5);
  }
}

// --- the bubbles ---

void GuideDialogController::Show(const std::string& content, glm::vec2 pos, bool showMask, int maskOpacity, Action onOk,
                                 bool) {
  appearSoftly(&object());
  contentLabel->setText(content);
  contentNode->setLocalPosition({pos, 0});
  showMask ? appearSoftly(&mask->object()) : vanishSoftly(&mask->object());
  // `maskOpacity` runs from 0 to 255: 153 gives an alpha of 0.6.
  if (showMask) mask->setColour({0, 0, 0, float(maskOpacity) / 255});
  // Has to be asked before the move in the next line, which may leave `onOk` empty.
  button->object().setActive(bool(onOk));
  _onOK = std::move(onOk);
}

/// With its button, and at its full size: it may still grow.
void GuideDialogController::keepInSight() {
  // Starts inside out, so that the first active part replaces both corners. With no active part
  // the limits stay about a million units away and the bubble isn't moved.
  constexpr float Far = 1e6f;
  Rectangle shown{glm::vec2(Far), glm::vec2(-Far)};
  for (const Object* part : contentNode->children()) {
    if (!part->isActive()) continue;
    const glm::vec2 place(part->localPosition());
    shown.min = glm::min(shown.min, place + part->rectangle().min);
    shown.max = glm::max(shown.max, place + part->rectangle().max);
  }
  // `lowest` and `highest` bound the place of `contentNode`, not its edges. On a screen from -500
  // to 500 without safe area offsets, a bubble from -200 to 200 may stand between -300 and 300;
  // one placed at 400 goes to 300.
  const Rectangle screen = object().rectangle();
  const glm::vec2 lowest = screen.min + DeviceHelper::Instance()->getSafeAreaOffset(-1) - shown.min;
  const glm::vec2 highest = screen.max + DeviceHelper::Instance()->getSafeAreaOffset(1) - shown.max;
  // `lowest` is applied last, so it wins when the bubble is larger than the room: the lower edge
  // of each axis stays in sight.
  const glm::vec2 place(contentNode->localPosition()), inSight = glm::max(glm::min(place, highest), lowest);
  if (inSight != place) contentNode->setLocalPosition({inSight, 0});
}

void GuideDialogController::Hide() { vanishSoftly(&object()); }
void GuideDialogController::comeBack() { appearSoftly(&object()); }

// Hides first and empties `_onOK` before the call. The action may thus show this same bubble again
// with a new action, and neither is undone afterwards; a second tap finds nothing to run.
void GuideDialogController::OnOK() {
  Hide();
  if (Action confirmed = std::exchange(_onOK, nullptr)) confirmed();
}

void GuideDialog2Controller::Init() {
  GuideDialogController::Init();
  adaptUI();
}

// An index outside the list, such as -1, hides all the items.
void GuideDialog2Controller::Show(const std::string& content, glm::vec2 pos, int boosterIndex, bool showMask,
                                  int maskOpacity, Action onOk, bool showArrow) {
  GuideDialogController::Show(content, pos, showMask, maskOpacity, std::move(onOk), showArrow);
  for (size_t i = 0; i < itemNodeList.size(); ++i) itemNodeList[i]->setActive(int(i) == boosterIndex);
}

// Works only once, because the raise is added to the current position and would pile up with each
// call.
void GuideDialog2Controller::adaptUI() {
  if (std::exchange(_adapted, true)) return;
  float raise = BannerArea::uiHeight() + DeviceHelper::Instance()->getSafeAreaOffset(-1).y;
  bottomNode->setAnchoredPosition(bottomNode->anchoredPosition() + glm::vec2(0, raise));
}

// The base ignores `showArrow`, so it is dealt with here.
void GuideDialog3Controller::Show(const std::string& content, glm::vec2 pos, bool showMask, int maskOpacity,
                                  Action onOk, bool showArrow) {
  GuideDialogController::Show(content, pos, showMask, maskOpacity, std::move(onOk));
  arrow->setActive(showArrow);
  if (showArrow) object().setLastSibling();
}

void GuideDialog3Controller::setArrowPosX(float posX) { ViewExtensionMethods::SetPositionX(*arrow, posX); }
