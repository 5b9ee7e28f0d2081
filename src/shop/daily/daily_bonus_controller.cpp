/*
 * Runs the daily login gift as a cycle of days. Open() reads from the profile whether today is
 * claimed and which day it is, and refresUI() draws the cells from that. A tap goes to onClick(),
 * which claims the gift or closes the page; after the reward popup, tick() marks the cell and
 * closes the page a moment later. _todayClaimed keeps its value from Open(), so onceFlag is what
 * stops a second claim.
 */
#include "shop/daily/daily_bonus_controller.h"

#include "analytics/log_manager.h"
#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "engine/time/timers.h"
#include "foundation/event_manager.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "ui/core/touch_lock.h"
#include "ui/core/ui_manager.h"
#include "ui/widgets/common_reward_controller.h"

// --- a day ---

void DailyBonusItemController::setData(const std::vector<Item>& items, int day, int todayDay, bool todayClaimed) {
  constexpr float Smaller = 0.8f, ItemScale = 1.5f, ItemWidth = 150, CountHeight = -39;
  // Days before today count as claimed, today only once its gift is taken.
  bool isToday = day == todayDay, isClaimed = day < todayDay || (isToday && todayClaimed);
  dayLabel->setText(LocaleManager::LFormat(EnumTextKey::dailybonus_day, day));
  today->setActive(isToday && !isClaimed);
  otherDay->setActive(!today->isActive());
  shadowSprite->setActive(isClaimed);
  effectNode->setActive(isToday && !isClaimed);
  rewardLayer->setLocalScale(!isGreat && items.size() > 1 ? Smaller : 1);
  for (size_t i = 0; i < items.size(); ++i) {
    auto reward = RewardItem2Controller::createRewardItem(*rewardLayer, items[i]);
    if (!reward) continue;
    reward->object().setLocalScale(ItemScale);
    // Centres the row around 0: two items stand at -75 and 75, three at -150, 0 and 150.
    reward->object().setLocalPosition({(float(i) - float(items.size() - 1) / 2) * ItemWidth, 0, 0});
    Object& count = reward->rewardLabel->object();
    count.setLocalPosition({count.localPosition().x, CountHeight, 0});
  }
}

void DailyBonusItemController::tick() {
  today->setActive(false);
  effectNode->setActive(false);
  otherDay->setActive(true);
  shadowSprite->setActive(true);
  // The check mark starts at 2.2 times its size and shrinks into place, like a stamp.
  const Ref<Object> mark(shadowSprite->find("check"));
  if (!mark) return;
  mark->setLocalScale(2.2f);
  scale(mark, 1, 0.25).ease(quadIn);
}

// --- the house with seven windows ---

int DailyBonusController::dayOfCycle(int claimedSoFar, bool claimedToday) {
  // An unclaimed today counts as the next day, and a remainder of 0 means the last one. In a cycle
  // of seven, 6 claimed and today open gives 7; 7 claimed gives 7 if today is among them, else 1.
  int day = (claimedSoFar + (claimedToday ? 0 : 1)) % Days;
  return day == 0 ? Days : day;
}

void DailyBonusController::createAndPopup(std::function<void()> callback) {
  UIManager::Instance()->OpenPopup<DailyBonusController>(
      [&](DailyBonusController& popup) { popup.setCloseCallback(std::move(callback)); });
}

void DailyBonusController::Open() {
  UIPopupBase::Open();
  const ProfileManager& profile = ProfileManager::Instance();
  _todayClaimed = profile.getIsClaimReward() == 1;
  _dayCount = dayOfCycle(profile.getContinuedLoginDay(), _todayClaimed);
  // The page can't be dismissed while the gift is still there to take.
  logicCanCloseFlag = _todayClaimed;
  LogManager::Instance().logDailyBonusShow(_dayCount, "");
  refresUI();
}

void DailyBonusController::refresUI() {
  for (int day = 1; day <= int(dailyBonusItemControllers.size()); ++day) {
    const TableDailyBonusItem* row = TableManager::getTableDailyBonusItem(day);
    auto& cell = dailyBonusItemControllers[size_t(day - 1)];
    // A day without a table row still gets its cell, only without rewards.
    cell->setData(row ? row->rewards : std::vector<Item>(), day, _dayCount, _todayClaimed);
    if (day == _dayCount) lightImage->setPosition(cell->object().position());
  }
  lightImage->setActive(!_todayClaimed);
  if (_dayCount == Days) lightImage->setLocalScale(1.2f);
  tipLabel->setText(LocaleManager::L(_todayClaimed ? EnumTextKey::tap_to_close : EnumTextKey::dailybonus_tap));
  hero->trigger(_todayClaimed ? "sleep" : "wait");
  node_time->setActive(_todayClaimed);
  // The countdown to the next gift is needed only once today's is taken.
  if (!_todayClaimed) return;
  auto showTime = [this, end = TimeUtil::getTomorrowTimestamp(ServerClock::Instance().now())] {
    // The end is fixed when the page is drawn; past midnight the text stays at zero instead of
    // going negative. Times are in milliseconds, hence the division below.
    const int64_t left = std::max<int64_t>(end - ServerClock::Instance().now(), 0);
    text_time->setText(TimeUtil::getLetterTime(left / 1000, true));
  };
  showTime();
  every(this, 1, showTime);
}

void DailyBonusController::onClick() {
  const TableDailyBonusItem* row = TableManager::getTableDailyBonusItem(_dayCount);
  // Without a table row there is nothing to give, so the tap closes the page rather than leaving
  // the player stuck.
  if (_todayClaimed || !row) return Close();
  // Further taps while the reward popup is opening do nothing.
  if (!std::exchange(onceFlag, true)) claim(row->rewards);
}

/// The day is done, which is seen before the page goes.
void DailyBonusController::tick() {
  constexpr double Seen = 0.7;
  dailyBonusItemControllers[size_t(_dayCount - 1)]->tick();
  lightImage->setActive(false);
  // The callback holds the lock, so touches stay locked until it has run and been dropped.
  after(this, Seen, [this, lock = std::make_shared<TouchLock>()] { Close(); });
}

/// The gift is owed and the day is marked in one write: a new day that begins meanwhile, or the end of the game,
/// neither takes one away nor gives one twice.
void DailyBonusController::claim(const std::vector<Item>& rewards) {
  ProfileManager& profile = ProfileManager::Instance();
  // The number given here is the day of the cycle, while the profile's count below keeps growing
  // past it.
  auto owed = std::make_shared<OwedReward>(rewards, "daily_bonus", std::to_string(_dayCount), true);
  profile.setContinuedLoginDay(profile.getContinuedLoginDay() + 1);
  profile.setIsClaimReward(1);
  hero->trigger("glad");
  tipLabel->object().setActive(false);
  CommonRewardController::createAndPopup(std::move(owed),
                                         [self = Ref(this)] {
                                           // Sent even if this page is gone by then; only the
                                           // cell's mark needs the page, hence the check of self.
                                           EventManager::Instance().TriggerEvent(EventKeys::DailyBonusRefresh);
                                           if (self) self->tick();
                                         },
                                         {});
}
