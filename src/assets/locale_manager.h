#pragma once

#include <unordered_map>

#include "assets/locale_table.h"
#include "foundation/singleton.h"

/// The texts that code names directly. A member's name is its key.
enum class EnumTextKey {
  none,
#define TEXT_KEY(name) name,
#include "assets/text_keys.inc"
#undef TEXT_KEY
};
constexpr int TextKeyCount = 0
#define TEXT_KEY(name) +1
#include "assets/text_keys.inc"
#undef TEXT_KEY
    ;
const char* textKeyName(EnumTextKey key);

/// Chooses the language and answers with every visible text by its key.
class LocaleManager : public Singleton<LocaleManager> {
 public:
  static constexpr const char* STORAGE_KEY = "key_language";
  /// Numbers of the languages, as the platform gives them and the store keeps them.
  enum Language {
    Arabic = 1,
    Chinese = 6,
    English = 10,
    French = 14,
    German = 15,
    Indonesian = 20,
    Italian = 21,
    Japanese = 22,
    Korean = 23,
    Polish = 27,
    Portuguese = 28,
    Russian = 30,
    Spanish = 34,
    Thai = 36,
    Turkish = 37,
    ChineseSimplified = 40,
    ChineseTraditional = 41
  };

  void Init();
  void ResetTexts();
  void SetLanguage(int language);
  /// Everything that a changed language asks for; labels follow at once.
  void ChangeLanguage(int language);
  int CurrentLanguage() const { return currentLanguage; }

  std::string GetStringByKey(const std::string& key, const char* defaultString = nullptr) const;
  static std::string L(const std::string& key, const char* defaultString = nullptr);
  static std::string L(EnumTextKey enumKey, const char* defaultString = nullptr) {
    return L(textKeyName(enumKey), defaultString);
  }
  template <class... Values>
  static std::string LFormat(const std::string& key, const Values&... values) {
    return arabicFix(format(Instance().GetStringByKey(key), values...));
  }
  template <class... Values>
  static std::string LFormat(EnumTextKey enumKey, const Values&... values) {
    return LFormat(std::string(textKeyName(enumKey)), values...);
  }
  /// Letters are joined and ordered when they are drawn; here only marks above and below go.
  static std::string arabicFix(const std::string& unfixed);

  static std::string GetLanguageText(int language);
  std::string CurrentLanguageText() const { return GetLanguageText(currentLanguage); }
  static std::string GetLanguageNameShort(int language);
  std::string CurrentLanguageName() const { return GetLanguageNameShort(currentLanguage); }
  static std::string DefaultLanguageName() { return "en"; }
  static int GetSystemLanguage();
  static bool Supports(int language);
  void Validate();
  bool IsSelecting(int language) const;

 private:
  void SetLanguageBySystem();
  int currentLanguage = English;
  const std::vector<TableLocale>* _localeList = nullptr;
  std::unordered_map<std::string, int> indexMap;
};
