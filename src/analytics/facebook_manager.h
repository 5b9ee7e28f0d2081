#pragma once

#include <functional>
#include <string>

#include "foundation/singleton.h"

/// Tells the social network how far its players come.
class FacebookManager : public Singleton<FacebookManager> {
 public:
  /// Calls back with 1 when the service is ready, and with 2 when it can't be had.
  void initFacebookSDK(std::function<void(int)> callback);
  void LogLevelReached(int level);  ///< at milestones, each once
  void logRetentionEvent(int day);
  void LogLevelComplete(const std::string& eventName);

  void Login();

  // --- not called by this game, but open to whoever builds on it ---
  /// Calls back with "success", "failure" or "cancel".
  void shareLink(const std::string& link, const std::string& title, const std::string& description,
                 const std::string& imageLink, std::function<void(std::string)> callback);

 private:
  std::function<void(std::string)> shareCallbcak;
};
