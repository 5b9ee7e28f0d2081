/*
 * Gives a label the text, font, spacing and letter style of the current language. On start, and
 * again when the language changes, SwitchFont sets font, spacing and style, and Locale sets the
 * text. Styles come from FontLoader by language and by this label's settings; CreateMaterial
 * builds a new one from those settings, and lookOf writes them as a string, so that equal looks
 * give equal strings.
 */
#include "assets/locale_rich_text.h"

#include <cmath>

#include "assets/locale_manager.h"
#include "engine/format/format.h"
#include "foundation/event_manager.h"

std::string EnumExtensions::GetDescription(eOutlineColor value) {
  // In the order of eOutlineColor: Btn_Green has the number 2 and gets the third entry, #1d6f2f. A
  // new member needs its colour at the same place.
  static constexpr const char* Colours[] = {"#243562", "#243562", "#1d6f2f", "#22558e",
                                            "#432462", "#243562", "#69420e", "#171d46"};
  return Colours[int(value)];
}

std::string LocaleRichTextComparer::lookOf(const LocaleRichText& label) {
  // Compares in hundredths: 0.126 becomes "13,", so values that differ by less may give the same
  // string.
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

void LocaleRichText::created() { _text = object().get<Label>(); }

void LocaleRichText::start() {
  // From here on HideOrShowOutlineAndShadow takes effect at once; before, it only sets its flag,
  // which SwitchFont then applies.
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
  // Asks for an empty default, so a key without a text leaves the label as it was.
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
  // The label's own line spacing counts only if it does not round to 0: 0.4 gives way to the
  // language's, 0.6 is used as it is.
  _text->setSpacing(spacing.Char, spacing.Word, roundEven(double(lineSpacing)) != 0 ? lineSpacing : spacing.Line);
  ShowOutlineAndShadow(lang);
}

void LocaleRichText::ShowOutlineAndShadow(const std::string& lang) {
  if (!_text) return;
  // With neither outline nor shadow enabled, and nothing hidden, the style stays untouched.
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
    // Equal parts give their own size: for (2, 2) the length 2.83 over 1.41 is 2, times the font's
    // unit.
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
