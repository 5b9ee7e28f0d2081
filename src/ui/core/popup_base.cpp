/*
 * Runs a popup from opening to its end, together with the darkness behind it. Open() leads to
 * Show(), which starts a movement and ends in ShowOver(); Close() leads to Hide(), then
 * HideOver(), then DestroySelf(), which runs the close callback last. Movements come from an
 * animator clip, a scripted sequence or a plain fade. The group's takesInput is the shared switch
 * for fingers and back key: off from the start of closing, and while the popup is hidden without
 * being closed.
 */
#include "ui/core/popup_base.h"

#include "engine/canvas/fade.h"
#include "engine/input/input.h"
#include "engine/object/component_class.h"
#include "engine/object/resting.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"
#include "foundation/logging.h"
#include "ui/core/audio_manager.h"
#include "ui/core/listen_once_seen.h"
#include "ui/core/notices.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"
#include "ui/guide/ui_guider.h"

// --- the darkness behind ---

void UIPopupMaskController::Show(int alpha, float duration) {
  object().setActive(true);
  background->takesHits = true;
  // A fade still running from Hide() would work against the new one on the same image.
  killTweens(background);
  fade(background, float(alpha) / 255, duration).ease(quartOut);
  darken(alpha);
}

void UIPopupMaskController::ShowImmediately(int alpha) {
  object().setActive(true);
  background->takesHits = true;
  killTweens(background);
  background->setAlpha(float(alpha) / 255);
  darken(alpha);
}

void UIPopupMaskController::darken(int alpha) {
  constexpr int Dark = 128;
  // From half darkness on, what lies below is put to rest. The default backAlpha of 250 does so;
  // darken(0) wakes it again.
  alpha >= Dark ? restBelow(object()) : wakeBelow(object());
}

/// Where another page follows, this one's darkness stays until that has its own: nothing flashes up between the two.
void UIPopupMaskController::Hide(bool dontClose, bool isAwaited) {
  constexpr double Seconds = 0.2, NextIsDark = 0.3;
  _dontClose = dontClose;
  background->takesHits = false;  // gone for every finger; only the eye takes leave
  darken(0);
  killTweens(background);
  // When followed, the darkness waits 0.3 seconds and then fades for 0.2, so it is gone after 0.5
  // instead of 0.2.
  const bool isFollowed = isAwaited || isResting(object());
  fade(background, 0, Seconds).delay(isFollowed ? NextIsDark : 0).onComplete([self = Ref(this)] {
    if (self) self->OnHideOver();
  });
}

void UIPopupMaskController::OnHideOver() {
  object().setActive(false);
  if (!_dontClose) destroy(&object());
}

void UIPopupMaskController::SetTransparent() {
  darken(0);
  killTweens(background);
  fade(background, 0, 0.45).ease(cubicIn);  // late: a page that closes with a purchase isn't seen again
}

// --- opening ---

namespace {

constexpr double FadeSeconds = 0.15;  // of popups that bring no movement of their own

/// Plays a movement during which nobody may tap; the lock goes with it, however it ends.
Sequence lockedMovement() {
  // The callback owns the lock, so touches come back when the sequence lets go of it. It is shared
  // because a TouchLock can't be copied.
  return sequence().onEnd([lock = std::make_shared<TouchLock>()] {});
}

}  // namespace

void UIPopupBase::Open() {
  UIManager::Instance()->onOpenPopupUI();
  // Has to come before UIBase::Open(), which calls Show(), and that already asks the animator for
  // its clips.
  popupAnimator = object().get<Animator>();
  if (layer() == UILayer::Popup) AudioManager::Instance().playEffectSound(AudioNames::Popup);
  UIBase::Open();
}

void UIPopupBase::Show() {
  object().setActive(true);
  animPlaying = true;
  listenOnceSeen();
  if (moveAnimFlag) {
    moveOpenAnim();
  } else if (scriptPopAnimFlag) {
    popOpenAnim();
  }
  // Nothing here calls ShowOver() after the trigger; methods() offers it by name, so the clip can
  // report its own end.
  if (popupAnimFlag && hasClip("open")) return popupAnimator->trigger("open");
  if (!moveAnimFlag && !scriptPopAnimFlag) fadeGroup(group(), 1, FadeSeconds).from(0.0f);
  ShowOver();
}

void UIPopupBase::listenOnceSeen() {
  // Once closing has begun, input must stay off, even if a late call arrives from a page change.
  if (_closing) return;
  stopListening();
  _untilSeen = ::listenOnceSeen(group());
}

void UIPopupBase::stopListening() {
  // A wait still pending would switch input on again after it was switched off here.
  _untilSeen.cancel();
  group()->takesInput = false;
}

CanvasGroup* UIPopupBase::group() {
  CanvasGroup* group = object().get<CanvasGroup>();
  return group ? group : &object().add<CanvasGroup>();
}

void UIPopupBase::popOpenAnim() {
  object().setLocalScale(0.5f);
  lockedMovement()
      .append(scale(&object(), 1.1f, 0.17))
      .append(scale(&object(), 1, 0.15))
      .onComplete([self = Ref(this)] {
        if (self) self->ShowOver();
      });
}

void UIPopupBase::moveOpenAnim() {
  object().setAnchoredPosition({object().anchoredPosition().x, DeviceHelper::Instance()->getUIScreenSize().y});
  lockedMovement().append(moveLocalY(&object(), 0, 0.3)).onComplete([self = Ref(this)] {
    if (self) self->ShowOver();
  });
}

void UIPopupBase::ShowOver() {
  if (popupAnimator) popupAnimator->resetTrigger("open");
  animPlaying = false;
}

void UIPopupBase::popup() {
  listenOnceSeen();
  object().setLocalScale(1);  // not every movement brings the size back
  if (hasClip("open")) return popupAnimator->trigger("open");
  ShowOver();
}

void UIPopupBase::popOpenAnim2() {
  object().setActive(true);
  object().setLocalScale(1.05f);
  CreateSequence().append(scale(&object(), 0.97f, 0.08)).append(scale(&object(), 1, 0.08));
}

// --- closing ---

void UIPopupBase::Close() {
  if (_closing) return;
  _closing = true;
  stopListening();  // its buttons are still on the screen: a second tap on "buy" must not buy twice
  // Only a popup with a callback keeps touches locked through its closing movement; DestroySelf()
  // lets go of the lock after the callback.
  if (_closeCallback) _rest = std::make_shared<TouchLock>();
  // Told before Hide(), because that can go straight through to HideOver() when the object is
  // inactive.
  UIManager::Instance()->OnBeginClosePopup(*this);
  Hide();
}

void UIPopupBase::Hide() {
  if (!object().isActive()) return HideOver();  // out of sight already
  if (moveAnimFlag) return moveCloseAnim();
  if (scriptPopAnimFlag) return popCloseAnim();
  if (hasClip("close")) return popupAnimator->trigger("close");
  fadeGroup(group(), 0, FadeSeconds).onComplete([self = Ref(this)] {
    if (self) self->HideOver();
  });
}

void UIPopupBase::popCloseAnim() {
  lockedMovement()
      .append(scale(&object(), 1.05f, 0.1))
      .append(scale(&object(), 0, 0.15))
      .onComplete([self = Ref(this)] {
        if (self) self->HideOver();
      });
}

void UIPopupBase::moveCloseAnim() {
  lockedMovement()
      .append(moveLocalY(&object(), DeviceHelper::Instance()->getUIScreenSize().y, 0.3))
      .onComplete([self = Ref(this)] {
        if (self) self->HideOver();
      });
}

void UIPopupBase::HideOver() {
  // A clip and a movement may both report the end; only the first report counts.
  if (hideOnce) return;
  hideOnce = true;
  if (popupAnimator) popupAnimator->resetTrigger("close");
  if (destroyImmediately) return DestroySelf();
  // Through the timer, the popup isn't destroyed from inside the movement that called this. An
  // exception, also one from the close callback, is logged here; with destroyImmediately it
  // reaches the caller.
  after(this, 0, [this] {
    try {
      DestroySelf();
    } catch (const std::exception& problem) {
      Logging::LogError(std::string("UIPopBase Destroy Exception : ") + problem.what());
    }
  });
}

void UIPopupBase::DestroySelf() {
  UIManager::Instance()->onClosePopupUI();  // not before: nobody else opens a page between this one and what follows
  // Lock and darkness move into locals because they must outlast the popup. The lock is declared
  // first and so released last, after the callback has had its chance to open the next page, and
  // also if the callback throws.
  const std::shared_ptr<void> rest = std::exchange(_rest, nullptr);
  const Ref<UIPopupMaskController> darkness = maskController;
  UIBase::DestroySelf();
  const auto callback = std::exchange(_closeCallback, nullptr);
  if (!callback) return;
  callback();
  if (darkness) darkness->Hide(false);  // at once, unless another page has opened
}

void UIPopupBase::delayClose() {
  after(this, 0, [this] { Close(); });
}

void UIPopupBase::FakeHide(bool hideMask) {
  stopListening();
  if (hasClip("fake_close")) {
    popupAnimator->trigger("fake_close");
  } else {
    // Scale 0 hides it while the object stays active; popup() sets the scale back to 1.
    object().setLocalScale(0);
    FakeHideOver();
  }
  if (hideMask) HideMask();
}

void UIPopupBase::FakeHideOver() {
  if (popupAnimator) popupAnimator->resetTrigger("fake_close");
}

// --- darkness and back key ---

void UIPopupBase::SetMask(const Ref<UIPopupMaskController>& mask) {
  maskController = mask;
  ShowMask();
}
void UIPopupBase::ShowMask() {
  if (maskController) maskController->Show(backAlpha, maskFadeDuration);
}
void UIPopupBase::HideMask() {
  // The mask is only switched off, not destroyed, so ShowMask() can bring it back.
  if (maskController) maskController->Hide(true);
}

void UIPopupBase::checkEscape() {
  if (input().backPressed() && logicCanCloseFlag && group()->takesInput && canResponseEscape()) handleEscapeClose();
}

bool UIPopupBase::canResponseEscape() const {
  auto manager = UIManager::Instance();
  if (animPlaying || manager->interactMask->isForbidTouch() || UIGuider::Instance().inGuide) return false;
  if (auto waiting = manager->getNetWaitingController(); waiting && waiting->isNetWaitingShow()) return false;
  const Object* layer = object().parent();
  if (!layer) return false;
  auto isLeaving = [](const Object* node) {  // the darkness of a popup that is gone
    auto* mask = node->get<UIPopupMaskController>();
    return mask && !mask->background->takesHits;
  };
  // Searches from the last child, the topmost, and passes over masks that are fading out. With
  // popup A, then a leaving mask, A still counts as on top; with popup B above A, only B answers.
  auto top = std::find_if_not(layer->children().rbegin(), layer->children().rend(), isLeaving);
  return top != layer->children().rend() && *top == &object();
}

// --- the common frame ---

void BasePopup::created() {
  // Without the common frame the button references stay empty. They also do where a path isn't
  // found, so subclasses have to check them.
  if (!BasePopupExtension::trySearchWithName(object(), "BasePopup", 2, _basePopup)) return;
  auto buttonAt = [this](const char* path) -> Ref<Button> {
    Object* found = _basePopup->find(path);
    return found ? found->get<Button>() : nullptr;
  };
  if (Ref<Button> close = buttonAt("bg/btn_close")) {
    close->onClick.add([self = Ref(this)] { self->onClose(); });
  }
  btn_green = buttonAt("bg/go_btn_type/btn_green");
  btn_blue = buttonAt("bg/go_btn_type/btn_blue");
  btn_ad = buttonAt("bg/go_btn_type/btn_ad");
}
