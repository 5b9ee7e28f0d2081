/*
 * Plays starts, pauses and returns of a game with a screen that answers "watch", and counts the
 * ads shown by the impression events that reach a callback. What was shown last is kept across a
 * reset of the world, so one test can play several starts in a row.
 */
#include "zorbel/ads/app_open_ad_manager.h"

#include "engine/system_screen/system_screen.h"
#include "test_world.h"

using Zorbel::Ads::AppOpenAd::AppOpenAdManager;
using Zorbel::Ads::AppOpenAd::AppOpenRules;

class AppOpenAdTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    scriptSystemScreens([](const std::string&) { return "watch"; });
  }
  void TearDown() override {
    scriptSystemScreens(nullptr);
    TestWorld::TearDown();
  }
  /// A start of the game: whether an ad greeted the player.
  int start(const AppOpenRules& rules) {
    resetWorld();
    events.clear();
    AppOpenAdManager::Init("unit", rules, [this] { return isWatching; }, [this](auto name) { events.push_back(name); });
    runFor(3);
    return greetings();
  }
  int comeBackAfter(double seconds) {
    int before = greetings();
    AppOpenAdManager::Instance()->paused();
    runFor(seconds);
    AppOpenAdManager::Instance()->resumed();
    runFor(2);
    return greetings() - before;
  }
  int greetings() const { return int(std::ranges::count(events, "c_ad_openads_impression_total")); }

  std::vector<std::string> events;
  bool isWatching = false;
};

TEST_F(AppOpenAdTest, AStartIsGreetedOnceInSoManyHours) {
  EXPECT_EQ(start({}), 1);
  // The hours add up to 10, 23 and 25 since the greeting, so only the last start is more than a
  // day later. The quiet starts in between don't begin the count anew.
  for (auto [hours, greeted] : {std::pair(10, 0), {13, 0}, {2, 1}}) {
    gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + hours * 3600000ll);
    EXPECT_EQ(start({}), greeted) << hours;
  }
  // With nothing remembered, only the rule can keep this start quiet.
  store().removeAll();
  EXPECT_EQ(start({.onStart = false}), 0);
}

TEST_F(AppOpenAdTest, AReturnIsGreetedOnlyAfterARealAbsence) {
  start({.onStart = false});
  runFor(60);
  EXPECT_EQ(comeBackAfter(2), 0) << "hardly gone";
  EXPECT_EQ(comeBackAfter(6), 1);
  EXPECT_EQ(comeBackAfter(30), 0) << "one has just been seen";
  AppOpenAdManager::Instance()->SetSafeExit();
  EXPECT_EQ(comeBackAfter(70), 0) << "the game knew why";
  // With 3 the mark is gone before the 70 seconds are over; without a number it held.
  AppOpenAdManager::Instance()->SetSafeExit(3);
  EXPECT_EQ(comeBackAfter(70), 1) << "that was forgotten again";
  isWatching = true;
  EXPECT_EQ(comeBackAfter(70), 0) << "back from another ad";
  isWatching = false;
  EXPECT_EQ(comeBackAfter(4 * 3600 + 60), 0) << "too old to be shown";
}
