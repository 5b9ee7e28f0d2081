/*
 * Moves the game clock to chosen moments and checks what a new day brings: timed events, the
 * ranking, and the daily gifts and limits. The fixture starts at noon on a fixed Monday, at level
 * 60. In the longest test `takeAll` uses up five daily things, the clock goes to just before
 * midnight, one place after another lives through the turn of the day, and `given` counts what has
 * come back. After that, restarts and a clock that goes back and forth must give nothing more.
 */
#include "activities/activity_manager.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "ads/ad_manager.h"
#include "foundation/time_util.h"
#include "mortal_world.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "shop/daily/daily_reward_controller.h"
#include "shop/daily/daily_wheel_controller.h"

/// A player at midnight.
class Days : public MortalWorld {
 protected:
  // Day 0 of the epoch was a Thursday, so day 4 was a Monday, and so is day 20829, as 20829 - 4 =
  // 2975 * 7.
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Monday = 20829 * Day;

  void SetUp() override {
    MortalWorld::SetUp();
    startAgainAt(Monday + Day / 2);
    atLevel(60);
    ActivityManager::Instance().checkActivityExpired();  // as after a won level
  }
  static void takeAll() {
    player().setDailyWheelAdTimes(5), player().setDailyRewardAdTimes(4);
    player().setAdsPopTimes(3), player().setIsClaimReward(1);
    LocalStorage::SetInt("todayWatchInterCount", 2);
  }
  /// Of the five things that `takeAll` has taken, how many are there again.
  static int given() {
    // Each comparison adds 0 or 1. `takeAll` leaves no counter at zero, so the sum is 0 right
    // after it and 5 once all are reset.
    return (player().getDailyWheelAdTimes() == 0) + (player().getDailyRewardAdTimes() == 0) +
           (player().getAdsPopTimes() == 0) + (player().getIsClaimReward() == 0) +
           (LocalStorage::GetInt("todayWatchInterCount") == 0);
  }
  static int daysInARow() { return WeeklyQuestActivity::getCurrent()->record()->consecutiveLoginDay; }
  /// Seconds before midnight.
  static void waitForTheEvening(double seconds) {
    const int64_t now = gameClock().utcMilliseconds();
    // At noon 43200 seconds are left, so for 5 the clock skips 43195. More seconds than the day
    // has left would make the skip negative.
    gameClock().skip(double(TimeUtil::getTomorrowTimestamp(now) - now) / 1000 - seconds);
  }
  static void leaveLevel() {
    PauseController::createAndPopup("game", {});
    ASSERT_TRUE(press("BasePopup/answers/home"));
    while (on<QuitConfirmController>()) ASSERT_TRUE(press("BasePopup/answers/yes"));
  }
};

/// Many machines with an empty battery wake up in 1970.
TEST_F(Days, AllEventsComeAsSoonAsTheClockIsRight) {
  auto open = [] {
    EXPECT_TRUE(isBackHome());
    ActivityManager::Instance().checkActivityExpired();
    std::set<int> types;
    for (const ActivityBase* event : ActivityManager::Instance().getActivityMap()) {
      if (event->isOpen()) types.insert(event->getActivityType());
    }
    return types;
  };
  const std::set<int> wanted = open();
  EXPECT_TRUE(wanted.contains(ActivityType::Merge));
  startAgainAt(Day);
  EXPECT_NE(open(), wanted);
  // No restart here: the running game itself has to notice that the clock has jumped from 1970 to
  // ten minutes after the first look.
  gameClock().setUtcMilliseconds(Monday + Day / 2 + 600000);
  EXPECT_EQ(open(), wanted);
}

TEST_F(Days, EachHasItsRanking) {
  ASSERT_TRUE(isBackHome(60));
  player().updateRankInfo({{"globalRankList", {{{"p", "a"}, {"r", 1}}}}});
  waitForTheEvening(1);
  runFor(3);
  EXPECT_GT(player().getGlobalRank().size(), 1u);
}

TEST_F(Days, ANewDayBeginsOnceWhereverThePlayerIs) {
  const std::pair<const char*, std::function<void()>> places[] = {
      {"at home", [] { runFor(10); }},
      {"in bed, with the game open",
       [] {
         suspend(), step(2);
         gameClock().skip(8 * 3600);
         resume(), step(2);
       }},
      {"in a level",
       [] {
         tap(&home().homeButton->object());
         ASSERT_TRUE(until(inLevel));
         runFor(5);
         leaveLevel();
       }},
      {"in the shop",
       [] {
         home().onClickShop();
         runFor(10);
         home().onClickMain();
       }},
      {"at the wheel",
       [] {
         DailyWheelController::createAndPopup({});
         runFor(10);
         onTop()->Close();
       }},
      {"in an ad",
       [] {
         player().setDailyRewardAdTimes(3);
         DailyRewardController::createAndPopup();
         runFor(4.5);
         // About half a second is left before midnight, so the day turns during the five seconds
         // after this press.
         UIManager::Instance()->FindUI<DailyRewardController>()->onClickAd();
         runFor(5);
         isBackHome();
       }},
      {"away",
       [this] {
         quitNow();
         gameClock().skip(3600);
         start();
       }},
      {"in a game that is killed",
       [this] {
         // Six seconds carry the clock over midnight without a step in between, so the day turns
         // before the running game gets a frame to notice it.
         gameClock().skip(6);
         killNow();
       }},
  };
  int64_t noon = Monday + Day / 2;
  for (const auto& [place, beAt] : places) {
    SCOPED_TRACE(place);
    startAgainAt(noon += 8 * Day);  // with a new weekly quest
    ASSERT_TRUE(isBackHome(60));
    EXPECT_EQ(daysInARow(), 1);
    takeAll();
    waitForTheEvening(5);
    step();
    EXPECT_EQ(given(), 0);
    beAt();
    ASSERT_TRUE(isBackHome(60));
    EXPECT_EQ(given(), 5);
    EXPECT_EQ(daysInARow(), 2);
    takeAll();

    controller().onHome(false);
    ASSERT_TRUE(isBackHome(60));
    startAgain();
    ASSERT_TRUE(isBackHome(60));
    // Yesterday, then today once more: a day that was already begun must not count as new when the
    // clock returns to it.
    startAgainAt(gameClock().utcMilliseconds() - Day);
    ASSERT_TRUE(isBackHome(60));
    startAgainAt(gameClock().utcMilliseconds() + Day);
    ASSERT_TRUE(isBackHome(60));
    EXPECT_EQ(given(), 0) << "only once";
    EXPECT_EQ(daysInARow(), 2);
  }
}
