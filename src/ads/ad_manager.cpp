/*
 * Carries an interstitial from request to answer, keeps the banner in step with the pages that
 * need its place, and times the offer to remove ads. A request passes the cap rules in
 * checkShowInterstitial, then showInterstitial stores the callback, locks touches and waits half a
 * second; success and failure both end in endInterstitial, which frees the state and answers. Cap
 * rules start from the game tables and can be replaced by stored or remote texts. Most entry
 * points depend on isInit, which turns true only when the ad service reports that it is ready.
 */
#include "ads/ad_manager.h"

#include <algorithm>

#include "analytics/ad_totals.h"
#include "analytics/adjust_manager.h"
#include "analytics/gdpr_manager.h"
#include "analytics/log_manager.h"
#include "assets/table_manager.h"
#include "engine/format/format.h"
#include "engine/system_screen/system_screen.h"
#include "engine/time/timers.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "services/device_profile.h"
#include "services/system_form.h"
#include "ui/core/audio_manager.h"
#include "ui/core/effect_manager.h"
#include "ui/widgets/coin_controller.h"
#include "ui/widgets/tips.h"
#include "zorbel/ads/ad_manager_config.h"
#include "zorbel/ads/ad_service.h"
#include "zorbel/ads/app_open_ad_manager.h"

using Zorbel::Ads::AppOpenAd::AppOpenAdManager;
using Zorbel::Ads::Core::AdService;

namespace {

ProfileManager& profile() { return ProfileManager::Instance(); }

// Starts from a new record, so fields missing in the JSON get their defaults and the count of
// opportunities restarts at 0. The protected time is not part of the JSON and has to be loaded
// from the store, or a new set of caps would end a protection that is still running.
InterNormalCapInfo normalCaps(const Json& json) {
  InterNormalCapInfo caps;
  readValue(json, caps);
  caps.loadProtectTime();
  return caps;
}

}  // namespace

AdManager::AdManager() {
  const TableGameConfig& config = TableManager::getGameConfig();
  readValue(config.interstitial_on_level_end_cap_values, interLocationCapInfo);
  _interNormalCapInfo = normalCaps(config.interstitial_normal_cap_values);
  readValue(config.interstitial_first_install_cap_values, _interFirstInstallCapInfo);
  rewardedAdInfo = RewardedAdInfo(config.rewarded_video_placements);
}

// Does not set isInit itself; PostMediationInited does. The handlers are attached before
// InitAdManager, so that a report arriving during that call is not missed.
void AdManager::init(const std::shared_ptr<Zorbel::Ads::Core::AdManagerSettings>& adManagerSettings) {
  if (isInit) return;
  Zorbel::Ads::Core::gameSide() = {.areAdsRemoved = [] { return Instance().getNoAdFlag(); },
                                   .hasConsent = [] { return consentService().canRequestAds(); },
                                   .isDoNotSell = &GdprManager::IsDoNotSell,
                                   .usesFloorPrices = [] { return bool(NeftaEnabled); },
                                   .pauseMusic = [] { AudioManager::Instance().pauseMusic(); },
                                   .resumeMusic = [] { AudioManager::Instance().resumeMusic(); }};
  AdService::AdNetworkInitialized.add([] { Instance().PostMediationInited(); });
  AdService::BannerLoaded.add([] { Instance().bannerLoaded(); });
  AdService::InitAdManager(adManagerSettings);
  // With 0 as the last time, the gap measured later is the whole UTC clock, so a time cap of, say,
  // 60 seconds does not hold back the first interstitial of a run.
  lastShowInterstitialTime = lastADShowTime = 0;
  _noAdFlag = profile().getRemoveAdFlag();
  AdjustManager::EndFirstSessionDelay();
  if (adManagerSettings && adManagerSettings->_appOpenAds.isEnabled && adManagerSettings->IsDirectNetworkInUse()) {
    // The third argument tells when an app open ad must stay away. It only reads
    // ForBidBackgroundAd, while showInterstitialFromBackGround also clears it.
    AppOpenAdManager::Init(
        adManagerSettings->AdMobAppOpenAdUnitId(), adManagerSettings->_appOpenAds,
        [] { return Instance().isBusy() || Instance()._intersForbidFlag || Instance().ForBidBackgroundAd; },
        [](const std::string& event) { LogManager::Instance().logCustomEvent(event); });
  }
}

void AdManager::PostMediationInited() {
  // Only the first report passes, so a repeated one can't run AdInitCallback again.
  if (std::exchange(isInit, true)) return;
  if (AdInitCallback) AdInitCallback();
}

void AdManager::privacyChanged() {
  // The networks are told whatever the new choice is; the banner goes only if ads may no longer be
  // requested. hideBanner also drops the wish for it, so a later consent needs a new showBanner
  // call.
  AdService::PrivacyChanged();
  if (consentService().canRequestAds()) return;
  hideBanner();
  bannerIsLoaded = false;
}

// --- interstitials ---

int AdManager::hoursAfterInstall() const { return int(LogManager::profileAgeMilliseconds() / 3600000); }

bool AdManager::isInterstitialReady(InterstitialAdType) const {
  return isInit && !debugNoAd && AdService::IsInterstitialAdReady();
}

void AdManager::checkShowInterstitial(Callback callback, const std::string& placement) {
  int64_t now = TimeUtil::getTimeStampUTC();
  // The debug switch lifts only the time cap. Removed ads, a subscription, the rules for new
  // players, the start level and the protected time still block.
  int64_t sinceLast = debugInterstitial ? INT64_MAX : now - lastShowInterstitialTime;
  // The last test counts the opportunity, so it is reached only when the others let it through.
  bool isBlocked = _noAdFlag || profile().subscriptionId > 0 ||
                   _interFirstInstallCapInfo.blockInterstitial(hoursAfterInstall(), LogManager::Instance().sessionId) ||
                   _interNormalCapInfo.blockInterstitial(now, sinceLast, profile().getCurLevel());
  if (isBlocked) return callback(false);
  showInterstitial(InterstitialAdType::InterstitialAd, std::move(callback), placement);
}

void AdManager::showInterstitial(InterstitialAdType type, Callback callback, const std::string& placement) {
  // During the half second of loading _adShowing is still false; the stored callback is what makes
  // isBusy turn a second request away.
  if (!isInterstitialReady(type) || isBusy()) return callback(false);
  _intersCallback = std::move(callback);
  _untilAnswer = std::make_unique<TouchLock>();
  LoadingController::createAndPopup();
  constexpr double LoadingSeconds = 0.5;
  after(LoadingSeconds, [placement] {
    LoadingController::closeLoading();
    Instance()._adShowing = true;
    AdService::ShowInterstitial(
        [placement](bool shown) { shown ? Instance().onIntersHidden(placement) : Instance().onIntersShowFailed(); });
  });
  // Counted at the request, before the outcome is known, so an ad that then fails to show counts
  // as well. checkShowRemoveAds builds on this number.
  _todayWatchInterCount = _todayWatchInterCount + 1;
  tell(AdTookOver());
}

// The lock, the showing flag and the stored callback are cleared before the callback runs, so it
// finds the manager free and may ask for another ad. The times are set after a failure too, which
// restarts the time cap.
void AdManager::endInterstitial(bool shown) {
  _untilAnswer.reset();
  _adShowing = false;
  lastShowInterstitialTime = lastADShowTime = TimeUtil::getTimeStampUTC();
  if (Callback callback = std::exchange(_intersCallback, nullptr)) callback(shown);
  LoadingController::closeLoading();
}

void AdManager::onIntersHidden(const std::string& placement) {
  bool isFromBackground = placement.empty();
  // The counter stops one above the interval: with intervalAds at 3 it rises to 4 and stays there.
  // Ads on returning to the game have an empty placement and don't move it.
  if (!_noAdFlag && !isFromBackground && profile().getAdsPopTimes() < profile().intervalAds + 1) {
    profile().setAdsPopTimes(profile().getAdsPopTimes() + 1);
  }
  LocalStorage::AddInt("watchInterCount");
  LocalStorage::SetInt("watchInterTime", int(TimeUtil::getTimeStampSecond()));
  // The caller gets its answer before the totals and the logs are written.
  endInterstitial(true);
  AdTotals::Instance().addInterstitial();
  AdjustManager::logAdWatched("interstitial");
  LogManager::Instance().logIntersAd(placement);
}

void AdManager::onIntersShowFailed() { endInterstitial(false); }

void AdManager::showInterstitialFromBackGround() {
  // The order matters: under the general ban the one-time flag is left as it is; otherwise this
  // return uses it up, and the next one may bring an ad.
  if (_intersForbidFlag || std::exchange(ForBidBackgroundAd, false)) return;
  if (!interLocationCapInfo.Interstitial_cap_on_resume_enabled ||
      profile().getCurLevel() < _interNormalCapInfo.getInterStartLevel()) {
    return;
  }
  // The state is read only after the second has passed, as an ad may have started or ended
  // meanwhile. If the last ad ended at 100000 ms, a check at 104000 gives up, while one at 105000
  // goes on to the cap rules.
  after(1, [] {
    constexpr int64_t LeastGap = 5000;
    AdManager& ads = Instance();
    if (ads._adShowing || TimeUtil::getTimeStampUTC() - ads.lastADShowTime < LeastGap) return;
    ads.checkShowInterstitial([](bool) {}, "");
  });
}

// --- remote settings ---

namespace {

/// Hands a received text on if it is usable, and keeps what the server sent for the next start.
template <class Apply>
void applyCaps(const std::string& text, bool fromServer, const char* key, Apply&& apply) {
  Json json = parseJson(text);
  // An array or unreadable text ends here, before anything is applied or stored, so the last good
  // settings survive both now and at the next start.
  if (!json.is_object()) return Logging::LogErrorFormat("{0} can't be read: {1}", key, text);
  apply(json);
  if (fromServer) LocalStorage::SetString(key, text);
}

constexpr const char* FirstInstallKey = "InterFirstInstallCapInfo";
constexpr const char* NormalKey = "InterNormalCapInfo";
constexpr const char* LocationKey = "InterLocationCapInfo";

}  // namespace

void AdManager::setInterFirstInstallCapInfo(const std::string& json, bool fromServer) {
  applyCaps(json, fromServer, FirstInstallKey, [this](const Json& caps) {
    // Cleared first, so that a field missing from the new text falls back to its default instead
    // of keeping the older value.
    _interFirstInstallCapInfo = {};
    readValue(caps, _interFirstInstallCapInfo);
  });
}
void AdManager::setInterNormalCapInfo(const std::string& json, bool fromServer) {
  applyCaps(json, fromServer, NormalKey, [this](const Json& caps) { _interNormalCapInfo = normalCaps(caps); });
}
void AdManager::setInterLocationCapInfo(const std::string& json, bool fromServer) {
  applyCaps(json, fromServer, LocationKey, [this](const Json& caps) {
    interLocationCapInfo = {};
    readValue(caps, interLocationCapInfo);
  });
}

void AdManager::initLocalInterFirstInstallCapInfo() {
  // An empty text is skipped here, since applyCaps would log it as unreadable. False as the second
  // argument keeps a text just read from being written back.
  if (std::string text = LocalStorage::GetString(FirstInstallKey); !text.empty()) {
    setInterFirstInstallCapInfo(text, false);
  }
}
void AdManager::initLocalInterNormalCapInfo() {
  if (std::string text = LocalStorage::GetString(NormalKey); !text.empty()) setInterNormalCapInfo(text, false);
}
void AdManager::initLocalInterLocationCapInfo() {
  if (std::string text = LocalStorage::GetString(LocationKey); !text.empty()) setInterLocationCapInfo(text, false);
}

// --- the banner ---

void AdManager::showBanner() {
  if (!isInit || profile().getRemoveBannerFlag() || profile().subscriptionId > 0) return;
  // With the start level at 2, a player on level 1 gets no banner and the wish isn't noted either,
  // so showBanner has to be called again later.
  if (profile().getCurLevel() < BannerStartLevel) return;
  _isBannerDue = true;
  refreshBanner();
}

void AdManager::hideBanner() {
  if (!isInit) return;
  _isBannerDue = false;
  refreshBanner();
}

void AdManager::refreshBanner() {
  // The wish and the pages are kept apart: the banner shows only if it is due and no page needs
  // its place. Changes to either have to come through here to reach the ad service and the
  // listeners.
  bannerIsShow = _isBannerDue && _pagesInItsPlace == 0;
  bannerIsShow ? AdService::ShowBanner() : AdService::HideBanner();
  tell(BannerChanged());
}

void AdManager::keepBannerAway(bool away) {
  // Counts pages, as they can overlap: two open pages make 2, closing one leaves 1 and the banner
  // stays away, closing the other gives 0 and it returns. Each call with true needs exactly one
  // with false.
  _pagesInItsPlace += away ? 1 : -1;
  if (_isBannerDue) refreshBanner();
}

void AdManager::bannerLoaded() {
  bannerIsLoaded = true;
  // While the banner is hidden, loading changes nothing on the screen, so nobody is told;
  // refreshBanner tells them when it is shown.
  if (bannerIsShow) tell(BannerChanged());
}

void AdManager::showAdBreakCoins() {
  CoinController::CreateAdBreakCoinNode();
  EffectManager::Instance()->coinFlyEffect(AdBreakCoins, 0, {}, "ad_break", "");
}

float AdManager::GetScreenDensity() const { return screenDensity(); }

bool AdManager::CanShowBannerOld() {
  // Measured once, then remembered as 0 or 1; -1 means not yet measured, so a later change of
  // screen size has no effect. For a height of 2000, a banner of 150 and offsets of 90 and -40,
  // the room is 2000 - 150 - 40 = 1810.
  if (_bannerStatus < 0) {
    Ref<DeviceHelper> device = DeviceHelper::Instance();
    float room = device->getUIScreenSize().y - std::max(GetBannerUIHeight(), device->getSafeAreaOffset(0).y) +
                 device->getSafeAreaOffset(1).y;
    _bannerStatus = room >= Constants::DesignHeight;
  }
  return _bannerStatus == 1;
}

// --- no more ads ---

void AdManager::removeAd() {
  // The flag works for this run and the profile carries it into the next, where init reads it. The
  // event comes last, so that listeners find everything already set.
  _noAdFlag = true;
  profile().setRemoveAdFlag();
  profile().setRemoveBannerFlag(true);
  EventManager::Instance().TriggerEvent(EventKeys::RemoveAd);
}

bool AdManager::checkShowRemoveAds(const std::string& location) {
  const TableGameConfig& config = TableManager::getGameConfig();
  auto contains = [](const auto& list, const auto& value) {
    return std::find(list.begin(), list.end(), value) != list.end();
  };
  if (_noAdFlag || !contains(config.no_ads_pack_pop_location, location) ||
      profile().getCurLevel() < _interNormalCapInfo.getInterStartLevel()) {
    return false;
  }
  // One time only, kept in the store across days: the first interstitial of a day brings the offer
  // whatever no_ads_pack_pop_times says. The place and level tests above still apply.
  if (LocalStorage::GetInt("removeAdsPopOnce") == 0 && _todayWatchInterCount == 1) {
    LocalStorage::SetInt("removeAdsPopOnce", 1);
    EventManager::Instance().TriggerEvent(EventKeys::RemoveAdsPop);
    return true;
  }
  // One offer for each listed count. With 3 and 5 in the list, the third ad of the day brings one
  // and stores 3, asking again at 3 is refused, 4 isn't listed, and 5 brings the next.
  if (!contains(config.no_ads_pack_pop_times, _todayWatchInterCount) || _todayPopRemoveAds >= _todayWatchInterCount) {
    return false;
  }
  _todayPopRemoveAds = _todayWatchInterCount;
  return true;
}

// --- counts ---

void AdManager::initAdDaily() {
  // The last two belong together: if the offer mark stayed at 5 while the ad count restarted, the
  // offer at 3 would be refused.
  for (SavedValue<int>* count : {&_storeWatchAdCount, &_energyAdCount, &_todayWatchInterCount, &_todayPopRemoveAds})
    count->forget();
}

int AdManager::getTomorowLeftTime() const {
  const int64_t now = TimeUtil::getTimeStampUTC();
  // Whole seconds, rounded down: 5999 ms give 5.
  return int((TimeUtil::getTomorrowTimestamp(now) - now) / 1000);
}
void AdManager::addStoreWatchAdCount() { _storeWatchAdCount = _storeWatchAdCount + 1; }
void AdManager::addEnergyAdCount() { _energyAdCount = _energyAdCount + 1; }
void AdManager::clearInterWatchCount() { LocalStorage::SetInt("watchInterCount", 0); }

void AdManager::showAdDebugView() const {
  if (!isInit) return;
  std::string units = AdService::AdManager()->describe();
  if (units.empty()) units = "No unit is set up.";
  // The text is captured by copy, so the screen can be built after this method has returned.
  openSystemScreen({"ad units",
                    [units](Object& canvas) {
                      buildSystemForm(canvas, {.title = "Ad units", .text = units, .choices = {{"close", "Close"}}});
                    },
                    [](const std::string&) {}});
}
