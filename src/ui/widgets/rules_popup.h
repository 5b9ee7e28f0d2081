#pragma once

#include "ui/core/popup_base.h"

/// How an event is played, told in pictures that appear one after the other: `tip1`, `tip2` and on in its template,
/// each with the arrow to the next. Once all are there, a tap closes it.
class RulesPopup : public UIPopupBase {
 public:
  using Texts = std::vector<std::pair<std::string, std::string>>;  ///< where in the template, and what is said there
  /// The template as "UI/Folder/Name", with what only the event knows: its numbers, or the title of a shared template.
  static void createAndPopup(const std::string& path, Texts texts = {});
  void Open() override;

 private:
  Texts _texts;
};
