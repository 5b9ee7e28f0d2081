#pragma once

#include "zorbel/ads/abstract_ad_manager.h"

namespace Zorbel::Ads::Core {

/// What back ends ask and tell the game. The game's ad manager joins it before ads start.
struct GameSide {
  std::function<bool()> areAdsRemoved = [] { return false; };
  std::function<bool()> hasConsent = [] { return false; }, isDoNotSell = [] { return false; };
  std::function<bool()> usesFloorPrices = [] { return true; };
  std::function<void()> pauseMusic = [] {};
  std::function<void()> resumeMusic = [] {};  ///< only where the player has music on
};
GameSide& gameSide();

/// The switches and callbacks that a back end is started with.
struct AdManagerConfig {
  AbstractAdManager::BannerPosition bannerPosition = AbstractAdManager::BannerPosition::BottomCenter;
  Colour bannerBackgroundColor{1, 1, 1, 0};
  AbstractAdManager::Question shouldLoadBannerViewGetter, shouldShowBannerViewGetter, shouldLoadInterstitialGetter,
      shouldShowInterstitialGetter;
  std::function<int()> interstitialShowIntervalGetter;
  std::function<void(bool)> audioMuteAction;

  static AdManagerConfig& Instance();
  static AdManagerConfig& CreateInstance() { return Instance(); }

 private:
  void Initialize();
};

}  // namespace Zorbel::Ads::Core
