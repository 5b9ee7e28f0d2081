#include "services/attribution.h"

#include "engine/ciphers/ciphers.h"
#include "engine/files/files.h"
#include "engine/time/main_queue.h"
#include "services/device_profile.h"

namespace {

class LocalAttribution final : public AttributionService {
 public:
  void getId(std::function<void(std::string)> answer) override {
    if (_id.empty()) {
      std::string file = dataFolder() + "/install.id";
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

 private:
  template <class Answer, class Value>
  static void later(Answer answer, Value value) {
    mainQueue().push([answer = std::move(answer), value = std::move(value)] { answer(value); });
  }
  std::string _id;
};

std::unique_ptr<AttributionService>& current() {
  static std::unique_ptr<AttributionService> service = makeLocalAttribution();
  return service;
}

}  // namespace

std::unique_ptr<AttributionService> makeLocalAttribution() { return std::make_unique<LocalAttribution>(); }
AttributionService& attributionService() { return *current(); }
void useAttributionService(std::unique_ptr<AttributionService> service) { current() = std::move(service); }
