#include "analytics/adjust_manager.h"

#include <algorithm>
#include <sstream>

#include "foundation/local_storage.h"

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
