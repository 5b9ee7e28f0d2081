/*
 * Puts one kind of event at a time through wrong clocks, damaged saved records and switched-off
 * tables, and checks that a run and what was paid for it are still there afterwards. The fixture
 * strips the list of kinds down to the one under test, looks for a day on which it opens and plays
 * a little, so that a saved record exists. The tests then move between two helpers: startAt
 * rebuilds the manager from local storage, while playAt keeps the manager and moves the clock
 * alone. Since startAt releases the manager, events are fetched again through open() instead of
 * being held across it.
 */
#include "activities/activity_manager.h"
#include "activities/event_kinds.h"
#include "activities/jungle_quest/quest_activity.h"
#include "activities/merge/merge_activity.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pinball/pinball_activity.h"
#include "activities/race/race_activity.h"
#include "activities/temple_run/temple_run_activity.h"
#include "activities/tiers/multi_tier_activity.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "activities/win_streak/win_streak_activity.h"
#include "assets/res_manager.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "home/home_queues.h"
#include "packed_tables.h"
#include "test_world.h"

namespace {

// Both are in milliseconds, the unit the game clock is set in, so offsets such as -3 * Hour or 42
// * Day can be added straight to a time.
constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Hour = Day / 24;

/// Makes a run in which something has happened.
template <class Event, class Play>
void play(ActivityBase& event, Play play) {
  // The cast is to a reference, so an event whose class doesn't match its type throws
  // std::bad_cast here instead of going on with a null pointer.
  play(dynamic_cast<Event&>(event));
}
// Each case returns, so the failure at the end is reached just by a type that has no case. A new
// kind of event needs its own entry here before the fixture can play it.
void playSome(ActivityBase& event) {
  switch (event.getActivityType()) {
    case ActivityType::COLLECT:
      // The count is written directly into the data, so the save has to be asked for in the next
      // line.
      event.getActivityData()->collectCount = 5;
      return event.saveToLocal();
    case ActivityType::JUNGLE_QUEST:
      return play<QuestActivity>(event, [](QuestActivity& quest) { quest.startQuest(), quest.enterLevel(); });
    case ActivityType::TEMPLE_RUN:
      return play<TempleRunActivity>(event, [](TempleRunActivity& run) {
        // The server's answer to a "join" is handed in by hand, with success and a score of 3, so
        // the run begins without a network.
        run.handleServerResult(true, {{"result", "ERR_SUCCESS"}, {"selfScore", 3}, {"tournamentName", "a"}}, "join");
      });
    case ActivityType::Race: {
      // One freshly made player record, turned into JSON, serves as all four opponents the race is
      // started with.
      const Json robot = writeValue(ActivityPlayer::initSelfData());
      return play<RaceActivity>(
          event, [&](RaceActivity& race) { race.startRace({{"historyRecords", {robot, robot, robot, robot}}}); });
    }
    case ActivityType::BATTLE_PASS:
      return play<BattlePassActivity>(event, [](BattlePassActivity& pass) {
        // Activating the pass is what keepsWhatWasPaid looks for later; the count and the claimed
        // reward give the record further members that can be damaged.
        pass.setStatus(2), pass.setCollectCount(9), pass.activatePass("main"), pass.addClaimReward(1, 0);
      });
    case ActivityType::WeeklyQuest:
      return play<WeeklyQuestActivity>(event, [](WeeklyQuestActivity& quest) {
        quest.startActivity(), quest.DealQuest({{WEEKLY_QUEST_WIN, 1}, {WEEKLY_QUEST_COLLECT_SCREW_ANY, 9999}});
      });
    case ActivityType::WinStreak:
      return play<WinStreakActivity>(
          event, [](WinStreakActivity& streak) { streak.model->isStart = true, streak.model->curWinNum = 2; });
    case ActivityType::MULTI_TIERS_PACK:
      return play<MultiTierActivity>(event, [](MultiTierActivity& offer) { offer.model->curIndex = 1; });
    case ActivityType::Pinball:
      return play<PinballActivity>(event, [](PinballActivity& pinball) {
        // The balls go to the player before the start, so they are already there when the event
        // starts and takes what was granted.
        ProfileManager::Instance().addItem(ItemType::PinBall, 3, "buy", "");
        pinball.startActiivity(), pinball.takeGrantedBalls(), pinball.addScore(12, 1, 50);
      });
    case ActivityType::Merge:
      return play<MergeActivity>(event,
                                 [](MergeActivity& merge) { merge.startActivity(), merge.model->isPayPass = true; });
  }
  FAIL() << "an event without a run: " << event.getActivityName();
}

/// What was bought, where something can be.
bool keepsWhatWasPaid(const ActivityBase& event) {
  // Kinds that are neither a pass nor a merge event answer true, so the tests can ask without
  // knowing the kind. A merge event without a model counts as having lost the purchase.
  if (auto* pass = dynamic_cast<const BattlePassActivity*>(&event)) return pass->isPassActive();
  if (auto* merge = dynamic_cast<const MergeActivity*>(&event)) return merge->model && merge->model->isPayPass;
  return true;
}

}  // namespace

/// Each kind of event alone, with the tables that ship, and with a player who has come far enough for all.
class EventRecords : public TestWorld, public testing::WithParamInterface<int> {
 protected:
  // The order matters: tables and profile come first, then the list of kinds is cut down, and then
  // startAt sets up the manager, which should meet this one kind with a player of level 70.
  void SetUp() override {
    TestWorld::SetUp();
    usePackedTables();
    ProfileManager::Instance().initDataFromLocal();
    ProfileManager::Instance().setCurLevel(70);
    std::erase_if(eventKinds(), [](const EventKind& kind) { return kind.type != GetParam(); });
    // Tries one day after another from day 20832 until the event is open, and fails once a day
    // past 20900 didn't help. Noon leaves twelve hours on either side, so the tests' shifts of a
    // few hours stay within the same UTC day.
    for (noon = 20832 * Day + Day / 2; !startAt(noon); noon += Day) ASSERT_LT(noon, 20900 * Day) << "never open";
    playSome(*open());
    for (int i = 0; i < 3; ++i) runFrame();
    // Takes out what was logged during setup, so that the tests' own checks see later errors
    // alone.
    logged();
  }
  // Null when no such event is open. The pointer belongs to the present manager and must not be
  // kept across startAt.
  static ActivityBase* open() { return ActivityManager::Instance().getActivityByType(GetParam()); }
  /// As a new run of the game does it, up to the home screen.
  static ActivityBase* startAt(int64_t time) {
    // The clock is set before the manager is rebuilt, because loading and the check for expiry
    // both depend on the time. Releasing the old manager makes the next Instance() start from what
    // was saved and not from memory.
    gameClock().setUtcMilliseconds(time);
    ActivityManager::Release();
    ActivityManager::Instance().initActivityFromLocal();
    ActivityManager::Instance().checkActivityExpired();
    runFrame();
    return open();
  }
  /// After a level: what has ended is wound up, and the next begins.
  static ActivityBase* playAt(int64_t time) {
    gameClock().setUtcMilliseconds(time);
    for (ActivityBase* event : ActivityManager::Instance().getActivityMap()) {
      // A pass that is over hands out its remaining rewards here, while it is still among the
      // events; the check for expiry that follows may wind it up.
      if (auto* pass = dynamic_cast<BattlePassActivity*>(event); pass && pass->battlePassFinish()) pass->claimTheRest();
    }
    ActivityManager::Instance().checkActivityExpired();
    runFrame();
    return open();
  }
  // The place in local storage where the event's record lies. Tests that damage a record write to
  // this key and then call startAt.
  static std::string keyOf(const ActivityBase& event) {
    return ActivityData::storageKey(event.getActivityName(), event.getActivityId());
  }
  // True for kinds whose entry has a function to tell whether something was paid. The others are
  // not held to finding the very same run after many wrong clocks.
  static bool keepsSomethingPaid() { return findEventKind(GetParam())->isPaid != nullptr; }
  // The moment at which the fixture found the event open; the tests count their shifts from here.
  int64_t noon = 0;
};

TEST_P(EventRecords, ARunIsFoundAgainWhenTheClockIsRight) {
  // The two numbers are copied, since the event object itself is replaced at the first startAt.
  const int64_t run = open()->getInstanceId();
  const int event = open()->getActivityId();
  for (int64_t wrong : {-420 * Day, -42 * Day, -3 * Hour, 42 * Day}) {
    // The clock is put right in two ways: with a new start of the game, and while the game goes on
    // running.
    for (bool startsAnew : {true, false}) {
      SCOPED_TRACE(format("{0} hours, starts anew: {1}", wrong / Hour, startsAnew));
      startAt(noon + wrong), playAt(noon + wrong);
      // -420, -42 and 42 days are whole weeks, so the weekday is the same and an event is expected
      // at the wrong time as well. -3 hours leaves a remainder and is not asked about, nor is the
      // merge event.
      if (wrong % (7 * Day) == 0 && GetParam() != ActivityType::Merge) EXPECT_TRUE(open()) << "it has its turn, too";
      ASSERT_TRUE(startsAnew ? startAt(noon) : playAt(noon)) << "no run can begin";
      EXPECT_EQ(open()->getInstanceId(), run);
      EXPECT_EQ(open()->getActivityId(), event) << "it is no other's turn";
      if (startsAnew) EXPECT_TRUE(keepsWhatWasPaid(*open()));  // else an icon sees to it
    }
  }
  EXPECT_EQ(logged(), std::vector<std::string>());
}

TEST_P(EventRecords, AndAfterManyWrongClocksInARow) {
  const int64_t run = open()->getInstanceId();
  // Days, and multiples of seven throughout, so the weekday stays the same. The clock isn't put
  // right in between, so runs begun at one wrong time are still on record at the next.
  for (int64_t wrong : {42, 84, -84, 126, -42, 168, 210, -126, 252, 7}) {
    startAt(noon + wrong * Day), playAt(noon + wrong * Day);
  }
  ASSERT_TRUE(startAt(noon)) << "no run can begin";
  EXPECT_TRUE(keepsWhatWasPaid(*open()));
  // A run that can hold a purchase must come back as the same instance; for the other kinds it is
  // enough that some run is open.
  if (keepsSomethingPaid()) EXPECT_EQ(open()->getInstanceId(), run);
}

/// Somebody has bought something in every run for a year, and not yet in this one.
TEST_P(EventRecords, TheRunOfTodayOutlastsAllThatAreOver) {
  int64_t today = noon + Hour;
  for (int month = 0; month < 12; ++month) {
    // The restart comes first and playAt after it, so that the run of the month before is wound up
    // and a new one can begin. Months without an open event are passed over.
    startAt(today += 30 * Day);
    if (ActivityBase* event = playAt(today)) playSome(*event);
    runFrame();
  }
  // Twelve steps of 30 days and one of 31 lead to day 391. From there it goes on day by day, and
  // if nothing opens by day 500 the test ends without a verdict.
  for (startAt(today += 31 * Day); !playAt(today); today += Day) {
    if (today > noon + 500 * Day) return;  // its table ends before
  }
  const int64_t run = open()->getInstanceId();
  // Days this time, and not whole weeks, so today's run, in which nothing was bought, competes
  // with old and future ones at different weekdays.
  for (int wrong : {-400, 40, 82, -35}) startAt(today + wrong * Day), playAt(today + wrong * Day);
  startAt(today + Hour);
  ASSERT_TRUE(playAt(today + Hour)) << "no run can begin";
  EXPECT_EQ(open()->getInstanceId(), run);
}

/// Each number, list and text of a record in turn is what a torn disk may leave.
TEST_P(EventRecords, WhatDoesNotFitBeginsAnewAndWhatWasPaidStays) {
  const std::string key = keyOf(*open());
  const int quest = ActivityManager::Instance().CurWeeklyQuestId();
  // The record as the fixture's play has left it. Each damaged version starts from this copy, so
  // damages don't add up.
  const Json sound = parseJson(LocalStorage::GetString(key));
  // Wrong types, negative numbers, the limits of 32-bit integers, and a floating-point number just
  // below the 64-bit limit of about 9.22e18. The lists cover empty, null and out-of-range entries.
  const Json damages[] = {nullptr,
                          -1,
                          7,
                          999,
                          2147483647,
                          -2147483648LL,
                          9.2e18,
                          "x",
                          Json::array(),
                          Json::array({nullptr}),
                          Json::array({-5, 2147483647}),
                          Json::object(),
                          true};
  auto survives = [&](const Json& record, const std::string& place, const Json& damage) {
    SCOPED_TRACE(place + " is " + writeJson(damage));
    LocalStorage::SetString(key, writeJson(record));
    // Removes the copy under the second key, so that nothing put there during the previous round
    // can influence this one.
    LocalStorage::DeleteKey(key + "_aside");
    ActivityManager::Instance().setCurWeeklyQuestId(quest);  // the last damage may have begun another
    startAt(noon);
    ActivityBase* event = ActivityManager::Instance().getActivityByType(GetParam(), true);
    ASSERT_TRUE(event);
    // Damage to isPayPass hits the very flag that keepsWhatWasPaid reads, so the purchase can't be
    // expected to survive it.
    if (place != "isPayPass") EXPECT_TRUE(keepsWhatWasPaid(*event));
    // The results don't matter. These calls read the loaded values, and a number that was accepted
    // wrongly would show up as a crash or a logged error.
    event->getLeftTimeInStr(), event->getProgress(), event->showReddot(), event->getCurrentSectionItem();
    // Two rounds of a won and a lost level, so the second works on values the first has already
    // changed.
    for (int i = 0; i < 2; ++i) {
      event->addEnterTimes(), event->levelWon({}), event->addReviveTimes(), event->addEnterTimes();
      event->levelLost(LevelLoss::Failed);
    }
    if (auto* pinball = dynamic_cast<PinballActivity*>(event); pinball && pinball->isOpen()) pinball->addScore(1, 1, 1);
    runFrame();
    std::vector<std::string> errors = logged();
    std::erase_if(errors, [](const std::string& error) { return error.starts_with("[HttpManager]"); });  // no server
    EXPECT_EQ(errors, std::vector<std::string>());
  };
  for (const auto& [member, value] : sound.items()) {
    for (const Json& damage : damages) {
      Json torn = sound;
      torn[member] = damage;
      survives(torn, member, damage);
      // Lists that aren't empty get a second kind of damage, to the last entry alone: [1, 2] with
      // the damage -1 becomes [1, -1]. The list has to be put back first, as the line above
      // replaced it as a whole.
      if (!value.is_array() || value.empty()) continue;
      torn[member] = value;
      torn[member].back() = damage;
      survives(torn, member + ", the last", damage);
    }
  }
  // Text that can't be parsed at all. Here it is enough that a run is open again; nothing is asked
  // about what was paid.
  LocalStorage::SetString(key, "torn{");
  EXPECT_TRUE(startAt(noon));
}

/// Something in each record is bounded by its tables or by its other members.
TEST_P(EventRecords, ANumberThatIsOutOfReachIsNotKept) {
  const std::map<int, std::string> bounded{{ActivityType::COLLECT, "collectRewardIndex"},
                                           {ActivityType::JUNGLE_QUEST, "level"},
                                           {ActivityType::TEMPLE_RUN, "status"},
                                           {ActivityType::Race, "status"},
                                           {ActivityType::BATTLE_PASS, "lastCollectCount"},
                                           {ActivityType::WeeklyQuest, "claimedRewardIndex"},
                                           {ActivityType::WinStreak, "curWinNum"},
                                           {ActivityType::MULTI_TIERS_PACK, "curIndex"},
                                           {ActivityType::Pinball, "lastScore"},
                                           {ActivityType::Merge, "curStage"}};
  // at() throws for a type without an entry, so a new kind of event needs its bounded member
  // listed above.
  const std::string key = keyOf(*open()), member = bounded.at(GetParam());
  Json record = parseJson(LocalStorage::GetString(key));
  // Without this check a misspelt or dropped member would simply be added by the assignment below,
  // and the test would prove nothing.
  ASSERT_TRUE(record.contains(member));
  record[member] = 999;
  LocalStorage::SetString(key, writeJson(record));
  ASSERT_TRUE(startAt(noon));
  // The correction may exist in memory alone after loading, so the record is written once more
  // before it is read. Any value below 999 will do, as the real bound depends on the tables.
  open()->saveToLocal();
  EXPECT_LT(parseJson(LocalStorage::GetString(key))[member], 999);
}

TEST_P(EventRecords, AnOpenLevelOfMinusOneSwitchesItOff) {
  // Stands in for the loader of the tables: it returns a copy with openLevel set to -1 in entries
  // that name an activityType and leaves other entries alone.
  auto withoutLevels = [](const std::string& name) {
    Json table = ResManager::Instance()->LoadJsonConfig(name);
    for (auto& [list, entries] : table.items()) {
      for (Json& entry : entries) {
        if (entry.is_object() && entry.contains("activityType")) entry["openLevel"] = -1;
      }
    }
    return table;
  };
  // The first round finds the run the fixture has saved, the second an empty storage. The event
  // must be absent both after loading and after the check that could begin a new run.
  for (bool hasRun : {true, false}) {
    if (!hasRun) store().removeAll();
    ActivityManager::Release();
    ActivityManager::Instance().initActivityFromLocal(withoutLevels);
    EXPECT_FALSE(open());
    ActivityManager::Instance().checkActivityExpired();
    runFrame();
    EXPECT_FALSE(open());
  }
}

// The lambda runs when the tests are registered, before any fixture has cut down the list, so
// there is one set of tests for each kind. The name is built from letters and digits because test
// names allow little else.
INSTANTIATE_TEST_SUITE_P(Kinds, EventRecords, testing::ValuesIn([] {
                           std::vector<int> types;
                           for (const EventKind& kind : eventKinds()) types.push_back(kind.type);
                           return types;
                         }()),
                         [](const auto& kind) { return "Type" + std::to_string(kind.param); });

TEST(EventKinds, WhatEachDoesAtHomeHasItsPlaceInTheQueues) {
  std::set<std::string> places;
  for (auto kind : {HomeQueues::Kind::Login, HomeQueues::Kind::LevelFinish, HomeQueues::Kind::ReturnHome}) {
    // The names of the three queues go into one set, so a check needs its place in just one of
    // them. A name that is in none would never get its turn.
    for (const HomeQueues::Step& step : HomeQueues::order(kind)) places.insert(step.name);
  }
  for (const EventKind& kind : eventKinds()) {
    for (const HomeCheck& check : kind.homeChecks) EXPECT_TRUE(places.contains(check.name)) << check.name;
  }
}
