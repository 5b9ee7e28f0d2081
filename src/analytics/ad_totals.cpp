#include "analytics/ad_totals.h"

#include "engine/data/json.h"
#include "engine/format/format.h"
#include "foundation/local_storage.h"

namespace {

constexpr const char *Rewarded = "totalRewardCount", *Interstitials = "totalIntersCount";

void raise(const char* key) { LocalStorage::SetInt(key, LocalStorage::GetInt(key) + 1); }

}  // namespace

AdTotals::AdTotals()
    : _bannerRevenue(LocalStorage::GetFloat("bannerRevenue")),
      _rewardedRevenue(LocalStorage::GetFloat("rewardedRevenue")),
      _interstitialRevenue(LocalStorage::GetFloat("interstitialRevenue")) {}

void AdTotals::addRewarded() { raise(Rewarded); }
void AdTotals::addInterstitial() { raise(Interstitials); }
int AdTotals::rewarded() const { return LocalStorage::GetInt(Rewarded); }
int AdTotals::interstitials() const { return LocalStorage::GetInt(Interstitials); }

void AdTotals::addRevenue(const std::string& adFormat, double revenue) {
  float& total = adFormat == "REWARDED" ? _rewardedRevenue
                 : adFormat == "BANNER" ? _bannerRevenue
                                        : _interstitialRevenue;
  total += float(revenue);
}

void AdTotals::saveRevenue() const {
  LocalStorage::SetFloat("bannerRevenue", _bannerRevenue);
  LocalStorage::SetFloat("rewardedRevenue", _rewardedRevenue);
  LocalStorage::SetFloat("interstitialRevenue", _interstitialRevenue);
}

std::string AdTotals::revenueText() const {
  auto cents = [](float total) { return int(roundEven(total * 100)); };
  return writeJson(
      Json::object({{"b", cents(_bannerRevenue)}, {"r", cents(_rewardedRevenue)}, {"i", cents(_interstitialRevenue)}}));
}
