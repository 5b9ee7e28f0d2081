#pragma once

#include "zorbel/ads/ad_sources.h"

namespace Zorbel::Ads::Core {

/// One network as a back end uses it: a banner and full-screen ads, begun one after the other so that the game's own
/// start has the device to itself. The classes below differ only in what they are made of.
class AdLoader {
 public:
  virtual ~AdLoader() = default;
  Event<> Initialized, BannerAdLoaded, BannerAdLoadFailed, BannerAdShown, RewardedAdLoaded;

  AdSide side() const { return _name.side; }
  AdNetwork& network() const { return _network; }
  bool isInitialized() const { return _isInitialized; }
  /// `startsNetwork`: not when another loader has started it.
  void Init(const BannerLook& bannerLook, bool startsNetwork = true);

  bool IsInterstitialReady() const { return _interstitial && _interstitial->isReady(); }
  bool IsRewardedReady() const { return _rewarded && _rewarded->isReady(); }
  void ShowInterstitial(ShowAnswer answer) { show("ShowInterstitial", _interstitial.get(), std::move(answer)); }
  void ShowRewardedAd(ShowAnswer answer) { show("ShowRewardedAd", _rewarded.get(), std::move(answer)); }

  bool IsBannerAdVisible() const { return _isBannerVisible; }
  bool TryShowBanner();  ///< whether it is seen now; one that is not loaded yet is told when it is
  void HideBanner();
  std::string describe() const;

  // --- not called by this game, but open to whoever builds on it ---
  void DestroyBanner();  ///< the next wish to show one makes it anew

 protected:
  /// Seconds from the network's start to each format's first load.
  struct Timeline {
    double interstitial = 3, rewarded = 5;
    bool isReadyFirst = true;  ///< it says so before its first load, else after the last one has begun
  };
  AdLoader(AdLoaderName name, Timeline timeline) : _name(name), _network(adNetwork(name.side)), _timeline(timeline) {}
  const AdLoaderName& name() const { return _name; }
  /// A format without a unit does not exist; `missing` says in the log which identifier nobody has set.
  bool isSet(const std::string& unit, const char* missing) const;
  void addBanner(const std::string& unit, int mostDoublings);
  void addInterstitial(std::unique_ptr<AdSource> source) { _interstitial = std::move(source); }
  void addRewarded(std::unique_ptr<AdSource> source) { _rewarded = std::move(source); }

 private:
  const char* blockedName() const { return side() == AdSide::Direct ? AdConstants::Admob : AdConstants::Applovin; }
  Routine begin();
  void show(const char* wish, AdSource* source, ShowAnswer answer);
  void loadBanner();

  AdLoaderName _name;
  AdNetwork& _network;
  Timeline _timeline;
  BannerLook _bannerLook;
  bool _hasStarted = false, _isInitialized = false, _hasBanner = false, _isBannerVisible = false;
  std::shared_ptr<AdUnit> _banner;
  std::unique_ptr<AdSource> _interstitial, _rewarded;
};

/// Which formats the game wants at all.
struct WantedAds {
  bool banner = true, interstitial = true;
};

/// The mediation, with one unit for each format.
class MaxAdManager : public AdLoader {
 public:
  MaxAdManager(const AdManagerSettings& settings, WantedAds wanted) : MaxAdManager(settings, wanted, {}, {}) {}

 protected:
  MaxAdManager(const AdManagerSettings& settings, WantedAds wanted, AdLoaderName name, Timeline timeline);
};
/// The same with two units each, one of which asks for a price.
struct MaxAdManagerNefta final : MaxAdManager {
  MaxAdManagerNefta(const AdManagerSettings& settings, WantedAds wanted);
};
/// The same with a waterfall of three interstitials. Its formats begin together.
struct MaxAdManagerW3 final : MaxAdManager {
  MaxAdManagerW3(const AdManagerSettings& settings, WantedAds wanted);
};
/// One network directly, with ads that it holds ready by itself.
struct AdMobMediationManager final : AdLoader {
  AdMobMediationManager(const AdManagerSettings& settings, WantedAds wanted);
};
/// The same network as the last resort: late, and one ad at a time.
struct AdMobBackfillManager final : AdLoader {
  AdMobBackfillManager(AdManagerSettings& settings, WantedAds wanted);
};

}  // namespace Zorbel::Ads::Core
