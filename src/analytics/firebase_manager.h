#pragma once

#include <vector>

#include "analytics/log_event.h"
#include "engine/object/event.h"
#include "foundation/singleton.h"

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
  void LogError(const std::string& errorType, const std::string& errorMessage, const std::string& customKey);

 private:
  struct cacheEvent {
    std::string event_name;
    AnalyticsParameters parameters;
  };
  void begin();

  bool _firebaseInitialized = false;
  std::vector<cacheEvent> cacheEventList;
};
