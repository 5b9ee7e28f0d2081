/*
 * Starts the social service and sends it level milestones, retention days, log-ins and shares.
 * LogLevelReached() turns a milestone into an event name and hands it to LogLevelComplete(), which
 * sends and logs it. The highest milestone sent is kept in LocalStorage, and a share's callback in
 * a member until the service answers.
 */
#include "analytics/facebook_manager.h"

#include <algorithm>

#include "engine/time/clock.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "services/social.h"

void FacebookManager::initFacebookSDK(std::function<void(int)> callback) {
  constexpr int Ready = 1, NotReady = 2;
  auto answer = [callback = std::move(callback)] {
    if (!socialService().isReady()) return callback(NotReady);
    socialService().activateApp();
    callback(Ready);
  };
  if (socialService().isReady()) return answer();
  // Game time stands still, at scale 0, while the service hides the game, and runs at 1 again
  // afterwards.
  socialService().start(answer, [](bool isGameShown) { gameClock().setScale(isGameShown ? 1 : 0); });
}

void FacebookManager::LogLevelReached(int level) {
  constexpr int Milestones[] = {10, 50, 100, 150, 200, 250};
  constexpr const char* Reached = "facebook_reach_level";
  // With 50 stored, another 50 or a 10 sends nothing, while 100 sends "reach_level_0100".
  if (!std::ranges::count(Milestones, level) || level <= LocalStorage::GetInt(Reached)) return;
  LocalStorage::SetInt(Reached, level);
  LogLevelComplete(fmt::format("reach_level_{:04}", level));
}

void FacebookManager::LogLevelComplete(const std::string& eventName) {
  socialService().logEvent(eventName);
  Logging::Log("[FacebookManager] LogLevelComplete : " + eventName);
}

void FacebookManager::logRetentionEvent(int day) {
  socialService().logEvent(fmt::format("fb_mobile_d{}_retention", day));
  socialService().logEvent(fmt::format("d{}_retention", day));
}

void FacebookManager::Login() {
  socialService().logIn({"public_profile", "email", "user_friends"}, [](bool) {});
}

void FacebookManager::shareLink(const std::string& link, const std::string& title, const std::string& description,
                                const std::string& imageLink, std::function<void(std::string)> callback) {
  shareCallbcak = std::move(callback);
  socialService().share({link, title, description, imageLink}, [](const ShareEnd& end) {
    // Taken out before it is called, so a callback that starts another share doesn't lose the new
    // one.
    auto callback = std::exchange(Instance().shareCallbcak, nullptr);
    if (!callback) return;
    if (end.cancelled || end.failed) return callback("cancel");
    callback(end.postId.empty() ? "success" : "failure");
  });
}
