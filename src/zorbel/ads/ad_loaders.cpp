#include "zorbel/ads/ad_loaders.h"

#include <algorithm>

#include "engine/log/log.h"
#include "engine/time/routine.h"

namespace Zorbel::Ads::Core {

void AdLoader::Init(const AdPrivacy& privacy, bool startsNetwork) {
  if (_hasStarted || AdBlockHelper::IsAdTypeBlocked(name(), AdConstants::All)) return;
  _hasStarted = true;
  if (!startsNetwork) return (void)run(begin());
  guarded("start of an ad network", [&] { _network.start(privacy, [this] { run(begin()); }); });
}

Routine AdLoader::begin() {
  _isInitialized = true;
  if (_timeline.isReadyFirst) Initialized();
  if (_banner) _banner->load();
  co_await realSeconds(_timeline.interstitial);
  if (_interstitial) _interstitial->begin();
  co_await realSeconds(_timeline.rewarded - _timeline.interstitial);
  if (_rewarded) {
    _rewarded->onLoaded = [this] { RewardedAdLoaded(); };
    _rewarded->begin();
  }
  if (!_timeline.isReadyFirst) Initialized();
}

void AdLoader::show(AdSource* source, ShowAnswer answer) {
  if (!_isInitialized || !source) return answer(ShowResult::NotInitialized);
  source->show(std::move(answer));
}

void AdLoader::addBanner(const std::string& unit, int mostDoublings) {
  _banner = std::make_shared<AdUnit>(_network, AdFormat::Banner, unit,
                                     UnitRules{.mostDoublings = mostDoublings, .network = name()});
  _banner->onIdle = [this] { _banner->load(); };
  _banner->onLoadEnded = [this](bool loaded) { loaded ? BannerAdLoaded() : BannerAdLoadFailed(); };
}

bool AdLoader::TryShowBanner() {
  if (!_isInitialized || !_banner || !_banner->isReady()) return false;
  _isBannerVisible = true;
  _network.setBannerVisible(_banner->id, true);
  BannerAdShown();
  return true;
}

void AdLoader::HideBanner() {
  if (std::exchange(_isBannerVisible, false)) _network.setBannerVisible(_banner->id, false);
}

std::string AdLoader::describe() const {
  return (_banner ? _banner->describe() : "") + (_interstitial ? _interstitial->describe() : "") +
         (_rewarded ? _rewarded->describe() : "");
}

// --- what each is made of: a format without a unit does not exist ---

namespace {

constexpr AdFormat Interstitial = AdFormat::Interstitial, Rewarded = AdFormat::Rewarded;
constexpr double LateReward = 1;  // the direct network may tell of a reward after the close

}  // namespace

MaxAdManager::MaxAdManager(const AdManagerSettings& settings, WantedAds wanted) : AdLoader(AdSide::Mediation, {}) {
  std::string banner = settings.MaxBannerAdUnitId(), interstitial = settings.MaxInterstitialAdUnitId(),
              rewarded = settings.MaxRewardedAdUnitId();
  if (wanted.banner && !banner.empty()) addBanner(banner, 5);
  if (wanted.interstitial && !interstitial.empty())
    addInterstitial(std::make_unique<AdUnitList>(network(), Interstitial, std::vector{interstitial}, UnitRules{}));
  if (!rewarded.empty())
    addRewarded(std::make_unique<AdUnitList>(network(), Rewarded, std::vector{rewarded}, UnitRules{}));
}

MaxAdManagerNefta::MaxAdManagerNefta(const AdManagerSettings& settings, WantedAds wanted)
    : MaxAdManager(settings, wanted) {
  std::vector interstitials{settings.MaxInterstitialAdUnitId(), settings.MaxInterstitialAdUnitIdB()},
      rewarded{settings.MaxRewardedAdUnitId(), settings.MaxRewardedAdUnitIdB()};
  // Each format needs its first unit.
  if (wanted.interstitial && !interstitials[0].empty())
    addInterstitial(std::make_unique<FloorPriceUnits>(network(), Interstitial, interstitials));
  if (!rewarded[0].empty()) addRewarded(std::make_unique<FloorPriceUnits>(network(), Rewarded, rewarded));
}

MaxAdManagerW3::MaxAdManagerW3(const AdManagerSettings& settings, WantedAds wanted) : MaxAdManager(settings, wanted) {
  std::vector units{settings.MaxInterstitialAdHighUnitId(), settings.MaxInterstitialAdMediumUnitId(),
                    settings.MaxInterstitialAdMainUnitId()};
  if (wanted.interstitial) addInterstitial(std::make_unique<AdWaterfall>(network(), Interstitial, units));
}

AdMobMediationManager::AdMobMediationManager(const AdManagerSettings& settings, WantedAds wanted)
    : AdLoader(AdSide::Direct, {}) {
  constexpr int Interstitials = 2, RewardedAds = 3;
  const UnitRules rules{.lateReward = LateReward, .network = AdConstants::Admob};
  std::string banner = settings.AdMobPreloadBannerAdUnitId(),
              interstitial = settings.AdMobPreloadInterstitialAdUnitId(),
              rewarded = settings.AdMobPreloadRewardedAdUnitId();
  if (wanted.banner && !banner.empty()) addBanner(banner, 6);
  if (wanted.interstitial && !interstitial.empty())
    addInterstitial(std::make_unique<PreloadedUnit>(network(), Interstitial, interstitial, Interstitials, rules));
  if (!rewarded.empty())
    addRewarded(std::make_unique<PreloadedUnit>(network(), Rewarded, rewarded, RewardedAds, rules));
}

AdMobBackfillManager::AdMobBackfillManager(AdManagerSettings& settings, WantedAds wanted)
    : AdLoader(AdSide::Direct, {.interstitial = 8, .rewarded = 18, .isReadyFirst = false}) {
  std::string banner = settings.AdMobBackfillBannerAdUnitId(),
              interstitial = settings.AdMobBackfillInterstitialAdUnitId();
  std::vector<std::string> rewarded;
  for (const std::string& unit : settings.AdMobBackfillRewardedAdUnitIds()) {
    if (std::ranges::find(rewarded, unit) == rewarded.end()) rewarded.push_back(unit);
  }
  if (wanted.banner && !banner.empty()) addBanner(banner, 6);
  if (wanted.interstitial && !interstitial.empty())
    addInterstitial(std::make_unique<AdUnitList>(network(), Interstitial, std::vector{interstitial},
                                                 UnitRules{.network = AdConstants::Admob}));
  if (!rewarded.empty())
    addRewarded(std::make_unique<AdUnitList>(
        network(), Rewarded, rewarded,
        UnitRules{.mostDoublings = 6, .lateReward = LateReward, .network = AdConstants::Admob, .areCounted = true}));
}

}  // namespace Zorbel::Ads::Core
