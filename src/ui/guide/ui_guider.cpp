/*
 * Runs the steps of a lesson by combining a mask with a hole, a pointer and bubbles, and remembers
 * which lessons are finished. The `Guide` functions set `inGuide`, show the mask with a wrapped
 * tap action, then the pointer if the look asks for one. A tap takes away the pointer but leaves
 * `inGuide` set, so a lesson can go from step to step until `Hide` ends it. The overlays are
 * created when first needed and reused.
 */
#include "ui/guide/ui_guider.h"

#include "foundation/local_storage.h"
#include "ui/core/ui_manager.h"

namespace {

// These strings are the keys in local storage: a changed one makes a finished lesson count as new.
std::string keyOf(GuideStep step) {
  switch (step) {
    case GuideStep::GuideNewBee:
      return "guide_GuideNewBee";
    case GuideStep::GuideDrill:
      return "guide_GuideDrill";
    case GuideStep::GuideHammer:
      return "guide_GuideHammer";
    case GuideStep::GuideBroom:
      return "guide_GuideBroom";
    case GuideStep::GuideJungleQuest:
      return "guide_GuideJungleQuest";
    case GuideStep::GuideBattlePass:
      return "guide_GuideBattlePass";
  }
  return {};
}

}  // namespace

bool GuideUtil::IsGuideFinished(GuideStep step) { return LocalStorage::GetBool(keyOf(step)); }
void GuideUtil::SetGuideFinished(GuideStep step) { LocalStorage::SetBool(keyOf(step), true); }

// --- overlays, opened on first use and kept ---

template <class T>
Ref<T> UIGuider::getOrCreate(Ref<T>& slot, bool first) {
  // A filled slot returns at once, so `Init` and the sibling order apply only on creation. If
  // opening fails, the slot stays empty and the next call tries again.
  if (slot) return slot;
  slot = UIManager::Instance()->OpenGuide<T>();
  if (!slot) return slot;
  slot->Init();
  // Masks go to the back and the rest to the front, so the darkness doesn't cover the hand or the
  // bubbles.
  first ? slot->object().setFirstSibling() : slot->object().setLastSibling();
  return slot;
}

Ref<GuideMaskController> UIGuider::GetOrCreateMaskGuide() { return getOrCreate(_guideMaskController, true); }
Ref<GuideMaskWithTipController> UIGuider::GetOrCreateMaskGuideWithTip() {
  return getOrCreate(_guideMaskWithTipController, true);
}
Ref<GuideArrowController> UIGuider::GetOrCreateArrowGuide() { return getOrCreate(_guideArrowController, false); }
Ref<GuideDialogController> UIGuider::getOrCreateDialogGuide() { return getOrCreate(_guideDialogController, false); }
Ref<GuideDialog2Controller> UIGuider::getOrCreateDialogGuide2() { return getOrCreate(_guideDialog2Controller, false); }
Ref<GuideDialog3Controller> UIGuider::getOrCreateDialogGuide3() { return getOrCreate(_guideDialog3Controller, false); }

// --- lessons ---

UIGuider::Action UIGuider::afterTap(Action onClickTarget, const Look& look) {
  // `pointed` is worked out now and kept by value, since `look` is only a reference and may be
  // gone by the time of the tap.
  return [onClickTarget = std::move(onClickTarget), pointed = look.showHand || look.showArrow] {
    // The pointer goes before the action runs: the action may start the next step, whose hand
    // would otherwise be hidden.
    if (pointed) Instance().GetOrCreateArrowGuide()->Hide();
    if (onClickTarget) onClickTarget();
  };
}

void UIGuider::Guide(const Ref<Object>& target, Action onClickTarget, const Look& look) {
  inGuide = true;
  GetOrCreateMaskGuide()->Show(target, look.maskType, afterTap(std::move(onClickTarget), look), look.touchToHide,
                               look.transparentMask);
  // With both flags set the hand wins, because `showHand` alone chooses between the two.
  // `look.scale` counts only where a world position is given.
  if (look.showHand || look.showArrow) GetOrCreateArrowGuide()->Show(target, look.showHand, look.offset);
}

void UIGuider::Guide(glm::vec3 worldPos, float width, float height, Action onClickTarget, const Look& look) {
  inGuide = true;
  GetOrCreateMaskGuide()->Show(worldPos, width, height, look.maskType, afterTap(std::move(onClickTarget), look),
                               look.touchToHide, look.transparentMask);
  if (look.showHand || look.showArrow) GetOrCreateArrowGuide()->Show(worldPos, look.showHand, look.offset, look.scale);
}

// `look` is taken by value here and in the functions below, so the caller's own copy keeps its
// mask type.
void UIGuider::GuideRect(const Ref<Object>& target, Action onClickRect, Look look) {
  look.maskType = MaskType::RectHole;
  Guide(target, std::move(onClickRect), look);
}
void UIGuider::GuideRect(glm::vec3 worldPos, float width, float height, Action onClickRect, Look look) {
  look.maskType = MaskType::RectHole;
  Guide(worldPos, width, height, std::move(onClickRect), look);
}
void UIGuider::GuideCircle(const Ref<Object>& target, Action onClickCircle, Look look) {
  look.maskType = MaskType::CircleHole;
  look.transparentMask = false;
  Guide(target, std::move(onClickCircle), look);
}
// Unlike the circle around an object, this one also forces `touchToHide`, whatever the caller
// asked for.
void UIGuider::GuideCircle(glm::vec3 worldPos, float width, float height, Action onClickRect, Look look) {
  look.maskType = MaskType::CircleHole;
  look.transparentMask = false;
  look.touchToHide = true;
  Guide(worldPos, width, height, std::move(onClickRect), look);
}

// Shows its own mask with a text and hides that mask itself on a tap, before the action runs, so
// that the action can show it again. Of the pointers only the hand is offered; `showArrow` isn't
// read.
void UIGuider::GuideWithTip(glm::vec3 worldPos, glm::vec2 rect, glm::vec3 tipPos, const std::string& tips,
                            bool touchAny, Action onClickTarget, const Look& look, bool showPlayerIcon) {
  inGuide = true;
  auto mask = GetOrCreateMaskGuideWithTip();
  mask->Show(
      worldPos, rect, look.maskType,
      [mask, onClickTarget = std::move(onClickTarget)] {
        mask->Hide();
        if (onClickTarget) onClickTarget();
      },
      tipPos, tips, touchAny, look.transparentMask, showPlayerIcon);
  if (look.showHand) GetOrCreateArrowGuide()->Show(worldPos, true, look.offset, look.scale);
}

void UIGuider::showHandGuideTwoNumber(glm::vec3 pos1, glm::vec3 pos2) {
  GetOrCreateArrowGuide()->showHandGuideTwoNumber(pos1, pos2);
}

void UIGuider::Hide() {
  // The slots have different types; as `UIBase` they fit in one list and get their own `Hide`.
  for (const Ref<UIBase>& overlay : std::initializer_list<Ref<UIBase>>{
           _guideMaskController, _guideArrowController, _guideDialogController, _guideDialog2Controller,
           _guideDialog3Controller, _guideMaskWithTipController}) {
    // Overlays that no lesson has used yet have empty slots.
    if (overlay) overlay->Hide();
  }
  inGuide = false;
}
