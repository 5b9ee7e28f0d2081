/*
 * Stands in for an attribution service by writing lines into a local file and answering from what
 * this machine knows. Answers and outcomes both go through later(), which puts them on the main
 * queue, so no callback runs inside the call that caused it. An event, a purchase or the end of
 * the first session's delay is first written down and then told to the listener given to start.
 */
#include "services/attribution.h"

#include "engine/ciphers/ciphers.h"
#include "engine/files/files.h"
#include "engine/lifetime/world_value.h"
#include "engine/time/main_queue.h"
#include "services/device_profile.h"
#include "services/report_file.h"

namespace {

class LocalAttribution final : public AttributionService {
 public:
  // Of the listener only told is kept; changed and linked are not called here.
  void start(AttributionListener listener) override { _told = std::move(listener.told); }
  void endFirstSessionDelay() override {
    _file.write({{"session", "begins"}});
    tell({.isSession = true});
  }
  void getId(std::function<void(std::string)> answer) override {
    // Looks in memory, then in the file, then makes a new id and writes it at once, so that the
    // next run finds the same one. A missing or empty file counts as no id.
    if (_id.empty()) {
      std::string file = dataFolder() + "/install.id";
      keepFromOthers(file);
      _id = readFile(file).value_or("");
      if (_id.empty()) _id = makeUuid(), writeFile(file, _id);
    }
    later(std::move(answer), _id);
  }
  void getGoogleAdId(std::function<void(std::string)> answer) override {
    later(std::move(answer), deviceProfile().advertisingId);
  }
  void getIdfa(std::function<void(std::string)> answer) override { later(std::move(answer), std::string()); }
  void getAttribution(std::function<void(std::optional<AttributionRecord>)> answer) override {
    later(std::move(answer), std::optional<AttributionRecord>());
  }
  void trackEvent(const std::string& token) override {
    _file.write({{"event", token}});
    tell({.eventToken = token});
  }
  void trackPurchase(const AttributedPurchase& purchase) override {
    _file.write({{"purchase", purchase.productId},
                 {"event", purchase.token},
                 {"revenue", purchase.revenue},
                 {"currency", purchase.currency}});
    tell({.eventToken = purchase.token});
  }
  void trackSubscription(const AttributedSubscription& subscription) override {
    // Subscriptions and ad revenue are only written down; the listener hears nothing of them.
    _file.write({{"subscription", subscription.productId},
                 {"price", subscription.price},
                 {"currency", subscription.currency},
                 {"purchaseTime", subscription.purchaseTime}});
  }
  void trackAdRevenue(const std::string& source, double revenue, const std::string& currency) override {
    _file.write({{"adRevenue", source}, {"revenue", revenue}, {"currency", currency}});
  }

 private:
  template <class Answer, class Value>
  static void later(Answer answer, Value value) {
    // Holds its own copy of the value, so a change made before the queue runs doesn't reach the
    // answer.
    mainQueue().push([answer = std::move(answer), value = std::move(value)] { answer(value); });
  }
  void tell(AttributionOutcome outcome) {
    outcome.message = "written down";
    // Copied rather than moved, because the next outcome needs it again. Before start, or without
    // a told function, the outcome is dropped while its line in the file remains.
    if (_told) later(_told, std::move(outcome));
  }

  std::string _id;
  std::function<void(const AttributionOutcome&)> _told;
  ReportFile _file{"attribution.log"};
};

ServiceSlot<AttributionService> current(&makeLocal<AttributionService, LocalAttribution>);

}  // namespace

AttributionService& attributionService() { return *current; }
void useAttributionService(std::unique_ptr<AttributionService> service) { current = std::move(service); }
