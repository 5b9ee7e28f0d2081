#pragma once

#include "services/ads.h"
#include "zorbel/ads/abstract_ad_manager.h"

namespace Zorbel::Ads::Core {

/// The back end over the program's own ad network. It keeps one ad of each format ready, and tries a failed load again
/// after ever longer waits.
class TestAdManager final : public AbstractAdManager, public std::enable_shared_from_this<TestAdManager> {
 public:
  bool IsInterstitialAdReady() const override;
  bool IsRewardedAdReady() const override { return adNetwork().isReady(AdFormat::Rewarded); }
  void Init(std::shared_ptr<AdManagerSettings> adManagerSettings, BannerPosition bannerPosition,
            std::optional<Colour> bannerBackgroundColor, Question shouldLoadBannerViewGetter,
            Question shouldShowBannerViewGetter, Question shouldLoadInterstitialGetter,
            Question shouldShowInterstitialGetter, std::function<int()> interstitialShowIntervalGetter,
            std::function<void(bool)> audioMuteStateSetter, bool cmpDoNotSell) override;
  void ShowBanner() override;
  void HideBanner() override;
  void DestroyBanner() override { HideBanner(); }
  void ShowInterstitial(std::function<void(bool)> interstitialCallback) override;
  void ShowRewardedAd(std::function<void(bool)> onComplete) override;

 private:
  void load(AdFormat format, int failures = 0);
  void loaded(AdFormat format);
  void show(AdFormat format, std::function<void(AdEnd)> ended);

  Question _mayLoadBanner, _mayShowBanner, _mayLoadInterstitial, _mayShowInterstitial;
  std::function<int()> _interval;
  std::function<void(bool)> _mute;
  double _lastInterstitialAt = -1e9;  // real seconds
  bool _showing = false;
};

}  // namespace Zorbel::Ads::Core
