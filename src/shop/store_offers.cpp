// What several screens offer, and when.

#include "assets/table_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "shop/product_families.h"
#include "shop/store_manager.h"
#include "shop/store_popup_controller.h"

constexpr const char* ComboOfferExpired = "ComboOfferExpired";

int64_t StoreManager::comboOfferEnd() const { return LocalStorage::GetLongOrDefault(ComboOfferExpired, 0); }

// The present moment becomes the window's end, so the offer shuts at once and its cooling time
// counts from here.
void StoreManager::endComboOffer() { LocalStorage::SetLong(ComboOfferExpired, TimeUtil::getTimeStamp()); }

// One stored time serves both phases. With a duration of 100, a cooling time of 50 and an end of
// 1000, the offer is open at 950, shut from 1000 to 1050, and a call at 1051 opens a window that
// ends at 1151. With nothing stored the end counts as 0.
bool StoreManager::canShowComboPack() {
  const TableGameConfig& config = TableManager::getGameConfig();
  if (ProfileManager::Instance().getCurLevel() < config.combo_offer_level) return false;
  int64_t now = TimeUtil::getTimeStamp(), end = comboOfferEnd();
  if (now < end && end <= now + config.combo_offer_duration) return true;
  // One that ends later was opened by a wrong clock.
  if (end <= now && now <= end + config.combo_offer_cooling_time) return false;
  LocalStorage::SetLong(ComboOfferExpired, now + config.combo_offer_duration);
  return true;
}

std::string StoreManager::get1Plus2PackProductKey() const {
  std::string key = productKeyOf(TableManager::getGameConfig().combo_offer_product_key);
  return TableManager::getStoreConfig().dollarProducts.contains(key) ? key : "1plus2pack";
}

std::vector<std::string> StoreManager::formatBottomPackList(const std::vector<std::string>& packs) {
  constexpr size_t Most = 3;
  std::vector<std::string> kept;
  for (const std::string& key : packs) {
    if (key == getFirstPurchaseProductKey()) {
      if (ProfileManager::Instance().getCurLevel() < TableManager::getGameConfig().first_offer_level) continue;
    } else if (key == "1plus2pack") {
      // Asking can open the window, even when the pack is then cut off by the limit below.
      if (canShowComboPack()) kept.push_back(get1Plus2PackProductKey());
      continue;
    } else if (!isOnOffer(key)) {
      continue;
    }
    kept.push_back(key);
  }
  // The cut comes after the filter, so a pack that is refused takes up no place.
  if (kept.size() > Most) kept.resize(Most);
  return kept;
}

// The last threshold reached wins, so the list must ascend: 1500 coins pass 200 and 1000 and give
// 2, while fewer than 200 give 1.
int StoreManager::coinPicture(int coins) {
  static constexpr int CoinList[] = {200, 1000, 2000, 5000, 10000, 20000};
  int picture = 1;
  for (int i = 0; i < int(std::size(CoinList)); ++i) {
    if (CoinList[i] <= coins) picture = i + 1;
  }
  return picture;
}

void StoreManager::showLackCoinPop(std::function<void()> closed) {
  StorePopupController::createAndPopup(std::move(closed));
}
