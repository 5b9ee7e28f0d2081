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
  void SetPrivacy(const AdPrivacy& privacy) override;
  void ShowBanner() override;
  void HideBanner() override;
  void DestroyBanner() override;
  void ShowInterstitial(std::function<void(bool)> interstitialCallback) override;
  void ShowRewardedAd(std::function<void(bool)> onComplete) override;
  std::string describe() const override;

  // --- not called by this game, but open to whoever builds on it ---
  bool HasInit() const;               ///< all loaders that are in use
  void ResetInterstitialShownTime();  ///< as if one had been shown right now

 protected:
  /// Adds the loaders, in the order of their worth.
  virtual void makeLoaders(AdManagerSettings& settings) = 0;
  AdLoader& add(std::unique_ptr<AdLoader> loader);
  WantedAds wanted() const { return {isYes(_mayLoadBanner), isYes(_mayLoadInterstitial)}; }
  const BannerLook& bannerLook() const { return _bannerLook; }
  /// Whether the next loader may still try when an interstitial has failed on its way to the screen.
  virtual bool interstitialsFallThrough() const = 0;

 private:
  using Show = void (AdLoader::*)(ShowAnswer);
  static bool isYes(const Question& question) { return !question || question(); }
  void join(AdNetwork& network, AdSide side);
  void tellPrivacy(AdNetwork& network) const;
  bool isBusy() const { return _isAnswerDue || _isCovered; }
  bool mayShowInterstitial() const;
  void offer(size_t index, Show show, ShowAnswer answer);
  void bannerLoaded(size_t index);

  std::vector<std::unique_ptr<AdLoader>> _loaders;
  std::vector<AdNetwork*> _networks;  ///< of the loaders, each once
  BannerLook _bannerLook;
  AdPrivacy _privacy;
  Question _mayLoadBanner, _mayShowBanner, _mayLoadInterstitial, _mayShowInterstitial;
  std::function<int()> _interval;
  std::function<void(bool)> _mute;
  double _lastInterstitialShownTime = 0;  ///< real seconds; 0: none yet
  bool _isAnswerDue = false;              ///< somebody waits for what becomes of a full-screen ad
  bool _isCovered = false;                ///< one is on the screen; a reward is told before it has gone
};

/// The mediation first, and one network directly behind it.
class AdManagerMaxAdmob final : public TieredAdManager {
 public:
  Event<> MaxAdInitialized, MaxBannerAdLoadFailed, MaxAdRevenuePaid;

 private:
  void makeLoaders(AdManagerSettings& settings) override;
  bool interstitialsFallThrough() const override { return true; }
};

/// One network alone: first what it holds ready by itself, then single ads.
class AdManagerAdmobOnly final : public TieredAdManager {
  void makeLoaders(AdManagerSettings& settings) override;
  bool interstitialsFallThrough() const override { return false; }
};

}  // namespace Zorbel::Ads::Core
