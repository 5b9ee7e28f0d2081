#pragma once

#include "zorbel/ads/ad_loaders.h"

namespace Zorbel::Ads::Core {

/// A back end over several loaders, the best one first: what one can't serve, the next one is asked for, within the
/// same request. One full-screen ad at a time; each request gets exactly one answer.
class TieredAdManager : public AbstractAdManager {
 public:
  bool IsInterstitialAdReady() const override;
  bool IsRewardedAdReady() const override;
  void Init(std::shared_ptr<AdManagerSettings> adManagerSettings, BannerPosition bannerPosition,
            std::optional<Colour> bannerBackgroundColor, Question shouldLoadBannerViewGetter,
            Question shouldShowBannerViewGetter, Question shouldLoadInterstitialGetter,
            Question shouldShowInterstitialGetter, std::function<int()> interstitialShowIntervalGetter,
            std::function<void(bool)> audioMuteStateSetter, bool cmpDoNotSell) override;
  void ShowBanner() override;
  void HideBanner() override;
  void DestroyBanner() override { hideBanners(); }
  void ShowInterstitial(std::function<void(bool)> interstitialCallback) override;
  void ShowRewardedAd(std::function<void(bool)> onComplete) override;
  std::string describe() const override;

 protected:
  /// Makes the loaders, in the order of their worth, and starts them.
  virtual void startLoaders(AdManagerSettings& settings, WantedAds wanted, const AdPrivacy& privacy) = 0;
  AdLoader& add(std::unique_ptr<AdLoader> loader);
  void hearDirectNetwork(AdLoader& loader);
  /// Whether the next loader may still try when an interstitial has failed on its way to the screen.
  virtual bool interstitialsFallThrough() const = 0;

 private:
  using Show = void (AdLoader::*)(ShowAnswer);
  bool mayShowInterstitial() const;
  void offer(size_t index, Show show, ShowAnswer answer);
  void bannerLoaded(size_t index);
  void hideBanners();

  std::vector<std::unique_ptr<AdLoader>> _loaders;
  Question _mayLoadBanner, _mayShowBanner, _mayLoadInterstitial, _mayShowInterstitial;
  std::function<int()> _interval;
  std::function<void(bool)> _mute;
  double _lastInterstitialShownTime = 0;  ///< real seconds; 0: none yet
  bool _isShowing = false;
};

/// The mediation first, and one network directly behind it.
class AdManagerMaxAdmob final : public TieredAdManager {
 public:
  Event<> MaxAdInitialized;

 private:
  void startLoaders(AdManagerSettings& settings, WantedAds wanted, const AdPrivacy& privacy) override;
  bool interstitialsFallThrough() const override { return true; }
};

/// One network alone: first what it holds ready by itself, then single ads.
class AdManagerAdmobOnly final : public TieredAdManager {
  void startLoaders(AdManagerSettings& settings, WantedAds wanted, const AdPrivacy& privacy) override;
  bool interstitialsFallThrough() const override { return false; }
};

}  // namespace Zorbel::Ads::Core
