#include "zorbel/ads/ad_manager_config.h"

#include "engine/lifetime/world_value.h"

namespace Zorbel::Ads::Core {

GameSide& gameSide() {
  static DeviceValue<GameSide> side;
  return side;
}

AdManagerConfig& AdManagerConfig::Instance() {
  static AdManagerConfig config = [] {
    AdManagerConfig made;
    made.Initialize();
    return made;
  }();
  return config;
}

void AdManagerConfig::Initialize() {
  // Asked anew each time, so that a purchase which removes ads counts at once.
  auto hasAds = [] { return !gameSide().areAdsRemoved(); };
  shouldLoadBannerViewGetter = shouldShowBannerViewGetter = hasAds;
  shouldLoadInterstitialGetter = shouldShowInterstitialGetter = hasAds;
  interstitialShowIntervalGetter = [] { return 0; };  // the game paces them itself
  audioMuteAction = [](bool isMuted) { isMuted ? gameSide().pauseMusic() : gameSide().resumeMusic(); };
}

}  // namespace Zorbel::Ads::Core
