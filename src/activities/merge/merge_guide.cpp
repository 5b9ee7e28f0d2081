/*
 * Steps of a lesson, written as coroutines: each shows its words, waits for a flag that a callback
 * or a pointer handler sets, clears the screen and then runs the caller's action. In a drag,
 * beginDrag, drag and endDrag move the thing and set _isDone, on which askForDrag waits. All steps
 * share one hand and one _sequence, so each begins with Show, which resets them.
 */
#include "activities/merge/merge_guide.h"

#include "engine/canvas/canvas.h"
#include "foundation/util.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/ui_guider.h"

namespace {
constexpr int DarkMask = 200;  // of 255
}

Ref<MergeGuide> MergeGuide::createMergeGuide(const std::string& path) {
  // Has to come before OpenGuide, which is told only the type and not the path.
  UIPathHelper::setUIPath("MergeGuide", path);
  return UIManager::Instance()->OpenGuide<MergeGuide>();
}

void MergeGuide::Hide() {
  _sequence.kill();
  GuideDialogController::Hide();
}

void MergeGuide::Show(const std::string& content, glm::vec2 pos, bool showMask, int maskOpacity, Action onOk,
                      bool showArrow) {
  GuideDialogController::Show(content, pos, showMask, maskOpacity, std::move(onOk), showArrow);
  // Ends the endless hand of an earlier drag and hides the hand, so showHand and demonstrateDrag
  // must come after Show.
  _sequence.kill();
  handNode->setActive(false);
  effectNode->setActive(false);
  object().setLastSibling();
  Util::popupAnim(contentNode);
}

void MergeGuide::showHand(glm::vec3 place) {
  for (const Ref<Object>& part : {effectNode, handNode}) {
    part->setActive(true);
    part->setPosition(place);
  }
  handAnim->play("point");
}

Routine MergeGuide::say(std::string text, glm::vec2 pos, Behind behind) {
  // Shared with the callback, which may be kept longer than this routine lives.
  auto understood = std::make_shared<bool>(false);
  Show(text, pos, behind == Behind::Dark, DarkMask, [understood] { *understood = true; });
  co_await until([understood] { return *understood; });
}

Routine MergeGuide::askForTap(std::string text, glm::vec2 pos, Ref<Object> target, Action tapped, Ref<Object> spot) {
  auto isTapped = std::make_shared<bool>(false);
  UIGuider::Instance().GetOrCreateMaskGuide()->Show(
      target, UIGuider::MaskType::RoundedRect, [isTapped] { *isTapped = true; }, true, false);
  Show(text, pos, false, 0, {});
  showHand((spot ? spot : target)->position());
  // Also ends when the target is destroyed or hidden, so that a lesson can't hang; `tapped` is
  // then not called.
  co_await until([isTapped, target] { return *isTapped || !target || !target->isActiveInTree(); });
  UIGuider::Instance().Hide();
  Hide();
  if (*isTapped) tapped();
}

Routine MergeGuide::askForDrag(std::string text, glm::vec2 pos, Drag wanted) {
  // A step that can't be done is skipped before anything is shown.
  if (!wanted.isPossible()) co_return;
  Show(text, pos, false, 0, {});
  _moveNode = wanted.moved, _targetNode = wanted.target;
  _startPos = _moveNode->position();
  _isDone = false;
  // The pointing motion may still be playing from a step before.
  handAnim->stop();
  demonstrateDrag();
  UIGuider::Instance().GetOrCreateMaskGuide()->ShowDrag(wanted.area, this, false, "Tag0");
  co_await until([this, &wanted] { return _isDone || !wanted.isPossible(); });
  _targetNode = nullptr;  // what is said later asks for no drag
  UIGuider::Instance().Hide();
  Hide();
  if (_isDone) wanted.dropped();
}

void MergeGuide::demonstrateDrag() {
  handNode->setActive(true);
  handNode->setPosition(_startPos);
  _sequence =
      sequence(this).append(move(handNode, _targetNode->position(), 1.1).from(_startPos)).wait(0.5).loops(Forever);
}

void MergeGuide::drag(const PointerEvent& event) {
  // The thing jumps to the pointer, in the plane z = 0.
  if (_isValidDrag && _moveNode) _moveNode->setPosition({glm::vec2(event.world), 0});
}

void MergeGuide::endDrag(const PointerEvent& event) {
  constexpr float CloseEnough = 0.5f;  // world units
  // The exchange closes the drag, so a second end does nothing.
  if (!std::exchange(_isValidDrag, false) || !_moveNode) return;
  // A lost pointer doesn't count as a drop. Let go at 0.4 from the target, it is done; at 0.5 the
  // thing slides back to where it began.
  _isDone = _targetNode && !event.isLost &&
            glm::distance(glm::vec2(event.world), glm::vec2(_targetNode->position())) < CloseEnough;
  if (!_isDone) move(_moveNode, _startPos, 0.2);
}
