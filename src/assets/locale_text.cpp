/*
 * Writes translated texts to labels and steps through the languages. LocaleText shows its text on
 * start and after a language change, while ActivityLocaleText writes it just once, on start.
 * SwitchLanguageController finds the current language in a set order, moves by an offset and hands
 * the result to LocaleManager, whose event then refreshes the LocaleText labels.
 */
#include "assets/locale_text.h"

#include "assets/locale_manager.h"
#include "foundation/event_manager.h"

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
  // The remainder keeps the sign: from English at 0, offset -1 gives -1, and adding 16 leads to
  // Russian at 15. A language outside the list, such as number 6, goes to English.
  int target = found == order.end() ? 0 : (int(found - order.begin()) + offset) % count;
  if (target < 0) target += count;
  if (order[size_t(target)] == LocaleManager::Instance().CurrentLanguage()) return;
  LocaleManager::Instance().ChangeLanguage(order[size_t(target)]);
  RefreshLanguageLabel();
}
