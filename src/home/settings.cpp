/*
 * Runs the settings popup, the choice of language and the request for privacy consent. Settings
 * mostly pass a click on to a link, a mail or another popup; restoring purchases is the exception,
 * as its answer comes later through an event. The language popup fills its buttons from a list,
 * and a clicked button reports back to it. The consent popup holds its callback until the player
 * agrees.
 */
#include "home/settings.h"

#include "ads/ad_manager.h"
#include "analytics/log_manager.h"
#include "assets/font_loader.h"
#include "assets/locale_manager.h"
#include "assets/locale_text.h"
#include "foundation/config.h"
#include "foundation/event_params.h"
#include "home/game_controller.h"
#include "home/home_ui_controller.h"
#include "home/open_page.h"
#include "home/support_mail.h"
#include "services/device_profile.h"
#include "shop/store_manager.h"
#include "ui/core/notices.h"
#include "ui/core/ui_manager.h"

// --- settings ---

void SettingController::createAndPopup(const std::string&) { UIManager::Instance()->OpenPopup<SettingController>(); }

void SettingController::Open() {
  BasePopup::Open();
  EventManager::Instance().AddListener(EventKeys::LanguageChanged, this, &SettingController::onLanguageChanged);
  EventManager::Instance().AddListener(EventKeys::OnRestoreResult, this, &SettingController::onRestoreResult);
  const DeviceProfile& device = deviceProfile();
  bool isIos = device.platform == Platform::iOS;
  // iOS also shows the restore button, so the panel is 150 units taller there.
  rootNode->setHeight(isIos ? 910 : 760);
  restoreBtn->setActive(isIos);
  versionLabel->setText(format("v{0}({1})", device.versionName, device.versionCode));
  showLanguage();
}

void SettingController::showLanguage() { languageLabel->setText(LocaleManager::Instance().CurrentLanguageText()); }

void SettingController::onClickLanguage() { LocalePopupController::createAndPopup(); }
void SettingController::onClickPrivacy() { openPage(Config::privacyUrl); }
void SettingController::onClickTerms() { openPage(Config::termsUrl); }
void SettingController::onClickSubscription() { openPage(Config::googleplaySubscribeUrl); }

void SettingController::onClickHome() {
  // A second tap while the popup closes must not send the player home twice.
  if (isClosing()) return;
  Close();
  GameController::Instance()->homeUIController->onClickMain();  // the gear stands above the shop and the rankings, too
  GameController::Instance()->onHome(true);
}

void SettingController::onClickContact() {
  sendEmail();
  LogManager::Instance().logUserFeedback("setting");
}

void SettingController::onClickRestore() {
  // The loading effect stays until one of two places ends it: the callback below if the restore
  // could not begin, or `onRestoreResult` once it has.
  loadingEffect->setActive(true);
  StoreManager::Instance().restorePurchase([self = Ref(this)](bool begun, const std::string&) {
    if (begun) return;  // the result follows
    NoticeController::createAndPopup(EnumTextKey::iap_initialize);
    // The popup may be gone by the time of the answer; the notice appears all the same.
    if (self) self->loadingEffect->setActive(false);
  });
}

void SettingController::onRestoreResult(const CommonStringParam& result) {
  // Three outcomes: success, nothing to restore, and any other text, which gets the same notice as
  // a restore that could not begin.
  NoticeController::createAndPopup(result.param == "success"                        ? EnumTextKey::iap_successres
                                   : result.param == StoreManager::NothingToRestore ? EnumTextKey::iap_failres
                                                                                    : EnumTextKey::iap_initialize);
  loadingEffect->setActive(false);
}

// --- languages ---

void LocaleBtnController::Init(int language, LocalePopupController& parentCtrl) {
  _language = language;
  // Only the address is kept, so the popup must live as long as its buttons can be clicked.
  _parentCtrl = &parentCtrl;
  // The font belongs to the language on the button, not to the current one, since each name is
  // written in its own letters.
  auto letters = FontLoader::Instance()->GetFontAsset(LocaleManager::GetLanguageNameShort(language));
  for (const Ref<Label>& label : {text, textSelected}) {
    label->setFont(letters);
    label->setText(LocaleManager::GetLanguageText(language));
  }
  bool selected = LocaleManager::Instance().IsSelecting(language);
  // Exactly one of the two looks is active, and the language in use has no plain button.
  btn->setActive(!selected);
  btnSelected->setActive(selected);
}

void LocaleBtnController::OnClick() { _parentCtrl->ChangeLanguage(_language); }

void LocalePopupController::createAndPopup() { UIManager::Instance()->OpenPopup<LocalePopupController>(); }

void LocalePopupController::Open() {
  UIPopupBase::Open();
  const std::vector<int>& languages = SwitchLanguageController::languages();
  // Stops at the shorter list: with 8 buttons and 6 languages, the last two buttons are left as
  // they are; with more languages than buttons, the rest don't appear.
  for (size_t i = 0; i < std::min(buttons.size(), languages.size()); ++i) buttons[i]->Init(languages[i], *this);
}

void LocalePopupController::ChangeLanguage(int language) {
  LocaleManager::Instance().ChangeLanguage(language);
  Close();
}

// --- privacy ---

Ref<GDPRPopController> GDPRPopController::createAndPopup(std::function<void()> callback) {
  // The callback is kept apart from closing, because it stands for consent: `onClickAgree` runs
  // it, a mere close does not.
  return UIManager::Instance()->OpenPopup<GDPRPopController>(
      [&](GDPRPopController& popup) { popup._callback = std::move(callback); });
}

void GDPRPopController::Open() {
  logicCanCloseFlag = false;  // it wants an answer
  UIPopupBase::Open();
}

void GDPRPopController::onClickAgree() {
  // The member is emptied before the call, so a second tap finds nothing to run, and an empty
  // callback is skipped.
  if (auto callback = std::exchange(_callback, nullptr)) callback();
  Close();
}
void GDPRPopController::onClickTerms() { openPage(Config::termsUrl); }
void GDPRPopController::onClickPrivacy() { openPage(Config::privacyUrl); }
