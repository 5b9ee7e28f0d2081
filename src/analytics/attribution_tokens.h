#pragma once

#include <map>
#include <string>
#include <vector>

/// How the attribution service names what it counts. Events without a token are not sent.
struct AttributionTokens {
  std::map<std::string, std::string> purchases;  ///< by the product's key
  std::map<int, std::string> levels;             ///< when the level is completed
  std::map<int, std::string> rewardedAds;        ///< when so many were watched
  std::vector<std::string> foreignPrefixes;      ///< of campaigns that were named after other games
};
AttributionTokens& attributionTokens();
