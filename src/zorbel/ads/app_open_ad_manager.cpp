/*
 * Shows an app open ad at the start and when the player comes back. Init sets up one unit and
 * loads it; the first ad to arrive may become the start ad, and resumed may show later ones if
 * whyNoAdOnReturn finds no objection. Both ways go through ShowAd, which records the time for the
 * cooldown. When a show has ended, onIdle loads the next ad. Start ads are spaced by a local date
 * in the store, returns by real seconds kept in memory.
 */
#include "zorbel/ads/app_open_ad_manager.h"

#include <cstdio>

#include "engine/log/log.h"
#include "engine/store/store.h"
#include "engine/time/clock.h"
#include "foundation/time_util.h"
#include "zorbel/ads/ad_manager_config.h"

namespace Zorbel::Ads::AppOpenAd {

using Core::AdBlockHelper, Core::AdConstants, Core::AdUnit, Core::ShowResult;

namespace {

constexpr int64_t SecondsPerHour = 3600;

// Shifted to local time, since dateText writes it as plain calendar fields and TryShowStartAd
// compares it with a date read back.
int64_t localSeconds() {
  int64_t utc = TimeUtil::getTimeStampSecond();
  return utc + gameClock().localOffsetSeconds(utc);
}

constexpr const char* DateForm = "{:02}/{:02}/{:04} {:02}:{:02}:{:02}";

std::string dateText(int64_t seconds) {
  CalendarTime time = calendarTime(seconds);
  return fmt::format(fmt::runtime(DateForm), time.month, time.day, time.year, time.hour, time.minute, time.second);
}
std::optional<int64_t> readDate(const std::string& text) {
  CalendarTime time;
  // Must match DateForm, month first. Text with fewer than six numbers gives no date, and the
  // start ad is then not held back.
  int read = std::sscanf(text.c_str(), "%d/%d/%d %d:%d:%d", &time.month, &time.day, &time.year, &time.hour,
                         &time.minute, &time.second);
  if (read != 6) return std::nullopt;
  return TimeUtil::CovertDateTimeToTimeStamp(time) / 1000;
}

}  // namespace

void AppOpenAdManager::Init(const std::string& unit, const AppOpenRules& rules, std::function<bool()> isWatchingAds,
                            LogEvent logEvent) {
  if (unit.empty() || AdBlockHelper::IsAdTypeBlocked(AdConstants::AppOpen, AdConstants::All)) return;
  Ref<AppOpenAdManager> manager = Instance();
  if (manager->_unit) return logError("AppOpenAdManager --> already initialized!");
  manager->_rules = rules;
  manager->_isWatchingAds = std::move(isWatchingAds);
  manager->_logEvent = std::move(logEvent);
  // No second try after a failed load: this ad is never missed.
  AdNetwork& network = adNetwork(AdSide::Direct);
  network.clicked.add([manager](AdFormat format) {
    if (manager && format == AdFormat::AppOpen) manager->_logEvent("c_ad_openads_click_total");
  });
  manager->_unit = std::make_shared<AdUnit>(
      network, AdFormat::AppOpen, unit,
      Core::UnitRules{
          .loader = {"AppOpenAdManager", AdSide::Direct}, .mostDoublings = 0, .network = AdConstants::AppOpen});
  manager->_unit->onIdle = [manager] {
    if (manager) manager->LoadAd();
  };
  manager->_unit->onLoadEnded = [manager](const AdLoad& load) {
    if (!load.hasArrived() || !manager) return;
    // Counted from the arrival: 4 * 3600 = 14400 seconds, after which CanShowAd refuses the ad.
    manager->_expireTime = gameClock().realSeconds() + 4 * SecondsPerHour;
    // Only the first ad to arrive gets this chance, not those loaded after a show.
    if (!std::exchange(manager->_hasStarted, true)) manager->TryShowStartAd();
  };
  manager->LoadAd();
}

void AppOpenAdManager::LoadAd() {
  if (!Core::gameSide().areAdsRemoved()) _unit->load();
}

bool AppOpenAdManager::CanShowAd() const {
  return _unit && _unit->isReady() && gameClock().realSeconds() < _expireTime && !Core::gameSide().areAdsRemoved();
}

void AppOpenAdManager::ShowAd(std::function<void(bool)> callback) {
  if (!CanShowAd()) {
    logInformation("App open ad cannot be shown!");
    return callback(false);
  }
  _unit->show([self = Ref(this), callback = std::move(callback)](ShowResult result) {
    // Cancelled is what showOnce answers when an ad was shown and closed without a reward, so here
    // it means success. The time recorded below is that of the close.
    bool wasShown = result == ShowResult::Cancelled;
    if (self && wasShown) {
      self->_lastAdShownTime = gameClock().realSeconds();
      self->_logEvent("c_ad_openads_impression_total");
    }
    callback(wasShown);
  });
}

void AppOpenAdManager::TryShowStartAd() {
  if (!_rules.onStart || _isWatchingAds()) return;
  std::optional<int64_t> last = readDate(store().text(LAST_SHOWN_DATE_KEY));
  // With 4 hours and a last date of 10:00, 13:59 is too early and 14:00 is not.
  if (last && localSeconds() < *last + _rules.hoursBetweenStarts * SecondsPerHour) return;
  ShowAd([self = Ref(this)](bool shown) {
    if (!shown || !self) return;
    store().set(LAST_SHOWN_DATE_KEY, dateText(localSeconds()));
    self->_logEvent("c_ad_openads_onstart_total");
  });
}

void AppOpenAdManager::SetSafeExit(double autoResetDelay) {
  // An older timer would otherwise end this newer safe exit too early. Without a delay the flag
  // stays until a return uses it up.
  _safeExitReset.cancel();
  _isSafeExit = true;
  if (autoResetDelay > 0) _safeExitReset = after(Ref(this), autoResetDelay, [this] { _isSafeExit = false; }).unscaled();
}

void AppOpenAdManager::paused() { _lastExitTime = gameClock().realSeconds(); }

void AppOpenAdManager::resumed() {
  // Checked before whyNoAdOnReturn, so that these returns leave a safe exit untouched.
  if (!_unit || !_rules.onReturn || _unit->state() == AdUnit::State::Shown) return;
  if (const char* reason = whyNoAdOnReturn()) return logInformation("{}, do not show the app open ad.", reason);
  ShowAd([self = Ref(this)](bool shown) {
    if (shown && self) self->_logEvent("c_ad_openads_onresume_total");
  });
}

// More than a question: it uses up the safe exit. The flag is taken before the times are compared,
// so it is spent even on a very short absence, but it is kept while other ads are being watched.
const char* AppOpenAdManager::whyNoAdOnReturn() {
  if (_isWatchingAds()) return "Player is already watching ads";
  _safeExitReset.cancel();
  if (std::exchange(_isSafeExit, false)) return "Player previously exited safely";
  double now = gameClock().realSeconds();
  if (now - _lastExitTime < _rules.shortestAbsence) return "Player returned very fast";
  return now - _lastAdShownTime < _rules.secondsBetweenReturns ? "Still in cooldown" : nullptr;
}

}  // namespace Zorbel::Ads::AppOpenAd
