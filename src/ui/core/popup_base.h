#pragma once

#include "engine/animation/animator.h"
#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/image.h"
#include "engine/time/timers.h"
#include "ui/core/ui_base.h"

class OwedReward;
class RewardItemController;

/// The darkness behind a popup.
class UIPopupMaskController : public Component {
 public:
  Ref<Image> background;
  template <class F>
  void fields(F& f) {
    f("background", background);
  }
  void Show(int alpha, float duration);
  void ShowImmediately(int alpha);
  void Hide(bool dontClose, bool isAwaited = false);
  void SetTransparent();

 private:
  void OnHideOver();
  void darken(int alpha);  ///< what lies below moves only while it can be seen
  bool _dontClose = false;
};

/// Base of every popup: it opens and closes with a movement, darkens what lies behind it, is counted, and answers the
/// back key when it is on top. It listens, to fingers and to that key, from when it can be seen until it begins to
/// close.
class UIPopupBase : public UIBase {
 public:
  template <class F>
  void methods(F& f) {
    f("ShowOver", &UIPopupBase::ShowOver), f("HideOver", &UIPopupBase::HideOver);
    f("FakeHideOver", &UIPopupBase::FakeHideOver), f("Close", &UIPopupBase::Close);
    f("onClose", &UIPopupBase::onClose);
  }

  UILayer layer() const override { return UILayer::Popup; }
  void Open() override;
  void Close() override;
  void Show() override;
  void Hide() override;
  /// A popup that was given a callback for its end calls it here, after it is gone.
  void DestroySelf() override;

  virtual void popOpenAnim();
  virtual void popCloseAnim();
  virtual void moveOpenAnim();
  virtual void moveCloseAnim();
  virtual void ShowOver();
  /// Out of sight without closing; `popup` brings it back.
  virtual void FakeHide(bool hideMask);
  virtual void FakeHideOver();
  virtual void HideOver();
  virtual void SetMask(const Ref<UIPopupMaskController>& mask);
  virtual void ShowMask();
  virtual void HideMask();
  void update() override { checkEscape(); }
  /// The way out that the player takes, by the cross or by the back key: what has to happen at the end happens here.
  virtual void onClose() { Close(); }
  virtual void handleEscapeClose() { onClose(); }
  /// Sends reward icons to their counters; each item of `owed` is given when the icon of its place lands. The callback
  /// runs when all have arrived; without `hideMask` it waits until coins are counted.
  virtual void showRewardAnimOnHome(const std::vector<Ref<RewardItemController>>& rewardItems,
                                    std::function<void()> callback, const std::shared_ptr<OwedReward>& owed,
                                    bool hideMask);

  void popup();
  /// After it has opened, and whenever another page stands in it.
  void listenOnceSeen();
  void delayClose();
  void checkEscape();
  bool canResponseEscape() const;
  bool isClosing() const { return _closing; }
  /// Somebody goes on after it. The screen stays dark until then: another page may follow.
  virtual bool isAwaited() const { return bool(_closeCallback); }
  /// Runs once, after the popup is gone.
  void setCloseCallback(std::function<void()> callback) { _closeCallback = std::move(callback); }
  /// Whether the player sees it when this popup's own darkness is gone.
  bool leavesInSight(const Ref<Object>& place) const;

  // --- not called by this game, but open to whoever builds on it ---
  void popOpenAnim2();
  void setDestroyImmediately(bool immediately) { destroyImmediately = immediately; }

 protected:
  Ref<UIPopupMaskController> maskController;
  Ref<Animator> popupAnimator;
  bool popupAnimFlag = true;
  int backAlpha = 250;
  float maskFadeDuration = 0.5f;
  bool logicCanCloseFlag = true;
  bool hideOnce = false;
  bool destroyImmediately = false;
  bool moveAnimFlag = false;
  bool scriptPopAnimFlag = false;
  bool animPlaying = false;

  /// It still shows something, but nothing on it can be pressed any more.
  void stopListening();
  /// For the popup that follows this one, and goes on in its place.
  std::function<void()> takeCloseCallback() { return std::exchange(_closeCallback, nullptr); }

 private:
  CanvasGroup* group();
  bool hasClip(const char* trigger) const { return popupAnimator && popupAnimator->answers(trigger); }
  bool _closing = false;
  Timer _untilSeen;
  std::function<void()> _closeCallback;
  std::shared_ptr<void> _rest;  ///< nothing else opens between it and what follows
};

/// Popups above the others, with their darkness there.
class UIHighestPopupBase : public UIPopupBase {
 public:
  UILayer layer() const override { return UILayer::HighestPopup; }
};
/// Popups above even those.
class NetHighestPopupBase : public UIPopupBase {
 public:
  UILayer layer() const override { return UILayer::NetHighestPopup; }
};

/// A popup in the common frame: an object "BasePopup" with a close button and up to three big ones.
class BasePopup : public UIPopupBase {
 public:
  void created() override;

 protected:
  Ref<Object> _basePopup;
  Ref<Button> btn_close, btn_green, btn_blue, btn_ad;
};

struct BasePopupExtension {
  /// Children by name, depth first, `deep` levels down.
  static bool trySearchWithName(const Object& parent, const std::string& name, int deep, Ref<Object>& target) {
    target = sreachWithName(parent, name, deep);
    return bool(target);
  }
  static Object* sreachWithName(const Object& parent, const std::string& name, int deep) {
    return deep < 1 ? nullptr : parent.findDeep(name, deep);
  }
};
