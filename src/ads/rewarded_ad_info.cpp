/*
 * Turns a list of coin amounts into the text of an offer and into the amount paid.
 */
#include "ads/rewarded_ad_info.h"

#include "foundation/util.h"

std::string RewardedAdInfo::formatCoinsText(const std::vector<int>& values, bool useAdd) {
  if (values.empty()) return "";
  // Only the two ends are shown and without a plus, so {10, 20, 40} reads "10-40".
  if (values.size() > 1) return fmt::format("{}-{}", values.front(), values.back());
  return (useAdd ? "+" : "") + std::to_string(values.front());
}

int RewardedAdInfo::getFinalVideoCoins(const std::vector<int>& values) {
  if (values.size() <= 1) return values.empty() ? 0 : values.front();
  // Equal weights give every entry the same chance.
  return Util::getRandomValueWithWeight(values, std::vector<int>(values.size(), 100));
}
