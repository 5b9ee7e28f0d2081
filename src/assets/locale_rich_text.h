#pragma once

#include "assets/font_loader.h"

enum class EnumTextKey;

enum class eOutlineColor {
  Title,
  Popup_Content_Black,
  Btn_Green,
  Btn_Blue,
  Shop_Text_Purple,
  Shop_Text_Blue,
  Shop_Text_Yellow,
  Collect_Activity_Content
};
struct EnumExtensions {
  static std::string GetDescription(eOutlineColor value);  ///< its colour, as in "#243562"
};

/// Labels that look alike share one style.
struct LocaleRichTextComparer {
  static constexpr float Multiplier = 100;
  static std::string lookOf(const LocaleRichText& label);
};

/// Binds the label on its object to a text key, and gives it the font and look that the language asks for.
class LocaleRichText : public Component {
 public:
  bool _legacyFontMaterialSettings = true;
  float _faceDilate = 0;
  bool enableOutline = false, isUseEColor = false;
  eOutlineColor eColor = eOutlineColor::Title;
  Colour outlineColor{0, 0, 0, 1};
  glm::vec2 outlineDistance{0};
  float _outlineThickness = 0;
  bool enableShadow = false;
  Colour shadowColor{0, 0, 0, 0.5f};
  glm::vec2 shadowOffset{0};
  float _underlayOffsetX = 0, _underlayOffsetY = 0, _underlayDilate = 0;
  float lineSpacing = 0;
  std::string key;

  template <class F>
  void fields(F& f) {
    f("key", key), f("legacy", _legacyFontMaterialSettings), f("faceDilate", _faceDilate),
        f("enableOutline", enableOutline);
    f("isUseEColor", isUseEColor), f("eColor", eColor), f("outlineColor", outlineColor),
        f("outlineDistance", outlineDistance);
    f("outlineThickness", _outlineThickness), f("enableShadow", enableShadow), f("shadowColor", shadowColor);
    f("shadowOffset", shadowOffset), f("underlayOffsetX", _underlayOffsetX), f("underlayOffsetY", _underlayOffsetY);
    f("underlayDilate", _underlayDilate), f("lineSpacing", lineSpacing);
  }

  void created() override;
  void start() override;
  void LanguageChange();
  void Locale();
  void UpdateKey(const std::string& newKey);
  void UpdateKey(EnumTextKey newKey);
  std::string GetCurrentLanguage() const;
  void SwitchFont();
  void ShowOutlineAndShadow(const std::string& lang);
  FontLoader::Material CreateMaterial() const;
  void ApplyMaterialProperties(LetterStyle& material) const;

  /// The colour that its outline is drawn in.
  Colour drawnOutlineColor() const;

  // --- not called by this game, but open to whoever builds on it ---
  void HideOrShowOutlineAndShadow(bool hide);
  void EditorSwitchToEn() { SwitchFont(), Locale(); }

 private:
  Ref<Label> _text;
  bool _hideOutlineAndShadow = false, _started = false;
};
