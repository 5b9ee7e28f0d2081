#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

/// Which advertisement brought this player.
struct AttributionRecord {
  std::string trackerName, network, campaign;
  std::string trackerToken{}, adgroup{}, creative{}, clickLabel{}, costType{}, costCurrency{}, installReferrer{};
  std::optional<double> costAmount{};
};

/// Something bought, as the service checks and counts it.
struct AttributedPurchase {
  std::string token;  ///< of the event
  double revenue = 0;
  std::string currency, productId, purchaseToken;
};
struct AttributedSubscription {
  std::string price, currency, productId, orderId, signature, purchaseToken, purchaseTime;
};

/// What became of an event that the service was told, or of a session.
struct AttributionOutcome {
  bool isSession = false, hasFailed = false, willRetry = false;
  std::string message{}, timestamp{}, id{}, eventToken{}, callbackId{}, response{};
};

/// Who hears from the service, on any thread.
struct AttributionListener {
  std::function<void(const AttributionRecord&)> changed;  ///< where the install came from is known better now
  std::function<void(const AttributionOutcome&)> told;
  std::function<void(const std::string& address)> linked;  ///< what the player had wanted to see before he installed
};

/// Tells where an install came from, and hears what the player was worth. Every answer comes later, on any thread,
/// once.
class AttributionService {
 public:
  virtual ~AttributionService() = default;
  /// The first session is held back until its delay ends.
  virtual void start(AttributionListener listener) = 0;
  virtual void endFirstSessionDelay() = 0;
  virtual void getId(std::function<void(std::string)> answer) = 0;  ///< empty while there is none yet
  virtual void getGoogleAdId(std::function<void(std::string)> answer) = 0;
  virtual void getIdfa(std::function<void(std::string)> answer) = 0;
  virtual void getAttribution(std::function<void(std::optional<AttributionRecord>)> answer) = 0;
  virtual void trackEvent(const std::string& token) = 0;
  virtual void trackPurchase(const AttributedPurchase& purchase) = 0;
  virtual void trackSubscription(const AttributedSubscription& subscription) = 0;
  virtual void trackAdRevenue(const std::string& source, double revenue, const std::string& currency) = 0;
};

/// One random id for each install, kept in the data folder, and no record: nothing brought this player. What is tracked
/// becomes lines in a file there.
AttributionService& attributionService();
void useAttributionService(std::unique_ptr<AttributionService> service);
