#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/lifetime/world_value.h"
#include "engine/time/task.h"
#include "services/ads.h"
#include "zorbel/ads/ad_manager_settings.h"

namespace Zorbel::Ads::Core {

/// What one shown ad has earned.
struct AdValue {
  int64_t micros = 0;
  std::string currencyCode;
};

/// What every back end does: it loads ads by itself, keeps them ready, and shows them. Everything comes and goes on the
/// main thread; listeners may be added from any.
class AbstractAdManager {
 public:
  enum class InitState { NotInitialized = 0, Initializing = 1, Initialized = 2 };
  enum class LoadState { NotLoaded = 0, Loading = 1, Loaded = 2 };
  using BannerPosition = ::BannerPosition;
  enum class RewardedAdResult {
    NotInitialized = 0,
    NotLoaded = 1,
    Rewarded = 2,
    Cancelled = 3,
    FailedToDisplay = 4,
    FailedToLoad = 5,
  };
  using Question = std::function<bool()>;

  virtual ~AbstractAdManager() = default;

  /// In force since the last `Init` of any back end.
  static inline WorldValue<std::shared_ptr<AdManagerSettings>> ADManagerSettings;

  bool IsBannerViewVisible = false;      ///< a banner is on the screen
  bool ShouldDisplayBannerView = false;  ///< the game asked for it, and has not hidden it since

  Event<> AdMobInitialized, BannerAdClicked, InterstitialAdClosed, RewardedAdLoaded, BannerAdShown, BannerAdHidden,
      AnyBannerAdLoadFailed, AdMobBannerAdLoadFailed, BannerLoaded;
  Event<AdValue> AdMobAdPaid;

  virtual bool IsInterstitialAdReady() const = 0;  ///< one may be shown now
  virtual bool IsRewardedAdReady() const = 0;
  virtual void Init(std::shared_ptr<AdManagerSettings> adManagerSettings, BannerPosition bannerPosition,
                    std::optional<Colour> bannerBackgroundColor, Question shouldLoadBannerViewGetter,
                    Question shouldShowBannerViewGetter, Question shouldLoadInterstitialGetter,
                    Question shouldShowInterstitialGetter, std::function<int()> interstitialShowIntervalGetter,
                    std::function<void(bool)> audioMuteStateSetter, bool cmpDoNotSell) = 0;
  /// The player has changed his mind; the networks hear at once.
  virtual void SetPrivacy(const AdPrivacy& privacy) = 0;
  virtual void ShowBanner() = 0;
  virtual void HideBanner() = 0;
  virtual void ShowInterstitial(std::function<void(bool)> interstitialCallback) = 0;
  virtual void ShowRewardedAd(std::function<void(bool)> onComplete) = 0;
  /// For developers: a line for each ad unit, with what it is doing.
  virtual std::string describe() const { return {}; }

  // --- not called by this game, but open to whoever builds on it ---
  virtual void DestroyBanner() = 0;
  /// True when one was shown and has closed.
  Task<bool> ShowInterstitialAsync() {
    Task<bool> task;
    ShowInterstitial([task](bool shown) { task.set(shown); });
    return task;
  }
  /// True only when its reward is earned.
  Task<bool> ShowRewardedAdAsync() {
    Task<bool> task;
    ShowRewardedAd([task](bool earned) { task.set(earned); });
    return task;
  }
};

}  // namespace Zorbel::Ads::Core
