#pragma once

#include "foundation/item.h"
#include "foundation/singleton.h"
#include "ui/guide/guide_masks.h"
#include "ui/guide/guide_overlays.h"

/// Lessons that are taught once.
enum class GuideStep {
  GuideNewBee = 1,
  GuideDrill = 100,
  GuideHammer = 101,
  GuideBroom = 102,
  GuideJungleQuest = 400,
  GuideBattlePass = 500,
};
struct GuideUtil {
  static bool IsGuideFinished(GuideStep step);
  static void SetGuideFinished(GuideStep step);
};

/// Shows lessons: a dark screen with a hole, a hand that points, a bubble that talks. While `inGuide` is set nothing
/// else takes a touch. Whoever runs a lesson ends it with `Hide`; the overlays stay for the next one.
class UIGuider : public Singleton<UIGuider> {
 public:
  using Action = std::function<void()>;
  using MaskType = GuideMaskController::MaskType;

  bool inGuide = false;

  Ref<GuideMaskController> GetOrCreateMaskGuide();
  Ref<GuideArrowController> GetOrCreateArrowGuide();
  Ref<GuideDialogController> getOrCreateDialogGuide();
  Ref<GuideDialog2Controller> getOrCreateDialogGuide2();
  Ref<GuideDialog3Controller> getOrCreateDialogGuide3();

  struct Look {
    MaskType maskType = MaskType::RectHole;
    bool showHand = false, showArrow = false;
    glm::vec2 offset{0};
    bool touchToHide = true, transparentMask = false;
    float scale = 1;
  };
  void Guide(const Ref<Object>& target, Action onClickTarget, const Look& look);
  void Guide(glm::vec3 worldPos, float width, float height, Action onClickTarget, const Look& look);
  void Hide();

  // --- not called by this game, but open to whoever builds on it ---
  Ref<GuideMaskWithTipController> GetOrCreateMaskGuideWithTip();
  void GuideRect(const Ref<Object>& target, Action onClickRect, Look look);
  void GuideRect(glm::vec3 worldPos, float width, float height, Action onClickRect, Look look);
  void GuideCircle(const Ref<Object>& target, Action onClickCircle, Look look);
  void GuideCircle(glm::vec3 worldPos, float width, float height, Action onClickRect, Look look);
  void GuideWithTip(glm::vec3 worldPos, glm::vec2 rect, glm::vec3 tipPos, const std::string& tips, bool touchAny,
                    Action onClickTarget, const Look& look, bool showPlayerIcon = false);
  void showHandGuideTwoNumber(glm::vec3 pos1, glm::vec3 pos2);

 private:
  template <class T>
  Ref<T> getOrCreate(Ref<T>& slot, bool first);
  /// What a tap on the target does: the hand goes, then the lesson's own action runs.
  Action afterTap(Action onClickTarget, const Look& look);

  Ref<GuideMaskController> _guideMaskController;
  Ref<GuideMaskWithTipController> _guideMaskWithTipController;
  Ref<GuideArrowController> _guideArrowController;
  Ref<GuideDialogController> _guideDialogController;
  Ref<GuideDialog2Controller> _guideDialog2Controller;
  Ref<GuideDialog3Controller> _guideDialog3Controller;
};

/// For the routine that runs a lesson: whatever is shown meanwhile goes with it, also when its page closes in the
/// middle.
class Lesson {
 public:
  Lesson() { UIGuider::Instance().inGuide = true; }
  ~Lesson() { UIGuider::Instance().Hide(); }
  Lesson(const Lesson&) = delete;
};
