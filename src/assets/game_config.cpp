/*
 * Spreads the JSON document "game_config" over plain fields and answers questions about prices,
 * unlock levels and win rewards from them. LoadConfig fetches the document, and parse hands its
 * nested objects to one parser per group, so a group can also be refreshed alone. Two ways of
 * reading run through the code: take leaves a field as it was when the member is absent, while
 * read puts zero or an empty value there. Times kept in int64_t fields are multiplied by 1000 on
 * the way in; those in int fields are stored as they come.
 */
#include "assets/game_config.h"

#include "assets/res_manager.h"
#include "assets/table_manager.h"

namespace {

using Texts = std::vector<std::string>;

/// Reads a member into a field when the object has it.
template <class T>
void take(const Json& node, const char* name, T& field) {
  // An explicit null counts as absent, so a document cannot clear a field that way.
  if (const Json& member = memberOf(node, name); !member.is_null()) readValue(member, field);
}
void takeSeconds(const Json& node, const char* name, int64_t& milliseconds) {
  // Seconds in the document, milliseconds in the field: 90 is stored as 90000.
  if (const Json& member = memberOf(node, name); !member.is_null()) milliseconds = toInteger(member) * 1000;
}

template <class T>
T read(const Json& node, const char* name) {
  // The fresh value is zero or empty, so parsing again without the member resets the field instead
  // of keeping the old setting.
  T value{};
  take(node, name, value);
  return value;
}

/// A product that the shop sells, or the default one.
std::string knownProduct(const std::string& id, const char* otherwise) {
  if (id.empty()) return otherwise;
  for (const auto& [key, product] : TableManager::getStoreConfig().dollarProducts) {
    // A part of the key is enough: the id "vip1" is known when some dollar product's key contains
    // it. The id comes back as given, not as the full key.
    if (key.find(id) != std::string::npos) return id;
  }
  return otherwise;
}

}  // namespace

TableGameConfig TableGameConfig::LoadConfig() {
  TableGameConfig config;
  config.parse(ResManager::Instance()->LoadJsonConfig("game_config"));
  return config;
}

void TableGameConfig::parse(const Json& json) {
  document = json;
  priceArray = memberOf(json, "common");
  freeUserPriceArray = memberOf(json, "free_common");
  energy_cost = read<int>(json, "energy_cost");
  repeat_start_level = read<int>(json, "repeat_start_level");
  show_multi_coin = read<int>(json, "show_multi_coin");
  parseFirstOffer(memberOf(json, "first_purchase"));

  const Json &unlock = memberOf(json, "item_unlock"), &unlock1 = memberOf(json, "item_unlock1");
  hammer_unlock_level = read<int>(unlock, "hammer");
  cleaner_unlock_level = read<int>(unlock, "cleaner");
  add_hole_unlock_level = read<int>(unlock, "add_hole");
  rocket_unlock_level = read<int>(unlock, "rocket");
  hammer_unlock_level1 = read<int>(unlock1, "hammer");
  cleaner_unlock_level1 = read<int>(unlock1, "cleaner");
  add_hole_unlock_level1 = read<int>(unlock1, "add_hole");
  rocket_unlock_level1 = read<int>(unlock1, "rocket");

  for (auto [name, free, paid] : {std::tuple("revive_pack", &revive_pack, &revive_pack_paid),
                                  {"add_energy_pack", &add_energy_pack, &add_energy_pack_paid},
                                  {"buy_booster_pack", &buy_booster_pack, &buy_booster_pack_paid}}) {
    auto both = read<std::vector<Texts>>(json, name);
    // Each pack holds two lists, the first for free players and the second for paying ones. The
    // resize makes a missing list empty, so that both indexes below exist.
    both.resize(2);
    *free = both[0];
    *paid = both[1];
  }

  lucky_wheel_unlock = read<int>(json, "lucky_wheel_unlock");
  daily_bonus_unlock = read<int>(json, "daily_bonus_unlock");
  leader_board_unlock = read<int>(json, "leader_board_unlock");
  return_home_unlock = read<int>(json, "return_home_unlock");
  // Emptied first, because parsing again into the same object would otherwise append the offers a
  // second time.
  pop_offer_list.clear();
  for (const Json& offer : memberOf(json, "pop_up_product")) pop_offer_list.push_back(readText(offer, "product_key"));
  parseRemoveAdsOffer(memberOf(json, "no_ads_pack"));
  parseComboOffer(memberOf(json, "1_plus_2_offer"));

  interstitial_normal_cap_values = memberOf(json, "interstitial_normal_cap_values");
  interstitial_on_level_end_cap_values = memberOf(json, "interstitial_on_level_end_cap_values");
  interstitial_first_install_cap_values = memberOf(json, "interstitial_first_install_cap_values");
  rewarded_video_placements = memberOf(json, "rewarded_video_placements");

  const Json& piggyBank = memberOf(json, "piggy_bank");
  piggyBankMax = read<int>(piggyBank, "max_coin");
  piggyBankWinCoin = read<int>(piggyBank, "win_coin");
  piggyBankStartLevel = read<int>(piggyBank, "start_level");

  const Json& dailyReward = memberOf(json, "daily_reward");
  daily_reward_items_list.clear();
  for (const Json& day : memberOf(dailyReward, "reward_list")) {
    auto& items = daily_reward_items_list.emplace_back();
    for (const Json& pair : day) {
      // An entry that cannot be parsed is left out, but its day stays in the list, even if empty,
      // so the following days keep their positions.
      if (auto item = Item::ParseShort(pair)) items.push_back(*item);
    }
  }
  daily_reward_cooling_time = readInteger(dailyReward, "cooling_time") * 1000;
  daily_reward_start_level = read<int>(dailyReward, "start_level");

  parseVipSubscription(memberOf(json, "vip_subscription"));
  parseExtraTime(memberOf(json, "incremental_play_on"));
  parseTempleRunConfig(memberOf(json, "forest_carnival"));
  video_revives = read<int>(json, "video_revives");
  parseLevelWinConfig(memberOf(json, "level_win_reward"));
  revive_add_time = read<int>(json, "revive_add_time");
  events_preview_levels = memberOf(json, "events_preview_levels");
  parseWorldCupOffer(memberOf(json, "world_cup_pack"));
}

void TableGameConfig::parseFirstOffer(const Json& node) {
  take(node, "start_level", first_offer_level);
  takeSeconds(node, "pop_interval", first_offer_pop_interval);
  take(node, "pop_location", first_offer_pop_location);
  takeSeconds(node, "fake_duration", first_offer_fake_duration);
}

void TableGameConfig::parseRemoveAdsOffer(const Json& node) {
  take(node, "pop_location", no_ads_pack_pop_location);
  // Without a new list the stored one stays as it is; going on would extend a list that already
  // has its ten added values.
  if (memberOf(node, "pop_times").is_null()) return;
  take(node, "pop_times", no_ads_pack_pop_times);
  if (no_ads_pack_pop_times.size() < 2) return;  // no step to go on with
  // Continues the list by its last gap: 1, 3, 7 has the step 4 and gains ten values, from 11 to
  // 47. The last value is copied beforehand because push_back changes what back() returns.
  int last = no_ads_pack_pop_times.back(), step = last - no_ads_pack_pop_times[no_ads_pack_pop_times.size() - 2];
  for (int i = 1; i <= 10; ++i) no_ads_pack_pop_times.push_back(last + i * step);
}

void TableGameConfig::parseComboOffer(const Json& node) {
  take(node, "start_level", combo_offer_level);
  takeSeconds(node, "pop_interval", combo_offer_pop_interval);
  takeSeconds(node, "duration", combo_offer_duration);
  takeSeconds(node, "reopen_cooling_time", combo_offer_cooling_time);
  take(node, "pop_in_hall", combo_offer_pop_in_hall);
  // A missing id keeps the product chosen earlier, while one that is empty or not sold is replaced
  // by the default.
  if (memberOf(node, "product_id").is_null()) return;
  combo_offer_product_key = knownProduct(readText(node, "product_id"), "1plus2pack");
}

void TableGameConfig::parseVipSubscription(const Json& node) {
  vip_start_level = read<int>(node, "start_level");
  vip_pop_interval = readInteger(node, "pop_interval") * 1000;
  const Json& weekly = memberOf(node, "weekly_vip");
  vip1_enabled = read<bool>(weekly, "enabled");
  vip1_add_seconds = read<int>(weekly, "add_seconds");
  vip1_coins_rewards = read<int>(weekly, "coins_rewards");
  take(weekly, "product_id", vip1_product_id);
  // Checked even when the document brought no id: a product kept from an earlier parse must still
  // be in the store table, and an empty one becomes "vip1".
  vip1_product_id = knownProduct(vip1_product_id, "vip1");
}

void TableGameConfig::parseExtraTime(const Json& node) {
  extraTimeEnabled = read<bool>(node, "enabled");
  extraTimeInFailTimes = read<int>(node, "activated_fail_times");
  extraTimeAddSeconds = read<int>(node, "extra_seconds_per_fail");
  extraTimeMaxAddSeconds = read<int>(node, "max_extra_seconds");
}

void TableGameConfig::parseTempleRunConfig(const Json& node) {
  templeRunStartLevel = read<int>(node, "start_level");
  templeRunEnergyTime = read<int>(node, "unlimited_energy");
  templeRunOpenWeekDays = read<std::vector<int>>(node, "open_week_days");
}

void TableGameConfig::parseLevelWinConfig(const Json& node) {
  level_win_base = read<std::vector<int>>(node, "base_reward");
  level_win_multiplier = read<std::vector<std::vector<int>>>(node, "multiplier");
  // Gives every base reward one row of multipliers. Surplus rows are dropped, and missing ones are
  // added empty, which levelWinMultiplier steps over.
  level_win_multiplier.resize(level_win_base.size());
  // Rows are held back to front: 2, 3, 5 in the document becomes 5, 3, 2, the same falling order
  // as the fallback in levelWinMultiplier.
  for (std::vector<int>& row : level_win_multiplier) std::reverse(row.begin(), row.end());
}

void TableGameConfig::parseWorldCupOffer(const Json& node) {
  // Anything but an object is replaced by an empty one, so the field holds an object after each
  // call.
  world_cup_pack = node.is_object() ? node : Json::object();
}

int TableGameConfig::levelWinBase(int difficulty) const {
  if (level_win_base.empty()) return 10;
  // With three rows, difficulty -1 gives row 0 and difficulty 7 gives row 2. The lower bound has
  // to be applied before the cast, since a negative number would turn into a huge size_t and pick
  // the last row.
  return level_win_base[std::min(size_t(std::max(difficulty, 0)), level_win_base.size() - 1)];
}

std::vector<int> TableGameConfig::levelWinMultiplier(int difficulty) const {
  // Walks down from the row of this difficulty to the first with at least three multipliers. The
  // test lowers the index before the body runs, hence the + 1: with four rows and difficulty 1 it
  // starts at 2 and looks at rows 1 and 0. This form also lets an unsigned index stop after row 0.
  for (size_t row = std::min(size_t(std::max(difficulty, 0)) + 1, level_win_multiplier.size()); row-- > 0;) {
    if (level_win_multiplier[row].size() >= 3) return level_win_multiplier[row];
  }
  return {5, 3, 2};
}

int TableGameConfig::getItemUnlockLevel(ItemType itemType) const {
  // Level group 1 uses the numbers of "item_unlock1"; other groups use those of "item_unlock".
  bool second = TableManager::getLevelGroup() == 1;
  switch (itemType) {
    case ItemType::AddHole:
      return second ? add_hole_unlock_level1 : add_hole_unlock_level;
    case ItemType::Cleaner:
      return second ? cleaner_unlock_level1 : cleaner_unlock_level;
    case ItemType::Hammer:
      return second ? hammer_unlock_level1 : hammer_unlock_level;
    case ItemType::Rocket:
      return second ? rocket_unlock_level1 : rocket_unlock_level;
    default:
      return 0;
  }
}

void TableGameConfig::getItemPrice(ItemType itemType, bool isPayer, int& price, int& count) const {
  constexpr int FirstBooster = int(ItemType::Revive);
  // An item without a row is answered with a price and a count of 0.
  price = count = 0;
  const Json& rows = isPayer ? priceArray : freeUserPriceArray;
  for (const Json& row : rows) {
    // Row id 0 is Revive itself, and id 2 is the item numbered two above it. The first matching
    // row wins.
    if (readInteger(row, "id") + FirstBooster != int(itemType)) continue;
    price = int(readInteger(row, "price"));
    count = int(readInteger(row, "count"));
    return;
  }
}
