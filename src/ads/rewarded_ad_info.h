#pragma once

#include <string>
#include <vector>

#include "engine/data/fields.h"

/// How many boosters of a kind ads may bring in one level; below 0: any number.
struct RC_RewardBoosters {
  int drill = -1, hammer = -1, broom = -1, addbox = -1;
  template <class F>
  void fields(F& f) {
    f("drill", drill), f("hammer", hammer), f("broom", broom), f("addbox", addbox);
  }
};

/// What the player is offered for watching: coins in three places, and boosters up to a limit. Remote settings change
/// it while the game runs.
struct RewardedAdInfo {
  bool revive_window_coins_enabled = false;
  std::vector<int> revive_window_coins_values;
  bool booster_window_coins_enabled = false;
  std::vector<int> booster_window_coins_values;
  RC_RewardBoosters reward_boosters;
  bool revive_addbox_shared_limit = false;
  int all_boosters_shared_limit = 0;
  bool shop_coins_enabled = false;
  std::vector<int> shop_coins_values{40};

  RewardedAdInfo() = default;
  explicit RewardedAdInfo(const Json& json);

  bool showShopVideoCoins() const { return shop_coins_enabled; }
  std::string getShopCoinsText() const { return formatCoinsText(shop_coins_values, false); }
  int getShopVideoCoins() const { return getFinalVideoCoins(shop_coins_values); }
  std::string getReviveWindowCoinsText() const { return formatCoinsText(revive_window_coins_values, true); }
  int getReviveWindowCoins() const { return getFinalVideoCoins(revive_window_coins_values); }
  std::string getBoosterWindowCoinsText() const { return formatCoinsText(booster_window_coins_values, true); }
  int getBoosterWindowCoins() const { return getFinalVideoCoins(booster_window_coins_values); }

  static std::string formatCoinsText(const std::vector<int>& values, bool useAdd);
  /// One of several is drawn anew on every call; nothing for an empty list.
  static int getFinalVideoCoins(const std::vector<int>& values);
};
