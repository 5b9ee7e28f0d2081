/*
 * Keeps the counts of watched ads in local storage and the revenue in three members. A count is
 * stored as soon as it changes; revenue is loaded once, grows in memory and lasts beyond the
 * session only after saveRevenue.
 */
#include "analytics/ad_totals.h"

#include "engine/data/json.h"
#include "engine/format/format.h"
#include "foundation/local_storage.h"

namespace {

// Totals of earlier sessions hang on these keys: renaming one starts its count afresh.
constexpr const char *Rewarded = "totalRewardCount", *Interstitials = "totalIntersCount";

}  // namespace

AdTotals::AdTotals()
    : _bannerRevenue(LocalStorage::GetFloat("bannerRevenue")),
      _rewardedRevenue(LocalStorage::GetFloat("rewardedRevenue")),
      _interstitialRevenue(LocalStorage::GetFloat("interstitialRevenue")) {}

void AdTotals::addRewarded() { LocalStorage::AddInt(Rewarded); }
void AdTotals::addInterstitial() { LocalStorage::AddInt(Interstitials); }
int AdTotals::rewarded() const { return LocalStorage::GetInt(Rewarded); }
int AdTotals::interstitials() const { return LocalStorage::GetInt(Interstitials); }

void AdTotals::addRevenue(const std::string& adFormat, double revenue) {
  // A reference, so the sum lands in the member itself. Any format but the two named here counts
  // as interstitial.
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
  // 1.5 becomes 150. The clamp comes before the cast, since a number too large for int64_t has no
  // defined result.
  auto cents = [](float total) { return storable(int64_t(std::clamp(roundEven(double(total) * 100), -1e15, 1e15))); };
  return writeJson(
      Json::object({{"b", cents(_bannerRevenue)}, {"r", cents(_rewardedRevenue)}, {"i", cents(_interstitialRevenue)}}));
}
