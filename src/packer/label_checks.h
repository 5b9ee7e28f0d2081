#pragma once

#include "assets/font_loader.h"
#include "engine/bundles/bundle.h"
#include "engine/object/object.h"
#include "packer/content_overview.h"

/// Sets every text that a template names, in every language and its font, to see whether it has room there.
class LabelCheck {
 public:
  LabelCheck(const ContentOverview& content, Bundle& fonts);
  /// Names the objects whose text does not fit, not even at the smallest size that labels shrink to.
  void check(Object& instance, const std::string& file, std::vector<std::string>& problems) const;

 private:
  struct Language {
    std::string code;
    Json texts;
    std::shared_ptr<const Font> font;
    TextSpacingOption spacing;
  };
  std::vector<Language> _languages;
};
