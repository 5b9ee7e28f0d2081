/*
 * Answers whether an interstitial must be held back, from switches and limits read as settings.
 * The rules for new players only compare numbers, while the pacing rules also count opportunities
 * and keep a protected time in local storage, which purchases and rewarded ads can extend.
 */
#include "ads/interstitial_caps.h"

#include "foundation/local_storage.h"
#include "foundation/time_util.h"

bool InterFirstInstallCapInfo::blockInterstitial(int64_t hoursAfterInstall, int sessionId) const {
  bool isFresh = hoursAfterInstall >= 0 && hoursAfterInstall < Interstitial_cap_first_install_hour;
  bool isEarly = sessionId <= Interstitial_cap_session_count;
  // Needed because a switched-off rule counts as fulfilled below: with both off, that line would
  // block everyone.
  if (!Interstitial_cap_first_install_enabled && !Interstitial_cap_session_enabled) return false;
  return (isFresh || !Interstitial_cap_first_install_enabled) && (isEarly || !Interstitial_cap_session_enabled);
}

void InterNormalCapInfo::loadProtectTime() {
  _interProtectTime = LocalStorage::GetLongOrDefault("interProtectTime", 0);
}

bool InterNormalCapInfo::blockInterstitial(int64_t now, int64_t sinceLast, int level) {
  // Counted before any test, so opportunities blocked by level or protected time also move the
  // turn on.
  ++interIndex;
  if (level < getInterStartLevel() || now < _interProtectTime) return true;
  bool isTurn = Interstitial_cap_per_level != 0 && interIndex % Interstitial_cap_per_level == 0;
  bool isTooSoon = sinceLast < int64_t(Interstitial_time_cap_second) * 1000;
  if (!Interstitial_cap_per_level_enabled) return Interstitial_time_cap_enabled && isTooSoon;
  // Either the turn or enough time is sufficient. With every 3rd opportunity and 60 seconds, the
  // third passes after only 10 seconds, the second not before 60.
  return !isTurn && (isTooSoon || !Interstitial_time_cap_enabled);
}

void InterNormalCapInfo::addInterProtectTime(int64_t ms) {
  int64_t end = TimeUtil::getTimeStampUTC() + ms;
  if (end <= _interProtectTime) return;
  _interProtectTime = end;
  LocalStorage::SetLong("interProtectTime", end);
}

void InterNormalCapInfo::addIAP() {
  if (Interstitial_cap_after_IAP_enabled) addInterProtectTime(int64_t(Interstitial_cap_after_IAP_hour) * 3600000);
}
void InterNormalCapInfo::watchVideo() {
  if (Interstitial_cap_after_rewarded_enabled) {
    addInterProtectTime(int64_t(Interstitial_cap_after_rewarded_second) * 1000);
  }
}
