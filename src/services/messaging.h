#pragma once

#include <functional>
#include <memory>
#include <string>

/// Messages from the maker, which reach players also when they don't play.
class MessagingService {
 public:
  virtual ~MessagingService() = default;
  /// `reachable`: with the token by which this device is reached, on the main thread, as often as it changes.
  virtual void start(std::function<void(const std::string& token)> reachable) = 0;
  virtual bool subscribe(const std::string& topic) = 0;  ///< false: nobody has taken it
};

/// There is nobody who sends: no token ever comes, and no topic is taken.
MessagingService& messagingService();
void useMessagingService(std::unique_ptr<MessagingService> service);
