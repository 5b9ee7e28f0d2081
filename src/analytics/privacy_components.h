#pragma once

#include "engine/time/routine.h"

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
