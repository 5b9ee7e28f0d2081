#include "activities/activity_manager.h"
#include "home/home_queues.h"

namespace {

void checkActivityExpired(HomeQueues::Next next) {
  ActivityManager::Instance().checkActivityExpired();
  next();
}

}  // namespace

/// What stands behind each name in the queues. A feature adds its line, and calls what its own room offers.
std::map<std::string, HomeQueues::Check, std::less<>>& HomeQueues::checks() {
  static std::map<std::string, Check, std::less<>> checks{
      {"checkActivityExpired", checkActivityExpired},
      {"checkActivityExpiredOnReturnHome", checkActivityExpired},
  };
  return checks;
}
