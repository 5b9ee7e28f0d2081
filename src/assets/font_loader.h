#pragma once

#include <unordered_map>

#include "engine/text/label.h"
#include "foundation/singleton.h"

class LocaleRichText;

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

/// The file that holds both.
struct SDFFontTable {
  std::vector<RuntimeSDFFontConfig> sdfFonts;
  std::map<std::string, TextSpacingOption> spacingOptions;
  template <class F>
  void fields(F& f) {
    f("sdfFonts", sdfFonts), f("spacingOptions", spacingOptions);
  }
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
