#pragma once

#include "engine/time/timers.h"
#include "foundation/singleton.h"
#include "zorbel/ads/ad_unit.h"
#include "zorbel/ads/app_open_rules.h"

namespace Zorbel::Ads::AppOpenAd {

/// Shows an ad when the game starts or the player comes back. It holds one ad, for four hours at most.
class AppOpenAdManager : public SingletonPersistent<AppOpenAdManager> {
 public:
  static constexpr const char* LAST_SHOWN_DATE_KEY = "com.zorbel.appOpenAd.lastShownDate";
  using LogEvent = std::function<void(const std::string&)>;

  /// `isWatchingAds`: the game itself has sent the player away, to an ad or a purchase.
  static void Init(const std::string& unit, const AppOpenRules& rules, std::function<bool()> isWatchingAds,
                   LogEvent logEvent);

  bool CanShowAd() const;
  void ShowAd(std::function<void(bool)> callback);

  void paused() override;
  void resumed() override;

  // --- not called by this game, but open to whoever builds on it ---
  /// The next return is not greeted: the game knows why the player leaves. For some seconds, or until then.
  void SetSafeExit(double autoResetDelay = 0);

 private:
  void LoadAd();
  void TryShowStartAd();
  const char* whyNoAdOnReturn();  ///< none: one may greet the player

  AppOpenRules _rules;
  std::function<bool()> _isWatchingAds;
  LogEvent _logEvent;
  std::shared_ptr<Core::AdUnit> _unit;
  double _expireTime = 0, _lastAdShownTime = 0, _lastExitTime = 0;  // seconds since the program began
  bool _isSafeExit = false, _hasStarted = false;
  Timer _safeExitReset;
};

}  // namespace Zorbel::Ads::AppOpenAd
