/*
 * Forwards ad calls from static functions to one shared back end, `_adManager`, which stays null
 * until InitAdManager has got one from the factory. The calls check for null first, so they may
 * come before initialization: shows then answer false, and banner calls do nothing. Events travel
 * the other way: small listeners on the back end raise the static events of AdService again.
 */
#include "zorbel/ads/ad_service.h"

#include "engine/frame/frame.h"
#include "engine/log/log.h"
#include "engine/time/routine.h"
#include "zorbel/ads/ad_manager_config.h"
#include "zorbel/ads/ad_manager_factory.h"
#include "zorbel/ads/tiered_ad_manager.h"

namespace Zorbel::Ads::Core {

void AdService::InitAdManager(const std::shared_ptr<Core::AdManagerSettings>& settings) {
  const AdManagerConfig& config = AdManagerConfig::CreateInstance();
  logInformation("AdService.InitAdManager Init called...");
  _adManager = AdManagerFactory::GetAdManager(settings);
  if (!_adManager) return;
  // Added before Init, so that a network which reports during Init is still heard.
  _adManager->AdMobInitialized.add([] { AdNetworkInitialized(); });
  // With this back end both networks raise the same AdNetworkInitialized, so its listeners may be
  // called twice.
  if (auto mediated = std::dynamic_pointer_cast<AdManagerMaxAdmob>(_adManager)) {
    mediated->MaxAdInitialized.add([] { AdNetworkInitialized(); });
  }
  _adManager->Init(settings, config.bannerPosition, config.bannerBackgroundColor, config.shouldLoadBannerViewGetter,
                   config.shouldShowBannerViewGetter, config.shouldLoadInterstitialGetter,
                   config.shouldShowInterstitialGetter, config.interstitialShowIntervalGetter, config.audioMuteAction,
                   gameSide().isDoNotSell());
  _adManager->BannerLoaded.add([] { BannerLoaded(); });
  _adManager->RewardedAdLoaded.add([] { RewardedAdLoaded(); });
}

void AdService::PrivacyChanged() {
  if (_adManager) _adManager->SetPrivacy({gameSide().hasConsent(), gameSide().isDoNotSell()});
}

void AdService::ShowBanner() {
  if (_adManager) _adManager->ShowBanner();
}
void AdService::HideBanner() {
  if (_adManager) _adManager->HideBanner();
}
void AdService::DestroyBanner() {
  if (_adManager) _adManager->DestroyBanner();
}

namespace {

// An empty std::function throws when called; one that does nothing can be called without a check.
AdService::Callback orNothing(AdService::Callback callback) {
  return callback ? std::move(callback) : [](bool) {};
}

/// Passes a back end's answer on to both who wait for it; its error reaches only the task.
Routine passOn(Task<bool> from, Task<bool> to, AdService::Callback onComplete) {
  std::exception_ptr error;
  bool result = false;
  try {
    result = co_await from;
  } catch (...) {
    error = std::current_exception();
  }
  if (error) {
    to.fail(error);
    co_return;
  }
  // The callback runs before the task is set, so whoever awaits the task finds the callback's work
  // already done.
  onComplete(result);
  to.set(result);
}

Task<bool> showAsync(const std::shared_ptr<AbstractAdManager>& manager, Task<bool> (AbstractAdManager::*show)(),
                     AdService::Callback onComplete) {
  Task<bool> answer;
  if (manager) {
    run(passOn((manager.get()->*show)(), answer, orNothing(std::move(onComplete))));
  } else {
    // Without a back end both are answered before this function returns, in the same order as in
    // passOn.
    orNothing(std::move(onComplete))(false);
    answer.set(false);
  }
  return answer;
}

}  // namespace

void AdService::ShowInterstitial(Callback onComplete) {
  onComplete = orNothing(std::move(onComplete));
  // Only the chosen branch runs, so onComplete has not been moved away when it is called with
  // false.
  _adManager ? _adManager->ShowInterstitial(std::move(onComplete)) : onComplete(false);
}
void AdService::ShowRewardedAd(Callback onComplete) {
  onComplete = orNothing(std::move(onComplete));
  _adManager ? _adManager->ShowRewardedAd(std::move(onComplete)) : onComplete(false);
}
Task<bool> AdService::ShowInterstitialAsync(Callback onComplete) {
  return showAsync(_adManager, &AbstractAdManager::ShowInterstitialAsync, std::move(onComplete));
}
Task<bool> AdService::ShowRewardedAdAsync(Callback onComplete) {
  return showAsync(_adManager, &AbstractAdManager::ShowRewardedAdAsync, std::move(onComplete));
}

}  // namespace Zorbel::Ads::Core
