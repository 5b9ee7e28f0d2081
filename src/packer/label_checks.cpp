/*
 * Tries each translated label of a template in all languages that have a font, and reports missing
 * texts and texts that don't fit. The constructor pairs each language with its texts, font and
 * spacing; `check` then sets every label accordingly, lays it out and asks whether it fits.
 */
#include "packer/label_checks.h"

#include "assets/locale_rich_text.h"
#include "assets/locale_text.h"
#include "engine/canvas/layout.h"
#include "engine/text/label.h"

namespace {

/// A text as it may come out: numbers of three digits in its places.
std::string fillPlaces(std::string text) {
  // "{0} of {1}" becomes "100 of 100". The search goes on from the inserted digits, which hold no
  // brace, so it ends; a brace that is never closed leaves the rest as it is.
  for (size_t open = 0; (open = text.find('{', open)) != std::string::npos;) {
    size_t close = text.find('}', open);
    if (close == std::string::npos) break;
    text.replace(open, close - open + 1, "100");
  }
  return text;
}

std::string keyOf(const Object& object) {
  if (auto* text = object.get<LocaleRichText>()) return text->key;
  if (auto* text = object.get<LocaleText>()) return text->key;
  if (auto* text = object.get<ActivityLocaleText>()) return text->key;
  return {};
}

}  // namespace

LabelCheck::LabelCheck(const ContentOverview& content, Bundle& fonts) {
  auto found = content.tables.find("sdf_fonts");
  if (found == content.tables.end()) return;
  auto spacings = readAs<std::map<std::string, TextSpacingOption>>(memberOf(found->second, "spacingOptions"));
  for (const Json& font : memberOf(found->second, "sdfFonts")) {
    for (const Json& locale : memberOf(font, "locales")) {
      const std::string code = toText(locale);
      auto texts = content.texts.find(code);
      if (texts == content.texts.end()) continue;
      // A language without an entry in `spacings` gets a default one through operator[].
      _languages.push_back({code, texts->second, fonts.find<Font>(readText(font, "name")), spacings[code]});
    }
  }
}

// Changes the instance: afterwards its labels keep the font, spacing and text of the last language
// tried.
void LabelCheck::check(Object& instance, const std::string& file, std::vector<std::string>& problems) const {
  for (auto* label : instance.allBelow<Label>(true)) {
    const Object& object = label->object();
    const std::string key = keyOf(object);
    if (key.empty()) continue;
    for (const Language& language : _languages) {
      if (!language.texts.contains(key))
        problems.push_back(file + ": " + object.name + ": no text \"" + key + "\" in " + language.code);
    }
    // From here on only room is checked, so such a label has still been tested for missing texts.
    if (object.get<FitContent>()) continue;
    const LocaleRichText* rich = object.get<LocaleRichText>();
    for (const Language& language : _languages) {
      const TextSpacingOption& spacing = language.spacing;
      // The label's own spacing counts only if it rounds to something other than 0: 0.4 gives way
      // to the language's, 0.5 is used.
      const float line = rich && std::lround(rich->lineSpacing) != 0 ? rich->lineSpacing : spacing.Line;
      label->setFont(language.font);
      label->setSpacing(spacing.Char, spacing.Word, line);
      label->setText(fillPlaces(readText(language.texts, key)));
      label->rebuild();
      if (!label->fits()) {
        problems.push_back(file + ": " + object.name + ": no room for \"" + key + "\" in " + language.code);
      }
    }
  }
}
