#pragma once

#include "engine/data/json.h"

/// What the player did in the level in play. It prices revives, caps rewarded ads, and travels in the level's save.
struct LevelRecord {
  LevelRecord();

  int64_t level_ts = 0;  ///< UTC milliseconds at which it began
  int revive_times = 0;  ///< not paid by an ad
  int ad_revive_times = 0;
  std::string first_fail_type;
  Json used_props = Json::object();  ///< "hammer", "addHole", "broom", "unlockSlot" and how often
  Json revive_pos = Json::array();   ///< of each revive: per cent of the screws that were out by then
  int degree_time = 0;               ///< milliseconds spent on colours; never saved
  Json reward_boosters = Json::object();

  void addReviveTimes(int screwsOut, int screwsInAll);
  void addAdReviveTimes(int screwsOut, int screwsInAll);
  void addRevivePos(int screwsOut, int screwsInAll);
  int boostersFromAds(const std::string& itemTypeName) const;
  std::string usedPropsToLogStr() const;

  Json toJson() const;
  /// Whatever is missing or of another kind starts fresh.
  static LevelRecord readFromJson(const Json& json);

  // --- not called by this game, but open to whoever builds on it ---
  int getPlaySecond() const;
};
