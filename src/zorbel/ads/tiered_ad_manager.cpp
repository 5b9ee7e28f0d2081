#include "zorbel/ads/tiered_ad_manager.h"

#include <algorithm>

#include "engine/log/log.h"
#include "engine/time/clock.h"
#include "services/analytics.h"
#include "services/attribution.h"
#include "zorbel/ads/ad_manager_config.h"

namespace Zorbel::Ads::Core {

void TieredAdManager::Init(std::shared_ptr<AdManagerSettings> adManagerSettings, BannerPosition, std::optional<Colour>,
                           Question shouldLoadBannerViewGetter, Question shouldShowBannerViewGetter,
                           Question shouldLoadInterstitialGetter, Question shouldShowInterstitialGetter,
                           std::function<int()> interstitialShowIntervalGetter,
                           std::function<void(bool)> audioMuteStateSetter, bool cmpDoNotSell) {
  ADManagerSettings = std::move(adManagerSettings);
  _mayLoadBanner = std::move(shouldLoadBannerViewGetter);
  _mayShowBanner = std::move(shouldShowBannerViewGetter);
  _mayLoadInterstitial = std::move(shouldLoadInterstitialGetter);
  _mayShowInterstitial = std::move(shouldShowInterstitialGetter);
  _interval = std::move(interstitialShowIntervalGetter);
  _mute = std::move(audioMuteStateSetter);
  startLoaders(*ADManagerSettings, {_mayLoadBanner(), _mayLoadInterstitial()},
               {.hasConsent = gameSide().hasConsent(), .doNotSell = cmpDoNotSell});
}

AdLoader& TieredAdManager::add(std::unique_ptr<AdLoader> added) {
  size_t index = _loaders.size();
  AdLoader& loader = *_loaders.emplace_back(std::move(added));
  loader.BannerAdLoaded.add([this, index] { bannerLoaded(index); });
  loader.BannerAdLoadFailed.add([this] { AnyBannerAdLoadFailed(); });
  loader.BannerAdShown.add([this] { BannerAdShown(); });
  loader.RewardedAdLoaded.add([this] { RewardedAdLoaded(); });
  return loader;
}

// --- full-screen ads ---

bool TieredAdManager::mayShowInterstitial() const {
  if (_isShowing || !_mayLoadInterstitial || !_mayLoadInterstitial() || !_mayShowInterstitial()) return false;
  int interval = _interval();
  return interval == 0 || _lastInterstitialShownTime == 0 ||
         gameClock().realSeconds() - _lastInterstitialShownTime >= interval;
}

bool TieredAdManager::IsInterstitialAdReady() const {
  return mayShowInterstitial() &&
         std::ranges::any_of(_loaders, [](const auto& loader) { return loader->IsInterstitialReady(); });
}
bool TieredAdManager::IsRewardedAdReady() const {
  return !_isShowing && std::ranges::any_of(_loaders, [](const auto& loader) { return loader->IsRewardedReady(); });
}

void TieredAdManager::offer(size_t index, Show show, ShowAnswer answer) {
  if (index == _loaders.size()) return answer(ShowResult::NotLoaded);
  (_loaders[index].get()->*show)([this, index, show, answer = std::move(answer)](ShowResult result) {
    bool wasSeen = result == ShowResult::Rewarded || result == ShowResult::Cancelled;
    bool isLast =
        result == ShowResult::FailedToDisplay && show == &AdLoader::ShowInterstitial && !interstitialsFallThrough();
    wasSeen || isLast ? answer(result) : offer(index + 1, show, answer);
  });
}

void TieredAdManager::ShowInterstitial(std::function<void(bool)> interstitialCallback) {
  if (!mayShowInterstitial()) return interstitialCallback(false);
  _isShowing = true;
  _mute(true);
  offer(0, &AdLoader::ShowInterstitial, [this, callback = std::move(interstitialCallback)](ShowResult result) {
    bool shown = result == ShowResult::Cancelled || result == ShowResult::Rewarded;
    _isShowing = false;
    _mute(false);
    if (shown) {
      _lastInterstitialShownTime = gameClock().realSeconds();
      InterstitialAdClosed();
    }
    callback(shown);
  });
}

void TieredAdManager::ShowRewardedAd(std::function<void(bool)> onComplete) {
  if (_isShowing) return onComplete(false);
  _isShowing = true;
  _mute(true);
  offer(0, &AdLoader::ShowRewardedAd, [this, onComplete = std::move(onComplete)](ShowResult result) {
    _isShowing = false;
    _mute(false);
    onComplete(result == ShowResult::Rewarded);
  });
}

// --- the banner ---

void TieredAdManager::ShowBanner() {
  if (!_mayLoadBanner || !_mayLoadBanner() || !_mayShowBanner() || IsBannerViewVisible || ShouldDisplayBannerView) {
    return;
  }
  ShouldDisplayBannerView = true;
  IsBannerViewVisible = std::ranges::any_of(_loaders, [](const auto& loader) { return loader->TryShowBanner(); });
}

/// A better banner takes the place of a lesser one, never the other way round.
void TieredAdManager::bannerLoaded(size_t index) {
  auto isVisible = [](const auto& loader) { return loader->IsBannerAdVisible(); };
  if (ShouldDisplayBannerView && std::none_of(_loaders.begin(), _loaders.begin() + index + 1, isVisible)) {
    for (size_t lesser = index + 1; lesser < _loaders.size(); ++lesser) _loaders[lesser]->HideBanner();
    _loaders[index]->TryShowBanner();
  }
  BannerLoaded();
}

void TieredAdManager::hideBanners() {
  for (const auto& loader : _loaders) loader->HideBanner();
  IsBannerViewVisible = ShouldDisplayBannerView = false;
}

void TieredAdManager::HideBanner() {
  hideBanners();
  BannerAdHidden();
}

std::string TieredAdManager::describe() const {
  std::string lines;
  for (const auto& loader : _loaders) lines += loader->describe();
  return lines;
}

// --- the two back ends ---

namespace {

constexpr const char* FormatNames[] = {"BANNER", "INTER", "REWARDED", "APPOPEN"};

void reportMediated(const PaidAd& ad) {
  analyticsService().logEvent("ad_impression", {{"ad_platform", "AppLovin"},
                                                {"ad_source", ad.network},
                                                {"ad_unit_name", ad.unit},
                                                {"ad_format", FormatNames[size_t(ad.format)]},
                                                {"value", ad.revenue},
                                                {"currency", "USD"}});
}

}  // namespace

void AdManagerMaxAdmob::startLoaders(AdManagerSettings& settings, WantedAds wanted, const AdPrivacy& privacy) {
  if (settings.IsUseMax()) {
    std::unique_ptr<AdLoader> loader;
    if (settings.IsNeftaActive() && gameSide().usesFloorPrices()) {
      loader = std::make_unique<MaxAdManagerNefta>(settings, wanted);
    } else if (settings.IsWaterfall3Active()) {
      loader = std::make_unique<MaxAdManagerW3>(settings, wanted);
    } else {
      loader = std::make_unique<MaxAdManager>(settings, wanted);
    }
    AdLoader& max = add(std::move(loader));
    max.Initialized.add([this] { MaxAdInitialized(); });
    max.network().paid.add([](const PaidAd& ad) { guarded("report of an ad's revenue", [&] { reportMediated(ad); }); });
    max.network().bannerClicked.add([this] { BannerAdClicked(); });
    max.Init(privacy);
  }
  if (settings.IsUseAdMob()) {
    AdLoader& direct = add(std::make_unique<AdMobBackfillManager>(settings, wanted));
    direct.Initialized.add([this] { AdMobInitialized(); });
    hearDirectNetwork(direct);
    direct.Init(privacy);
  }
}

void AdManagerAdmobOnly::startLoaders(AdManagerSettings& settings, WantedAds wanted, const AdPrivacy& privacy) {
  AdLoader& preloading = add(std::make_unique<AdMobMediationManager>(settings, wanted));
  AdLoader& backfill = add(std::make_unique<AdMobBackfillManager>(settings, WantedAds{false, wanted.interstitial}));
  preloading.Initialized.add([this, &backfill, privacy] {
    AdMobInitialized();
    backfill.Init(privacy, false);
  });
  hearDirectNetwork(preloading);
  preloading.Init(privacy);
}

void TieredAdManager::hearDirectNetwork(AdLoader& loader) {
  loader.BannerAdLoadFailed.add([this] { AdMobBannerAdLoadFailed(); });
  loader.network().bannerClicked.add([this] { BannerAdClicked(); });
  loader.network().paid.add([this](const PaidAd& ad) {
    guarded("report of an ad's revenue",
            [&] { attributionService().trackAdRevenue("admob_sdk", ad.revenue, ad.currency); });
    AdMobAdPaid({int64_t(ad.revenue * 1e6), ad.currency});
  });
}

}  // namespace Zorbel::Ads::Core
