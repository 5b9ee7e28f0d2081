/*
 * Declares the popups for settings, for choosing a language and for the privacy question. Each
 * class passes its members or handlers, paired with text names, to a visitor through the fields
 * and methods templates. The settings popup has a single place that shows the language, and its
 * language-change handler goes through it too. The locale popup holds the buttons, and each button
 * keeps a reference back to that popup and the number of its own language.
 */
#pragma once

#include "engine/text/label.h"
#include "foundation/event_keys.h"
#include "ui/core/popup_base.h"

/// Switches, the language, the way home, to the support and to what the law asks for.
class SettingController : public BasePopup {
 public:
  Ref<Label> versionLabel, languageLabel;
  Ref<Object> restoreBtn, rootNode, loadingEffect;
  // The text keys are separate from the C++ names, so renaming a member here doesn't rename the
  // key that the visitor receives.
  template <class F>
  void fields(F& f) {
    f("versionLabel", versionLabel), f("languageLabel", languageLabel), f("restoreBtn", restoreBtn);
    f("rootNode", rootNode), f("loadingEffect", loadingEffect);
  }
  template <class F>
  void methods(F& f) {
    // The base class's handlers go to the same visitor first; without this call it would receive
    // only those listed below.
    BasePopup::methods(f);
    f("onClickLanguage", &SettingController::onClickLanguage), f("onClickContact", &SettingController::onClickContact);
    f("onClickPrivacy", &SettingController::onClickPrivacy), f("onClickTerms", &SettingController::onClickTerms);
    f("onClickRestore", &SettingController::onClickRestore), f("onClickHome", &SettingController::onClickHome);
    f("onClickSubscription", &SettingController::onClickSubscription);
  }
  static void createAndPopup(const std::string& fromType);
  void Open() override;
  void onClickLanguage();
  void onClickContact();
  void onClickPrivacy();
  void onClickTerms();
  void onClickRestore();
  void onClickHome();
  void onClickSubscription();

 private:
  void showLanguage();
  void onLanguageChanged() { showLanguage(); }
  void onRestoreResult(const CommonStringParam& result);
};

// Declared ahead because the button and the popup refer to each other.
class LocalePopupController;

/// One language, written in its own letters.
class LocaleBtnController : public Component {
 public:
  Ref<Object> btn, btnSelected;
  Ref<Label> text, textSelected;
  template <class F>
  void fields(F& f) {
    f("btn", btn), f("btnSelected", btnSelected), f("text", text), f("textSelected", textSelected);
  }
  template <class F>
  void methods(F& f) {
    f("OnClick", &LocaleBtnController::OnClick);
  }
  void Init(int language, LocalePopupController& parentCtrl);
  void OnClick();

 private:
  Ref<LocalePopupController> _parentCtrl;
  int _language = 0;
};

class LocalePopupController : public UIPopupBase {
 public:
  std::vector<Ref<LocaleBtnController>> buttons;
  template <class F>
  void fields(F& f) {
    f("buttons", buttons);
  }
  static void createAndPopup();
  void Open() override;
  void ChangeLanguage(int language);
};

/// The game's own question about privacy, where the platform has none.
class GDPRPopController : public NetHighestPopupBase {
 public:
  template <class F>
  void methods(F& f) {
    UIPopupBase::methods(f);
    f("onClickAgree", &GDPRPopController::onClickAgree), f("onClickTerms", &GDPRPopController::onClickTerms);
    f("onClickPrivacy", &GDPRPopController::onClickPrivacy);
  }
  static Ref<GDPRPopController> createAndPopup(std::function<void()> callback);
  void Open() override;
  void onClickAgree();
  void onClickTerms();
  void onClickPrivacy();

 private:
  // It takes and returns nothing, so it can tell the opener when to go on, but not which button
  // was pressed.
  std::function<void()> _callback;
};
