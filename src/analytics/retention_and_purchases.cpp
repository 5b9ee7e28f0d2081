#include "analytics/adjust_manager.h"
#include "analytics/facebook_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/log_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

// Happenings that more than one service hears of.

namespace {

/// Which day of play this is, counted from 1, if it is one that is reported; else 0. `reported`: the last such day.
int retentionDay(int reported, int daysSinceFirst) {
  if (reported > 6) return 0;
  for (int day : {2, 3, 7}) {
    if (daysSinceFirst == day - 1 && reported != day) return day;
  }
  return 0;
}

}  // namespace

void LogManager::checkRetentionEvent() {
  constexpr const char* RetentionDay = "RetentionDay";
  int firstDay = ProfileManager::Instance().getCreateDay();
  int day = retentionDay(LocalStorage::GetInt(RetentionDay), TimeUtil::getDaysOfToday() - firstDay);
  if (day == 0) return;
  LocalStorage::SetInt(RetentionDay, day);
  logCustomEvent(fmt::format("d{}_retention", day));
  FacebookManager::Instance().logRetentionEvent(day);
}

void LogManager::logPurchaseEvent(float price, const std::string& productId, const std::string& transactionId,
                                  const std::string& purchaseToken, const std::string& currency,
                                  bool backendTellsAttribution) {
  FirebaseManager::Instance().trackPurchaseEvent(productId, price);
  if (!backendTellsAttribution) {
    AdjustManager::LogPurchase(price, currency, productId, transactionId, purchaseToken);
  }
}
