#include "ui/core/tips_base.h"

#include "engine/canvas/button.h"
#include "engine/canvas/image.h"
#include "engine/object/world.h"
#include "engine/time/timers.h"
#include "foundation/device_helper.h"

void UITipsBase::activeTapToClose(float closeTime, bool tapAnyWhere) {
  canCloseTime = closeTime;
  tapToClose = true;
  tapAnyWhereToClose = tapAnyWhere;
}

void UITipsBase::Open() {
  UIBase::Open();
  if (tapToClose) addFullScreenCloseButton();
  popupAnimator = object().get<Animator>();
  (popupAnimator && popupAnimator->answers("open")) ? popupAnimator->trigger("open") : ShowOver();
}

void UITipsBase::addFullScreenCloseButton() {
  Object& button = world().create("closeButton", &object());
  button.setAnchoring({.size = DeviceHelper::Instance()->getUIScreenSize() * 2.0f});
  Image& surface = button.add<Image>();
  surface.setColour({0, 0, 0, 0});
  surface.takesHits = true;
  button.add<Button>().onClick.add([self = Ref(this)] { self->onClickClose(); });
  if (!tapAnyWhereToClose) button.setFirstSibling();
  if (canCloseTime > 0) {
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
