#pragma once

#include "engine/canvas/pointer.h"
#include "engine/time/routine.h"
#include "ui/guide/guide_overlays.h"

/// The hero of a merge event, who teaches the first steps: with words, with a hand that points, and with one that drags
/// until the player does the same. Lessons wait for each: `co_await guide->say(…)`.
class MergeGuide : public GuideDialogController, public DragHandler {
 public:
  Ref<Object> handNode, effectNode;
  Ref<Animator> handAnim;
  template <class F>
  void fields(F& f) {
    GuideDialogController::fields(f);
    f("handNode", handNode), f("effectNode", effectNode), f("handAnim", handAnim);
  }
  /// The event's own, as "UI/MergeBakery/MergeGuide"; it ends with its board.
  static Ref<MergeGuide> createMergeGuide(const std::string& path);
  void Hide() override;
  void Show(const std::string& content, glm::vec2 pos, bool showMask, int maskOpacity, Action onOk,
            bool showArrow = false) override;
  void showHand(glm::vec3 place);

  // --- steps of a lesson; each goes on when the player has done it ---
  enum class Behind { Dark, AsItIs };
  Routine say(std::string text, glm::vec2 pos, Behind behind = Behind::Dark);
  /// Only the target can be tapped; then `tapped` carries it out. The hand points at `spot`, where that is a part of
  /// it.
  Routine askForTap(std::string text, glm::vec2 pos, Ref<Object> target, Action tapped, Ref<Object> spot = {});
  /// Only that one thing can be dragged, and only onto the target; then `dropped` carries it out.
  struct Drag {
    Ref<Object> area, moved, target;
    std::function<bool()> isPossible;  ///< when it no longer is, the step is over
    Action dropped;
  };
  Routine askForDrag(std::string text, glm::vec2 pos, Drag wanted);

  void beginDrag(const PointerEvent&) override { _isValidDrag = bool(_targetNode); }
  void drag(const PointerEvent& event) override;
  void endDrag(const PointerEvent& event) override;

 private:
  void demonstrateDrag();
  Sequence _sequence;
  Ref<Object> _moveNode, _targetNode;
  glm::vec3 _startPos{0};
  bool _isValidDrag = false, _isDone = false;
};
