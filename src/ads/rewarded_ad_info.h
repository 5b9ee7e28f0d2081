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

  template <class F>
  void fields(F& f) {
    f("revive_window_coins_enabled", revive_window_coins_enabled);
    f("revive_window_coins_values", revive_window_coins_values);
    f("booster_window_coins_enabled", booster_window_coins_enabled);
    f("booster_window_coins_values", booster_window_coins_values), f("reward_boosters", reward_boosters);
    f.property(
        "revive_addbox_shared_limit", [this] { return int64_t(revive_addbox_shared_limit); },
        [this](int64_t limit) { revive_addbox_shared_limit = limit > 0; });
    f("all_boosters_shared_limit", all_boosters_shared_limit);
  }
  RewardedAdInfo() = default;
  explicit RewardedAdInfo(const Json& json) { readValue(json, *this); }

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
