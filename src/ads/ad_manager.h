#pragma once

#include <functional>
#include <memory>
#include <string>

#include "ads/interstitial_caps.h"
#include "ads/rewarded_ad_info.h"
#include "analytics/ad_totals.h"
#include "engine/lifetime/world_value.h"
#include "engine/object/world.h"
#include "foundation/saved_value.h"
#include "foundation/singleton.h"
#include "ui/core/banner_area.h"
#include "ui/core/touch_lock.h"

namespace Zorbel::Ads::Core {
class AdManagerSettings;
}

/// The game's single entry to advertising. It decides when an interstitial may come, shows the banner, runs rewarded
/// ads, and keeps count. A wish that can't be served is answered with false at once; everything else answers later.
class AdManager : public Singleton<AdManager> {
 public:
  using Callback = std::function<void(bool)>;
  using InterFirstInstallCapInfo = ::InterFirstInstallCapInfo;
  using InterNormalCapInfo = ::InterNormalCapInfo;

  enum class InterstitialAdType { InterstitialAd = 1 };
  /// What a rewarded ad is watched for.
  enum class RewardAdType {
    Common = 0,
    Revive = 1,
    UnlockSlot = 2,
    FreeCoinPop = 3,
    Energy = 4,
    BuyBoosterDrill = 5,
    BuyBoosterHammer = 6,
    BuyBoosterBroom = 7,
    BuyBoosterRocket = 8,
    Wheel = 8,
    DailyBonus = 9,
    LevelMultiple = 10,
    BattlePass = 12,
    DailyReward = 13,
    FREE_MULTITIERS_ITEM = 14,
    merge_iaa_tiers = 15,
    home_reward_coins = 21,
    game_reward_coins = 22,
    shop_reward_coins = 23,
    revive_reward_coins = 24,
    booster_reward_coins = 25,
    game_more_time = 26,
    game_add_10_seconds = 27,
  };

  static inline WorldValue<int64_t> CDForBackgroundAd{3000};  ///< milliseconds away before a return may bring an ad
  static inline WorldValue<bool> NeftaEnabled{true};

  int BannerStartLevel = 2;
  int BannerCloseButton = 1;
  int AdBreakCoins = 10;
  bool showRemoveAdsPack = true;
  bool videoRefreshInterCd = true;  ///< a rewarded ad restarts the interstitials' time cap
  bool ForBidBackgroundAd = false;  ///< the next return brings none: the game itself sent the player away
  bool bannerIsShow = false, bannerIsLoaded = false;
  bool debugNoAd = false, debugInterstitial = false;
  int64_t lastShowInterstitialTime = 0, lastADShowTime = 0;  ///< UTC milliseconds; 0: none in this run
  std::function<void()> AdInitCallback;
  InterLocationCapInfo interLocationCapInfo;
  RewardedAdInfo rewardedAdInfo;

  AdManager();
  /// Once the player's consent is settled.
  void init(const std::shared_ptr<Zorbel::Ads::Core::AdManagerSettings>& adManagerSettings);
  void privacyChanged();  ///< the networks hear at once

  // --- interstitials ---
  bool isInterstitialReady(InterstitialAdType type = InterstitialAdType::InterstitialAd) const;
  /// One more opportunity: shows one if its turn has come.
  void checkShowInterstitial(Callback callback, const std::string& placement);
  void showInterstitial(InterstitialAdType type, Callback callback, const std::string& placement);
  void showInterstitialFromBackGround();
  void setInterForbid(bool flag) { _intersForbidFlag = flag; }
  void addIapInfo() { _interNormalCapInfo.addIAP(); }
  int hoursAfterInstall() const;

  /// Remote settings; a text that is no JSON object keeps what is in force.
  void setInterFirstInstallCapInfo(const std::string& json, bool fromServer);
  void setInterNormalCapInfo(const std::string& json, bool fromServer);
  void setInterLocationCapInfo(const std::string& json, bool fromServer);
  void initLocalInterFirstInstallCapInfo();
  void initLocalInterNormalCapInfo();
  void initLocalInterLocationCapInfo();

  // --- rewarded ads ---
  bool isRVReady(RewardAdType adType) const;
  /// False when none can be shown now. True: `closeCB` comes once, with whether the reward is earned.
  bool showRewardVideo(RewardAdType adType, Callback closeCB, const std::string& from = {});
  void onRewardVideoClose(const std::string& adUnitId, int rewardStatus, const std::string& placement);
  void setRewardedAdInfo(const Json& json);

  // --- the banner ---
  void showBanner();
  void hideBanner();
  void keepBannerAway(bool away);  ///< by `NoBanner`
  bool isBannerDue() const { return _isBannerDue; }
  void bannerLoaded();
  bool CanShowBanner() const { return true; }
  bool CanShowBannerOld();
  float GetBannerUIHeight() const { return BannerArea::uiHeight(); }

  // --- no more ads ---
  void setNoAdFlag(bool flag) { _noAdFlag = flag; }
  bool getNoAdFlag() const { return _noAdFlag; }
  void removeAd();
  /// Whether the offer to remove ads should pop up now, in the "hall" or in the "game".
  bool checkShowRemoveAds(const std::string& location);

  // --- counts ---
  void initAdDaily();  ///< a new day counts anew
  void addStoreWatchAdCount();
  void addEnergyAdCount();
  void saveAdRevenue() { AdTotals::Instance().saveRevenue(); }

  void showAdDebugView() const;

  // --- not called by this game, but open to whoever builds on it ---
  bool HasInited() const { return isInit; }
  bool getInterForbid() const { return _intersForbidFlag; }
  int GetBannerAreaHeightInPoint() const { return BannerArea::points(); }
  float GetScreenDensity() const;
  int getTomorowLeftTime() const;
  int getStoreWatchAdCount() const { return _storeWatchAdCount; }
  int getEnergyAdCount() const { return _energyAdCount; }
  void clearInterWatchCount();
  int getTotalRewardCount() const { return AdTotals::Instance().rewarded(); }
  int getTotalIntersCount() const { return AdTotals::Instance().interstitials(); }
  void addAdRevenue(const std::string& adFormat, double revenue) { AdTotals::Instance().addRevenue(adFormat, revenue); }
  std::string getAdRevenue() const { return AdTotals::Instance().revenueText(); }
  void showAdBreakCoins();

 private:
  void PostMediationInited();
  bool isBusy() const { return _adShowing || _intersCallback || _closeCallback; }
  void onIntersHidden(const std::string& placement);
  void onIntersShowFailed();
  void endInterstitial(bool shown);
  void answerReward(bool earned);
  void refreshBanner();

  bool isInit = false;
  bool _adShowing = false, _noAdFlag = false, _intersForbidFlag = false;
  Callback _intersCallback, _closeCallback;
  std::unique_ptr<TouchLock> _untilAnswer;  ///< a reward may be told after the close, and finds its popup open
  std::string adFrom;
  InterFirstInstallCapInfo _interFirstInstallCapInfo;
  InterNormalCapInfo _interNormalCapInfo;
  SavedValue<int> _storeWatchAdCount{"storeWatchAdCount"}, _energyAdCount{"energyAdCount"};  // these four: of today
  SavedValue<int> _todayWatchInterCount{"todayWatchInterCount"}, _todayPopRemoveAds{"todayPopRemoveAds"};
  int _bannerStatus = -1;
  bool _isBannerDue = false;  ///< shown, or as soon as no page needs its place
  int _pagesInItsPlace = 0;
};

/// Keeps the banner away from a page that needs the screen's lower end, for as long as it lives. With the last one the
/// banner comes back, unless it was hidden meanwhile.
class NoBanner {
 public:
  NoBanner() { AdManager::Instance().keepBannerAway(true); }
  ~NoBanner() {
    if (!world().isQuitting()) AdManager::Instance().keepBannerAway(false);
  }
  NoBanner(const NoBanner&) = delete;
};
