#pragma once

#include <string>
#include <vector>

#include "engine/time/routine.h"
#include "foundation/singleton.h"
#include "services/attribution.h"

/// What is known of the campaign that brought this player, and what the campaign's owner hears of him.
class AdjustManager : public Singleton<AdjustManager> {
 public:
  int rc_refetch_time = 2;  ///< seconds from the first report of the campaign to a new look at the remote settings

  /// The first session waits for the player's consent, but not for ever.
  static void init();
  /// Whoever comes first, the ads or the end of the wait, lets the log-in at the maker's backend begin.
  static void EndFirstSessionDelay();
  /// Each level counts once, and only while they rise.
  static int logLevelComplete(int level);
  /// "rewarded" or "interstitial". The backend hears how many rewarded ones there were.
  static void logAdWatched(const std::string& adType);
  static void LogPurchase(float price, const std::string& currency, const std::string& productId,
                          const std::string& transactionId, const std::string& purchaseToken);

  static bool AttributionLogged();  ///< reported once; before that nobody knows the network
  static void SetAttributionLogged(bool logged);
  static std::string AttributionNetwork();
  static void SetAttributionNetwork(const std::string& network);

  /// Networks whose players' levels the maker's backend does not want to hear of.
  static bool IsServerLevelCompletedBanNetwork(const std::string& network);
  static void UpdateServerLevelCompletedBanNetworks(const std::string& commaSeparated);

  /// A campaign's name as a user property can hold it.
  static std::string getCampaignShort(std::string campaign);

  // --- not called by this game, but open to whoever builds on it ---
  static void LogSubscription(float price, const std::string& transactionId, const std::string& sku,
                              const std::string& signature, const std::string& purchaseToken);

 private:
  Routine learnAttribution();
  Routine reportAttribution(AttributionRecord record);
  void sendToFirebase(const AttributionRecord& record);
  void setUserChannel(const AttributionRecord& record);

  bool inited = false, _isEndFirstSessionDelayCalled = false;
  std::string _adid;
  std::vector<std::string> _adjServerLevelCompletedBanNetworks;
};
