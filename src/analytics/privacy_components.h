#pragma once

#include "engine/canvas/button.h"
#include "engine/time/routine.h"

/// The settings' way to the privacy choice; it hides where there is none.
class PrivacyOptionsButton : public Component {
 public:
  template <class F>
  void fields(F& f) {
    f("showConsentButton", _showConsentButton);
  }
  void created() override;
  bool IsShow() const { return _show; }

 private:
  void onClick();
  Ref<Button> _showConsentButton;
  bool _show = true;
};

/// Looks the player's country up, and shows the game's own privacy popup where the law asks for one. It comes back at
/// every start until it has run to its end once.
class GDPRCheck : public Component {
 public:
  static constexpr const char* KEY_GDPR = "key_gdpr";
  void start() override;
  static bool needsPopup(const std::string& country, const std::string& region);

 private:
  Routine check();
};

void registerPrivacyComponents();
