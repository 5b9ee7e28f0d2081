#pragma once

#include <unordered_map>

#include "engine/canvas/graphic.h"
#include "engine/drawing/sprite.h"
#include "engine/text/label.h"
#include "foundation/event_params.h"
#include "foundation/singleton.h"

class LocaleRichText;
struct SkeletonAnimData;
enum class EnumTextKey;

/// Which font serves which languages.
struct RuntimeSDFFontConfig {
  std::string name;
  std::vector<std::string> locales;
  float effectUnit = 0;  ///< turns outline and shadow distances into parts of the letters' fields
  template <class F>
  void fields(F& f) {
    f("name", name), f("locales", locales), f("effectUnit", effectUnit);
  }
};

struct TextSpacingOption {
  float Char = 0, Word = 0, Line = 0;
  template <class F>
  void fields(F& f) {
    f("char", Char), f("word", Word), f("line", Line);
  }
};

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

/// Fonts, spacings and shared styles of the languages.
class FontLoader : public SingletonPersistent<FontLoader> {
 public:
  static constexpr const char* FONT_CONFIG_PATH = "sdf_fonts";
  using Material = std::shared_ptr<const LetterStyle>;

  void created() override;
  void Init();
  std::shared_ptr<const Font> GetFontAsset(const std::string& lang);
  float GetFontEffectUnit(const std::string& lang);
  TextSpacingOption GetSpacingOption(const std::string& lang);
  Material GetMaterial(const std::string& lang, const LocaleRichText& label);

 private:
  /// Every label that names no font of its own follows the language, too.
  void useLanguage();

  bool _read = false;
  std::map<std::string, std::string> _langFontNameDict;
  std::map<std::string, std::shared_ptr<const Font>> _langFontDict;
  std::map<std::string, float> _langEffectUnitDict;
  std::map<std::string, TextSpacingOption> _langSpacingOptionDict;
  std::map<std::string, std::unordered_map<std::string, Material>> _fontNameMaterialsDict;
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
  void HideOrShowOutlineAndShadow(bool hide);
  FontLoader::Material CreateMaterial() const;
  void ApplyMaterialProperties(LetterStyle& material) const;
  void EditorSwitchToEn() { SwitchFont(), Locale(); }

  /// The colour that its outline is drawn in.
  Colour drawnOutlineColor() const;

 private:
  Ref<Label> _text;
  bool _hideOutlineAndShadow = false, _started = false;
};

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
    f("currentLanguageLabel", currentLanguageLabel), f("initializeOnStart", initializeCurrentLanguageLabelOnStart);
  }
  template <class F>
  void methods(F& f) {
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

/// The sprite atlases that the whole game shares.
class AtlasLoader : public SingletonPersistent<AtlasLoader> {
 public:
  struct AtlasName {
    static constexpr const char *Common = "common_atlas", *Avatar = "avatar_atlas", *CommonBox = "common_box_atlas";
  };
  std::shared_ptr<const Atlas> commonAtlas, avatarAtlas, commonBoxAtlas;

  void created() override;
  void RequestAtlas(const std::string& tag, const std::function<void(std::shared_ptr<const Atlas>)>& callback);
  std::shared_ptr<const Atlas> GetAtlas(const std::string& atlasName);
  void AddLoadedAtlas(const std::string& atlasName, std::shared_ptr<const Atlas> atlas) {
    _loadedAtlaseMap[atlasName] = std::move(atlas);
  }
  void RemoveLoadedAtlas(const std::string& atlasName) { _loadedAtlaseMap.erase(atlasName); }
  std::shared_ptr<SkeletonAnimData> LoadAvatarSkeleton(const std::string& skeletonName);

 private:
  std::map<std::string, std::shared_ptr<const Atlas>> _loadedAtlaseMap;
  std::map<std::string, std::shared_ptr<SkeletonAnimData>> _avatarSkeletonMap;
};
