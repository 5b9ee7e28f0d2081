/*
 * Plays one player's profile through first start, spending, energy, day changes, ranking and
 * rewards still owed, against a clock and a local store that the tests control. SetUp puts the
 * clock at Noon, loads a profile and then registers listeners that write to the shared list heard.
 * start() drops the ProfileManager singleton and loads it again, so what a test finds afterwards
 * must have come through the store. The game clock and ServerClock are moved separately, because
 * some daily state follows the one and some the other. The last tests follow OwedReward through an
 * early end, damaged data and the death of the process.
 */
#include <filesystem>

#include "engine/files/files.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/server_clock.h"
#include "foundation/time_util.h"
#include "killed_game.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "test_world.h"

namespace {

constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
// Midday of day 20800, the number that getCreateDay() and the login day are compared with. Half a
// day lies on either side, so moves of minutes stay within the same day.
constexpr int64_t Noon = 20800 * Day + Day / 2;

// Kept outside the fixture because the listeners are plain functions with no object to write to.
// It outlives a test, so SetUp empties it.
std::vector<std::string> heard;
void hearMoney() { heard.push_back("money"); }
void hearItem() { heard.push_back("item"); }
void hearAvatar() { heard.push_back("avatar"); }

class ProfileTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    gameClock().setUtcMilliseconds(Noon);
    start();
    heard.clear();
    EventManager::Instance().AddListener(EventKeys::MoneyChanged, hearMoney);
    EventManager::Instance().AddListener(EventKeys::ItemChanged, hearItem);
    EventManager::Instance().AddListener(EventKeys::AvatarChanged, hearAvatar);
  }
  /// As a new run of the game reads it.
  void start() {
    ProfileManager::Release();
    player().initDataFromLocal();
  }
  // Asks for the instance on each call, since start() releases the previous one. Don't hold the
  // reference across a start().
  static ProfileManager& player() { return ProfileManager::Instance(); }
  static int64_t now() { return TimeUtil::getTimeStampSecond(); }
};

}  // namespace

TEST_F(ProfileTest, NewPlayerAndTheNextStart) {
  // Runs once for the new player and again three days later. The creation day must still be 20800
  // then, and the last login day still -1, because a start alone doesn't record a login.
  auto check = [] {
    ProfileManager& p = player();
    EXPECT_EQ(p.getCurLevel(), 1);
    EXPECT_EQ(p.getMoney(), 100);
    for (ItemType booster : {ItemType::AddHole, ItemType::Cleaner, ItemType::Hammer, ItemType::Rocket})
      EXPECT_EQ(p.getBoosterCount(booster), 1);
    EXPECT_EQ(p.getEnergy(), 5);
    EXPECT_EQ(p.getlastLoginDay(), -1);
    EXPECT_EQ(p.getCreateDay(), 20800);
    EXPECT_EQ(p.getAvatarFrame(), 1);
    EXPECT_TRUE(p.getAvatarId() >= 1 && p.getAvatarId() <= 12);
  };
  check();
  // Name, id and avatar can't be compared with constants, so the first start's values are kept. If
  // a later start made them up again instead of reading them, the comparisons below would catch
  // it.
  std::string name = player().getPlayerName(), id = player().getProfileId();
  int avatar = player().getAvatarId();
  EXPECT_EQ(name.size(), std::string("Player_12345").size());
  gameClock().setUtcMilliseconds(Noon + 3 * Day);
  start();
  check();
  EXPECT_EQ(player().getPlayerName(), name);
  EXPECT_EQ(player().getProfileId(), id);
  EXPECT_EQ(player().getAvatarId(), avatar);
}

TEST_F(ProfileTest, AFirstStartMayBeKilledAtAnyMoment) {
  const std::string file = dataFolder() + "/game.store";
  // Each round allows one more write than the round before, beginning with none. The loop goes on
  // while the run ends as Killed, so it stops after the first run that gets through with its
  // writes.
  for (int writes = 0, ending = TestDisk::Killed; ending == TestDisk::Killed; ++writes) {
    SCOPED_TRACE(writes);
    std::filesystem::remove_all(dataFolder());
    std::filesystem::create_directories(dataFolder());
    ending = playOnItsOwn([&] {
      TestDisk disk(writes);
      store().open(file);
      start();
      step();
    });
    // Opens the store that the ended run left behind. However far that run got, this start must
    // complete the gifts: 100 coins and one hammer, neither missing nor given twice.
    store().open(file);
    start();
    EXPECT_EQ(player().getMoney(), 100);
    EXPECT_EQ(player().getBoosterCount(ItemType::Hammer), 1);
    EXPECT_EQ(player().getCreateTime(), std::to_string(TimeUtil::getTimeStampUTC()));
    store().close();
  }
}

TEST_F(ProfileTest, WhoeverHasThingsGetsOnlyThoseThatAreMissing) {
  player().setMoney(7000);
  player().setCleanerCount(0);
  // Takes away two keys and leaves the rest. The hammer comes back as 1 because its key is gone,
  // while the cleaner stays at 0: a stored zero is a holding, not a gap to fill.
  for (const char* lost : {"createDay", "SafeHammer"}) store().remove(lost);
  start();
  EXPECT_EQ(player().getMoney(), 7000);
  EXPECT_EQ(player().getBoosterCount(ItemType::Cleaner), 0);
  EXPECT_EQ(player().getBoosterCount(ItemType::Hammer), 1);
}

TEST_F(ProfileTest, SumsStopAtTheHighestValue) {
  constexpr int Highest = INT32_MAX;
  // Leaves room for 7 coins, and 30 are added below. A plain int sum would overflow, so the result
  // has to stop at INT32_MAX.
  player().setMoney(Highest - 7);
  player().setHammerCount(Highest);
  player().setCurLevel(Highest);
  player().addItem(ItemType::Coin, 30, "", "", false, 0);
  player().addItem(ItemType::Hammer, 1, "", "", false, 0);
  player().addItem(ItemType::Energy, Highest, "", "", false, 0);
  player().addItem(ItemType::UnlimitedEnergy, Highest, "", "", false, 0);
  player().addCurLevel();
  for (int i = 0; i < 2; ++i) player().addIapInfo(Highest);
  EXPECT_EQ(player().getMoney(), Highest);
  EXPECT_EQ(player().getBoosterCount(ItemType::Hammer), Highest);
  EXPECT_EQ(player().getCurLevel(), Highest);
  EXPECT_EQ(player().getEnergy(), player().energyMax);
  EXPECT_EQ(player().getIapTotal(), Highest);
  // The huge free-energy window has to survive being stored and read back, not just being added up
  // in memory.
  start();
  EXPECT_TRUE(player().isInUnlimitedEnergy());
}

TEST_F(ProfileTest, WhateverTablesGiveAwayReachesThePlayer) {
  // Puts what a gift can change into one string, so that a single comparison before and after
  // notices any of it. The pinballs are read straight from the store.
  auto holdings = [] {
    const ProfileManager& p = player();
    int64_t from = 0, until = 0;
    p.getUnlimitedEnergyTime(from, until);
    return format("{0} {1} {2} {3} {4} {5} {6} {7} {8}", p.getMoney(), p.getEnergy(), p.getAddHoleCount(),
                  p.getCleanerCount(), p.getHammerCount(), p.getAvatarList().size(), p.getFrameList().size(), until,
                  LocalStorage::GetInt("pinballs"));
  };
  // Makes room below the usual 5, or a gift of energy would change nothing and look lost.
  player().setEnergy(1);
  int gifts = 0;
  // Begins at -1 so that itemKind() is also asked about a number below the real kinds.
  for (int number = -1; number <= int(ItemType::Dollar); ++number) {
    const ItemType kind{number};
    if (!itemKind(kind).isGift) continue;
    ++gifts;
    const std::string before = holdings();
    // The avatar reads the 15 as its id. It lies outside the 1 to 12 that a new player's avatar
    // comes from, so the list has to grow.
    player().addItem(kind, 1, "test", "", false, 15);
    EXPECT_NE(holdings(), before) << itemTypeName(kind);
  }
  // Keeps the loop honest: if isGift were lost from a kind, that kind would be skipped silently
  // and only this count would tell.
  EXPECT_EQ(gifts, 9);
}

TEST_F(ProfileTest, UnreadableValuesFallBack) {
  LocalStorage::SetString("nextEnergyTime", "soon");
  LocalStorage::SetString("frame", "{broken");
  LocalStorage::SetString("SafeMoney", "many");
  // Called for its effect on the log, so that the count at the end covers only what start()
  // reports.
  logged();
  start();
  EXPECT_EQ(player().getNextEnergyTime(), 0);
  EXPECT_TRUE(player().getFrameList().empty());
  // The result is 0 and not a new player's 100: the key exists, so the money counts as unreadable
  // rather than missing.
  EXPECT_EQ(player().getMoney(), 0);
  EXPECT_EQ(logged().size(), 2u);
}

TEST_F(ProfileTest, SpendsOnlyWhatIsThere) {
  // Static so that the lambda below can reach it without a capture. It would keep its entries if
  // the test were repeated, hence the clear().
  static std::vector<std::pair<int, int>> tasks;
  tasks.clear();
  hear<QuestTaskDone>([](const QuestTaskDone& done) { tasks.push_back({done.task, done.amount}); });
  // One coin more than the player has. The whole cost is refused: nothing is taken, and no
  // listener hears of it.
  player().costMoney(101, "", "");
  EXPECT_TRUE(heard.empty());
  player().costMoney(100, "", "");
  EXPECT_EQ(player().getMoney(), 0);
  player().setHammerCount(0);
  player().costHammerCount(1, "", "");
  EXPECT_EQ(player().getHammerCount(), 0);
  player().costCleanerCount(2, "", "");
  EXPECT_EQ(player().getCleanerCount(), 1);
  // A negative addition can't push the balance below 0, but it still announces a money change, the
  // last entry in heard.
  player().addMoney(-5, "", "", true, true);
  EXPECT_EQ(player().getMoney(), 0);
  EXPECT_EQ(tasks, (std::vector<std::pair<int, int>>{{25, 100}, {16, 1}, {15, 1}}));
  EXPECT_EQ(heard, (std::vector<std::string>{"money", "item", "money"}));
}

TEST_F(ProfileTest, EnergyComesBackWithTime) {
  player().costEnergy(1, "play", "");
  // Energy drops from 5 to 4, which starts a wait of 1200 seconds. Spending 2 more leaves 2.
  EXPECT_EQ(player().getNextEnergyTime(), now() + 1200);
  player().costEnergy(2, "play", "");
  EXPECT_EQ(player().getEnergy(), 2);
  player().recoverEnergy();
  EXPECT_EQ(player().getEnergy(), 2);

  // 2500 seconds hold two full periods of 1200, so energy goes from 2 to 4. The 100 seconds left
  // over aren't credited, and the next wait is a whole period from now.
  gameClock().setUtcMilliseconds(Noon + (1200 + 1300) * 1000);
  player().recoverEnergy();
  EXPECT_EQ(player().getEnergy(), 4);
  EXPECT_EQ(player().getNextEnergyTime(), now() + 1200) << "the part of a period that had passed is dropped";

  gameClock().setUtcMilliseconds(Noon + 30 * Day);
  player().recoverEnergy();
  EXPECT_EQ(player().getEnergy(), 5);
  // 0 means that nothing is being waited for, because energy is full.
  EXPECT_EQ(player().getNextEnergyTime(), 0);

  player().updateBattlePassActive(4001);
  // With pass 4001 active the limit is 8, so 5 + 8 stops there. Once the pass is gone, the next
  // addition brings the player down to 5 instead of up to 9.
  player().addEnergy(8, "", "", false);
  EXPECT_EQ(player().getEnergy(), 8);
  player().updateBattlePassActive(0);
  player().addEnergy(1, "level_win", "", false);
  EXPECT_EQ(player().getEnergy(), 5);
}

TEST_F(ProfileTest, AClockSetBackMakesNobodyWaitForDays) {
  gameClock().setUtcMilliseconds(Noon + 30 * Day);
  // Spends everything while the clock is 30 days ahead, so the stored time of the next energy lies
  // 30 days after the Noon that the clock returns to.
  player().costEnergy(5, "play", "");
  gameClock().setUtcMilliseconds(Noon);
  // Gives nothing yet, but the wait must shrink to one period at most: 1200 seconds later the
  // first energy is due.
  player().recoverEnergy();
  EXPECT_EQ(player().getEnergy(), 0);
  gameClock().setUtcMilliseconds(Noon + 1200 * 1000);
  player().recoverEnergy();
  EXPECT_EQ(player().getEnergy(), 1);
}

TEST_F(ProfileTest, UnlimitedEnergyWindow) {
  player().addUnlimitedEnergyTime(600, false);
  // Without the flag, time is added to the window that is running: 600 + 3600 = 4200 seconds from
  // now. With the flag, as below, the window is set anew to 3600, even though that is shorter than
  // what was left.
  player().addUnlimitedEnergyTime(3600, false);
  int64_t start = 0, end = 0;
  player().getUnlimitedEnergyTime(start, end);
  EXPECT_EQ(end, now() + 4200);
  player().addUnlimitedEnergyTime(3600, true);
  player().getUnlimitedEnergyTime(start, end);
  EXPECT_EQ(end, now() + 3600);
  gameClock().skip(3601);
  player().checkLimitedTimeItemsExpired();
  EXPECT_FALSE(player().isInUnlimitedEnergy());
}

/// Ten minutes are ten minutes of play, whatever becomes of the phone's clock.
TEST_F(ProfileTest, ATurnedClockTakesNoFreeEnergyAndAddsNone) {
  // The units differ: Minute is in milliseconds, as the clock is set, while Bought is in seconds,
  // as the item counts.
  constexpr int64_t Minute = 60000, Bought = 600;
  for (bool startsAnew : {false, true}) {
    SCOPED_TRACE(startsAnew);
    player().addItem(ItemType::UnlimitedEnergy, Bought, "", "");
    int played = 0;
    auto playAMinute = [&] {
      for (int second = 0; second < 60; ++second) {
        // The check comes before the question in each second, so that a turned clock is noticed
        // before the second is counted as free or not.
        player().checkLimitedTimeItemsExpired();
        played += player().isInUnlimitedEnergy();
        gameClock().skip(1);
      }
      player().checkLimitedTimeItemsExpired();  // as when the game is left
    };
    // Sixteen turns with a minute of play after each make 960 seconds, well over the 600 bought,
    // so the window must have run out at the end. The turns add up to only four minutes back.
    for (int64_t turn : {-5 * Minute, 5 * Minute, -Day, Day, -Minute, 400 * Day, -400 * Day, -Minute, Minute,
                         3 * Minute, -3 * Minute, -Day, Day, -Minute, -Minute, -Minute}) {
      gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + turn);
      if (startsAnew) start();
      playAMinute();
    }
    EXPECT_LE(played, Bought + 1);
    // With restarts only the upper bound is asked for; without them the player must get the full
    // 600 seconds.
    if (!startsAnew) EXPECT_GE(played, Bought);
    EXPECT_FALSE(player().isInUnlimitedEnergy());
  }
  player().addItem(ItemType::UnlimitedEnergy, Bought, "", "");
  // A start 40 days ahead finds the window over but must not erase it, because after the clock is
  // put right the next start has to find it open again.
  for (int64_t turn : {40 * Day, -40 * Day}) {  // it was wrong for a start
    gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + turn);
    start();
    EXPECT_EQ(player().isInUnlimitedEnergy(), turn < 0);
  }
}

TEST_F(ProfileTest, EachAvatarIsGivenOnce) {
  player().addItem(ItemType::Avatar, 1, "", "", false, 15);
  player().addItem(ItemType::Avatar, 1, "", "", false, 15);
  player().addItem(ItemType::AvatarFrame, 1, "", "", false, 0);
  player().addItem(ItemType::Box, 1, "", "");
  // Four gifts but one event: the second avatar 15 is already owned, and the frame with id 0 and
  // the box change no avatar.
  EXPECT_EQ(heard, std::vector<std::string>{"avatar"});
  start();
  EXPECT_TRUE(player().hasAvatarIcon(15));
  EXPECT_EQ(player().newAvatarList.get(), std::vector<int>{15});
}

TEST_F(ProfileTest, OldFramesAreWornOnlyWithTheirRight) {
  struct Case {
    int frame;
    bool isOld;
    int pass, worn;
  };
  // The cases run on one player in order. Frame 10 is worn with pass 4001 and falls back to frame
  // 1 without it, and frame 11 falls back even with that pass.
  for (Case c : {Case{5, true, 0, 1}, {5, false, 0, 5}, {10, true, 4001, 10}, {10, true, 0, 1}, {11, true, 4001, 1}}) {
    player().updateBattlePassActive(c.pass);
    player().setAvatarFrame(c.frame, c.isOld);
    EXPECT_EQ(player().getAvatarFrame(), c.worn) << c.frame;
  }
}

TEST_F(ProfileTest, DaysRoll) {
  player().setDailyWheelAdTimes(2);
  player().setIsClaimReward(1);
  player().setAdsPopTimes(3);
  player().setLastLoginDay(20800);
  gameClock().setUtcMilliseconds(Noon + Day);
  start();
  EXPECT_EQ(player().getDailyWheelAdTimes(), 0);
  EXPECT_EQ(player().getAdsPopTimes(), 0);
  EXPECT_EQ(player().getIsClaimReward(), 1) << "the bonus waits for the server's day";
  // start() has already reset the ad counters by the game clock. The bonus claim and the login day
  // move only now, when the server's day is 20801 and the bonus is looked at.
  ServerClock::Instance().set(Noon + Day);
  player().initDailyBouns();
  EXPECT_EQ(player().getIsClaimReward(), 0);
  EXPECT_EQ(player().getlastLoginDay(), 20801);

  auto takeAll = [] {
    player().setDailyWheelAdTimes(2), player().setDailyRewardAdTimes(2);
    player().setAdsPopTimes(3), player().setIsClaimReward(1);
  };
  takeAll();
  // Day 1 has begun already, so staying there, going up to four days back and returning must reset
  // nothing. The sums stay at 2 + 2 and 3 + 1.
  for (int64_t day : {1, 0, -3, 1}) {
    gameClock().setUtcMilliseconds(Noon + day * Day);
    start();
    ServerClock::Instance().set(Noon + day * Day);
    player().rollDay();
    EXPECT_EQ(player().getDailyWheelAdTimes() + player().getDailyRewardAdTimes(), 4) << "each day begins once";
    EXPECT_EQ(player().getAdsPopTimes() + player().getIsClaimReward(), 4);
  }
  // Going from day 2000 to day 2 is 1998 days back, and unlike the short way back above this does
  // begin a new day. The claim is left out of the sum because the server's clock isn't moved here.
  for (int64_t day : {2000, 2}) {  // a clock that was far ahead holds nobody up
    gameClock().setUtcMilliseconds(Noon + day * Day);
    player().rollDay();
    EXPECT_EQ(player().getDailyWheelAdTimes() + player().getDailyRewardAdTimes() + player().getAdsPopTimes(), 0);
    takeAll();
  }
}

TEST_F(ProfileTest, WinsClimbTheRanking) {
  auto row = [](const char* id, int level, int stars) { return Json{{"p", id}, {"l", level}, {"s", stars}}; };
  const std::string& self = player().getProfileId();
  player().setCurLevel(30);
  player().updateRankInfo(
      {{"globalRankList", {row("a", 32, 0), row("b", 31, 5), row("c", 31, 0), row(self.c_str(), 30, 0)}},
       {"globalSelfRank", 4},
       {"localSelfRank", -1},
       {"localRankList", {row("x", 1, 1)}}});
  // Level 31 with 0 stars draws level with c and passes it, but stays behind b with its 5 stars.
  // The player moves from rank 4 to 3, and c takes 4.
  player().addCurLevel();
  ASSERT_EQ(player().getGlobalSelfRank(), 3);
  EXPECT_EQ(player().getGlobalRank()[2].playerId, self);
  EXPECT_EQ(player().getGlobalRank()[3].rank, 4);
  // The player isn't in the local list, so its ranks are left as they were.
  EXPECT_EQ(player().getLocalRank()[0].rank, 0);
}

TEST_F(ProfileTest, EventsOfOneKindShareAPreview) {
  player().setOnePreShowData({"1", "collect", "2"});
  EXPECT_EQ(player().getOnePreShowData(1001)[1], "collect");
  // Compares addresses, not contents: two events of one kind must be given the very same entry.
  EXPECT_EQ(&player().getOnePreShowData(4001), &player().getOnePreShowData(4002));
  EXPECT_NE(&player().getOnePreShowData(10002), &player().getOnePreShowData(1));
}

TEST_F(ProfileTest, InitialCoinsNeverTakeWhatWasBought) {
  // Raises the starting 100 to 250 rather than adding up to 350. After a purchase the same call
  // leaves the balance of 1250 alone.
  player().addInitCoins(250);
  EXPECT_EQ(player().getMoney(), 250);
  player().addIapInfo(499);
  player().addMoney(1000, "purchase", "", true, true);
  player().addInitCoins(250);
  EXPECT_EQ(player().getMoney(), 1250);
}

// --- what is owed ---

TEST_F(ProfileTest, OwedRewardsArriveOnceHoweverTheShowEnds) {
  const std::vector<Item> goods{{ItemType::Coin, 50}, {ItemType::Hammer, 2}};
  {
    OwedReward landed(goods, "test");
    // Pays the item at index 1, the hammers: 1 + 2 = 3. The coins stay owed until the object goes
    // out of scope, which pays only what hasn't been given.
    landed.give(1);
    EXPECT_EQ(player().getHammerCount(), 3);
    EXPECT_EQ(player().getMoney(), 100);
    OwedReward::payLeftovers();
    EXPECT_EQ(player().getMoney(), 100) << "this run pays them itself";
  }
  EXPECT_EQ(player().getMoney(), 150) << "the show was cut short";
  EXPECT_EQ(player().getHammerCount(), 3);
  EXPECT_FALSE(LocalStorage::HasKey("owedRewards"));
}

TEST_F(ProfileTest, ADamagedDebtTakesNothing) {
  for (const Json& damage : {Json(INT32_MIN), Json(-1), Json(0), Json("many"), Json()}) {
    // Broken coins lie beside a good hammer in the first debt, and alone, without a reason, in the
    // second. Bad counts must pay nothing and take nothing, yet the hammer still arrives.
    const Json coins{{"itemType", 1}, {"itemCount", damage}}, hammer{{"itemType", 13}, {"itemCount", 1}};
    const Json debts{{"1_1", {{"items", {coins, hammer}}, {"reason", "a"}}}, {"1_2", {{"items", {coins}}}}};
    LocalStorage::SetString("owedRewards", writeJson(debts));
    // Read in each round, because every round adds a hammer.
    const int hammers = player().getHammerCount();
    OwedReward::payLeftovers();
    EXPECT_EQ(player().getMoney(), 100) << damage;
    EXPECT_EQ(player().getHammerCount(), hammers + 1) << damage;
  }
}

TEST_F(ProfileTest, OwedRewardsOutliveTheProcess) {
  // Placement into static memory keeps the destructor from running by itself. The object can then
  // be left behind, as when a process dies, and destroyed by hand later.
  alignas(OwedReward) static char memory[sizeof(OwedReward)];
  auto* lost = new (memory) OwedReward({{ItemType::Coin, 50}, {ItemType::Hammer, 2}}, "test");
  lost->give(0);
  resetWorld();  // the process dies with a hammer in the air
  start();
  // A new process has promised nothing yet.
  world().beginQuit();
  // This late destructor runs while the world is quitting and must not pay or clear the debt, so
  // that the hammers are still owed after the next start.
  lost->~OwedReward();
  resetWorld();
  start();
  OwedReward::payLeftovers();
  // The second call must find nothing left: the hammers go from 1 to 3 once, and the coins given
  // before the death aren't paid again.
  OwedReward::payLeftovers();
  EXPECT_EQ(player().getMoney(), 150);
  EXPECT_EQ(player().getHammerCount(), 3);
}
