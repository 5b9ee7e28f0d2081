#pragma once

#include "engine/text/label.h"
#include "ui/core/popup_base.h"

/// The settings of a level in play, and the way out of it.
class PauseController : public BasePopup {
 public:
  Ref<Label> versionLabel, titleLabel;
  std::vector<Ref<Object>> openNodeList, closeNodeList;  ///< music, sound, vibration, notifications: on and off
  template <class F>
  void fields(F& f) {
    f("versionLabel", versionLabel), f("titleLabel", titleLabel), f("openNodeList", openNodeList);
    f("closeNodeList", closeNodeList);
  }
  template <class F>
  void methods(F& f) {
    BasePopup::methods(f);
    f("onClickMusic", &PauseController::onClickMusic), f("onClickSound", &PauseController::onClickSound);
    f("onClickVibrate", &PauseController::onClickVibrate), f("onClickVoice", &PauseController::onClickVoice);
    f("onClickNotify", &PauseController::onClickNotify), f("onClickHome", &PauseController::onClickHome);
  }
  static void createAndPopup(const std::string& fromType, std::function<void()> callback);
  void Open() override;
  void onClickMusic();
  void onClickSound();
  void onClickVibrate();
  void onClickVoice();
  void onClickNotify();
  void onClose() override;
  void onClickHome();
  using Component::quit;
  void quit(bool levelFailed);

 private:
  void refreshSwitches();
  std::string _from;
  std::function<void()> _callback;
};
