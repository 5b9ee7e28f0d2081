#pragma once

#include "engine/canvas/button.h"

/// The settings' way to the privacy choice; it hides where there is none.
class PrivacyOptionsButton : public Component {
 public:
  template <class F>
  void fields(F& f) {
    f("showConsentButton", _showConsentButton);
  }
  void created() override;

  // --- not called by this game, but open to whoever builds on it ---
  bool IsShow() const { return _show; }

 private:
  void onClick();
  Ref<Button> _showConsentButton;
  bool _show = true;
};
