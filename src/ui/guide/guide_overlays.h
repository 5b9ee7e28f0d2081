#pragma once

#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/text/label.h"
#include "ui/core/ui_base.h"

/// A hand or an arrow that points at something.
class GuideArrowController : public UIGuideBase {
 public:
  Ref<Image> handImage;
  Ref<Object> arrow, handNode;
  glm::vec2 DEFAULT_OFFSET{0};
  template <class F>
  void fields(F& f) {
    f("handImage", handImage), f("arrow", arrow), f("handNode", handNode), f("defaultOffset", DEFAULT_OFFSET);
  }
  void Init() override { object().setActive(false); }
  void Hide() override;
  void Show(const Ref<Object>& target, bool handOrArrow) { Show(target, handOrArrow, DEFAULT_OFFSET); }
  void Show(const Ref<Object>& target, bool handOrArrow, glm::vec2 offset);
  void Show(glm::vec3 worldPos, bool handOrArrow) { Show(worldPos, handOrArrow, DEFAULT_OFFSET, 1); }
  void Show(glm::vec3 worldPos, bool handOrArrow, glm::vec2 offset, float scale);
  /// The hand shows how to drag, again and again.
  void ShowDrag(const Ref<Object>& target1, const Ref<Object>& target2, float scale, bool enableAnim);
  void handClickAnim();

  // --- not called by this game, but open to whoever builds on it ---
  /// The hand taps one place and then another, again and again.
  void showHandGuideTwoNumber(glm::vec3 pos1, glm::vec3 pos2);

 private:
  using UIGuideBase::Show;
  void point(glm::vec3 worldPos, bool handOrArrow, glm::vec2 offset);
  glm::vec3 toCanvas(glm::vec3 worldPos) const;
  Routine demonstrateTwo(glm::vec3 pos1, glm::vec3 pos2);
  Sequence _animSeq;
  RoutineHandle handSeq;
};

/// A bubble with a text and, when somebody waits for it, a button. It stays on the screen, wherever what it speaks of
/// has gone: without its button nobody could go on.
class GuideDialogController : public UIGuideBase {
 public:
  using Action = std::function<void()>;
  Ref<Image> mask;
  Ref<Label> contentLabel;
  Ref<Object> contentNode;
  Ref<Button> button;
  template <class F>
  void fields(F& f) {
    f("mask", mask), f("contentLabel", contentLabel), f("contentNode", contentNode), f("button", button);
  }
  template <class F>
  void methods(F& f) {
    f("OnOK", &GuideDialogController::OnOK);
  }
  void Init() override { object().setActive(false); }
  void Open() override {}
  void Hide() override;
  void late() override { keepInSight(); }
  void comeBack();  ///< as it was when it was hidden
  virtual void Show(const std::string& content, glm::vec2 pos, bool showMask, int maskOpacity, Action onOk,
                    bool showArrow = false);
  void OnOK();

  // --- not called by this game, but open to whoever builds on it ---
  void setArrowPosX(float) {}

 protected:
  using UIGuideBase::Show;

 private:
  void keepInSight();
  Action _onOK;
};

/// The one for boosters: it shows which, above the banner.
class GuideDialog2Controller : public GuideDialogController {
 public:
  std::vector<Ref<Object>> itemNodeList;  ///< one for each booster that is taught, in the order of their slots
  Ref<Object> bottomNode;
  template <class F>
  void fields(F& f) {
    GuideDialogController::fields(f);
    f("itemNodeList", itemNodeList), f("bottomNode", bottomNode);
  }
  void Init() override;
  void Show(const std::string& content, glm::vec2 pos, int boosterIndex, bool showMask, int maskOpacity, Action onOk,
            bool showArrow = false);
  void adaptUI();

 private:
  using GuideDialogController::Show;
  bool _adapted = false;
};

/// The one with an arrow that its caller places.
class GuideDialog3Controller : public GuideDialogController {
 public:
  Ref<Object> contentBg, arrow;
  template <class F>
  void fields(F& f) {
    GuideDialogController::fields(f);
    f("contentBg", contentBg), f("arrow", arrow);
  }
  void Show(const std::string& content, glm::vec2 pos, bool showMask, int maskOpacity, Action onOk,
            bool showArrow = false) override;

  // --- not called by this game, but open to whoever builds on it ---
  void setArrowPosX(float posX);
};
