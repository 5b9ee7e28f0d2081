/*
 * Cleans up authored identifiers and decides from them whether the optional price and waterfall
 * set-ups can be used. A switch alone is not enough: the identifiers it depends on must also hold
 * more than blanks.
 */
#include "zorbel/ads/ad_manager_settings.h"

#include <algorithm>

namespace Zorbel::Ads::Core {

std::string AdManagerSettings::trimmed(const std::string& text) {
  constexpr const char* Blanks = " \t\r\n\v\f";
  size_t first = text.find_first_not_of(Blanks);
  return first == text.npos ? "" : text.substr(first, text.find_last_not_of(Blanks) - first + 1);
}

bool AdManagerSettings::IsNeftaActive() const {
  return _isNeftaActive4Android && !NeftaAppId().empty() && !MaxInterstitialAdUnitIdB().empty() &&
         !MaxRewardedAdUnitIdB().empty();
}

bool AdManagerSettings::IsWaterfall3Active() const {
  return _isWaterfall3Active && !MaxInterstitialAdHighUnitId().empty() && !MaxInterstitialAdMediumUnitId().empty() &&
         !MaxInterstitialAdMainUnitId().empty();
}

std::vector<std::string> AdManagerSettings::AdMobBackfillRewardedAdUnitIds() {
  // Returns before the cache is touched, so test mode neither fills nor changes it.
  if (_isAdMobTestModeActive) return {AdMobRewardedAdTestID};
  // The list is normalised once; entries changed after that are not seen. Equal entries stay, and
  // the backfill loader drops them.
  if (!std::exchange(_isNormalized, true)) {
    _cachedBackfillRewardedIds = NormalizeList(_adMobAndroidBackfillRewardedAdUnitIds);
  }
  return _cachedBackfillRewardedIds;
}

std::vector<std::string> AdManagerSettings::NormalizeList(const std::vector<std::string>& list) {
  std::vector<std::string> result;
  for (const std::string& entry : list) {
    if (std::string id = trimmed(entry); !id.empty()) result.push_back(std::move(id));
  }
  return result;
}

}  // namespace Zorbel::Ads::Core
