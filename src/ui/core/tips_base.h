#pragma once

#include "engine/animation/animator.h"
#include "ui/core/ui_base.h"

/// Base of tips and flying rewards: above the popups, without darkness, and not counted. A tap can close one.
class UITipsBase : public UIBase {
 public:
  template <class F>
  void methods(F& f) {
    f("ShowOver", &UITipsBase::ShowOver), f("HideOver", &UITipsBase::HideOver);
  }
  UILayer layer() const override { return UILayer::Tips; }
  void Open() override;
  void Close() override;
  virtual void ShowOver();
  void HideOver();
  void delayClose();
  void onClickClose();
  /// A tap closes it after so many seconds: anywhere, or only beside its content. To be called before `Open`.
  void activeTapToClose(float closeTime, bool tapAnyWhere);
  bool waitsForTap() const { return tapToClose; }
  Ref<UIBase> page() const { return _page; }  ///< the popup on which it explains something; none: the screen below

 protected:
  bool tapToClose = false, canClose = true, tapAnyWhereToClose = true;
  float canCloseTime = 0;
  Ref<Animator> popupAnimator;

 private:
  void addFullScreenCloseButton();
  Ref<UIBase> _page;
};
