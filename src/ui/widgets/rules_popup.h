#pragma once

#include "ui/core/popup_base.h"

/// How an event is played, told in pictures that appear one after the other: `tip1`, `tip2` and on in its template,
/// each with the arrow to the next. Once all are there, a tap closes it.
class RulesPopup : public UIPopupBase {
 public:
  /// The template as "UI/Folder/Name"; some worlds share one and give it their title.
  static void createAndPopup(const std::string& path, const std::string& title = {});
  void Open() override;

 private:
  std::string _title;
};
