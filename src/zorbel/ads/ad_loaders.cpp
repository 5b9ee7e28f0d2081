/*
 * Runs an ad network's banner, interstitial and rewarded ads, and puts together the loaders that
 * differ in their units and sources. A constructor picks the units from the settings and adds a
 * source for each format that has one. Init then starts the network, or joins one already started,
 * and `begin` opens the formats one after the other on the loader's timeline. Full-screen wishes
 * are passed on to the sources, while the banner's making, showing and hiding are handled here.
 * Calls into the network for these are guarded, and the flags record what has succeeded.
 */
#include "zorbel/ads/ad_loaders.h"

#include <algorithm>

#include "engine/log/log.h"
#include "engine/time/routine.h"

namespace Zorbel::Ads::Core {

void AdLoader::Init(const BannerLook& bannerLook, bool startsNetwork) {
  // Asking with `All` means that only the network's "all" entries can stop the whole loader. A
  // blocked one stays unstarted, so its shows are answered with NotInitialized, and a later Init
  // asks again.
  if (_hasStarted || AdBlockHelper::IsAdTypeBlocked(blockedName(), AdConstants::All)) return;
  _bannerLook = bannerLook;
  if (startsNetwork) {
    guarded("start of an ad network", [this] {
      _network.start([this] { run(begin()); });
      _hasStarted = true;  // one that has failed may be tried again
    });
  } else {
    _hasStarted = true;
    run(begin());
  }
}

Routine AdLoader::begin() {
  // Set before the first wait, whatever `isReadyFirst` says: from here on a show reaches its
  // source even if that has not begun yet.
  _isInitialized = true;
  if (_timeline.isReadyFirst) Initialized();
  loadBanner();
  co_await realSeconds(_timeline.interstitial);
  if (_interstitial) _interstitial->begin();
  // Both times count from the start, so this waits for the difference: 3 and then 2 seconds by
  // default, 8 and then 10 for the backfill. `rewarded` must therefore not be less than
  // `interstitial`.
  co_await realSeconds(_timeline.rewarded - _timeline.interstitial);
  if (_rewarded) {
    // Hooked up before `begin`, so that the first load is reported too.
    _rewarded->onLoaded = [this] { RewardedAdLoaded(); };
    _rewarded->begin();
  }
  if (!_timeline.isReadyFirst) Initialized();
}

void AdLoader::show(const char* wish, AdSource* source, ShowAnswer answer) {
  // A format without a source is answered like a loader that has not begun. Either way the
  // caller's `answer` is handed on or called, never dropped here.
  if (_isInitialized && source) return source->show(std::move(answer));
  logInformation("{}: {}() --> Not initialized!", _name.text, wish);
  answer(ShowResult::NotInitialized);
}

bool AdLoader::isSet(const std::string& unit, const char* missing) const {
  if (unit.empty()) logInformation("{}{}{} is : !", _name.text, side() == AdSide::Direct ? ": " : " --> ", missing);
  return !unit.empty();
}

// --- the banner ---

void AdLoader::addBanner(const std::string& unit, int mostDoublings) {
  _banner =
      std::make_shared<AdUnit>(_network, AdFormat::Banner, unit,
                               UnitRules{.loader = _name, .mostDoublings = mostDoublings, .network = blockedName()});
  // Both callbacks hold `this`, so the loader has to stay where it is for as long as the unit may
  // call them. An idle unit is sent straight into its next load.
  _banner->onIdle = [this] { _banner->load(); };
  _banner->onLoadEnded = [this](const AdLoad& load) { load.hasArrived() ? BannerAdLoaded() : BannerAdLoadFailed(); };
}

void AdLoader::loadBanner() {
  // Leaves at once if the network already has a banner, so this may be called before every show.
  if (!_banner || std::exchange(_hasBanner, true)) return;
  // A copy, since the place may be changed below while `_bannerLook` keeps what Init was given.
  BannerLook look = _bannerLook;
  // The direct network knows one place in the middle of the screen.
  bool isBeside = look.position == BannerPosition::CenterLeft || look.position == BannerPosition::CenterRight;
  if (side() == AdSide::Direct && isBeside) look.position = BannerPosition::Centered;
  _hasBanner = false;  // unless the network makes one
  guarded("new banner", [&] {
    _network.createBanner(_banner->id, look);
    _hasBanner = true;
  });
  // If creation failed, the flag is still false: nothing is loaded, and the next wish to show a
  // banner tries to create it again.
  if (_hasBanner) _banner->load();
}

bool AdLoader::TryShowBanner() {
  if (!_isInitialized || !_banner) return false;
  // Does something only after DestroyBanner or a failed creation.
  loadBanner();
  if (!_banner->isReady()) return false;
  guarded("banner", [this] {
    _network.setBannerVisible(_banner->id, true);
    _isBannerVisible = true;
  });
  // Raised on each successful call, also when the banner was visible before.
  if (_isBannerVisible) BannerAdShown();
  return _isBannerVisible;
}

void AdLoader::HideBanner() {
  // The flag can only be set by TryShowBanner, which has checked `_banner`, so the pointer needs
  // no test below.
  if (!std::exchange(_isBannerVisible, false)) return;
  guarded("banner", [this] { _network.setBannerVisible(_banner->id, false); });
}

void AdLoader::DestroyBanner() {
  if (!std::exchange(_hasBanner, false)) return;
  _isBannerVisible = false;
  // Only the network's banner goes. The AdUnit stays with its identifier, from which `loadBanner`
  // can create a new one.
  _banner->forget();
  guarded("banner", [this] { _network.destroyBanner(_banner->id); });
}

std::string AdLoader::describe() const {
  return (_banner ? _banner->describe() : "") + (_interstitial ? _interstitial->describe() : "") +
         (_rewarded ? _rewarded->describe() : "");
}

// --- what each is made of ---

namespace {

constexpr AdFormat Interstitial = AdFormat::Interstitial, Rewarded = AdFormat::Rewarded;

}  // namespace

MaxAdManager::MaxAdManager(const AdManagerSettings& settings, WantedAds wanted, AdLoaderName name, Timeline timeline)
    : AdLoader(name, timeline) {
  std::string banner = settings.MaxBannerAdUnitId(), interstitial = settings.MaxInterstitialAdUnitId(),
              rewarded = settings.MaxRewardedAdUnitId();
  const UnitRules rules{.loader = name};
  if (wanted.banner && isSet(banner, "InitializeBannerAds() --> MaxBannerAdUnitId")) addBanner(banner, 5);
  if (wanted.interstitial && isSet(interstitial, "InitializeInterstitialAds() --> MaxInterstitialAdUnitId"))
    addInterstitial(std::make_unique<AdUnitList>(network(), Interstitial, std::vector{interstitial}, rules));
  // `WantedAds` has no switch for rewarded ads; they depend on their unit alone.
  if (isSet(rewarded, "InitializeRewardedAds() --> MaxRewardedAdUnitId"))
    addRewarded(std::make_unique<AdUnitList>(network(), Rewarded, std::vector{rewarded}, rules));
}

MaxAdManagerNefta::MaxAdManagerNefta(const AdManagerSettings& settings, WantedAds wanted)
    : MaxAdManager(settings, wanted, {"MaxAdManagerNefta"}, {}) {
  // The base constructor has already added plain lists by now; the sources added below take their
  // place. A failing advisor doesn't keep the loader from being built.
  guarded("price advisor", [&] { adPriceAdvisor().start(settings.NeftaAppId()); });
  std::vector interstitials{settings.MaxInterstitialAdUnitId(), settings.MaxInterstitialAdUnitIdB()},
      rewarded{settings.MaxRewardedAdUnitId(), settings.MaxRewardedAdUnitIdB()};
  // Each format needs its first unit.
  if (wanted.interstitial && !interstitials[0].empty())
    addInterstitial(std::make_unique<FloorPriceUnits>(network(), Interstitial, interstitials, name()));
  if (!rewarded[0].empty()) addRewarded(std::make_unique<FloorPriceUnits>(network(), Rewarded, rewarded, name()));
}

MaxAdManagerW3::MaxAdManagerW3(const AdManagerSettings& settings, WantedAds wanted)
    : MaxAdManager(settings, wanted, {"MaxAdManagerW3"}, {.interstitial = 0, .rewarded = 0, .isReadyFirst = false}) {
  // From high to main, the order in which the waterfall gets them. Empty ones are not sorted out
  // here; IsWaterfall3Active tells whether all three are set.
  std::vector units{settings.MaxInterstitialAdHighUnitId(), settings.MaxInterstitialAdMediumUnitId(),
                    settings.MaxInterstitialAdMainUnitId()};
  if (wanted.interstitial) addInterstitial(std::make_unique<AdWaterfall>(network(), Interstitial, units, name()));
}

AdMobMediationManager::AdMobMediationManager(const AdManagerSettings& settings, WantedAds wanted)
    : AdLoader({"AdManager::AdMobMediationManager", AdSide::Direct}, {}) {
  constexpr int Interstitials = 2, RewardedAds = 3;
  const UnitRules rules{.loader = name(), .network = AdConstants::Admob};
  std::string banner = settings.AdMobPreloadBannerAdUnitId(),
              interstitial = settings.AdMobPreloadInterstitialAdUnitId(),
              rewarded = settings.AdMobPreloadRewardedAdUnitId();
  if (wanted.banner && isSet(banner, "RequestBanner() --> AdmobBannerAdUnitId")) addBanner(banner, 6);
  if (wanted.interstitial && isSet(interstitial, "PreloadInterstitialAd() --> AdMobAdUnitId"))
    addInterstitial(std::make_unique<PreloadedUnit>(network(), Interstitial, interstitial, Interstitials, rules));
  if (isSet(rewarded, "PreloadRewardedAd() --> AdMobAdUnitId"))
    addRewarded(std::make_unique<PreloadedUnit>(network(), Rewarded, rewarded, RewardedAds, rules));
}

// The settings are not const because reading the rewarded units may fill their cache.
AdMobBackfillManager::AdMobBackfillManager(AdManagerSettings& settings, WantedAds wanted)
    : AdLoader({"AdManager::AdMobBackfillManager", AdSide::Direct},
               {.interstitial = 8, .rewarded = 18, .isReadyFirst = false}) {
  std::string banner = settings.AdMobBackfillBannerAdUnitId(),
              interstitial = settings.AdMobBackfillInterstitialAdUnitId();
  const std::vector<std::string> given = settings.AdMobBackfillRewardedAdUnitIds();
  std::vector<std::string> rewarded;
  for (size_t i = 0; i < given.size(); ++i) {
    // The first of equal units keeps its place: A, B, A becomes A, B, with an error logged for
    // index 2. The index counts the entries left after blank ones were dropped.
    if (std::ranges::count(rewarded, given[i])) {
      logError("{}: adMobAndroidRewardedAdUnitIds {}. Element is used BEFORE!!!", name().text, i);
    } else {
      rewarded.push_back(given[i]);
    }
  }
  UnitRules rules{.loader = name(), .network = AdConstants::Admob};
  if (wanted.banner && isSet(banner, "RequestBanner() --> AdmobBannerAdUnitId")) addBanner(banner, 6);
  if (wanted.interstitial && isSet(interstitial, "RequestInterstitialAd() --> AdMobInterstitialAdUnitId"))
    addInterstitial(std::make_unique<AdUnitList>(network(), Interstitial, std::vector{interstitial}, rules));
  // Changed after the interstitial list is made; further up, these rules would be handed to that
  // list as well.
  rules.mostDoublings = 6, rules.areCounted = true;
  if (rewarded.empty()) {
    // Without a source, ShowRewardedAd answers NotInitialized, while the other formats go on.
    logError("{}: AdMobRewardedAdUnitIds is EMPTY", name().text);
  } else {
    addRewarded(std::make_unique<AdUnitList>(network(), Rewarded, rewarded, rules));
  }
}

}  // namespace Zorbel::Ads::Core
