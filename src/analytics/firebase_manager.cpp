#include "analytics/firebase_manager.h"

#include "analytics/log_manager.h"
#include "engine/data/json.h"
#include "engine/format/format.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"

void FirebaseManager::Init() {
  analyticsService().start([](bool available) {
    if (available) return Instance().begin();
    Logging::LogError("[FirebaseManager] Could not resolve all Firebase dependencies: UnavailableOther");
  });
}

void FirebaseManager::begin() {
  if (std::exchange(_firebaseInitialized, true)) return;
  ProfileManager& profile = ProfileManager::Instance();
  const std::string& created = profile.getCreateTime();
  setUserProperty("uid", DeviceHelper::Instance()->GetUDID());
  setUserProperty("create_time", created);
  setUserProperty("create_day", std::to_string(profile.getCreateDay()));
  setUserProperty("create_date", format("{0:yyyyMMdd}", calendarTime(toInteger(created) / 1000)));
  setUserProperty("res_ver", std::to_string(Config::AppVersion));
  setUserProperty("edition", "release");
  updateIapInfo();
  setUserProperty("country", DeviceHelper::GetRegion());
  setUserProperty("born_days", std::to_string(LogManager::profileAgeMilliseconds() / TimeUtil::MILLISECS_PER_DAY));
  setUserProperty("max_frame_rate", std::to_string(frameLimit()));

  for (const cacheEvent& event : std::exchange(cacheEventList, {}))
    analyticsService().logEvent(event.event_name, event.parameters);
  LogManager::Instance().logUserState();
  OnInitialized();
}

void FirebaseManager::trackEvent(const std::string& eventName, LogEvent& logEvent) {
  AnalyticsParameters parameters = logEvent.toFirebaseParameters();
  if (_firebaseInitialized) return analyticsService().logEvent(eventName, parameters);
  cacheEventList.push_back({eventName, std::move(parameters)});
}

void FirebaseManager::trackPurchaseEvent(const std::string& productId, float price) {
  if (!_firebaseInitialized) return;
  analyticsService().logEvent("InAppPurchase",
                              {{"currency", std::string("USD")}, {"value", double(price)}, {"product_id", productId}});
}

void FirebaseManager::setUserProperty(const std::string& name, const std::string& value) {
  if (_firebaseInitialized) analyticsService().setUserProperty(name, value);
}

void FirebaseManager::updateIapInfo() {
  setUserProperty("iapCount", std::to_string(ProfileManager::Instance().getIapCount()));
  setUserProperty("iapTotal", std::to_string(ProfileManager::Instance().getIapTotal()));
}

void FirebaseManager::LogError(const std::string& errorType, const std::string& errorMessage,
                               const std::string& customKey) {
  if (!_firebaseInitialized) return;
  analyticsService().logEvent(errorType, {});
  analyticsService().reportError(errorType, errorMessage, customKey);
}
