/*
 * Creates the ad back end on the first request that brings settings and hands out that same object
 * afterwards, whatever settings come later.
 */
#include "zorbel/ads/ad_manager_factory.h"

#include "engine/frame/frame.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "zorbel/ads/tiered_ad_manager.h"

namespace Zorbel::Ads::Core {

std::shared_ptr<AbstractAdManager> AdManagerFactory::GetAdManager(const std::shared_ptr<AdManagerSettings>& settings) {
  static WorldValue<std::shared_ptr<AbstractAdManager>> instance;
  // A null result leaves `instance` empty, so a call without settings doesn't spoil a later one.
  if (!instance) instance = CreatePlatformSpecificAdManager(settings);
  return instance;
}

std::shared_ptr<AbstractAdManager> AdManagerFactory::CreatePlatformSpecificAdManager(
    const std::shared_ptr<AdManagerSettings>& settings) {
  if (!settings) {
    logError("AdManagerSettings cannot be null!");
    return nullptr;
  }
  logInformation("Setting Selected AdManager for Android platform");
  // The settings only choose the class here; they are not passed to its constructor.
  if (settings->AndroidMediation() == MediationType::AdmobMediation) return std::make_shared<AdManagerAdmobOnly>();
  return std::make_shared<AdManagerMaxAdmob>();
}

}  // namespace Zorbel::Ads::Core
