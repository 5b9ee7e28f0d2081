/*
 * Checks the rules of four timed events, the race, the temple run, the jungle quest and the weekly
 * quest, by calling their activity objects directly and reading the scores, places and coins that
 * result. RivalEventsTest puts a real GameServer behind a local HttpServer and points the game's
 * settings at it. Each event's own fixture then moves the clock to a time when that event runs and
 * loads the events with start(). Game and server read one clock, so at() moves both. Replies take
 * several frames, so whatever depends on one has to call settle() first.
 */
#include "activities/activity_manager.h"
#include "activities/event_kinds.h"
#include "activities/jungle_quest/quest_activity.h"
#include "activities/race/race_activity.h"
#include "activities/temple_run/temple_run_activity.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "engine/files/files.h"
#include "engine/http/http.h"
#include "foundation/happenings.h"
#include "foundation/time_util.h"
#include "local_servers/game_server/game_server.h"
#include "packed_tables.h"
#include "profile/owed_reward.h"
#include "profile/profile_manager.h"
#include "server_calls/http_manager.h"
#include "server_calls/race_history.h"
#include "services/server_messages/game_server_settings.h"
#include "test_world.h"

namespace {

constexpr int64_t Hour = 3600000, Day = 24 * Hour;
// The count is in days since 1 January 1970, a Thursday; 20822 divided by 7 leaves 4, which makes
// this a Monday. Tests write weekdays as offsets from it, so Monday + 5 * Day is midnight UTC of
// the Saturday.
constexpr int64_t Monday = 20822 * Day;  // 2027-01-04

}  // namespace

/// The four events of rivals with the tables that players get, against the game's own server.
class RivalEventsTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    usePackedTables();
    // The shared table is changed in place, and before any event is loaded: the derived fixtures
    // call start() only after this SetUp has returned.
    std::erase_if(eventKinds(), [](const EventKind& kind) {
      return !std::set{ActivityType::Race, ActivityType::TEMPLE_RUN, ActivityType::JUNGLE_QUEST,
                       ActivityType::WeeklyQuest}
                  .contains(kind.type);
    });
    // The clock is handed over as a function, so the server reads the game's time whenever it
    // needs it and follows each later call of at().
    server = std::make_unique<GameServer>(GameServerOptions{.file = dataFolder() + "/rivals.db",
                                                            .passPhrase = "0123456789abcdef",
                                                            .clock = [] { return gameClock().utcMilliseconds(); }});
    http = std::make_unique<HttpServer>();
    server->answerOn(*http);
    http->start();
    // The second value has to equal the passPhrase given to the server above. The address is asked
    // for after start(), when the HttpServer is already running.
    gameServerSettings() = {http->address() + "/", "0123456789abcdef"};
    ProfileManager::Instance().initDataFromLocal();
    // High enough for the four events to open; the weekly quest, for one, stays shut at level 1.
    ProfileManager::Instance().setCurLevel(60);
  }
  void TearDown() override {
    // The base class is torn down while the server can still be reached; only then does http go
    // and are the settings emptied.
    TestWorld::TearDown();
    http.reset();
    gameServerSettings() = {};
  }
  static void at(int64_t time) { gameClock().setUtcMilliseconds(time); }
  /// As a new run of the game does it.
  static void start() {
    // Dropping the singleton and loading it again leaves only what had been saved. An activity
    // fetched before this belongs to the dropped manager, so tests must ask for it again.
    ActivityManager::Release();
    ActivityManager::Instance().initActivityFromLocal();
  }
  template <class T>
  static T& open(int type) {
    T* activity = ActivityManager::Instance().get<T>(type);
    EXPECT_NE(activity, nullptr) << "event " << type << " is not open";
    return *activity;
  }
  static int coins() { return ProfileManager::Instance().getMoney(); }
  /// Until the server has answered, however busy the machine is.
  static void settle() {
    // At least three frames run even when no request is open, so one that is sent a little late is
    // still waited for. After 100 frames the wait ends without failing the test.
    for (int frame = 0; frame < 100 && (frame < 3 || countOpenRequests() > 0); ++frame) step();
    step(2);
  }

  // Declared before http and therefore destroyed after it, because http passes its requests on to
  // this object.
  std::unique_ptr<GameServer> server;
  std::unique_ptr<HttpServer> http;
};

// --- the race ---

class RaceTest : public RivalEventsTest {
 protected:
  void SetUp() override {
    RivalEventsTest::SetUp();
    at(Monday + 2 * Day + 9 * Hour);
    start();
  }
  static RaceActivity& race() { return open<RaceActivity>(ActivityType::Race); }
  static void join() {
    // The reply comes in a later frame, so the race has started only when settle() returns. The
    // callback looks the race up at that time instead of holding a reference.
    HttpManager::Instance()->JoinRace([](bool succeeded, const Json& reply) {
      ASSERT_TRUE(succeeded);
      race().startRace(reply);
    });
    settle();
  }
  /// Four others who win as told: how many levels, and after how many seconds the last one.
  static void joinAgainst(std::vector<std::pair<int, int>> others) {
    Json reply{{"historyRecords", Json::array()}};
    for (auto [wins, time] : others) {
      Json history{{0, 0}};
      // Spreads the wins evenly by whole-number division: {8, 600} gives 75, 150 and so on up to
      // 600, while {8, 700} begins with 87. The last entry falls exactly on the given time.
      for (int win = 1; win <= wins; ++win) history.push_back({time * win / wins, win});
      // The id is made from the time, so rivals in the same race need different times to have
      // different ids.
      reply["historyRecords"].push_back(
          {{"profileId", std::to_string(time)}, {"finalScore", wins}, {"scoreHistory", history}});
    }
    race().startRace(reply);
  }
  static void win(int levels) {
    for (int i = 0; i < levels; ++i) {
      // A minute passes before each win, so win(4) ends 240 seconds after the start, to be
      // compared with the rivals' histories, which are in seconds.
      gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + 60000);
      RaceActivity::levelWin(1);
    }
  }
};

TEST_F(RaceTest, IsWonAgainstRecordedRivalsAlsoAfterARestart) {
  EXPECT_TRUE(race().showReddot());
  join();
  ASSERT_EQ(race().getStatus(), RaceActivity::Racing);
  ASSERT_EQ(race().getActivityData()->robotData.size(), 4u);
  // Called directly and not through win(), which would first move the clock a minute past the
  // start of the race.
  RaceActivity::levelWin(1);
  EXPECT_EQ(race().getSelfScore(), 0) << "a level that was won before the race does not count";
  win(3);
  EXPECT_EQ(race().getSelfScore(), 3);
  start();
  EXPECT_EQ(race().getSelfScore(), 3);
  // Together with the three wins from before the restart this makes ten; the score has to stop at
  // RaceGoalLevel and not run past it.
  win(7);
  EXPECT_EQ(race().getSelfScore(), RaceActivity::RaceGoalLevel);
  EXPECT_TRUE(race().curRoundFinish());
  EXPECT_EQ(race().getSelfRank(), 1);

  int before = coins();
  // The reference is taken before the claim, because race() expects an open event and the claim
  // closes this one.
  RaceActivity& finished = race();
  auto owed = finished.claimReward();
  ASSERT_TRUE(owed);
  EXPECT_FALSE(finished.isOpen()) << "one race in each window";
  EXPECT_FALSE(finished.claimReward()) << "nothing is paid twice";
  // Claiming only hands over an object that owes the reward. The coins arrive when that object is
  // let go, which is why they are compared after this line.
  owed = nullptr;
  EXPECT_EQ(coins(), before + finished.rewardList[0][0].itemCount);
  settle();
  EXPECT_EQ(readRaceHistory()["eventCount"], 1);
}

TEST_F(RaceTest, ThreeOthersAtTheGoalEndIt) {
  // After four wins, at 240 seconds, the first rival has 3 levels (225 seconds), the next two have
  // 2 each and the last has 1, so the player leads. At 1140 seconds they have 8, 8, 8 and 5
  // against his 4, which makes him fifth.
  joinAgainst({{8, 600}, {8, 700}, {8, 800}, {5, 900}});
  win(4);
  EXPECT_FALSE(race().curRoundFinish());
  EXPECT_EQ(race().getSelfRank(), 1);
  at(gameClock().utcMilliseconds() + 900000);
  EXPECT_TRUE(race().curRoundFinish());
  EXPECT_EQ(race().getSelfRank(), 5);
  EXPECT_FALSE(race().claimReward());
}

TEST_F(RaceTest, SurvivesItsWindowButNotItsOwnEnd) {
  // This rival needs 25 hours and has arrived by the first check, but one other at the goal does
  // not end the race as three do.
  joinAgainst({{8, 90000}});
  int64_t joined = gameClock().utcMilliseconds();
  at(Monday + 4 * Day + Hour);  // the window is over
  start();
  EXPECT_EQ(race().getStatus(), RaceActivity::Racing);
  // A race runs for two days from joining, whatever its window. Joined on Wednesday at 9:00 and
  // looked at on Friday at 1:00, it has used 40 of 48 hours and has 8 left.
  EXPECT_EQ(race().getLeftTime(), joined + 2 * Day - gameClock().utcMilliseconds());
  at(joined + 2 * Day + Hour);
  ASSERT_TRUE(RaceActivity::getFinishedRaceActivity());
  win(1);
  EXPECT_EQ(race().getSelfScore(), 0) << "too late";
  race().finishActivity();
  EXPECT_FALSE(RaceActivity::getRaceActivity());
}

TEST_F(RaceTest, KeepsTheLastSevenRacesForTheServer) {
  RaceActivity& event = race();
  for (int round = 1; round <= 9; ++round) {
    joinAgainst({{8, 600}});
    // Rounds 1 to 8 are entered 3 to 10 times, round 9 only twice. The ninth still raises
    // eventCount but leaves no record; of the other eight the oldest drops out, so the list runs
    // from round 2 with 4 entries to round 8 with 10.
    for (int level = 0; level < (round == 9 ? 2 : 2 + round); ++level) event.addEnterTimes();
    event.finishCurRound();
    event.getActivityData()->finish = 0;  // as if there were a further race
  }
  const Json history = readRaceHistory();
  EXPECT_EQ(history["eventCount"], 9);
  EXPECT_EQ(history["recentRecords"].size(), 7u);
  EXPECT_EQ(history["recentRecords"].front()["playTimes"], 2 + 2);
  EXPECT_EQ(history["recentRecords"].back()["playTimes"], 2 + 8) << "a race that was hardly played does not count";
}

// --- the torch rush ---

class TempleRunTest : public RivalEventsTest {
 protected:
  void SetUp() override {
    RivalEventsTest::SetUp();
    at(Monday + 5 * Day + 12 * Hour);
    start();
  }
  static TempleRunActivity& run() { return open<TempleRunActivity>(ActivityType::TEMPLE_RUN); }
  static void win(int levels = 1) {
    // Each win is settled before the next, so the joining that the first one sets off is complete
    // when the second is counted.
    for (int i = 0; i < levels; ++i) TempleRunActivity::levelWin(1), settle();
  }
};

TEST_F(TempleRunTest, GrowsItsBetFromWinToWinAndPaysTheFinalPlace) {
  win();
  EXPECT_EQ(run().getStatus(), TempleRunActivity::Joined);
  EXPECT_EQ(run().getScore(), 1);
  EXPECT_GT(run().getRank(), 0);
  EXPECT_EQ(run().getRankList().size(), 50u);
  win(2);
  // Each win scores the current bet and then raises it: 1, 2 and 3 make 6, and the next win would
  // bring 5. A failed level puts the bet back to 1.
  EXPECT_EQ(run().getScore(), 1 + 2 + 3);
  EXPECT_EQ(run().getBet(), 5);
  run().levelLost(LevelLoss::Failed);
  EXPECT_EQ(run().getBet(), 1);
  win(90);  // more than the keenest rival can play
  EXPECT_EQ(run().getBet(), 10) << "and no further";

  start();  // the running game forgets what the server said, but not the score
  int score = run().getScore();
  EXPECT_TRUE(run().needUpdateRank());
  // One hour into the next Monday, when the weekend's competition is over. The final place comes
  // from the server, so updateRank() has to be answered before the end is known.
  at(Monday + 7 * Day + Hour);
  run().updateRank();
  settle();
  EXPECT_TRUE(run().isCompetitionEnd());
  start();
  EXPECT_TRUE(run().isCompetitionEnd()) << "home shows it at the next start, too";
  EXPECT_EQ(run().getScore(), score);
  ASSERT_EQ(run().getRank(), 1);
  int before = coins();
  TempleRunActivity& ended = run();
  auto owed = ended.claimReward();
  EXPECT_EQ(coins(), before);
  owed = nullptr;
  EXPECT_EQ(coins(), before + 250);
  EXPECT_FALSE(ended.claimReward());
}

TEST_F(TempleRunTest, GoesOnWithoutTheServer) {
  http->stop();
  win();
  // The win that could not join leaves no score and no raised bet behind, which is why the sum at
  // the end of this test begins with 1 again.
  EXPECT_EQ(run().getStatus(), TempleRunActivity::Fresh) << "the next win tries again";
  start();
  // Only the HTTP side is replaced. The same GameServer answers on it, with the data it already
  // has, and just the address in the settings has to change.
  http = std::make_unique<HttpServer>();
  server->answerOn(*http);
  http->start();
  gameServerSettings().address = http->address() + "/";
  win();
  ASSERT_EQ(run().getStatus(), TempleRunActivity::Joined);
  http->stop();
  win(3);
  EXPECT_EQ(run().getScore(), 1 + 2 + 3 + 5) << "the next answer brings the server up to date";
}

TEST_F(TempleRunTest, RefusesThoseWhoComeInTheLastHour) {
  at(Monday + 7 * Day - Hour / 2);
  win();
  EXPECT_EQ(run().getStatus(), TempleRunActivity::TooLate);
}

TEST_F(TempleRunTest, GivesThePresentForJoiningEvenWhenNobodySawItFly) {
  win();
  EXPECT_FALSE(ProfileManager::Instance().isInUnlimitedEnergy());
  // Joining owes a present of unlimited energy that is not credited at once. Removing the event
  // must hand it over, although no animation has delivered it.
  ActivityManager::Instance().deleteOneActivity(run().getActivityId());
  step(2);
  EXPECT_TRUE(ProfileManager::Instance().isInUnlimitedEnergy());
}

// --- the jungle quest ---

class JungleQuestTest : public RivalEventsTest {
 protected:
  void SetUp() override {
    RivalEventsTest::SetUp();
    at(Monday + 9 * Hour);
    start();
  }
  static QuestActivity& quest() { return open<QuestActivity>(ActivityType::JUNGLE_QUEST); }
};

TEST_F(JungleQuestTest, AHundredPlayersBecomeAFew) {
  EXPECT_TRUE(quest().showReddot());
  quest().startQuest();
  int left = 100;
  for (int level = 1; level <= 7; ++level) {
    quest().addEnterTimes();
    EXPECT_TRUE(quest().inQuest());
    // The win is saved, the game restarted, and only then is the level finished. This is the path
    // of a player whose game ends between winning and coming home, and the win must not be lost.
    QuestActivity::cacheWinInfo();
    start();
    quest().finishLevel();
    const ActivityData& now = *quest().getActivityData();
    EXPECT_EQ(now.level, level);
    EXPECT_LE(now.leftPlayers, left);
    EXPECT_EQ(int(now.playerAvatars.size()), now.leftPlayers);
    // Whoever drops out in this level has one entry in dieFrames and is gone from playerAvatars:
    // if 100 players became 80, there would be 20 entries and 80 avatars.
    EXPECT_EQ(int(now.dieFrames.size()), left - now.leftPlayers);
    left = now.leftPlayers;
  }
  EXPECT_EQ(left, quest().getActivityData()->finalPlayers);
  quest().addEnterTimes();
  quest().levelFail();
  EXPECT_NE(quest().getStatus(), QuestActivity::Lost) << "whoever has the treasure can't lose it any more";

  int before = coins();
  quest().claimPrize();
  EXPECT_GE(coins() - before, 840);
  EXPECT_FALSE(QuestActivity::getQuestActivity());
}

TEST_F(JungleQuestTest, ALostLevelEndsTheRunForAWhile) {
  quest().startQuest();
  // A loss counts only after addEnterTimes(). Without it this call changes nothing, and the same
  // call below ends the run.
  quest().levelFail();
  EXPECT_EQ(quest().getQuestLevel(), 0) << "no level was entered";
  quest().addEnterTimes();
  quest().levelFail();
  EXPECT_EQ(quest().getStatus(), QuestActivity::Lost);
  EXPECT_EQ(quest().getProgress(), 0);
  EXPECT_FALSE(quest().showReddot());
  EXPECT_EQ(quest().getLeftTime(), 2 * Hour);
  quest().addEnterTimes();
  EXPECT_FALSE(quest().inQuest());
  at(gameClock().utcMilliseconds() + 2 * Hour);
  EXPECT_TRUE(quest().showReddot());
  quest().startQuest();
  EXPECT_EQ(quest().getActivityData()->round, 2);
  EXPECT_EQ(quest().getActivityData()->leftPlayers, 100);
}

TEST_F(JungleQuestTest, SharesTheTreasure) {
  quest().startQuest();
  // The three prizes fit 10000 shared equally and rounded up to the next ten: 10000 / 7 is about
  // 1428.6 and gives 1430, 10000 / 12 is about 833.3 and gives 840.
  for (auto [players, prize] : {std::pair{2, 5000}, {7, 1430}, {12, 840}}) {
    quest().getActivityData()->finalPlayers = players;
    EXPECT_EQ(quest().getPrize(), prize);
  }
}

// --- the weekly quest ---

class WeeklyQuestTest : public RivalEventsTest {
 protected:
  void SetUp() override {
    RivalEventsTest::SetUp();
    at(Monday + 9 * Hour);
    start();
  }
  static WeeklyQuestActivity& quest() { return open<WeeklyQuestActivity>(ActivityType::WeeklyQuest); }
  /// A quest with these tasks alone.
  static void setTasks(std::vector<WeeklyQuestQuestConfig> tasks) {
    quest().QuestList = std::move(tasks);
    // Progress belongs to a task by its position, not its id, so the records must be as many as
    // the tasks and start empty whenever the list is replaced.
    data().weeklyQuestProgressDatas.assign(quest().QuestList.size(), {});
  }
  static WeeklyQuestActivityData& data() { return static_cast<WeeklyQuestActivityData&>(*quest().getActivityData()); }
  static int progress(size_t task) { return data().weeklyQuestProgressDatas[task].progressValue; }
};

TEST_F(WeeklyQuestTest, CountsEachKindOfTaskInItsOwnWay) {
  // The third number is the target at which progress stops. The fifth is the level a player needs:
  // 999 is above the 60 set in SetUp, so the last task must ignore the wins.
  setTasks({{1, WEEKLY_QUEST_WIN, 10, 5},
            {2, WEEKLY_QUEST_WIN_COMBO, 3, 5},
            {3, WEEKLY_QUEST_LOGIN_COMBO, 3, 5},
            {4, WEEKLY_QUEST_WIN, 10, 5, 999}});
  quest().DealQuest({{WEEKLY_QUEST_WIN, 4}, {WEEKLY_QUEST_WIN_COMBO, 5}});
  EXPECT_EQ(progress(0), 4);
  EXPECT_EQ(progress(1), 1) << "a row grows by one";
  EXPECT_EQ(progress(3), 0) << "not open to this player yet";
  quest().DealQuest({{WEEKLY_QUEST_WIN_COMBO, 0}});
  EXPECT_EQ(progress(1), 0);
  auto comeOn = [](std::vector<int> days) {
    for (int day : days) {
      at(Monday + day * Day + 9 * Hour);
      quest().CheckLogin();
    }
  };
  comeOn({0, 0, 1, 0});
  EXPECT_EQ(progress(2), 2) << "each day counts once, though the clock goes back";
  comeOn({1});
  EXPECT_EQ(progress(2), 2) << "and comes again";
  // Day 2 completes the row of three. Day 5 starts a new row at 1, yet the task that was already
  // completed stays claimable.
  comeOn({2, 5});
  EXPECT_EQ(data().weeklyQuestProgressDatas[2].status, WeeklyQuestProgressData::Claimable);
  EXPECT_EQ(data().consecutiveLoginDay, 1) << "a day was left out";
  EXPECT_EQ(quest().getTaskProgress(), 100);
  // 4 and 99 would make 103, but progress is held at the target of 10.
  quest().DealQuest({{WEEKLY_QUEST_WIN, 99}});
  EXPECT_EQ(progress(0), 10);
}

TEST_F(WeeklyQuestTest, OpensEveryChestThatItsStarsReach) {
  // A single win earns 1000 stars, enough for all three chests at once, so one claim has to return
  // them together.
  setTasks({{1, WEEKLY_QUEST_WIN, 1, 1000}});
  EXPECT_FALSE(quest().claimTask(0));
  quest().DealQuest({{WEEKLY_QUEST_WIN, 1}});
  int before = coins(), promised = 0;
  for (const auto& chest : quest().RewardList) {
    for (const Item& item : chest.items) promised += item.itemType == ItemType::Coin ? item.itemCount : 0;
  }
  auto chests = quest().claimTask(0);
  ASSERT_TRUE(chests);
  EXPECT_EQ(chests->size(), 3u);
  chests.reset();  // nobody opens them: they are paid all the same
  EXPECT_EQ(coins(), before + promised);
  EXPECT_FALSE(quest().claimTask(0));
  EXPECT_EQ(quest().getTaskProgress(), 1000);
}

TEST_F(WeeklyQuestTest, IsFollowedByTheNextOneWhoeverLooksFirst) {
  const int first = quest().getActivityId();
  // Three ways to notice that a quest is over, taken in turn by week % 3. Eight weeks go through
  // the four quests twice, so the step from the last back to the first is met in weeks 4 and 8.
  const std::function<void()> ways[] = {WeeklyQuestActivity::CheckActivityEnd,
                                        [] { ActivityManager::Instance().checkActivityExpired(); }, [] { start(); }};
  for (int week = 1; week <= 8; ++week) {
    quest().DealQuest({{WEEKLY_QUEST_WIN, 1}});
    at(Monday + week * 8 * Day);
    ways[week % 3]();
    runFrame();
    EXPECT_EQ(quest().getActivityId(), first + week % 4) << "after the last comes the first";
    EXPECT_EQ(progress(0), 0);
  }
}

TEST_F(WeeklyQuestTest, GoesOnWhenTheTableHasOthers) {
  // The stored id names a quest that is not in the table. Loading has to fall back to 5001, whose
  // own record is removed as well, and not end up without a quest.
  store().set("CurWeeklyQuestId", 5999);
  store().remove("weekly_quest_5001_data");
  start();
  EXPECT_EQ(quest().getActivityId(), 5001);
}

TEST_F(WeeklyQuestTest, WaitsForItsLevel) {
  ProfileManager::Instance().setCurLevel(1);
  // SetUp has already opened this quest at level 60. Its record is removed so that the next start
  // has to decide anew at level 1.
  store().remove("weekly_quest_5001_data");
  start();
  // Asked of the manager directly, because quest() would report a missing event as a failure.
  EXPECT_FALSE(ActivityManager::Instance().get<WeeklyQuestActivity>(ActivityType::WeeklyQuest));
  ProfileManager::Instance().setCurLevel(18);
  WeeklyQuestActivity::CheckOpen();
  EXPECT_TRUE(quest().ShowNewMark());
}
