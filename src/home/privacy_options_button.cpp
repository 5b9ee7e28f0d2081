/*
 * Shows the consent button only where a privacy choice exists, and opens the form that fits its
 * type.
 */
#include "home/privacy_options_button.h"

#include "ads/ad_manager.h"
#include "analytics/gdpr_manager.h"

void PrivacyOptionsButton::created() {
  if (_showConsentButton) _showConsentButton->onClick.add([this] { onClick(); });
  _show = GdprManager::GdprType() != GdprType::None;
  if (!_show) object().setActive(false);
}

void PrivacyOptionsButton::onClick() {
  AdManager::Instance().ForBidBackgroundAd = true;
  // Asked anew at each click, not taken from `_show`.
  switch (GdprManager::GdprType()) {
    case GdprType::Default:
      return GdprManager::ShowPrivacyOptionsForm();
    case GdprType::Custom:
      return GdprManager::OpenCustomGdpr();
    case GdprType::None:
      return;
  }
}
