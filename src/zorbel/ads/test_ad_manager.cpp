/*
 * Runs banner, interstitial and rewarded ads over the one network behind adNetwork(). Init stores
 * the game's questions and starts the network, whose callback begins a load for each format; the
 * end of a full-screen ad begins the next load of its format. The network's callbacks hold a
 * shared pointer to the manager, so a shared_ptr must own it before Init is called.
 */
#include "zorbel/ads/test_ad_manager.h"

#include <cmath>

#include "engine/time/clock.h"
#include "engine/time/timers.h"

namespace Zorbel::Ads::Core {

void TestAdManager::Init(std::shared_ptr<AdManagerSettings> adManagerSettings, BannerPosition, std::optional<Colour>,
                         Question shouldLoadBannerViewGetter, Question shouldShowBannerViewGetter,
                         Question shouldLoadInterstitialGetter, Question shouldShowInterstitialGetter,
                         std::function<int()> interstitialShowIntervalGetter,
                         std::function<void(bool)> audioMuteStateSetter, bool) {
  ADManagerSettings = std::move(adManagerSettings);
  _mayLoadBanner = std::move(shouldLoadBannerViewGetter);
  _mayShowBanner = std::move(shouldShowBannerViewGetter);
  _mayLoadInterstitial = std::move(shouldLoadInterstitialGetter);
  _mayShowInterstitial = std::move(shouldShowInterstitialGetter);
  _interval = std::move(interstitialShowIntervalGetter);
  _mute = std::move(audioMuteStateSetter);
  // Comes after the questions are stored, because the callback loads and so asks them.
  adNetwork().start([self = shared_from_this()] {
    self->AdMobInitialized();
    for (AdFormat format : {AdFormat::Banner, AdFormat::Interstitial, AdFormat::Rewarded}) self->load(format);
  });
}

void TestAdManager::load(AdFormat format, int failures) {
  // Rewarded ads are wanted without a question. A refusal plans no retry.
  bool wanted = format == AdFormat::Banner ? _mayLoadBanner() : format == AdFormat::Rewarded || _mayLoadInterstitial();
  if (!wanted) return;
  adNetwork().load(format, [self = shared_from_this(), format, failures](bool arrived) {
    if (arrived) return self->loaded(format);
    if (format == AdFormat::Banner) self->AdMobBannerAdLoadFailed(), self->AnyBannerAdLoadFailed();
    constexpr int MostDoublings = 6;
    // The waits are 2, 4, 8, 16, 32 and then 64 for each further failure. A load after a shown ad
    // counts from 0 again.
    int next = std::min(failures + 1, MostDoublings);
    after(std::pow(2, next), [self, format, next] { self->load(format, next); }).unscaled();
  });
}

void TestAdManager::loaded(AdFormat format) {
  if (format == AdFormat::Rewarded) RewardedAdLoaded();
  if (format != AdFormat::Banner) return;
  BannerLoaded();
  if (ShouldDisplayBannerView) ShowBanner();
}

void TestAdManager::ShowBanner() {
  if (!_mayShowBanner()) return;
  // The wish is noted before the check for a ready ad, so a banner that arrives later is shown by
  // loaded().
  ShouldDisplayBannerView = true;
  if (!adNetwork().isReady(AdFormat::Banner)) return;
  adNetwork().showBanner();
  // The exchange reports the change from hidden to visible once; showing a visible banner again
  // raises no event.
  if (!std::exchange(IsBannerViewVisible, true)) BannerAdShown();
}

void TestAdManager::HideBanner() {
  ShouldDisplayBannerView = false;
  adNetwork().hideBanner();
  if (std::exchange(IsBannerViewVisible, false)) BannerAdHidden();
}

bool TestAdManager::IsInterstitialAdReady() const {
  return !_showing && _mayShowInterstitial() && adNetwork().isReady(AdFormat::Interstitial) &&
         gameClock().realSeconds() - _lastInterstitialAt >= _interval();
}

void TestAdManager::show(AdFormat format, std::function<void(AdEnd)> ended) {
  _showing = true;
  _mute(true);
  adNetwork().show(format, [self = shared_from_this(), format, ended = std::move(ended)](AdEnd end) {
    // The state is freed before ended() runs, so that callback may ask for another ad.
    self->_showing = false;
    self->_mute(false);
    self->load(format);
    ended(end);
  });
}

void TestAdManager::ShowInterstitial(std::function<void(bool)> interstitialCallback) {
  if (!IsInterstitialAdReady()) return interstitialCallback(false);
  // The plain this is good here: the callback that show() gives the network holds a shared pointer
  // for as long as this one exists.
  show(AdFormat::Interstitial, [this, callback = std::move(interstitialCallback)](AdEnd end) {
    bool shown = end != AdEnd::FailedToShow;
    // The interval counts from the end of the ad, and an ad that failed to show does not start it.
    if (shown) _lastInterstitialAt = gameClock().realSeconds(), InterstitialAdClosed();
    callback(shown);
  });
}

void TestAdManager::ShowRewardedAd(std::function<void(bool)> onComplete) {
  if (_showing || !IsRewardedAdReady()) return onComplete(false);
  show(AdFormat::Rewarded, [onComplete = std::move(onComplete)](AdEnd end) { onComplete(end == AdEnd::Rewarded); });
}

}  // namespace Zorbel::Ads::Core
