/*
 * Fills the place of a messaging service where nobody sends: the callback given to start is
 * dropped uncalled, and subscribe refuses whatever the topic.
 */
#include "services/messaging.h"

#include "engine/lifetime/world_value.h"

namespace {

class NoMessages final : public MessagingService {
 public:
  void start(std::function<void(const std::string&)>) override {}
  bool subscribe(const std::string&) override { return false; }
};

ServiceSlot<MessagingService> current(&makeLocal<MessagingService, NoMessages>);

}  // namespace

MessagingService& messagingService() { return *current; }
void useMessagingService(std::unique_ptr<MessagingService> service) { current = std::move(service); }
