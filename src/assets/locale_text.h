/*
 * Declares components that put translated texts on labels and step through the languages. Their
 * fields, and the two steps of the language switch, are listed by name through templates, so a
 * visitor can reach them without knowing the class.
 */
#pragma once

#include "engine/text/label.h"

/// Binds a label to a key, in any language.
class LocaleText : public Component {
 public:
  std::string key;
  template <class F>
  void fields(F& f) {
    f("key", key);
  }
  void start() override;

 private:
  void show();
};

/// The same once, for event screens.
class ActivityLocaleText : public Component {
 public:
  std::string key;
  template <class F>
  void fields(F& f) {
    f("key", key);
  }
  void start() override;
};

/// Goes through the languages one by one.
class SwitchLanguageController : public Component {
 public:
  Ref<Label> currentLanguageLabel;
  bool initializeCurrentLanguageLabelOnStart = true;
  template <class F>
  void fields(F& f) {
    // The second name is shorter than its member's, so data must say `initializeOnStart`.
    f("currentLanguageLabel", currentLanguageLabel), f("initializeOnStart", initializeCurrentLanguageLabelOnStart);
  }
  template <class F>
  void methods(F& f) {
    // Looked up by this text, which does not follow when the method is renamed.
    f("SwitchToNextLanguage", &SwitchLanguageController::SwitchToNextLanguage);
    f("SwitchToPreviousLanguage", &SwitchLanguageController::SwitchToPreviousLanguage);
  }
  void start() override;
  void RefreshLanguageLabel();
  void SwitchToNextLanguage() { ChangeLanguageByOffset(1); }
  void SwitchToPreviousLanguage() { ChangeLanguageByOffset(-1); }
  void ChangeLanguageByOffset(int offset);
  static const std::vector<int>& languages();
};
