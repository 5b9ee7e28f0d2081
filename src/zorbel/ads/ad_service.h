#pragma once

#include "engine/lifetime/world_value.h"
#include "zorbel/ads/abstract_ad_manager.h"

namespace Zorbel::Ads::Core {

/// The library's front: banners, interstitials and rewarded ads from whichever back end there is. Without one every
/// question is answered with no, and so is every wish, at once.
class AdService {
 public:
  using Callback = std::function<void(bool)>;
  static inline WorldValue<Event<>> RewardedAdLoaded, BannerLoaded, AdNetworkInitialized;

  /// Once a process.
  static void InitAdManager(const std::shared_ptr<Core::AdManagerSettings>& settings);
  static std::shared_ptr<AbstractAdManager> AdManager() { return _adManager; }
  static std::shared_ptr<Core::AdManagerSettings> AdManagerSettings() { return AbstractAdManager::ADManagerSettings; }

  /// The player has changed his mind about ads or his data.
  static void PrivacyChanged();

  static bool IsBannerViewVisible() { return _adManager && _adManager->IsBannerViewVisible; }
  static bool ShouldDisplayBannerView() { return _adManager && _adManager->ShouldDisplayBannerView; }
  static bool IsInterstitialAdReady() { return _adManager && _adManager->IsInterstitialAdReady(); }
  static bool IsRewardedAdReady() { return _adManager && _adManager->IsRewardedAdReady(); }
  static void ShowBanner();
  static void HideBanner();
  static void ShowInterstitial(Callback onComplete = {});
  static void ShowRewardedAd(Callback onComplete = {});

  // --- not called by this game, but open to whoever builds on it ---
  static void DestroyBanner();
  static Task<bool> ShowInterstitialAsync(Callback onComplete = {});
  static Task<bool> ShowRewardedAdAsync(Callback onComplete = {});

 private:
  static inline WorldValue<std::shared_ptr<AbstractAdManager>> _adManager;
};

}  // namespace Zorbel::Ads::Core
