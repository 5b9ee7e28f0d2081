/*
 * Declares the popup whose onClickHome, bound by name in methods, leads to quit, while onClose
 * returns to the level.
 */
#pragma once

#include "engine/text/label.h"
#include "ui/core/popup_base.h"

/// The settings of a level in play, and the way out of it.
class PauseController : public BasePopup {
 public:
  Ref<Label> versionLabel, titleLabel;
  template <class F>
  void fields(F& f) {
    f("versionLabel", versionLabel), f("titleLabel", titleLabel);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickHome", &PauseController::onClickHome);
  }
  static void createAndPopup(const std::string& fromType, std::function<void()> callback);
  void Open() override;
  void onClose() override;
  void onClickHome();
  using Component::quit;
  // Ends the level as Failed when true, as GivenUp when false.
  void quit(bool levelFailed);

 private:
  std::string _from;
  // Run by onClose, not when quit leaves the level.
  std::function<void()> _callback;
};
