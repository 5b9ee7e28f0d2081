#pragma once

#include "zorbel/ads/abstract_ad_manager.h"

namespace Zorbel::Ads::Core {

/// Makes the one back end that the settings choose.
class AdManagerFactory {
 public:
  /// The first call decides; later ones get the same. None without settings.
  static std::shared_ptr<AbstractAdManager> GetAdManager(const std::shared_ptr<AdManagerSettings>& settings);

 private:
  static std::shared_ptr<AbstractAdManager> CreatePlatformSpecificAdManager(
      const std::shared_ptr<AdManagerSettings>& settings);
};

}  // namespace Zorbel::Ads::Core
