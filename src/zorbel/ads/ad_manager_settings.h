/*
 * Holds the authored choice of ad networks with their unit identifiers, and gives them out in the
 * form that loaders use. The raw texts are public members, which `fields` shows one by one to a
 * visitor under fixed names. Getters trim them on each call, and for the directly used network
 * they put test units in their place while test mode is on. Only the backfill's rewarded list is
 * prepared once and kept, so it should be complete before it is first asked for.
 */
#pragma once

#include <string>
#include <vector>

#include "zorbel/ads/app_open_rules.h"

namespace Zorbel::Ads::Core {

// The code that chooses a back end compares with AdmobMediation alone; any other value leads to
// the one for MAX and AdMob together.
enum class MediationType { MaxAndAdmob = 0, AdmobMediation = 1 };

/// Which networks bring ads, and the identifiers that they know this game by. Authored with the content.
class AdManagerSettings {
 public:
  // The getters below read the Android pair.
  bool _isUseMaxAndroid = true, _isUseAdMobAndroid = true, _isUseMaxiOS = true, _isUseAdMobiOS = true;
  // Settings that nobody has changed thus choose AdMob alone on Android, which makes
  // IsDirectNetworkInUse true whatever `_isUseAdMobAndroid` says.
  MediationType _androidMediation = MediationType::AdmobMediation, _iosMediation = MediationType::MaxAndAdmob;
  std::string _maxAndroidBannerAdUnitId, _maxAndroidInterstitialAdUnitId, _maxAndroidRewardedAdUnitId;
  std::string _maxIosBannerAdUnitId, _maxIosInterstitialAdUnitId, _maxIosRewardedAdUnitId;
  bool _isWaterfall3Active = true;
  // The waterfall getters read these three; there is no separate set for Android.
  std::string _maxIosInterstitialAdHighUnitId, _maxIosInterstitialAdMediumUnitId, _maxIosInterstitialAdMainUnitId;
  // On by itself this does nothing: IsNeftaActive also wants the app's identifier and both second
  // units.
  bool _isNeftaActive4Android = false;
  std::string _neftaAndroidAppId, _maxAndroidInterstitialAdUnitIdB, _maxAndroidRewardedAdUnitIdB;
  bool _isNeftaActive4Ios = false;
  std::string _neftaIosAppId, _maxIosInterstitialAdUnitIdB, _maxIosRewardedAdUnitIdB;
  // Affects the AdMob getters alone, app open ads included. The authored identifiers stay as they
  // are and count again once this is off.
  bool _isAdMobTestModeActive = false;
  std::string _adMobAndroidMainBannerAdUnitId, _adMobAndroidMainInterstitialAdUnitId, _adMobAndroidMainRewardedAdUnitId;
  std::string _adMobAndroidBackfillBannerAdUnitId, _adMobAndroidBackfillInterstitialAdUnitId;
  // Kept as authored, blanks and repeats included. AdMobBackfillRewardedAdUnitIds works on a
  // cleaned copy.
  std::vector<std::string> _adMobAndroidBackfillRewardedAdUnitIds;
  std::string _adMobIosMainBannerAdUnitId, _adMobIosMainInterstitialAdUnitId, _adMobIosMainRewardedAdUnitId;
  std::string _adMobIosBackfillBannerAdUnitId, _adMobIosBackfillInterstitialAdUnitId;
  std::vector<std::string> _adMobIosBackfillRewardedAdUnitIds;
  std::string _adMobAndroidAppOpenAdUnitId, _adMobIosAppOpenAdUnitId;
  // Only reported by its getter; the Amazon identifiers below are given out the same either way.
  bool _isAmazonTestModeActive = false;
  std::string _amazonAndroidAppId, _amazonAndroidBannerSlotId, _amazonAndroidVideoInterstitialSlotId,
      _amazonAndroidRewardedVideoSlotId;
  std::string _amazonIosAppId, _amazonIosBannerSlotId, _amazonIosVideoInterstitialSlotId, _amazonIosRewardedVideoSlotId;
  std::string _androidAppUnit, _iOSAppUnit;
  AppOpenAd::AppOpenRules _appOpenAds;

  // Calls `f` with the name and a mutable reference of each authored member, so one visitor can
  // read the settings and another fill them. It is not const for that reason.
  template <class F>
  void fields(F& f);

  // Every text comes without blanks around it.
  bool IsUseMax() const { return _isUseMaxAndroid; }
  bool IsUseAdMob() const { return _isUseAdMobAndroid; }
  /// Whether one network is asked directly at all: only then does it hear what the player has decided.
  bool IsDirectNetworkInUse() const { return IsUseAdMob() || AndroidMediation() == MediationType::AdmobMediation; }
  MediationType AndroidMediation() const { return _androidMediation; }
  // This and the getters like it return a fresh trimmed copy, so a changed member shows at the
  // next call. A text of nothing but blanks comes out empty, which loaders take as a format that
  // isn't there.
  std::string MaxBannerAdUnitId() const { return trimmed(_maxAndroidBannerAdUnitId); }
  std::string MaxInterstitialAdUnitId() const { return trimmed(_maxAndroidInterstitialAdUnitId); }
  std::string MaxRewardedAdUnitId() const { return trimmed(_maxAndroidRewardedAdUnitId); }
  // The first units are not looked at here; the loader leaves out a format whose first unit is
  // empty.
  bool IsNeftaActive() const;
  std::string NeftaAppId() const { return trimmed(_neftaAndroidAppId); }
  std::string MaxInterstitialAdUnitIdB() const { return trimmed(_maxAndroidInterstitialAdUnitIdB); }
  std::string MaxRewardedAdUnitIdB() const { return trimmed(_maxAndroidRewardedAdUnitIdB); }
  // True only with all three units set, since the waterfall loader takes them without a check of
  // its own.
  bool IsWaterfall3Active() const;
  std::string MaxInterstitialAdHighUnitId() const { return trimmed(_maxIosInterstitialAdHighUnitId); }
  std::string MaxInterstitialAdMediumUnitId() const { return trimmed(_maxIosInterstitialAdMediumUnitId); }
  std::string MaxInterstitialAdMainUnitId() const { return trimmed(_maxIosInterstitialAdMainUnitId); }
  // In test mode this is never empty, so a banner can be tried out before anyone has entered an
  // identifier. The same goes for the other getters that use `unit`.
  std::string AdMobPreloadBannerAdUnitId() const { return unit(_adMobAndroidMainBannerAdUnitId, AdMobBannerAdTestID); }
  std::string AdMobPreloadInterstitialAdUnitId() const {
    return unit(_adMobAndroidMainInterstitialAdUnitId, AdMobInterstitialAdTestID);
  }
  std::string AdMobPreloadRewardedAdUnitId() const {
    return unit(_adMobAndroidMainRewardedAdUnitId, AdMobRewardedAdTestID);
  }
  std::string AdMobBackfillBannerAdUnitId() const {
    return unit(_adMobAndroidBackfillBannerAdUnitId, AdMobBannerAdTestID);
  }
  std::string AdMobBackfillInterstitialAdUnitId() const {
    return unit(_adMobAndroidBackfillInterstitialAdUnitId, AdMobInterstitialAdTestID);
  }
  // Not const, as the first call outside test mode fills the cache. In test mode the list has just
  // the one test unit.
  std::vector<std::string> AdMobBackfillRewardedAdUnitIds();
  std::string AdMobAppOpenAdUnitId() const { return unit(_adMobAndroidAppOpenAdUnitId, AdMobAppOpenAdTestID); }

  /// Units that always answer with a test ad.
  static constexpr const char* AdMobBannerAdTestID = "test/banner";
  static constexpr const char* AdMobInterstitialAdTestID = "test/interstitial";
  static constexpr const char* AdMobRewardedAdTestID = "test/rewarded";
  static constexpr const char* AdMobAppOpenAdTestID = "test/app-open";

  /// The entries that are not blank, trimmed, in their order.
  static std::vector<std::string> NormalizeList(const std::vector<std::string>& list);

  // --- not called by this game, but open to whoever builds on it ---
  MediationType IosMediation() const { return _iosMediation; }
  bool IsAmazonTestModeActive() const { return _isAmazonTestModeActive; }
  std::string ImmersiveAdsAppUnit() const { return trimmed(_androidAppUnit); }
  std::string AmazonAppId() const { return trimmed(_amazonAndroidAppId); }
  std::string AmazonBannerSlotId() const { return trimmed(_amazonAndroidBannerSlotId); }
  std::string AmazonVideoInterstitialSlotId() const { return trimmed(_amazonAndroidVideoInterstitialSlotId); }
  std::string AmazonRewardedVideoSlotId() const { return trimmed(_amazonAndroidRewardedVideoSlotId); }

 private:
  // Besides spaces and tabs this removes line breaks, vertical tabs and form feeds at both ends.
  // Blanks inside the text stay.
  static std::string trimmed(const std::string& text);
  std::string unit(const std::string& id, const char* testId) const {
    // Test mode is asked first, so the authored text doesn't matter then, not even an empty one.
    return _isAdMobTestModeActive ? testId : trimmed(id);
  }
  // Derived from the authored list and therefore not among `fields`. A visitor that fills the
  // settings has to do so before the cache is filled, or the old units remain.
  std::vector<std::string> _cachedBackfillRewardedIds;
  // A flag of its own, because an empty cache can also be the proper result of a list with only
  // blank entries.
  bool _isNormalized = false;
};

// A new authored member needs a call here, or visitors won't know of it. The names are plain text:
// renaming a member doesn't change them, and changing one changes what a visitor sees. The comma
// operator goes from left to right, so the order of the calls is fixed.
template <class F>
void AdManagerSettings::fields(F& f) {
  f("_isUseMaxAndroid", _isUseMaxAndroid), f("_isUseAdMobAndroid", _isUseAdMobAndroid), f("_isUseMaxiOS", _isUseMaxiOS);
  f("_isUseAdMobiOS", _isUseAdMobiOS), f("_androidMediation", _androidMediation), f("_iosMediation", _iosMediation);
  f("_maxAndroidBannerAdUnitId", _maxAndroidBannerAdUnitId),
      f("_maxAndroidInterstitialAdUnitId", _maxAndroidInterstitialAdUnitId),
      f("_maxAndroidRewardedAdUnitId", _maxAndroidRewardedAdUnitId);
  f("_maxIosBannerAdUnitId", _maxIosBannerAdUnitId), f("_maxIosInterstitialAdUnitId", _maxIosInterstitialAdUnitId),
      f("_maxIosRewardedAdUnitId", _maxIosRewardedAdUnitId);
  f("_isWaterfall3Active", _isWaterfall3Active), f("_maxIosInterstitialAdHighUnitId", _maxIosInterstitialAdHighUnitId),
      f("_maxIosInterstitialAdMediumUnitId", _maxIosInterstitialAdMediumUnitId);
  f("_maxIosInterstitialAdMainUnitId", _maxIosInterstitialAdMainUnitId),
      f("_isNeftaActive4Android", _isNeftaActive4Android), f("_neftaAndroidAppId", _neftaAndroidAppId);
  f("_maxAndroidInterstitialAdUnitIdB", _maxAndroidInterstitialAdUnitIdB),
      f("_maxAndroidRewardedAdUnitIdB", _maxAndroidRewardedAdUnitIdB), f("_isNeftaActive4Ios", _isNeftaActive4Ios);
  f("_neftaIosAppId", _neftaIosAppId), f("_maxIosInterstitialAdUnitIdB", _maxIosInterstitialAdUnitIdB),
      f("_maxIosRewardedAdUnitIdB", _maxIosRewardedAdUnitIdB);
  f("_isAdMobTestModeActive", _isAdMobTestModeActive),
      f("_adMobAndroidMainBannerAdUnitId", _adMobAndroidMainBannerAdUnitId),
      f("_adMobAndroidMainInterstitialAdUnitId", _adMobAndroidMainInterstitialAdUnitId);
  f("_adMobAndroidMainRewardedAdUnitId", _adMobAndroidMainRewardedAdUnitId),
      f("_adMobAndroidBackfillBannerAdUnitId", _adMobAndroidBackfillBannerAdUnitId),
      f("_adMobAndroidBackfillInterstitialAdUnitId", _adMobAndroidBackfillInterstitialAdUnitId);
  // The list is passed as one value and untrimmed, so a visitor gets just what was authored.
  f("_adMobAndroidBackfillRewardedAdUnitIds", _adMobAndroidBackfillRewardedAdUnitIds),
      f("_adMobIosMainBannerAdUnitId", _adMobIosMainBannerAdUnitId),
      f("_adMobIosMainInterstitialAdUnitId", _adMobIosMainInterstitialAdUnitId);
  f("_adMobIosMainRewardedAdUnitId", _adMobIosMainRewardedAdUnitId),
      f("_adMobIosBackfillBannerAdUnitId", _adMobIosBackfillBannerAdUnitId),
      f("_adMobIosBackfillInterstitialAdUnitId", _adMobIosBackfillInterstitialAdUnitId);
  f("_adMobIosBackfillRewardedAdUnitIds", _adMobIosBackfillRewardedAdUnitIds),
      f("_adMobAndroidAppOpenAdUnitId", _adMobAndroidAppOpenAdUnitId),
      f("_adMobIosAppOpenAdUnitId", _adMobIosAppOpenAdUnitId);
  f("_isAmazonTestModeActive", _isAmazonTestModeActive), f("_amazonAndroidAppId", _amazonAndroidAppId),
      f("_amazonAndroidBannerSlotId", _amazonAndroidBannerSlotId);
  f("_amazonAndroidVideoInterstitialSlotId", _amazonAndroidVideoInterstitialSlotId),
      f("_amazonAndroidRewardedVideoSlotId", _amazonAndroidRewardedVideoSlotId), f("_amazonIosAppId", _amazonIosAppId);
  f("_amazonIosBannerSlotId", _amazonIosBannerSlotId),
      f("_amazonIosVideoInterstitialSlotId", _amazonIosVideoInterstitialSlotId),
      f("_amazonIosRewardedVideoSlotId", _amazonIosRewardedVideoSlotId);
  // The rules for app open ads are passed whole, as a single field. A visitor must hence accept
  // them as well as bool, MediationType, a string and a vector of strings.
  f("_androidAppUnit", _androidAppUnit), f("_iOSAppUnit", _iOSAppUnit), f("_appOpenAds", _appOpenAds);
}

}  // namespace Zorbel::Ads::Core
