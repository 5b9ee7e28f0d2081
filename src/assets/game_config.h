#pragma once

#include <string>
#include <vector>

#include "foundation/item.h"

/// The game's tuning sheet, one object of the file "game_config". Remote settings change groups of it while the game
/// runs, so readers always ask it anew. Times are in milliseconds.
class TableGameConfig {
 public:
  static TableGameConfig LoadConfig();
  void parse(const Json& configJson);

  int getItemUnlockLevel(ItemType itemType) const;
  /// The `id` of a price in the table is the item's number, counted from that of `ItemType::Revive`.
  void getItemPrice(ItemType itemType, bool isPayer, int& price, int& count) const;

  // Each fills its group; the first three keep what the object does not have.
  void parseFirstOffer(const Json& node);
  void parseRemoveAdsOffer(const Json& node);
  void parseComboOffer(const Json& node);
  void parseVipSubscription(const Json& node);
  void parseExtraTime(const Json& node);
  void parseTempleRunConfig(const Json& node);
  void parseLevelWinConfig(const Json& node);
  void parseWorldCupOffer(const Json& node);

  /// Coins and multipliers of a win; a row that the file lacks answers with the last one it has.
  int levelWinBase(int difficulty) const;
  std::vector<int> levelWinMultiplier(int difficulty) const;

  Json document, priceArray, freeUserPriceArray;
  int energy_cost = 0, repeat_start_level = 0, show_multi_coin = 0;
  int lucky_wheel_unlock = 0, daily_bonus_unlock = 0, leader_board_unlock = 0, return_home_unlock = 0;
  int video_revives = 0, revive_add_time = 0;

  int hammer_unlock_level = 0, cleaner_unlock_level = 0, add_hole_unlock_level = 0, rocket_unlock_level = 0;
  int hammer_unlock_level1 = 0, cleaner_unlock_level1 = 0, add_hole_unlock_level1 = 0, rocket_unlock_level1 = 0;

  std::vector<std::string> revive_pack, revive_pack_paid, add_energy_pack, add_energy_pack_paid, buy_booster_pack,
      buy_booster_pack_paid, pop_offer_list;

  int first_offer_level = 0;
  int64_t first_offer_pop_interval = 0, first_offer_fake_duration = 0;
  std::vector<std::string> first_offer_pop_location, no_ads_pack_pop_location;
  std::vector<int> no_ads_pack_pop_times;
  int combo_offer_level = 0;
  int64_t combo_offer_pop_interval = 0, combo_offer_duration = 0, combo_offer_cooling_time = 0;
  bool combo_offer_pop_in_hall = false;
  std::string combo_offer_product_key;
  int vip_start_level = 0;
  int64_t vip_pop_interval = 0;
  bool vip1_enabled = false;
  int vip1_add_seconds = 0, vip1_coins_rewards = 0;
  std::string vip1_product_id;
  Json world_cup_pack;

  Json interstitial_normal_cap_values, interstitial_on_level_end_cap_values, interstitial_first_install_cap_values,
      rewarded_video_placements;

  int piggyBankMax = 0, piggyBankWinCoin = 0, piggyBankStartLevel = 0;
  std::vector<std::vector<Item>> daily_reward_items_list;
  int64_t daily_reward_cooling_time = 0;
  int daily_reward_start_level = 0;

  bool extraTimeEnabled = false;
  int extraTimeInFailTimes = 0, extraTimeAddSeconds = 0, extraTimeMaxAddSeconds = 0;
  int templeRunStartLevel = 0, templeRunEnergyTime = 0;
  std::vector<int> templeRunOpenWeekDays;
  std::vector<int> level_win_base;
  std::vector<std::vector<int>> level_win_multiplier;
  Json events_preview_levels;
};
