#include "ads/rewarded_ad_info.h"

#include "foundation/util.h"

RewardedAdInfo::RewardedAdInfo(const Json& json) {
  revive_window_coins_enabled = readBool(json, "revive_window_coins_enabled");
  readValue(memberOf(json, "revive_window_coins_values"), revive_window_coins_values);
  booster_window_coins_enabled = readBool(json, "booster_window_coins_enabled");
  readValue(memberOf(json, "booster_window_coins_values"), booster_window_coins_values);
  readValue(memberOf(json, "reward_boosters"), reward_boosters);
  revive_addbox_shared_limit = readInteger(json, "revive_addbox_shared_limit") > 0;
  all_boosters_shared_limit = int(readInteger(json, "all_boosters_shared_limit"));
}

std::string RewardedAdInfo::formatCoinsText(const std::vector<int>& values, bool useAdd) {
  if (values.empty()) return "";
  if (values.size() > 1) return fmt::format("{}-{}", values.front(), values.back());
  return (useAdd ? "+" : "") + std::to_string(values.front());
}

int RewardedAdInfo::getFinalVideoCoins(const std::vector<int>& values) {
  if (values.size() <= 1) return values.empty() ? 0 : values.front();
  return Util::getRandomValueWithWeight(values, std::vector<int>(values.size(), 100));
}
