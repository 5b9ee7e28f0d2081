#include "analytics/adjust_manager.h"

#include <algorithm>
#include <sstream>

#include "analytics/adjust_info_fetcher.h"
#include "engine/log/log.h"
#include "foundation/local_storage.h"
#include "zorbel/api/report_services.h"

using Zorbel::Api::Core::ZorbelApi;

namespace {

Routine endDelayLate() {
  constexpr double LongestDelay = 45;
  co_await realSeconds(LongestDelay);
  AdjustManager::EndFirstSessionDelay();
}

}  // namespace

void AdjustManager::init() { run(endDelayLate()); }

void AdjustManager::EndFirstSessionDelay() {
  guarded("log-in at the backend", [] { ZorbelApi::Init(std::make_shared<AdjustInfoFetcher>()); });
}

void AdjustManager::logAdWatched(const std::string& adType) {
  if (adType == "rewarded") {
    int count = LocalStorage::AddInt("adjustRewardedAdCount");
    ZorbelApi::ProgressService().SendRewardedWatchedInfoEventAsync(count);
  }
  LocalStorage::AddInt("adjustAdCount");
}

bool AdjustManager::AttributionLogged() { return LocalStorage::GetInt("AttributionLogged") == 1; }
void AdjustManager::SetAttributionLogged(bool logged) { LocalStorage::SetInt("AttributionLogged", logged ? 1 : 0); }
std::string AdjustManager::AttributionNetwork() { return LocalStorage::GetString("AttributionNetwork"); }
void AdjustManager::SetAttributionNetwork(const std::string& network) {
  LocalStorage::SetString("AttributionNetwork", network);
}

bool AdjustManager::IsServerLevelCompletedBanNetwork(const std::string& network) {
  return std::ranges::count(_adjServerLevelCompletedBanNetworks, network) > 0;
}
void AdjustManager::UpdateServerLevelCompletedBanNetworks(const std::string& commaSeparated) {
  _adjServerLevelCompletedBanNetworks.clear();
  std::istringstream names(commaSeparated);
  for (std::string name; std::getline(names, name, ',');) _adjServerLevelCompletedBanNetworks.push_back(name);
}
