#pragma once

#include <string>
#include <vector>

/// What is known of the campaign that brought this player.
class AdjustManager {
 public:
  static bool AttributionLogged();  ///< reported once; before that nobody knows the network
  static void SetAttributionLogged(bool logged);
  static std::string AttributionNetwork();
  static void SetAttributionNetwork(const std::string& network);

  /// Networks whose players' levels the maker's backend does not want to hear of.
  static bool IsServerLevelCompletedBanNetwork(const std::string& network);
  static void UpdateServerLevelCompletedBanNetworks(const std::string& commaSeparated);

 private:
  static inline std::vector<std::string> _adjServerLevelCompletedBanNetworks;
};
