/*
 * Chooses the language and turns text keys into texts. The language number comes from local
 * storage or, failing that, from the device, and its short code names the file that
 * TableLocale::LoadTables reads. ResetTexts takes the list from TableManager and indexes it by
 * key; before it has run, a lookup finds no key. ChangeLanguage goes through these steps in turn
 * and then raises the event on which labels refresh themselves.
 */
#include "assets/locale_manager.h"

#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/lifetime/world_value.h"
#include "engine/text/text_layout.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "services/device_profile.h"

const char* textKeyName(EnumTextKey key) {
  // Filled from the same include as EnumTextKey, with a first entry for `none`, so a member's
  // number is its place here.
  static constexpr const char* Names[] = {
      "",
#define TEXT_KEY(name) #name,
#include "assets/text_keys.inc"
#undef TEXT_KEY
  };
  return Names[int(key)];
}

namespace {

struct LanguageRow {
  int number;
  const char *code, *name;
};
constexpr LanguageRow Languages[] = {
    {LocaleManager::Arabic, "ar", "العربية"},
    {LocaleManager::Chinese, "zh", "简体中文"},
    {LocaleManager::English, "en", "English"},
    {LocaleManager::French, "fr", "Français"},
    {LocaleManager::German, "de", "Deutsch"},
    {LocaleManager::Indonesian, "in_ID", "Indonesia"},
    {LocaleManager::Italian, "it", "Italiano"},
    {LocaleManager::Japanese, "jp", "日本語"},
    {LocaleManager::Korean, "kr", "한국어"},
    {LocaleManager::Polish, "pl", "Polski"},
    {LocaleManager::Portuguese, "pt", "Português"},
    {LocaleManager::Russian, "ru", "Русский"},
    {LocaleManager::Spanish, "es", "Español"},
    {LocaleManager::Thai, "th", "ไทย"},
    {LocaleManager::Turkish, "tr", "Türkçe"},
    {LocaleManager::ChineseSimplified, "zh", "简体中文"},
    {LocaleManager::ChineseTraditional, "zht", "繁體中文"},
};
const LanguageRow* rowOf(int language) {
  for (const LanguageRow& row : Languages) {
    if (row.number == language) return &row;
  }
  return nullptr;
}

}  // namespace

const std::vector<TableLocale>* TableLocale::LoadTables() {
  static WorldValue<std::vector<TableLocale>> _locales;
  static WorldValue<bool> loaded;
  Json json = ResManager::Instance()->LoadJsonConfig("locale_" + LocaleManager::Instance().CurrentLanguageName());
  if (json.is_array()) {
    readValue(json, _locales);
    loaded = true;
  }
  return loaded ? &_locales : nullptr;
}

void LocaleManager::Init() { SetLanguageBySystem(); }

void LocaleManager::SetLanguageBySystem() {
  // No language has the number -1, so with nothing stored the device's language is taken. That
  // choice is not stored here, so the next start asks the device again unless SetLanguage has
  // stored one.
  currentLanguage = LocalStorage::GetInt(STORAGE_KEY, -1);
  if (Supports(currentLanguage)) return;
  currentLanguage = GetSystemLanguage();
  Validate();
}

void LocaleManager::Validate() {
  if (!Supports(currentLanguage)) currentLanguage = English;
}

void LocaleManager::SetLanguage(int language) {
  if (language == currentLanguage) return;
  currentLanguage = language;
  Validate();
  // Stored after Validate, so an unknown number such as 99 is kept as 10, English.
  LocalStorage::SetInt(STORAGE_KEY, currentLanguage);
}

void LocaleManager::ChangeLanguage(int language) {
  if (language == currentLanguage) return;
  SetLanguage(language);
  TableManager::resetLocaleList();
  ResetTexts();
  // Comes last because listeners read their texts at once and must find the new language and
  // index.
  EventManager::Instance().TriggerEvent(EventManager::Keys::LanguageChanged);
}

void LocaleManager::ResetTexts() {
  // Emptied before the null check: without a list no key may be found, as GetStringByKey would
  // then follow a null pointer.
  indexMap.clear();
  _localeList = TableManager::GetLocaleList();
  if (!_localeList) return;
  // When a key stands at places 3 and 7, the later one wins.
  for (size_t i = 0; i < _localeList->size(); ++i) indexMap[(*_localeList)[i].key] = int(i);
}

std::string LocaleManager::GetStringByKey(const std::string& key, const char* defaultString) const {
  auto found = indexMap.find(key);
  if (!key.empty() && found != indexMap.end()) return (*_localeList)[size_t(found->second)].value;
  return defaultString ? defaultString : key + " is not found";
}

std::string LocaleManager::L(const std::string& key, const char* defaultString) {
  return arabicFix(Instance().GetStringByKey(key, defaultString));
}

namespace {
std::string withoutMarks(const std::string& text) {
  std::u32string kept;
  for (char32_t c : readUtf8(text)) {
    // Leaves out U+064B to U+065F and U+0670. Whole code points are compared, since each of these
    // takes two bytes in UTF-8.
    if ((c < 0x64B || c > 0x65F) && c != 0x670) kept += c;
  }
  return writeUtf8(kept);
}
}  // namespace

std::string LocaleManager::arabicFix(const std::string& unfixed) {
  return Instance().currentLanguage == Arabic ? withoutMarks(unfixed) : unfixed;
}

std::string LocaleManager::GetLanguageText(int language) {
  const LanguageRow* row = rowOf(language);
  return row ? row->name : "";
}
std::string LocaleManager::GetLanguageNameShort(int language) {
  const LanguageRow* row = rowOf(language);
  return row ? row->code : DefaultLanguageName();
}
int LocaleManager::GetSystemLanguage() { return deviceProfile().language; }
bool LocaleManager::Supports(int language) { return rowOf(language) != nullptr; }

bool LocaleManager::IsSelecting(int language) const {
  // Numbers 6 and 40 both mean simplified Chinese, so with either chosen both count as selected.
  auto simplified = [](int number) { return number == Chinese || number == ChineseSimplified; };
  return simplified(currentLanguage) ? simplified(language) : language == currentLanguage;
}
