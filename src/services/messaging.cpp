#include "services/messaging.h"

namespace {

class NoMessages final : public MessagingService {
 public:
  void start(std::function<void(const std::string&)>) override {}
  bool subscribe(const std::string&) override { return false; }
};

std::unique_ptr<MessagingService>& current() {
  static std::unique_ptr<MessagingService> service = makeLocalMessaging();
  return service;
}

}  // namespace

std::unique_ptr<MessagingService> makeLocalMessaging() { return std::make_unique<NoMessages>(); }
MessagingService& messagingService() { return *current(); }
void useMessagingService(std::unique_ptr<MessagingService> service) { current() = std::move(service); }
