#pragma once

#include <string>
#include <vector>

/// What is known of the campaign that brought this player.
class AdjustManager {
 public:
  /// The first session waits for the player's consent, but not for ever.
  static void init();
  /// Whoever comes first, the ads or the end of the wait, lets the log-in at the maker's backend begin.
  static void EndFirstSessionDelay();
  /// "rewarded" or "interstitial". The backend hears how many rewarded ones there were.
  static void logAdWatched(const std::string& adType);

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
