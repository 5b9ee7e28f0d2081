/*
 * Draws the icon of the daily bonus from the player's level, the claim state and the server's
 * clock. The events listed here and a timer of one second lead to the same draw, which works
 * everything out afresh, so no state is kept between calls.
 */
#include "home/daily_bonus_entrance.h"

#include "activities/activity_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_keys.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "foundation/ui_util.h"
#include "profile/profile_manager.h"
#include "shop/daily/daily_bonus_controller.h"
#include "ui/widgets/tips.h"

namespace {

int openLevel() { return TableManager::getGameConfig().daily_bonus_unlock; }
int level() { return ProfileManager::Instance().getCurLevel(); }

}  // namespace

void DailyBonusEntrance::start() {
  HomeEntrance::start();
  // The countdown needs a redraw each second, but a hidden icon is spared the work.
  every(this, 1, [this] {
    if (object().isActive()) draw();
  });
}

HomeEntrance::Events DailyBonusEntrance::events() const {
  return {EventKeys::LevelChanged, EventKeys::DailyBonusRefresh, EventKeys::ServerTimeUpdate,
          EventKeys::ActivityIconUpdate};
}

bool DailyBonusEntrance::isLocked() { return level() < openLevel(); }

bool DailyBonusEntrance::isShown() {
  // Without a server time there is nothing to count down from. The icon may come before the bonus
  // opens, and then stands there locked.
  return ServerClock::Instance().now() > 0 && level() >= ActivityManager::getPreShowLevel("daily_bonus", openLevel()) &&
         hasRoomInColumn();
}

void DailyBonusEntrance::draw() {
  bool locked = isLocked(), claimed = ProfileManager::Instance().getIsClaimReward() == 1;
  lockNode->setActive(locked);
  locked ? UIUtil::SetImageGray(*picture) : UIUtil::RecoverGrayImage(*picture);
  markNode->setActive(!locked && !claimed);
  timeNode->setActive(!locked && claimed);
  // The day after the last login day begins here, in milliseconds: day 19999 gives 20000 *
  // 86400000. An hour before that, left is 3600000 and the label gets 3600 seconds; once it has
  // passed, left stays 0.
  const int64_t end = (ProfileManager::Instance().getlastLoginDay() + 1) * TimeUtil::MILLISECS_PER_DAY;
  const int64_t left = std::max<int64_t>(end - ServerClock::Instance().now(), 0);
  timeLabel->setText(TimeUtil::getLetterTime(left / 1000, true));
}

void DailyBonusEntrance::onClick() {
  if (isLocked())
    return TipsController::showBlackTips(LocaleManager::LFormat("unlock_level", openLevel()), object().position());
  DailyBonusController::createAndPopup({});
}
