#pragma once

#include "engine/animation/animator.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"
#include "engine/text/label.h"
#include "ui/core/ui_base.h"
#include "ui/guide/soft_change.h"

/// Darkens the screen but for a hole over its target. No touch passes through: a tap inside the target's rectangle
/// hides the mask and tells its caller, who acts on the player's behalf.
class GuideMaskBase : public Component, public ClickHandler {
 public:
  using Action = std::function<void()>;
  Ref<Image> maskImage;
  template <class F>
  void fields(F& f) {
    f("maskImage", maskImage);
  }

  void clicked(const PointerEvent& event) override { OnPointerClick(event); }
  virtual void OnPointerClick(const PointerEvent& event);
  virtual void SetTarget(const Ref<Object>& target, Action onClickTarget, bool touchToHide, bool transparentMask);
  virtual void SetRect(glm::vec3 worldPos, float width, float height, Action onClickTarget, bool touchToHide,
                       bool transparentMask);
  /// From `closeTime` seconds on a tap anywhere counts.
  virtual void setTouchAnyToCallback(bool touchAnyToCallback, float closeTime);
  virtual void RefreshMask(bool transparent);
  virtual void Show() { appearSoftly(&object()); }
  virtual void Hide() { vanishSoftly(&object()); }

  std::shared_ptr<Material> getMaterial();
  Ref<Object> canvas();
  static glm::vec2 WorldToCanvasPos(const Ref<Object>& canvas, glm::vec3 world);

 protected:
  bool isInTarget(glm::vec3 worldPoint);
  void dim(bool transparent);
  glm::vec2 corner(int index) { return WorldToCanvasPos(canvas(), corners[index]); }

  glm::vec3 corners[4]{};  ///< bottom left, top left, top right, bottom right
  glm::vec2 targetCenter{0};
  Action _onClickTarget;
  std::shared_ptr<Material> material;
  bool _touchToHide = false, _touchAnyToCallback = false, _canTouchAnyToClose = false;

 private:
  Ref<Object> _canvas;
};

class CircleGuideMask : public GuideMaskBase {
 public:
  static constexpr float RADIUS_COMPENSATE = 5;
  void RefreshMask(bool transparent) override;
  void Show() override;

 private:
  float _radius = 0;
};

class RectGuideMask : public GuideMaskBase {
 public:
  void RefreshMask(bool transparent) override;

 private:
  float _targetOffsetX = 0, _targetOffsetY = 0;
};

class MyGuideMask : public GuideMaskBase {
 public:
  void RefreshMask(bool transparent) override;
  void CreateCircleRectangleMask(glm::vec2 pos, glm::vec2 widthAndHeight, float raid, bool isHorizontal);

  // --- not called by this game, but open to whoever builds on it ---
  void CreateRectangleMask(glm::vec2 pos, glm::vec2 widthAndHeight, float raid);
  void CreateCircleMask(glm::vec2 pos, float rad, glm::vec2 pos1, float rad1);
};

/// Hands drags that begin in the target to somebody else.
class RectGuideDragMask : public MyGuideMask, public DragHandler {
 public:
  void SetTarget(const Ref<Object>& target, const Ref<DragHandler>& dragHandler, bool transparentMask,
                 const std::string& dragItemTag);
  void beginDrag(const PointerEvent& event) override;
  void drag(const PointerEvent& event) override;
  void endDrag(const PointerEvent& event) override;

 private:
  using GuideMaskBase::SetTarget;
  Ref<DragHandler> _dragHandler;
  bool _dragging = false;
};

/// The full-screen mask of lessons: one of four holes at a time.
class GuideMaskController : public UIGuideBase {
 public:
  enum class MaskType { NoHole, CircleHole, RectHole, RoundedRect };
  using Action = std::function<void()>;

  Ref<CircleGuideMask> circleMask;
  Ref<RectGuideMask> rectMask;
  Ref<RectGuideDragMask> rectDragMask;
  Ref<MyGuideMask> customMask;
  template <class F>
  void fields(F& f) {
    f("circleMask", circleMask), f("rectMask", rectMask), f("rectDragMask", rectDragMask), f("customMask", customMask);
  }
  void Init() override;
  void Hide() override { hideMasks(); }
  void Show(const Ref<Object>& target, MaskType maskType, Action onClickTarget, bool touchToHide, bool transparentMask);
  void Show(glm::vec3 worldPos, float width, float height, MaskType maskType, Action onClickTarget, bool touchToHide,
            bool transparentMask);
  void ShowDrag(const Ref<Object>& target, const Ref<DragHandler>& dragHandler, bool transparentMask,
                const std::string& dragItemTag);

 protected:
  using UIGuideBase::Show;
  void hideMasks();
  std::vector<Ref<GuideMaskBase>> allMasks() const;
  Ref<GuideMaskBase> showMask(MaskType maskType);  ///< none for a mask without a hole
};

/// The same with a bubble that talks.
class GuideMaskWithTipController : public GuideMaskController {
 public:
  Ref<Object> tipNode;
  Ref<Label> contentLabel;
  template <class F>
  void fields(F& f) {
    GuideMaskController::fields(f);
    f("tipNode", tipNode), f("contentLabel", contentLabel);
  }
  void Init() override;
  void Hide() override;
  void Show(glm::vec3 worldPos, glm::vec2 rect, MaskType maskType, Action onClickTarget, glm::vec3 tipPos,
            const std::string& content, bool touchAnyToHide, bool transparentMask, bool showPlayerIcon);
};

/// Lets touches through to everything that lies below it.
class GuideArrowMask : public Component, public PressHandler, public ClickHandler {
 public:
  void pressed(const PointerEvent& event) override;
  void released(const PointerEvent& event) override;
  void clicked(const PointerEvent& event) override;

  // --- not called by this game, but open to whoever builds on it ---
  void SetTouchCallback(std::function<void()> callback) { _callback = std::move(callback); }

 private:
  template <class Handler>
  void passOn(const PointerEvent& event, void (Handler::*call)(const PointerEvent&));
  std::function<void()> _callback;
};

class CustomGuideMaskController : public Component {
 public:
  std::function<void()> OnClickSpin;
  template <class F>
  void methods(F& f) {
    f("OnSpin", &CustomGuideMaskController::OnSpin);
  }
  void OnSpin() {
    if (OnClickSpin) OnClickSpin();
  }
};
