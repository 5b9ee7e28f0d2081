/*
 * Opens and closes tips, with animator clips where they exist and at once where they don't. If
 * activeTapToClose() was called beforehand, Open() adds a button over the whole screen whose tap
 * leads to Close(), then HideOver(), which destroys the tip.
 */
#include "ui/core/tips_base.h"

#include "engine/time/timers.h"
#include "ui/core/ui_manager.h"

void UITipsBase::activeTapToClose(float closeTime, bool tapAnyWhere) {
  canCloseTime = closeTime;
  tapToClose = true;
  tapAnyWhereToClose = tapAnyWhere;
}

void UITipsBase::Open() {
  UIBase::Open();
  _page = UIManager::Instance()->frontPopup();
  if (tapToClose) addFullScreenCloseButton();
  popupAnimator = object().get<Animator>();
  (popupAnimator && popupAnimator->answers("open")) ? popupAnimator->trigger("open") : ShowOver();
}

void UITipsBase::addFullScreenCloseButton() {
  Button& button = addScreenButton(object());
  button.onClick.add([self = Ref(this)] { self->onClickClose(); });
  // As first sibling the button lies beneath the content, so a tap on content that takes hits
  // doesn't close the tip.
  if (!tapAnyWhereToClose) button.object().setFirstSibling();
  if (canCloseTime > 0) {
    // With a closeTime of 1.5, taps in the first 1.5 seconds do nothing.
    canClose = false;
    after(this, canCloseTime, [this] { canClose = true; });
  }
}

void UITipsBase::onClickClose() {
  if (canClose) Close();
}

void UITipsBase::ShowOver() {
  if (popupAnimator) popupAnimator->resetTrigger("open");
}

void UITipsBase::Close() {
  (popupAnimator && popupAnimator->answers("close")) ? popupAnimator->trigger("close") : HideOver();
}

void UITipsBase::HideOver() {
  if (popupAnimator) popupAnimator->resetTrigger("close");
  DestroySelf();
}

void UITipsBase::delayClose() {
  after(this, 0, [this] { Close(); });
}
