/*
 * Darkens the screen around one target, sets a text bubble and a swaying arrow beside it, and
 * resumes the caller when the dialog reports that the player has understood.
 */
#include "activities/pass/pass_lesson.h"

#include "assets/locale_manager.h"
#include "engine/canvas/canvas.h"
#include "ui/guide/ui_guider.h"

Routine teachPass(Ref<Object> target, PassLesson lesson) {
  constexpr float Upwards = 180;  // the arrow is drawn as pointing down
  constexpr float BelowBubble = -150, ButtonFoot = 204, Spare = 0.84f;
  Lesson shown;
  UIGuider& guider = UIGuider::Instance();
  guider.GetOrCreateMaskGuide()->Show(target, UIGuider::MaskType::RoundedRect, {}, false, false);
  Ref<GuideDialog3Controller> dialog = guider.getOrCreateDialogGuide3();
  // The flag is shared because the dialog's callback sets it while this routine polls it.
  auto understood = std::make_shared<bool>(false);
  const std::string text = *lesson.textKey ? LocaleManager::L(lesson.textKey) : std::string();
  dialog->Show(text, {0, 0}, false, 0, [understood] { *understood = true; }, true);
  const glm::vec3 place = target->position();
  dialog->contentBg->setActive(!text.empty());
  // Above the target, the button stays clear of it: on a tablet it is larger beside it.
  const float raised = lesson.bubble.y > 0 ? ButtonFoot * Canvas::worldScale() - Spare : 0;
  // The bubble stays in the middle of the screen whatever the target's x. At a world scale of
  // 0.01, a bubble above the target is raised by 2.04 - 0.84 = 1.2.
  dialog->contentNode->setPosition({0, place.y + lesson.bubble.y + raised, place.z});
  dialog->button->object().setAnchoredPosition({0, BelowBubble});
  dialog->arrow->setLocalAngles({0, 0, Upwards + lesson.arrowAngle});
  dialog->arrow->setPosition(place + glm::vec3(lesson.arrow, 0));
  // The sway starts from the local position, so the arrow must have been placed first.
  Tween sway = moveLocal(dialog->arrow, dialog->arrow->localPosition() + glm::vec3(lesson.sway, 0), 0.8);
  sway.loops(Forever, Repeat::BackAndForth);

  co_await until([understood] { return *understood; });
  // It loops forever and would go on after the lesson.
  sway.kill();
}
