#pragma once

#include <array>
#include <optional>
#include <string>

#include "engine/time/task.h"
#include "services/attribution.h"

/// The identifiers that the attribution service knows, as tasks that complete on the main thread, kept for later runs.
class AdjustHelper {
 public:
  static constexpr const char* AdjustAdIdPpKey = "AdjustAdId";
  static constexpr const char* AdjustPpKeyNetwork = "Adj_Network_Info";
  static constexpr const char* AdjustPpKeyCampaign = "Adj_Campaign_Info";
  static constexpr const char* AdjustPpKeyTrackerName = "Adj_TrackerName_Info";
  using NetworkInfos = std::array<std::string, 3>;  ///< network, campaign, tracker name

  static std::string AdjustAdId();
  static void SetAdjustAdId(const std::string& id);
  static std::string NetworkInfo();
  static std::string CampaignInfo();
  static std::string TrackerNameInfo();
  static bool HasNetworkInfo();
  /// A network's name as reports carry it: without blanks and the word that each has.
  static std::string shortNetworkName(const std::string& network);

  static Task<std::string> GetAdjustIdAsync();
  static Task<std::string> GetCachedOrFetchAdjustIdAsync();
  static Task<std::string> GetGoogleAdIdAsync();
  static Task<std::string> GetVendorIdAsync() { return GetGoogleAdIdAsync(); }
  static Task<std::optional<AttributionRecord>> GetAttributionAsync();
  static Task<NetworkInfos> GetNetworkInfos();

  // --- not called by this game, but open to whoever builds on it ---
  static Task<std::string> GetIdfaAsync();
};
