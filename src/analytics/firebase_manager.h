#pragma once

#include <deque>

#include "analytics/log_event.h"
#include "engine/object/event.h"
#include "foundation/singleton.h"
#include "services/remote_configuration.h"

/// The one door to the analytics service. What is reported before the service is ready waits, in order.
class FirebaseManager : public Singleton<FirebaseManager> {
 public:
  void Init();
  bool Initialized() const { return _firebaseInitialized; }
  Event<> OnInitialized;

  void trackEvent(const std::string& eventName, LogEvent& logEvent);
  void trackPurchaseEvent(const std::string& productId, float price);
  void setUserProperty(const std::string& name, const std::string& value);
  void updateIapInfo();
  void setABTestGroup(int groupVer, const std::string& group);
  void LogError(const std::string& errorType, const std::string& errorMessage, const std::string& customKey);

  std::string fcmToken;  ///< by which this device is reached; empty where nobody can

  // --- remote settings: applied from the store at the start, and again with each fetch ---
  void initRemoteConfigFromLocal();
  void fetchRemoteConfigFromServer();
  static std::string ConvertToSaveKey(const std::string& key);
  /// A value that can't be used is logged, and the old one stays.
  void setRemoteConfigValue(const std::string& key, int value, bool fromServer);
  void SetRemoteConfigValue(const std::string& key, const std::string& value, bool fromServer);
  void saveRemoteConfigToLocal();

  // --- not called by this game, but open to whoever builds on it ---
  void updateSubscriptionInfo(int state);
  /// Adds up what single ads earn, and reports each whole cent.
  void LogAdRevenue(const std::string& adUnitId, const std::string& networkName, const std::string& adFormat,
                    double revenue);
  /// Messages about a topic reach this player from now on. `cacheKey`: where the topic is kept.
  void subscribeTopic(const std::string& topic, const std::string& cacheKey);

 private:
  struct cacheEvent {
    std::string event_name;
    AnalyticsParameters parameters;
  };
  void begin();
  void fetchComplete(const RemoteValues& values);

  bool _firebaseInitialized = false;
  std::deque<cacheEvent> cacheEventList;
  Json _cacheRemoteConfig;
};
