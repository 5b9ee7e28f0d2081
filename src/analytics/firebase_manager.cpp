/*
 * Passes events, user properties and errors to the analytics service, depending on whether that
 * has started. Init() asks it to start; begin() then opens the session, sets the user's
 * properties, sends the events that waited, fetches the remote settings and tells OnInitialized.
 * Until then trackEvent() keeps events in cacheEventList, while properties, purchases and errors
 * are dropped. The flag _firebaseInitialized parts the two phases and is not set back here.
 */
#include "analytics/firebase_manager.h"

#include "analytics/log_manager.h"
#include "engine/data/json.h"
#include "engine/format/format.h"
#include "engine/frame/frame.h"
#include "foundation/config.h"
#include "foundation/device_helper.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "services/messaging.h"

void FirebaseManager::Init() {
  analyticsService().start([](bool available) {
    if (available) return Instance().begin();
    Logging::LogError("[FirebaseManager] Could not resolve all Firebase dependencies: UnavailableOther");
  });
}

void FirebaseManager::begin() {
  // Set first, because setUserProperty() drops whatever comes while it is false. It also turns a
  // second call away.
  if (std::exchange(_firebaseInitialized, true)) return;
  constexpr int SecondsAway = 5;
  constexpr const char* Edition = "release";
  ProfileManager& profile = ProfileManager::Instance();
  const std::string& created = profile.getCreateTime();
  const std::string device = DeviceHelper::Instance()->GetUDID();
  analyticsService().beginSession(device, Edition, SecondsAway);
  setUserProperty("uid", device);
  setUserProperty("create_time", created);
  setUserProperty("create_day", std::to_string(profile.getCreateDay()));
  // The stored time is in milliseconds and calendarTime() takes seconds: 1700049600000 becomes
  // 1700049600.
  setUserProperty("create_date", format("{0:yyyyMMdd}", calendarTime(toInteger(created) / 1000)));
  setUserProperty("res_ver", std::to_string(Config::AppVersion));
  setUserProperty("edition", Edition);
  updateIapInfo();
  setUserProperty("country", DeviceHelper::GetRegion());
  setUserProperty("born_days", std::to_string(LogManager::profileAgeMilliseconds() / TimeUtil::MILLISECS_PER_DAY));
  setUserProperty("max_frame_rate", std::to_string(frameLimit()));

  messagingService().start([](const std::string& token) { Instance().fcmToken = token; });
  // The events that waited go out in their old order, after the properties above are set. The list
  // is swapped for an empty one, which leaves nothing to be sent twice.
  for (const cacheEvent& event : std::exchange(cacheEventList, {}))
    analyticsService().logEvent(event.event_name, event.parameters);
  LogManager::Instance().logUserState();
  fetchRemoteConfigFromServer();
  // Told last, so listeners find the session open and the waiting events sent.
  OnInitialized();
}

void FirebaseManager::trackEvent(const std::string& eventName, LogEvent& logEvent) {
  AnalyticsParameters parameters = logEvent.toFirebaseParameters();
  if (_firebaseInitialized) return analyticsService().logEvent(eventName, parameters);
  constexpr size_t Most = 1000;  // a service that never starts must not fill the memory
  // The oldest gives way: the 1001st event pushes out the first.
  if (cacheEventList.size() == Most) cacheEventList.pop_front();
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

void FirebaseManager::updateSubscriptionInfo(int state) {
  setUserProperty("subscription", state == 1 ? "freevip" : state == 2 ? "vip" : "none");
}

void FirebaseManager::setABTestGroup(int groupVer, const std::string& group) {
  setUserProperty(fmt::format("g{}", groupVer), group);
}

void FirebaseManager::LogAdRevenue(const std::string& adUnitId, const std::string& networkName,
                                   const std::string& adFormat, double revenue) {
  constexpr const char* Total = "TaichiTroasCache";
  constexpr float Reported = 0.01f;
  const AnalyticsParameters parameters{{"ad_platform", "AppLovin"}, {"ad_source", networkName},
                                       {"ad_unit_name", adUnitId},  {"ad_format", adFormat},
                                       {"value", revenue},          {"currency", "USD"}};
  for (const char* name : {"ad_impression", "Ad_Impression_Revenue"}) analyticsService().logEvent(name, parameters);
  // The sum is kept between runs. With 0.004 stored, a revenue of 0.007 makes 0.011, which is
  // reported whole, and the sum starts again at 0. A revenue of 0.003 makes 0.007, which is just
  // stored.
  float total = float(LocalStorage::GetFloat(Total) + revenue);
  if (total >= Reported) {
    analyticsService().logEvent("Total_Ads_Revenue_001", {{"value", double(total)}, {"currency", "USD"}});
    total = 0;
  }
  LocalStorage::SetFloat(Total, total);
}

void FirebaseManager::LogError(const std::string& errorType, const std::string& errorMessage,
                               const std::string& customKey) {
  if (!_firebaseInitialized) return;
  analyticsService().logEvent(errorType, {});
  auto isAbout = [&](const char* what) { return errorType.find(what) != errorType.npos; };
  // The order decides: a type that contains both words counts as RemovedScrewException.
  const char* kind = isAbout("RemovedScrew") ? "RemovedScrewException"
                     : isAbout("ScrewColor") ? "ScrewColorException"
                                             : "CustomGameException";
  analyticsService().reportError(kind, errorType, errorMessage, customKey);
}

void FirebaseManager::subscribeTopic(const std::string& topic, const std::string& cacheKey) {
  // A topic that is already kept under the key is not subscribed to again.
  if (!_firebaseInitialized || LocalStorage::GetString(cacheKey) == topic) return;
  // Stored only after the service has agreed, so a refusal leaves the key as it was and the next
  // call tries again.
  if (messagingService().subscribe(topic)) LocalStorage::SetString(cacheKey, topic);
}
