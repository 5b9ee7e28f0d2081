/*
 * Enters the text and language components in the component registry; each string is the name a
 * template must use.
 */
#include "assets/components.h"

#include "assets/locale_rich_text.h"
#include "assets/locale_text.h"
#include "engine/object/component_class.h"

void registerAssets() {
  componentClasses().add<LocaleRichText>("LocaleRichText");
  componentClasses().add<LocaleText>("LocaleText");
  componentClasses().add<ActivityLocaleText>("ActivityLocaleText");
  componentClasses().add<SwitchLanguageController>("SwitchLanguageController");
}
