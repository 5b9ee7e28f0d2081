#include "assets/font_loader.h"

#include <cmath>

#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "engine/format/format.h"
#include "engine/object/component_class.h"
#include "foundation/event_manager.h"

// --- looks ---

std::string EnumExtensions::GetDescription(eOutlineColor value) {
  static constexpr const char* Colours[] = {"#243562", "#243562", "#1d6f2f", "#22558e",
                                            "#432462", "#243562", "#69420e", "#171d46"};
  return Colours[int(value)];
}

std::string LocaleRichTextComparer::lookOf(const LocaleRichText& label) {
  auto number = [](float value) { return std::to_string(int64_t(roundEven(double(value * Multiplier)))) + ","; };
  auto vector = [](glm::vec2 v) { return fmt::format("{},{},", v.x, v.y); };
  bool legacy = label._legacyFontMaterialSettings;
  std::string look = legacy ? "L" : "M" + number(label._faceDilate);
  if (label.enableOutline) {
    look += "O" + label.drawnOutlineColor().toText() +
            (legacy ? vector(label.outlineDistance) : number(label._outlineThickness));
  }
  if (label.enableShadow) {
    look += "S" + label.shadowColor.toText() +
            (legacy ? vector(label.shadowOffset)
                    : number(label._underlayOffsetX) + number(label._underlayOffsetY) + number(label._underlayDilate));
  }
  return look;
}

// --- fonts ---

void FontLoader::created() {
  SingletonPersistent::created();
  EventManager::Instance().AddListener(EventManager::Keys::LanguageChanged, this, &FontLoader::useLanguage);
}

void FontLoader::Init() {
  _read = true;  // also when the file is empty: asking again would bring no more
  Json json = ResManager::Instance()->LoadJsonConfig(FONT_CONFIG_PATH);
  std::vector<RuntimeSDFFontConfig> fonts;
  readValue(memberOf(json, "sdfFonts"), fonts);
  for (const RuntimeSDFFontConfig& font : fonts) {
    for (const std::string& code : font.locales) {
      _langFontNameDict[code] = font.name;
      _langEffectUnitDict[code] = font.effectUnit;
    }
  }
  readValue(memberOf(json, "spacingOptions"), _langSpacingOptionDict);
  useLanguage();
}

void FontLoader::useLanguage() {
  const std::string lang = LocaleManager::Instance().CurrentLanguageName();
  TextSpacingOption spacing = GetSpacingOption(lang);
  setDefaultFont(GetFontAsset(lang), {spacing.Char, spacing.Word, spacing.Line});
}

std::shared_ptr<const Font> FontLoader::GetFontAsset(const std::string& lang) {
  if (!_read) Init();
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
  Material& material = _fontNameMaterialsDict[_langFontNameDict[lang]][LocaleRichTextComparer::lookOf(label)];
  if (!material) material = label.CreateMaterial();
  return material;
}

// --- labels ---

void LocaleRichText::created() { _text = object().get<Label>(); }

void LocaleRichText::start() {
  _started = true;
  SwitchFont();
  Locale();
  EventManager::Instance().AddListener(EventManager::Keys::LanguageChanged, this, &LocaleRichText::LanguageChange);
}
void LocaleRichText::LanguageChange() {
  SwitchFont();
  Locale();
}

void LocaleRichText::Locale() {
  if (key.empty() || !_text) return;
  if (std::string text = LocaleManager::L(key, ""); !text.empty()) _text->setText(text);
}
void LocaleRichText::UpdateKey(const std::string& newKey) {
  if (newKey == key) return;
  key = newKey;
  Locale();
}
void LocaleRichText::UpdateKey(EnumTextKey newKey) { UpdateKey(std::string(textKeyName(newKey))); }
std::string LocaleRichText::GetCurrentLanguage() const { return LocaleManager::Instance().CurrentLanguageName(); }

void LocaleRichText::SwitchFont() {
  if (!_text) return;
  auto fonts = FontLoader::Instance();
  std::string lang = GetCurrentLanguage();
  TextSpacingOption spacing = fonts->GetSpacingOption(lang);
  _text->setFont(fonts->GetFontAsset(lang));
  _text->setSpacing(spacing.Char, spacing.Word, roundEven(double(lineSpacing)) != 0 ? lineSpacing : spacing.Line);
  ShowOutlineAndShadow(lang);
}

void LocaleRichText::ShowOutlineAndShadow(const std::string& lang) {
  if (!_text) return;
  if (_hideOutlineAndShadow) {
    _text->setStyle(LetterStyle());
  } else if (enableOutline || enableShadow) {
    if (auto material = FontLoader::Instance()->GetMaterial(lang, *this)) _text->setStyle(*material);
  }
}

void LocaleRichText::HideOrShowOutlineAndShadow(bool hide) {
  _hideOutlineAndShadow = hide;
  if (_started) ShowOutlineAndShadow(GetCurrentLanguage());
}

FontLoader::Material LocaleRichText::CreateMaterial() const {
  auto material = std::make_shared<LetterStyle>();
  ApplyMaterialProperties(*material);
  return material;
}

Colour LocaleRichText::drawnOutlineColor() const {
  return isUseEColor ? Colour::fromText(EnumExtensions::GetDescription(eColor)) : outlineColor;
}

void LocaleRichText::ApplyMaterialProperties(LetterStyle& material) const {
  const float unit = FontLoader::Instance()->GetFontEffectUnit(GetCurrentLanguage());
  const float diagonal = std::sqrt(2.0f);
  if (enableOutline) {
    float width = glm::length(outlineDistance) / diagonal * unit;
    material.dilation = _legacyFontMaterialSettings ? width : _faceDilate;
    material.outlineWidth = _legacyFontMaterialSettings ? width : _outlineThickness;
    material.outlineColour = drawnOutlineColor();
  }
  if (enableShadow) {
    float distance = glm::length(shadowOffset) / diagonal * unit;
    material.underlayColour = shadowColor;
    material.underlayOffset =
        _legacyFontMaterialSettings ? distance * shadowOffset : glm::vec2(_underlayOffsetX, _underlayOffsetY);
    material.underlayDilation = _legacyFontMaterialSettings ? distance : _underlayDilate;
  }
}

void LocaleText::start() {
  show();
  EventManager::Instance().AddListener(EventManager::Keys::LanguageChanged, this, &LocaleText::show);
}
void LocaleText::show() {
  std::string text = LocaleManager::L(key, "");
  if (auto* label = object().get<Label>(); label && !text.empty()) label->setText(text);
}

void ActivityLocaleText::start() {
  if (auto* label = object().get<Label>()) label->setText(LocaleManager::L(key, ""));
}

// --- going through the languages ---

const std::vector<int>& SwitchLanguageController::languages() {
  using L = LocaleManager;
  static const std::vector<int> order{
      L::English,           L::German,   L::Portuguese, L::French, L::Spanish, L::Indonesian, L::Polish,
      L::Italian,           L::Japanese, L::Korean,     L::Thai,   L::Arabic,  L::Turkish,    L::ChineseTraditional,
      L::ChineseSimplified, L::Russian};
  return order;
}

void SwitchLanguageController::start() {
  if (initializeCurrentLanguageLabelOnStart) RefreshLanguageLabel();
}
void SwitchLanguageController::RefreshLanguageLabel() {
  if (currentLanguageLabel) currentLanguageLabel->setText(LocaleManager::Instance().CurrentLanguageText());
}

void SwitchLanguageController::ChangeLanguageByOffset(int offset) {
  const std::vector<int>& order = languages();
  const int count = int(order.size());
  auto found = std::find(order.begin(), order.end(), LocaleManager::Instance().CurrentLanguage());
  int target = found == order.end() ? 0 : (int(found - order.begin()) + offset) % count;
  if (target < 0) target += count;
  if (order[size_t(target)] == LocaleManager::Instance().CurrentLanguage()) return;
  LocaleManager::Instance().ChangeLanguage(order[size_t(target)]);
  RefreshLanguageLabel();
}

// --- atlases ---

void AtlasLoader::created() {
  SingletonPersistent<AtlasLoader>::created();
  auto resources = ResManager::Instance();
  commonAtlas = resources->loadCommonAtlas(AtlasName::Common);
  commonBoxAtlas = resources->loadCommonAtlas(AtlasName::CommonBox);
  avatarAtlas = resources->loadAvatarAtlas();
  _loadedAtlaseMap[AtlasName::Common] = commonAtlas;
  _loadedAtlaseMap[AtlasName::Avatar] = avatarAtlas;
}

void AtlasLoader::RequestAtlas(const std::string& tag,
                               const std::function<void(std::shared_ptr<const Atlas>)>& callback) {
  if (auto found = _loadedAtlaseMap.find(tag); found != _loadedAtlaseMap.end()) callback(found->second);
}

std::shared_ptr<const Atlas> AtlasLoader::GetAtlas(const std::string& atlasName) {
  if (auto found = _loadedAtlaseMap.find(atlasName); found != _loadedAtlaseMap.end()) return found->second;
  if (atlasName != AtlasName::Common && atlasName != AtlasName::CommonBox) return nullptr;
  return _loadedAtlaseMap[atlasName] = ResManager::Instance()->loadCommonAtlas(atlasName);
}

std::shared_ptr<SkeletonAnimData> AtlasLoader::LoadAvatarSkeleton(const std::string& skeletonName) {
  auto& kept = _avatarSkeletonMap[skeletonName];
  if (!kept) kept = ResManager::Instance()->loadAvatarSkeleton(skeletonName);
  return kept;
}

void registerAssets() {
  componentClasses().add<LocaleRichText>("LocaleRichText");
  componentClasses().add<LocaleText>("LocaleText");
  componentClasses().add<ActivityLocaleText>("ActivityLocaleText");
  componentClasses().add<SwitchLanguageController>("SwitchLanguageController");
}
