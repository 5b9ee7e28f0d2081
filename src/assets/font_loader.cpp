/*
 * Finds font, effect unit and spacing for a language code, all read from one JSON table at the
 * first request. Init finishes by applying the current language, which goes through the same
 * getters. Fonts and label materials are made when first asked for and then kept.
 */
#include "assets/font_loader.h"

#include "assets/locale_manager.h"
#include "assets/locale_rich_text.h"
#include "assets/res_manager.h"
#include "foundation/event_manager.h"

void FontLoader::created() {
  SingletonPersistent::created();
  EventManager::Instance().AddListener(EventManager::Keys::LanguageChanged, this, &FontLoader::useLanguage);
}

void FontLoader::Init() {
  // Set before useLanguage runs below, whose getters would otherwise call Init again without end.
  _read = true;  // also when the file is empty: asking again would bring no more
  auto table = readAs<SDFFontTable>(ResManager::Instance()->LoadJsonConfig(FONT_CONFIG_PATH));
  for (const RuntimeSDFFontConfig& font : table.sdfFonts) {
    for (const std::string& code : font.locales) {
      _langFontNameDict[code] = font.name;
      _langEffectUnitDict[code] = font.effectUnit;
    }
  }
  _langSpacingOptionDict = std::move(table.spacingOptions);
  useLanguage();
}

void FontLoader::useLanguage() {
  const std::string lang = LocaleManager::Instance().CurrentLanguageName();
  TextSpacingOption spacing = GetSpacingOption(lang);
  setDefaultFont(GetFontAsset(lang), {spacing.Char, spacing.Word, spacing.Line});
}

std::shared_ptr<const Font> FontLoader::GetFontAsset(const std::string& lang) {
  if (!_read) Init();
  // A language without a font leaves a null entry here, so the result can be null.
  auto& font = _langFontDict[lang];
  auto name = _langFontNameDict.find(lang);
  if (!font && name != _langFontNameDict.end()) font = ResManager::Instance()->LoadFontAsset("font", name->second);
  return font;
}

float FontLoader::GetFontEffectUnit(const std::string& lang) {
  if (!_read) Init();
  return _langEffectUnitDict[lang];
}
TextSpacingOption FontLoader::GetSpacingOption(const std::string& lang) {
  if (!_read) Init();
  return _langSpacingOptionDict[lang];
}

FontLoader::Material FontLoader::GetMaterial(const std::string& lang, const LocaleRichText& label) {
  if (!_read) Init();
  // Keyed by font name, so languages with the same font share one material per look.
  Material& material = _fontNameMaterialsDict[_langFontNameDict[lang]][LocaleRichTextComparer::lookOf(label)];
  if (!material) material = label.CreateMaterial();
  return material;
}
