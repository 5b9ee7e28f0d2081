/*
 * Opens short notices and questions, and turns the wheel shown during network requests. The
 * factories fill the private fields in the setup they hand to UIManager, since Open reads the
 * texts and decides on the second button from them. An answer runs its callback first and then
 * closes the popup.
 */
#include "ui/core/notices.h"

#include "analytics/log_manager.h"
#include "assets/locale_rich_text.h"
#include "engine/object/component_class.h"
#include "engine/time/clock.h"
#include "foundation/network_util.h"
#include "profile/profile_manager.h"
#include "ui/core/ui_manager.h"

// --- one line ---

void TipController::createAndPopup(const std::string& content) {
  UIManager::Instance()->OpenTips<TipController>([&](TipController& tip) { tip._content = content; });
}

void TipController::Open() {
  activeTapToClose(0.5f, true);
  UITipsBase::Open();
  contentLabel->setText(_content);
}

// --- a question ---

Ref<NoticeController> NoticeController::createAndPopup(Content content, Action yesCallback, Action noCallback,
                                                       std::optional<EnumTextKey> yesKey,
                                                       std::optional<EnumTextKey> noKey) {
  auto notice = UIManager::Instance()->OpenPopup<NoticeController>([&](NoticeController& popup) {
    popup._content = std::move(content);
    popup.onYesCallback = std::move(yesCallback);
    popup.onNoCallback = std::move(noCallback);
    popup._yesKey = yesKey;
    popup._noKey = noKey;
  });
  // Last among its siblings, so that it is drawn over the other popups there.
  if (notice) notice->object().setLastSibling();
  return notice;
}

void NoticeController::Open() {
  UIPopupBase::Open();
  if (auto* text = std::get_if<std::string>(&_content)) {
    content->setText(*text);
  } else {
    // By its key, so that it follows a change of language.
    auto* localised = content->object().get<LocaleRichText>();
    (localised ? *localised : content->object().add<LocaleRichText>()).UpdateKey(std::get<EnumTextKey>(_content));
  }
  labelYes->UpdateKey(_yesKey.value_or(EnumTextKey::common_ok));
  // The callback decides whether there is a second answer: a noKey without a noCallback changes
  // nothing.
  if (!onNoCallback) return;
  btnNo->object().setActive(true);
  labelNo->UpdateKey(_noKey.value_or(EnumTextKey::common_no));
}

void NoticeController::onClickYes() {
  if (onYesCallback) onYesCallback();
  Close();
}
void NoticeController::onClickNo() {
  if (onNoCallback) onNoCallback();
  Close();
}

// --- waiting ---

void NetWaitingController::Show() {
  // Requests may overlap, so calls are counted: after two Show and one Hide the count is 1 and the
  // wheel stays.
  if (_refCnt++ == 0) object().setActive(true);
}

void NetWaitingController::Hide() {
  // A surplus Hide stops at zero; a negative count would keep the next Show from switching the
  // wheel on.
  _refCnt = std::max(0, _refCnt - 1);
  if (_refCnt == 0) object().setActive(false);
}

void NetWaitingController::update() {
  glm::vec3 angles = circle->localAngles();
  // Scaled by frame time, so the speed does not depend on the frame rate: at 180 degrees per
  // second, a frame of 1/60 second adds 3. The remainder keeps the angle small, so 359 becomes 2.
  angles.z = std::fmod(angles.z + anglePerSec * float(gameClock().frameTime()), 360.0f);
  circle->setLocalAngles(angles);
}

// --- no network ---

void NoNetWorkController::createAndPopup() { UIManager::Instance()->OpenPopup<NoNetWorkController>(); }

bool NoNetWorkController::checkNoNetWork(const std::string& enter_from) {
  // A checkInternet of 0 turns the requirement off, and the caller goes on even without a
  // connection.
  if (ProfileManager::Instance().checkInternet == 0 || NetworkUtil::isNetworkConnected()) return false;
  createAndPopup();
  LogManager::Instance().logCheckConnect(enter_from);
  return true;
}

void NoNetWorkController::Open() {
  logicCanCloseFlag = false;
  UIPopupBase::Open();
}

Ref<OdrNoNetWorkController> OdrNoNetWorkController::CreateAndPopup(Action retryCallback, Action cancelCallback) {
  auto popup = UIManager::Instance()->OpenPopup<OdrNoNetWorkController>([&](OdrNoNetWorkController& popup) {
    popup._onRetryCallback = std::move(retryCallback);
    popup._onCancelCallback = std::move(cancelCallback);
  });
  if (popup) popup->object().setLastSibling();
  return popup;
}

// Both buttons end here, and onClose too by way of OnClickCancel, so closing counts as cancelling.
// An empty callback just closes.
void OdrNoNetWorkController::answer(Action& callback) {
  if (callback) callback();
  Close();
}
