#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

/// A link that the player shows to friends.
struct SharedLink {
  std::string address, title, description, picture;
};
struct ShareEnd {
  bool cancelled = false, failed = false;
  std::string postId{};
};

/// A social network that may cover the game with its own screens. Every answer comes on the main thread, on a later
/// frame.
class SocialService {
 public:
  virtual ~SocialService() = default;
  virtual bool isReady() const = 0;
  /// `covers` hears when one of its screens hides the game, and when it is seen again.
  virtual void start(std::function<void()> done, std::function<void(bool isGameShown)> covers) = 0;
  virtual void activateApp() = 0;
  virtual void logEvent(const std::string& name) = 0;
  virtual void logIn(const std::vector<std::string>& permissions, std::function<void(bool loggedIn)> answer) = 0;
  virtual void share(const SharedLink& link, std::function<void(ShareEnd)> answer) = 0;
};

/// Nobody to log in with or to share with; events become lines in a file of the data folder.
SocialService& socialService();
void useSocialService(std::unique_ptr<SocialService> service);
