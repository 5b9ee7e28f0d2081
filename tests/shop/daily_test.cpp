/*
 * Checks the wheel's motion by itself and then, in the running game, the login bonus, the gifts
 * for ads and the daily wheel. The tests of the login bonus cut the network first, so that the
 * server's time comes from `serverSays` or from a direct set of `ServerClock`, while `gameClock`
 * stands for the device. Most of them then wait for a popup, tap it, let the reward popup close
 * and compare the purse with the one noted before. Restarts in the middle of a payment show
 * whether a prize was booked before its animation had ended.
 */
#include <cmath>

#include "ads/ad_manager.h"
#include "assets/locale_manager.h"
#include "engine/http/http.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "home/daily_bonus_entrance.h"
#include "server_calls/http_manager.h"
#include "services/server_messages/game_server_settings.h"
#include "shapes.h"
#include "shop/daily/daily_bonus_controller.h"
#include "shop/daily/daily_bonus_reward_controller.h"
#include "shop/daily/daily_reward_controller.h"
#include "shop/daily/daily_wheel_controller.h"
#include "shop/shop_world.h"
#include "ui/widgets/common_reward_controller.h"
#include "ui/widgets/time_left.h"
#include "ui/widgets/tips.h"

namespace {

// The angle and 45 degrees for each sector must add up to whole turns. Sector 2 therefore ends at
// 270 or at -90, since 270 + 90 = 360 and -90 + 90 = 0, and `fmod` gives 0 for both.
TEST(WheelMotion, EndsOnItsSectorAtAnyFrameRate) {
  for (double frames : {10, 24, 30, 60, 144}) {
    for (int sector = 0; sector < WheelMotion::gridCount; ++sector) {
      WheelMotion wheel;
      for (int i = 0; i < 7 * sector; ++i) wheel.step(1 / frames);  // it never starts from the same place
      wheel.start(0.5);
      double seconds = 0;
      bool over = false;
      // `stopAt` is called once, on the first frame at or after 0.6 seconds: `std::exchange`
      // returns the old `told` and sets it in the same breath. The bound of 20 seconds ends the
      // loop for a wheel that does not stop, and the expectations below then fail instead of
      // hanging.
      for (bool told = false; !over && seconds < 20; seconds += 1 / frames) {
        if (seconds >= 0.6 && !std::exchange(told, true)) wheel.stopAt(sector);
        over = wheel.step(1 / frames);
      }
      EXPECT_TRUE(over);
      EXPECT_LT(seconds, 8) << "nobody waits that long";
      EXPECT_FLOAT_EQ(std::fmod(wheel.angle() + 45 * float(sector), 360.0f), 0) << sector << " at " << frames;
    }
  }
}

class Daily : public ShopWorld {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  /// Nobody but `serverSays` tells the time.
  void leaveServerToTest() {
    // With the flag at 0 the gift of the day counts as not yet taken, whatever an earlier part of
    // the test has left behind.
    deviceProfile().network = false;
    LocalStorage::SetInt("isClaimReward", 0);
  }
  /// The server's time arrives a moment after the game has begun.
  static void serverSays(int64_t time) {
    gameServerSettings().address = "http://127.0.0.1:1/";  // the real one would answer, too
    step(5);
    // The clock is set first, since the bonus is then worked out anew from it and the listeners of
    // the event read it. Triggering the event before would show them the old time.
    ServerClock::Instance().set(time);
    ProfileManager::Instance().initDailyBouns();
    EventManager::Instance().TriggerEvent(EventKeys::ServerTimeUpdate);
  }
  static constexpr glm::vec2 Middle{360, 640};
  template <class T>
  static bool isOpen() {
    return UIManager::Instance()->ExistsUI<T>();
  }
  /// Takes what a reward popup shows.
  static void take() {
    // A failed ASSERT leaves this helper alone and not the test that called it, so the test goes
    // on to its own expectations.
    ASSERT_TRUE(until([] { return isOpen<CommonRewardController>(); }, 3));
    runFor(1);
    tap(Middle);
    ASSERT_TRUE(until([] { return !isOpen<CommonRewardController>(); }, 6));
  }
};

TEST_F(Daily, AGiftComesWhenTheNetworkIsBack) {
  leaveServerToTest();
  atLevel(8);
  startAgain();
  const std::string server = std::exchange(gameServerSettings().address, "http://127.0.0.1:1/");
  // Waiting for an empty request list alone could succeed between two attempts. More than three
  // tries must have been made as well.
  ASSERT_TRUE(until([] { return countOpenRequests() == 0 && HttpManager::tryCount > 3; }, 1000)) << "it gives up";
  ASSERT_TRUE(isBackHome());
  logged();
  deviceProfile().network = true;
  gameServerSettings().address = server;
  // The queue of the home screen runs twice. The first run happens while the clock has no time
  // yet, the second once `now()` is above 0, and only after that one is the bonus expected.
  home().queues.run(HomeQueues::Kind::ReturnHome);
  ASSERT_TRUE(until([] { return ServerClock::Instance().now() > 0; }, 1000));
  home().queues.run(HomeQueues::Kind::ReturnHome);
  EXPECT_TRUE(comesUp<DailyBonusController>());
}

TEST_F(Daily, AWeekOfGiftsComesByTheServersDays) {
  leaveServerToTest();
  atLevel(8);
  step(5);
  // Read once before the loop, because the device's clock is moved on by three days at the end of
  // each visit. The server's days are counted from this fixed value and stay clear of that.
  int64_t today = gameClock().utcMilliseconds();
  // The server's day of each visit: a gap moves the gifts back, and loses none.
  const int visits[] = {0, 1, 2, 5, 6, 7, 8, 9};
  for (int i = 0; i < int(std::size(visits)); ++i) {
    SCOPED_TRACE(i);
    startAgain();
    serverSays(today + visits[i] * Day);
    ASSERT_TRUE(comesUp<DailyBonusController>()) << "it opens by itself";
    // The gift follows the number of visits and not the date. The visit with `i` = 3 falls on day
    // 5, after two missed days, and still brings gift 4; the one with `i` = 7 falls on day 9 and
    // starts over with gift 1.
    const std::vector<Item>& gift = TableManager::getTableDailyBonusItem(i % 7 + 1)->rewards;
    Purse before = purse();
    tap(Middle);
    take();
    runFor(1);
    Purse after = before + gift;
    // Unlimited energy runs out while the popups play, so it is compared within 10 seconds. Its
    // value is then copied over, and the exact comparison below covers the rest of the purse.
    EXPECT_NEAR(purse().energySeconds, after.energySeconds, 10);
    after.energySeconds = purse().energySeconds;
    EXPECT_EQ(purse(), after);
    EXPECT_FALSE(isOpen<DailyBonusController>());
    gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + 3 * Day);  // the device's clock says what it likes
    DailyBonusController::createAndPopup({});
    runFor(1);
    // The purse is read again after the page has opened, so that the tap is the one thing between
    // the two values.
    before = purse();
    tap(Middle);
    runFor(1);
    EXPECT_EQ(purse().coins, before.coins) << "only once a day";
  }
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST_F(Daily, WhenItsLockedIconOpensCanBeReadOnAnyScreen) {
  for (glm::ivec2 shape : {Phone, TallPhone, Tablet}) {
    SCOPED_TRACE(shape.y);
    holdDevice(shape);
    // The game starts again once the shape has changed, so that the home screen is laid out for
    // it.
    startAgain();
    atLevel(5);
    runFor(2);
    ASSERT_TRUE(tap(Ref(&home().object().getBelow<DailyBonusEntrance>()->object())));
    runFor(1.2);
    auto tip = UIManager::Instance()->FindUI<TipsController>(true);
    ASSERT_TRUE(tip);
    // Positions count from the middle of the canvas, so its upper edge lies at half the height,
    // less the safe area. With a height of 1280 and no inset the edge is at 640, and the tip has
    // to stay below 590.
    const float edge = (0.5f - deviceProfile().safeArea.w) * Canvas::height();
    EXPECT_LT(tip->object().position().y / Canvas::worldScale(), edge - 50);
  }
}

TEST_F(Daily, TheGiftOfANewDayIsThereAtMidnight) {
  leaveServerToTest();
  atLevel(8);
  step(5);
  const int64_t today = gameClock().utcMilliseconds();
  serverSays(today);
  ASSERT_TRUE(comesUp<DailyBonusController>());
  tap(Middle);
  take();
  auto icon = home().object().getBelow<DailyBonusEntrance>();
  // The clock starts 2.5 seconds before midnight. After two seconds half a second is left, which
  // the label shows as zero while the countdown is still visible; two seconds later it is 1.5
  // seconds past midnight and the mark has to be there.
  ServerClock::Instance().set(TimeUtil::getTomorrowTimestamp(today) - 2500);
  runFor(2);
  EXPECT_EQ(icon->timeLabel->text(), TimeUtil::getLetterTime(0, true));
  EXPECT_TRUE(icon->timeNode->isActive());
  runFor(2);
  EXPECT_TRUE(icon->markNode->isActive());
}

TEST_F(Daily, WhoWaitsOnItsPageForTheNextGiftIsNotSentToTheDayAfter) {
  leaveServerToTest();
  atLevel(8);
  serverSays(gameClock().utcMilliseconds());
  ASSERT_TRUE(comesUp<DailyBonusController>());
  tap(Middle);
  take();
  DailyBonusController::createAndPopup({});
  // The clock passes midnight without the event that `serverSays` would send, so the page has no
  // word of a new day. Its label has to stay at zero and not begin to count almost 24 hours to the
  // midnight after.
  ServerClock::Instance().set(TimeUtil::getTomorrowTimestamp(ServerClock::Instance().now()) + 1000);
  EXPECT_EQ(on<DailyBonusController>()->text_time->text(), TimeUtil::getLetterTime(0, true));
  EXPECT_FALSE(logged().empty()) << "that no server answers is told in the log";
}

TEST_F(Daily, AGiftTakenAtMidnightOrAtTheVeryEndIsGivenOnce) {
  leaveServerToTest();
  atLevel(8);
  int64_t midnight = TimeUtil::getTomorrowTimestamp(gameClock().utcMilliseconds());
  // The popup opens one minute before midnight. The new day then arrives half a second after the
  // tap, while the gift is still on its way to the player.
  serverSays(midnight - 60000);
  ASSERT_TRUE(until([] { return isOpen<DailyBonusController>(); }, 10));
  runFor(1);
  int coins = ProfileManager::Instance().getMoney();
  // Compared with the player's money below, so the first item of the first gift has to be coins.
  const int first = TableManager::getTableDailyBonusItem(1)->rewards[0].itemCount;
  tap(Middle);
  runFor(0.5);
  serverSays(midnight + 1000);
  take();
  EXPECT_EQ(ProfileManager::Instance().getMoney(), coins + first);
  EXPECT_EQ(ProfileManager::Instance().getIsClaimReward(), 0) << "the new day has a gift of its own";

  // Sets the row of gifts back to its start. The second part thus brings the first gift once more,
  // and the sum at the end is `coins + 2 * first`.
  ProfileManager::Instance().setContinuedLoginDay(0);
  startAgain();
  serverSays(midnight + 2000);
  ASSERT_TRUE(until([] { return isOpen<DailyBonusController>(); }, 10));
  runFor(1);
  tap(Middle);
  // Three steps are enough to take the tap and too few for the animation. The gift has to be saved
  // by then, since the restart drops whatever is still flying.
  step(3);
  startAgain();  // before anything has landed
  serverSays(midnight + 3000);
  ASSERT_TRUE(until([] { return atHome(); }));
  runFor(1);
  EXPECT_FALSE(isOpen<DailyBonusController>());
  EXPECT_EQ(ProfileManager::Instance().getMoney(), coins + 2 * first);
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST_F(Daily, AnAdDoublesAGift) {
  arrive(12);
  // The same popup is collected without an ad and then with one: 50 coins and a hammer in the
  // first round, 100 coins and two hammers in the second.
  for (bool doubles : {false, true}) {
    const Purse before = purse();
    DailyBonusRewardController::createAndPopup({{ItemType::Coin, 50}, {ItemType::Hammer, 1}}, {}, 3);
    runFor(2);
    auto popup = UIManager::Instance()->FindUI<DailyBonusRewardController>();
    ASSERT_TRUE(popup);
    if (doubles) {
      ASSERT_TRUE(until([] { return AdManager::Instance().isRVReady(AdManager::RewardAdType::DailyBonus); }, 10));
      ASSERT_TRUE(press("stage/normalNode/btn_double"));
      // The node with the doubled reward appears after the ad has been watched, so its button
      // can't be pressed earlier.
      ASSERT_TRUE(until([&] { return popup->doubleNode->isActive(); }, 10));
      runFor(1);
    }
    ASSERT_TRUE(press(doubles ? "stage/doubleNode/btn_collect" : "stage/normalNode/btn_collect"));
    ASSERT_TRUE(until([] { return !isOpen<DailyBonusRewardController>(); }, 6));
    step(5);
    const int times = doubles ? 2 : 1;
    EXPECT_EQ(purse().coins, before.coins + 50 * times);
    EXPECT_EQ(purse().hammers, before.hammers + times);
  }
}

TEST_F(Daily, GiftsForAdsComeOneAfterTheOther) {
  arrive(12);
  DailyRewardController::createAndPopup();
  runFor(1);
  // One free gift and four for ads. The loop below takes the four, after which none is left.
  EXPECT_EQ(DailyRewardController::giftsLeft(), 5);
  auto popup = UIManager::Instance()->FindUI<DailyRewardController>();
  const Ref<Object> title = popup->object().findDeep("title");
  ASSERT_TRUE(tap(popup->freeButton));
  runFor(0.5);
  EXPECT_FALSE(title->isActive()) << "the counters stand there";
  runFor(3);
  EXPECT_TRUE(title->isActive());
  EXPECT_FALSE(popup->freeButton->isActive());
  for (int taken = 0; taken < 4; ++taken) {
    SCOPED_TRACE(taken);
    ASSERT_TRUE(until([] { return AdManager::Instance().isRVReady(AdManager::RewardAdType::DailyReward); }, 10));
    // Calls the handler directly, so the outcome does not depend on where the button stands or
    // whether something covers it.
    popup->onClickAd();
    ASSERT_TRUE(until([&] { return ProfileManager::Instance().getDailyRewardAdTimes() == taken + 1; }, 10));
    runFor(4);
  }
  EXPECT_EQ(DailyRewardController::giftsLeft(), 0);
  // A fifth request after the last gift has to change nothing: the count still stands at 4 ten
  // seconds later.
  popup->onClickAd();
  runFor(10);
  EXPECT_EQ(ProfileManager::Instance().getDailyRewardAdTimes(), 4);
  Purse all = purse();
  // The energy is taken from the purse itself, as it runs down during the test. For the same
  // reason the items of unlimited energy are removed from the list that is added to it.
  Purse expected{100, 1, 1, 1, 1, all.energySeconds, true};
  EXPECT_EQ(
      all, expected + [] {
        auto items = TableManager::getGameConfig().daily_reward_items_list[0];
        std::erase_if(items, [](const Item& item) { return item.itemType == ItemType::UnlimitedEnergy; });
        return items;
      }());
  // The free gift comes back after four hours, and one second more puts the clock clearly past
  // that moment.
  gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + 4 * 3600 * 1000 + 1000);
  EXPECT_TRUE(DailyRewardController::isFreeReady());
  // The page has been open all the while. One second past midnight its label must read zero
  // instead of the time to the following midnight.
  gameClock().setUtcMilliseconds(nextMidnight() + 1000);
  runFor(1.1);
  EXPECT_EQ(popup->resetLabel->text(),
            LocaleManager::LFormat(EnumTextKey::daily_reward_reset, TimeUtil::getLetterTime(0)))
      << "the new gifts are there: nobody waits for another day";
}

TEST_F(Daily, TheWheelPaysWhatWasDrawnEvenIfNobodySeesItStop) {
  arrive(12);
  ProfileManager& player = ProfileManager::Instance();
  for (int i = 0; i < 10; ++i) player.addDailyWheelFreeLevel();
  EXPECT_EQ(player.getDailyWheelFreeLevel(), 3) << "more wins than needed don't count";
  auto wheel = DailyWheelController::createAndPopup({});
  runFor(1);
  // The wheel is turned over by its horizontal scale: at 0.3 seconds it is seen edge-on with 0,
  // and a second later it is back at 1.
  wheel->wheelChangeAnim();
  runFor(0.3);
  EXPECT_EQ(wheel->wheelNode->localScale().x, 0);
  runFor(1);
  EXPECT_EQ(wheel->wheelNode->localScale().x, 1);
  ASSERT_TRUE(tap(wheel->spinButton));
  runFor(0.5);
  // Touches are locked during the spin, but the back key takes another way. It must not close the
  // page either, or the prize would lose its popup.
  EXPECT_FALSE(UIManager::Instance()->canTouchPanel());
  back();
  EXPECT_FALSE(wheel->isClosing());
  ASSERT_TRUE(until([] { return isOpen<CommonRewardController>(); }, 10));
  // The spin counts as used by the time its prize is shown, so a restart from here can't give it a
  // second time.
  EXPECT_EQ(player.getDailyWheelFreeClaim(), 1);
  const float shown = wheel->motion().angle();
  runFor(1);
  EXPECT_EQ(wheel->motion().angle(), shown) << "the prize stays below the pointer";
  take();
  runFor(1);
  Purse before = purse();

  ASSERT_TRUE(until([] { return AdManager::Instance().isRVReady(AdManager::RewardAdType::Wheel); }, 10));
  ASSERT_TRUE(tap(wheel->adSpineButton));
  ASSERT_TRUE(until([&] { return player.getDailyWheelAdTimes() == 1; }, 10));
  runFor(0.5);
  startAgain();
  ASSERT_TRUE(until([] { return atHome(); }));
  // The test does not know which prize was drawn. It can only ask that the purse has changed
  // although the wheel was cut off half a second into its spin.
  EXPECT_NE(purse(), before) << "the prize of a wheel that never stopped";
  EXPECT_EQ(ProfileManager::Instance().getDailyWheelAdTimes(), 1);
}

}  // namespace
