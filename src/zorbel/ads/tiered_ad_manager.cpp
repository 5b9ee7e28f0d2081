/*
 * Spreads ad requests over a ranked list of loaders and turns the events of loaders and networks
 * into the manager's own. Init stores the game's questions, lets the subclass add its loaders in
 * order of rank, then starts them. A full-screen request walks the list until an ad was seen or
 * the list ends, while a banner comes from the first loader that can show one and gives way when a
 * better one loads. Two flags, one for an unanswered request and one for a covered screen,
 * together keep a second full-screen ad out.
 */
#include "zorbel/ads/tiered_ad_manager.h"

#include <algorithm>
#include <cmath>

#include "engine/log/log.h"
#include "engine/time/clock.h"
#include "services/analytics.h"
#include "services/attribution.h"
#include "zorbel/ads/ad_manager_config.h"

namespace Zorbel::Ads::Core {

void TieredAdManager::Init(std::shared_ptr<AdManagerSettings> adManagerSettings, BannerPosition bannerPosition,
                           std::optional<Colour> bannerBackgroundColor, Question shouldLoadBannerViewGetter,
                           Question shouldShowBannerViewGetter, Question shouldLoadInterstitialGetter,
                           Question shouldShowInterstitialGetter, std::function<int()> interstitialShowIntervalGetter,
                           std::function<void(bool)> audioMuteStateSetter, bool cmpDoNotSell) {
  ADManagerSettings = std::move(adManagerSettings);
  _bannerLook = {bannerPosition, bannerBackgroundColor.value_or(BannerLook().background)};
  _mayLoadBanner = std::move(shouldLoadBannerViewGetter);
  _mayShowBanner = std::move(shouldShowBannerViewGetter);
  _mayLoadInterstitial = std::move(shouldLoadInterstitialGetter);
  _mayShowInterstitial = std::move(shouldShowInterstitialGetter);
  _interval = std::move(interstitialShowIntervalGetter);
  _mute = std::move(audioMuteStateSetter);
  // Must be known before makeLoaders, since adding a loader passes it on to the loader's network.
  // The questions above are needed there too, for wanted().
  _privacy = {.hasConsent = gameSide().hasConsent(), .doNotSell = cmpDoNotSell};
  makeLoaders(*ADManagerSettings);
  // The network that serves last starts first.
  for (size_t i = _loaders.size(); i-- > 0;) _loaders[i]->Init(_bannerLook);
}

AdLoader& TieredAdManager::add(std::unique_ptr<AdLoader> added) {
  // The position is the loader's rank. Loaders are appended and not removed, so the index held by
  // the handler stays right; the reference survives growth of the vector because the loader itself
  // lives on the heap.
  size_t index = _loaders.size();
  AdLoader& loader = *_loaders.emplace_back(std::move(added));
  loader.BannerAdLoaded.add([this, index] { bannerLoaded(index); });
  loader.BannerAdLoadFailed.add([this, side = loader.side()] {
    AnyBannerAdLoadFailed();
    if (side == AdSide::Direct) AdMobBannerAdLoadFailed();
  });
  loader.BannerAdShown.add([this] { BannerAdShown(); });
  loader.RewardedAdLoaded.add([this] { RewardedAdLoaded(); });
  // Loaders may share a network. Joining it twice would add the handlers twice and report each
  // paid ad two times.
  if (!std::ranges::count(_networks, &loader.network())) join(loader.network(), loader.side());
  return loader;
}

// --- the networks ---

namespace {

// Indexed by the value of AdFormat, so the order must follow that enum.
constexpr const char* FormatNames[] = {"BANNER", "INTER", "REWARDED", "APPOPEN"};

void reportMediated(const PaidAd& ad) {
  analyticsService().logEvent("ad_impression", {{"ad_platform", "AppLovin"},
                                                {"ad_source", ad.network},
                                                {"ad_unit_name", ad.unit},
                                                {"ad_format", FormatNames[size_t(ad.format)]},
                                                {"value", ad.revenue},
                                                {"currency", "USD"}});
}
void reportDirect(const PaidAd& ad) { attributionService().trackAdRevenue("admob_sdk", ad.revenue, ad.currency); }

}  // namespace

void TieredAdManager::join(AdNetwork& network, AdSide side) {
  _networks.push_back(&network);
  tellPrivacy(network);
  // The sound follows the cover: muted while an ad is on the screen, back when it has gone. The
  // handlers hold a plain this, so the manager must live as long as the network can raise events.
  network.coversGame.add([this](bool covers) {
    _isCovered = covers;
    if (_mute) _mute(covers);
  });
  network.clicked.add([this](AdFormat format) {
    if (format == AdFormat::Banner) BannerAdClicked();
  });
  network.paid.add([this, side](const PaidAd& ad) {
    // Revenue is turned into whole millionths of the currency, rounded to the nearest: 0.0125
    // becomes 12500.
    const AdValue value{std::llround(ad.revenue * 1e6), ad.currency};
    note({"AdManager", side}, AdMoment::Paid, ad.format, ad.unit, fmt::format("{} {}", value.micros, ad.currency));
    // The side picks one receiver: a direct ad goes to the attribution service, a mediated one to
    // analytics.
    guarded("report of an ad's revenue", [&] { side == AdSide::Direct ? reportDirect(ad) : reportMediated(ad); });
    if (side == AdSide::Direct) AdMobAdPaid(value);
  });
}

void TieredAdManager::SetPrivacy(const AdPrivacy& privacy) {
  // Kept as well as sent, so that a network which joins later gets the latest choice.
  _privacy = privacy;
  for (AdNetwork* network : _networks) tellPrivacy(*network);
}

void TieredAdManager::tellPrivacy(AdNetwork& network) const {
  guarded("the player's choice for an ad network", [&] { network.setPrivacy(_privacy); });
}

// --- full-screen ads ---

bool TieredAdManager::mayShowInterstitial() const {
  if (isBusy() || !isYes(_mayLoadInterstitial) || !isYes(_mayShowInterstitial)) return false;
  // No interval function, or 0, means no limit, and a last time of 0 means that none was shown
  // yet. With an interval of 30 and an ad that ended at 100, the next may come from 130 on.
  int interval = _interval ? _interval() : 0;
  return interval == 0 || _lastInterstitialShownTime == 0 ||
         gameClock().realSeconds() - _lastInterstitialShownTime >= interval;
}

bool TieredAdManager::IsInterstitialAdReady() const {
  return mayShowInterstitial() &&
         std::ranges::any_of(_loaders, [](const auto& loader) { return loader->IsInterstitialReady(); });
}
bool TieredAdManager::IsRewardedAdReady() const {
  // Neither the questions nor the interval hold back a rewarded ad.
  return !isBusy() && std::ranges::any_of(_loaders, [](const auto& loader) { return loader->IsRewardedReady(); });
}

void TieredAdManager::offer(size_t index, Show show, ShowAnswer answer) {
  // Past the last loader nobody could serve. With three loaders that give NotLoaded,
  // FailedToDisplay and Cancelled, the walk goes 0, 1, 2 and answers Cancelled, provided a failed
  // display may fall through.
  if (index == _loaders.size()) return answer(ShowResult::NotLoaded);
  (_loaders[index].get()->*show)([this, index, show, answer = std::move(answer)](ShowResult result) {
    // Cancelled counts as seen: going on would put a second ad before the player for one request.
    bool wasSeen = result == ShowResult::Rewarded || result == ShowResult::Cancelled;
    // Ends the walk early for interstitials alone; a rewarded ad that fails to display is always
    // passed to the next loader.
    bool isLast =
        result == ShowResult::FailedToDisplay && show == &AdLoader::ShowInterstitial && !interstitialsFallThrough();
    wasSeen || isLast ? answer(result) : offer(index + 1, show, answer);
  });
}

void TieredAdManager::ShowInterstitial(std::function<void(bool)> interstitialCallback) {
  if (!mayShowInterstitial()) return interstitialCallback(false);
  // Set before the walk, since a loader may answer at once and the answer clears it.
  _isAnswerDue = true;
  offer(0, &AdLoader::ShowInterstitial, [this, callback = std::move(interstitialCallback)](ShowResult result) {
    bool shown = result == ShowResult::Cancelled || result == ShowResult::Rewarded;
    _isAnswerDue = false;
    if (shown) {
      // Noted before the event and the callback, so a new request made from either already meets
      // the interval.
      _lastInterstitialShownTime = gameClock().realSeconds();
      InterstitialAdClosed();
    }
    callback(shown);
  });
}

void TieredAdManager::ShowRewardedAd(std::function<void(bool)> onComplete) {
  if (isBusy()) return onComplete(false);
  _isAnswerDue = true;
  offer(0, &AdLoader::ShowRewardedAd, [this, onComplete = std::move(onComplete)](ShowResult result) {
    // The request is over, but isBusy() stays true while the network still covers the game.
    _isAnswerDue = false;
    onComplete(result == ShowResult::Rewarded);
  });
}

// --- the banner ---

void TieredAdManager::ShowBanner() {
  if (!isYes(_mayLoadBanner) || !isYes(_mayShowBanner) || IsBannerViewVisible || ShouldDisplayBannerView) return;
  // Stays set even if no loader has a banner now; bannerLoaded() then shows the first to arrive.
  ShouldDisplayBannerView = true;
  IsBannerViewVisible = std::ranges::any_of(_loaders, [](const auto& loader) { return loader->TryShowBanner(); });
}

/// A better banner takes the place of a lesser one, never the other way round.
void TieredAdManager::bannerLoaded(size_t index) {
  auto isVisible = [](const auto& loader) { return loader->IsBannerAdVisible(); };
  // The range includes the loader itself, so a banner already visible is not shown anew. If loader
  // 1 is visible, a load at 2 changes nothing, while a load at 0 hides 1 and 2 and shows 0.
  if (ShouldDisplayBannerView && std::none_of(_loaders.begin(), _loaders.begin() + index + 1, isVisible)) {
    for (size_t lesser = index + 1; lesser < _loaders.size(); ++lesser) _loaders[lesser]->HideBanner();
    _loaders[index]->TryShowBanner();
  }
  BannerLoaded();
}

void TieredAdManager::HideBanner() {
  for (const auto& loader : _loaders) loader->HideBanner();
  // With the wish cleared, a banner that loads later stays off the screen.
  IsBannerViewVisible = ShouldDisplayBannerView = false;
  BannerAdHidden();
}

void TieredAdManager::DestroyBanner() {
  for (const auto& loader : _loaders) loader->DestroyBanner();
  IsBannerViewVisible = ShouldDisplayBannerView = false;
}

bool TieredAdManager::HasInit() const {
  // True for an empty list too, as before Init.
  return std::ranges::all_of(_loaders, [](const auto& loader) { return loader->isInitialized(); });
}
void TieredAdManager::ResetInterstitialShownTime() { _lastInterstitialShownTime = gameClock().realSeconds(); }

std::string TieredAdManager::describe() const {
  std::string lines;
  for (const auto& loader : _loaders) lines += loader->describe();
  return lines;
}

// --- the two back ends ---

void AdManagerMaxAdmob::makeLoaders(AdManagerSettings& settings) {
  if (settings.IsUseMax()) {
    std::unique_ptr<AdLoader> loader;
    // This one goes first when both are active; without floor prices the choice falls to the next
    // branch.
    if (settings.IsNeftaActive() && gameSide().usesFloorPrices()) {
      loader = std::make_unique<MaxAdManagerNefta>(settings, wanted());
    } else if (settings.IsWaterfall3Active()) {
      loader = std::make_unique<MaxAdManagerW3>(settings, wanted());
    } else {
      loader = std::make_unique<MaxAdManager>(settings, wanted());
    }
    AdLoader& max = add(std::move(loader));
    max.Initialized.add([this] { MaxAdInitialized(); });
    max.BannerAdLoadFailed.add([this] { MaxBannerAdLoadFailed(); });
    max.network().paid.add([this](const PaidAd&) { MaxAdRevenuePaid(); });
  }
  if (settings.IsUseAdMob()) {
    add(std::make_unique<AdMobBackfillManager>(settings, wanted())).Initialized.add([this] { AdMobInitialized(); });
  }
}

void AdManagerAdmobOnly::makeLoaders(AdManagerSettings& settings) {
  // The second loader is added when the first has initialized, which gives it rank 1. It comes too
  // late for the start loop in Init, so it is started here. Banners stay with the first loader.
  add(std::make_unique<AdMobMediationManager>(settings, wanted())).Initialized.add([this] {
    AdMobInitialized();
    WantedAds withoutBanner{.banner = false, .interstitial = wanted().interstitial};
    add(std::make_unique<AdMobBackfillManager>(*ADManagerSettings, withoutBanner)).Init(bannerLook(), false);
  });
}

}  // namespace Zorbel::Ads::Core
