/*
 * Runs the activity manager on small tables written here, with the clock and the player's level
 * set by hand. The fixture replaces the factories in the table of event kinds by two simple
 * events: one logs its calls in a shared list, the other keeps a model that is saved and loaded
 * again. A test moves the clock, then either asks the manager to check for expired events or
 * starts it anew, which drops the manager but leaves local storage as it is. The last tests look
 * at weekly windows, saved records and robot scores without the manager.
 */
#include "activities/activity_manager.h"

#include "activities/activity_custom.h"
#include "activities/event_kinds.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_manager.h"
#include "foundation/happenings.h"
#include "packed_tables.h"
#include "test_world.h"

namespace {

constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Hour = Day / 24;
constexpr int64_t Monday = 20822 * Day;  // 2027-01-04

// Shared by the events of a test; tests clear it just before the calls they look at, since earlier
// steps may have logged too.
std::vector<std::string> told;

/// Keeps its record through the week's window, as the older events do.
class PlainEvent : public ActivityBase {
 public:
  // A new record begins only if the search left none, so a restart within the same window goes on
  // with the old one.
  void initActivityData() override {
    findRecord([this] { return _activityData->isPast(); });
    if (!_activityData) beginRecord();
  }
  // Only the race reports a gain; the others return 0, which lets a test see that such events are
  // left out of the manager's result.
  int levelWon(const WonLevel& won) override {
    told.push_back(format("{0} won", _activityId));
    return _activityId == 3001 ? won.keys : 0;
  }
  // Reads the first entry without a check, so the map must not be empty.
  void DealQuest(const std::map<int, int>& counts) override {
    told.push_back(format("task {0}", counts.begin()->first));
  }
  void release() override { told.push_back(format("{0} released", _activityId)); }
};

struct LanternData : BaseActivityData<BaseActivityRewardData> {};
class LanternModel : public AbstractActivityModel<LanternModel, LanternData, BaseActivityRewardData> {
 public:
  ModelValue<int> lit{_dirtyTracker};
  ObservableList<int> colours;
  // The order matters: init tries the local cache and sets the flag read next. The default colour
  // is added only when nothing was loaded; otherwise a restored list would hold 7 twice.
  explicit LanternModel(bool isRecoverLocalData) {
    init("win_streak", isRecoverLocalData);
    if (!isLoadLocalCacheSucc) colours.Add(7);
    _dirtyTracker.TrackList(colours);
  }
  template <class F>
  void fields(F& f) {
    // Without the call to the base, a save would hold only the two fields added here.
    AbstractActivityModel::fields(f), f("lit", lit), f("colours", colours);
  }
  std::vector<BaseActivityRewardData> initRewardDataList() override { return {{1, {{ItemType::Coin, 5}}}}; }
  bool isGetAllReward() const override { return false; }
  bool isAnyRewardCanGet() const override { return false; }
};
/// Keeps a model of its own.
class LanternEvent : public ActivityCustom<LanternModel> {
 public:
  // The fixture points the event kind's remote open level at this value, so a test can move the
  // level by assigning to it.
  static inline WorldValue<int> RemoteOpenLevel;
  void onInit(const Json& config) override {
    ActivityCustom::onInit(config);
    openRun([this] { return isTimeOut(); });
  }
};

class ActivityManagerTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    usePackedTables();
    // Each kind gets the plain event first, and then win streak alone is given the one with a
    // model; the other way round the loop would overwrite it.
    for (EventKind& kind : eventKinds()) kind.make = makeEvent<PlainEvent>;
    EventKind& lanterns = *const_cast<EventKind*>(findEventKind(ActivityType::WinStreak));
    lanterns.make = makeEvent<LanternEvent>;
    lanterns.remoteOpenLevel.level = &LanternEvent::RemoteOpenLevel;
    told.clear();
    // Event 1 runs three days from Monday 0:00 and event 1002 one day from Wednesday 0:00, so they
    // overlap on Wednesday and end at the same moment.
    tables["collect_activity"] = parseJson(R"({"collect": [
        {"id": 1, "activityName": "keys", "activityType": 1, "openLevel": 6, "duration": 259200000,
         "startTime": [{"dayOfWeek": 1, "time": 0}]},
        {"id": 1002, "activityName": "later", "activityType": 1, "openLevel": 6, "duration": 86400000,
         "startTime": [{"dayOfWeek": 3, "time": 0}]}]})");
    // The race would run the whole week, but its open level of -1 switches it off. The second
    // entry has only an id and a type, as it should never be used.
    tables["race"] = parseJson(R"({"race": [
        {"id": 3001, "activityName": "race", "activityType": 3, "openLevel": -1, "duration": 604800000,
         "startTime": [{"dayOfWeek": 1, "time": 0}]}, {"id": 3002, "activityType": 3}]})");
    // These have no start time, so the current quest exists without being open.
    tables["weekly_quest_activity"] = parseJson(R"({"weekly_quest": [
        {"id": 5001, "activityName": "quest", "activityType": 5}, {"id": 5002, "activityName": "quest", "activityType": 5},
        {"id": 5003, "activityName": "quest", "activityType": 5}]})");
    at(Monday + Hour);
    ProfileManager::Instance().initDataFromLocal();
    // Level 10 lies above the open level 6 of the two collect events.
    ProfileManager::Instance().setCurLevel(10);
  }
  static void at(int64_t time) { gameClock().setUtcMilliseconds(time); }
  /// As a new run of the game does it.
  void start() {
    // Releasing first makes the next Instance() call build a new manager. A table that a test has
    // not filled comes out of the map as a null Json.
    ActivityManager::Release();
    events().initActivityFromLocal([this](const std::string& name) { return tables[name]; });
  }
  static ActivityManager& events() { return ActivityManager::Instance(); }
  static std::string preview(int id) { return ProfileManager::Instance().getOnePreShowData(id)[2]; }

  std::map<std::string, Json> tables;
};

TEST_F(ActivityManagerTest, AnEventIsHereWhileItsWindowIs) {
  start();
  auto open = [] {
    auto event = events().getActivityByType(ActivityType::COLLECT);
    return event ? event->getActivityId() : 0;
  };
  EXPECT_EQ(open(), 1);
  // One hour of the 72 has passed, which leaves 71 hours: 2 days and 23 hours.
  EXPECT_EQ(events().getActivity(1)->getLeftTimeInStr(), "2d 23h");
  EXPECT_FALSE(events().getActivityByType(ActivityType::Race)) << "switched off";
  // The second argument also lets through an event that is not open.
  EXPECT_TRUE(events().getActivityByType(ActivityType::Race, true));
  EXPECT_FALSE(events().getActivity(3002)) << "only the first race counts";

  // Both are open on Wednesday: the older one answers first.
  at(Monday + 2 * Day + Hour);
  events().checkActivityExpired();
  EXPECT_EQ(open(), 1);
  EXPECT_TRUE(events().getActivity(1002)->isOpen());
  // One millisecond past the common end of both windows. The object stays until the next check for
  // expired events, and until then it shows the finished text.
  at(Monday + 3 * Day + 1);
  EXPECT_EQ(events().getActivity(1)->getLeftTimeInStr(), LocaleManager::L(EnumTextKey::common_finished));
  events().checkActivityExpired();
  EXPECT_EQ(open(), 0);

  at(Monday + 7 * Day + 1);  // a new week, the game was closed meanwhile
  start();
  EXPECT_EQ(open(), 1);
  EXPECT_EQ(events().getActivity(1)->getActivityData()->startTime, Monday + 7 * Day);
}

TEST_F(ActivityManagerTest, WhoeverKeepsADroppedEventMeetsNone) {
  start();
  // Static, because the listener captures nothing and still has to reach the list.
  static std::vector<int> gone;
  gone.clear();
  hear<ActivityIconGone>([](const ActivityIconGone& icon) { gone.push_back(icon.activityId); });
  // The Ref does not keep the event alive: it turns empty once the manager drops the object, and
  // the timer tied to it stops as well.
  Ref<ActivityBase> kept = events().getActivity(1);
  int ticks = 0;
  every(kept, 0.01, [&] { ++ticks; });
  told.clear();
  at(Monday + 4 * Day);
  events().checkActivityExpired();
  EXPECT_FALSE(kept);
  // The whole set is dropped and built again, not just the two events whose windows have passed.
  // Only the current weekly quest is among them, so 5002 and 5003 do not appear.
  EXPECT_EQ(told, (std::vector<std::string>{"1 released", "1002 released", "3001 released", "5001 released"}));
  EXPECT_EQ(gone, std::vector{3001}) << "only the race's icon goes at once";
  for (int i = 0; i < 5; ++i) runFrame();
  EXPECT_EQ(ticks, 0);
  EXPECT_TRUE(events().getActivity(1)) << "a new object waits for the next window";
}

TEST_F(ActivityManagerTest, EveryEventHearsOfLevels) {
  start();
  // Asks each loaded event, open or not, but returns only those with a gain: the race's 4 keys.
  EXPECT_EQ(events().levelWon({.keys = 4}), (std::map<int, int>{{3001, 4}})) << "who has gained, and how much";
  EXPECT_EQ(told, (std::vector<std::string>{"1 won", "1002 won", "3001 won", "5001 won"}));
}

TEST_F(ActivityManagerTest, WeeklyQuestsFollowOneAnother) {
  start();
  EXPECT_EQ(events().CurWeeklyQuestId(), 5001);
  // After 5003 the row begins again at 5001. The map stays at four entries, because the new quest
  // takes the place of the old one.
  for (int next : {5002, 5003, 5001, 5002}) {
    events().StartNewWeeklyQuest();
    EXPECT_EQ(events().GetCurWeeklyQuestActivity()->getActivityId(), next);
    EXPECT_EQ(events().getActivityMap().size(), 4u);
  }
  start();
  EXPECT_EQ(events().CurWeeklyQuestId(), 5002) << "also after a restart";
  told.clear();
  events().DealWeeklyQuest({{WEEKLY_QUEST_WIN, 1}});
  EXPECT_TRUE(told.empty()) << "it is not open";
}

TEST_F(ActivityManagerTest, HomeAnnouncesWhatComesSoon) {
  // The event opens at level 6 and is announced 4 levels ahead, so the preview begins at level 2:
  // level 1 gives "0", levels 2 to 5 give "1", and level 6 gives "2".
  TableManager::getGameConfig().events_preview_levels = parseJson(R"({"keys": [4, "tip"]})");
  struct {
    int level;
    const char* state;
  } const cases[] = {{1, "0"}, {2, "1"}, {5, "1"}, {6, "2"}};
  for (auto [level, state] : cases) {
    // A fresh profile for each case, and the level is set before the manager starts, since the
    // preview depends on both.
    ProfileManager::Release();
    ProfileManager::Instance().initDataFromLocal();
    ProfileManager::Instance().setCurLevel(level);
    start();
    EXPECT_EQ(preview(1), state) << level;
    EXPECT_EQ(ProfileManager::Instance().getOnePreShowData(1)[3], "2");
  }
}

TEST_F(ActivityManagerTest, AModelIsSavedByItselfAndForgottenWithItsWindow) {
  // Takes a shipped entry and works out its window from it, so the test holds when the shipped
  // times change.
  const Json entry = ResManager::Instance()->LoadJsonConfig("win_streak")["win_streak"][0];
  tables["win_streak"]["win_streak"].push_back(entry);
  const ActivityStartTime slot = readRecord<ActivityStartTime>(writeJson(entry["startTime"][0])).value();
  // Day 1 is Monday, hence the minus one; the slot's time is in milliseconds from midnight.
  const int64_t begin = Monday + (slot.dayOfWeek - 1) * Day + slot.time, end = begin + readInteger(entry, "duration");
  auto event = [] { return events().get<LanternEvent>(ActivityType::WinStreak); };
  // Equal to the player's level, so the event is just open; level 9 closes it further down.
  LanternEvent::RemoteOpenLevel = 10;

  at(begin);
  start();
  EXPECT_FALSE(event()) << "a window's first moment lies outside";
  at(begin + 1);
  start();
  ASSERT_TRUE(event());
  EXPECT_EQ(event()->getLeftTime(), end - begin - 1);
  EXPECT_EQ(LanternModel::Config->rewardList.size(), 1u);
  event()->model->lit = 3;
  event()->model->finish = 1;
  // Setting the model's finish flag must also reach the event's activity data.
  EXPECT_EQ(event()->getActivityData()->finish, 1);
  // Nothing here saves explicitly; these frames give the model time to write its changes.
  for (int i = 0; i < 10; ++i) runFrame();

  start();
  ASSERT_TRUE(event());
  EXPECT_EQ(event()->model->lit, 3);
  EXPECT_EQ(event()->model->colours.items(), std::vector{7});
  EXPECT_TRUE(event()->isFinished());
  ProfileManager::Instance().setCurLevel(9);
  EXPECT_FALSE(event());
  ProfileManager::Instance().setCurLevel(10);

  at(end + 1);
  start();
  EXPECT_FALSE(event());
  // A week later the old record is past, so the model starts over and lit is back at 0.
  at(begin + 7 * Day + 1);
  start();
  ASSERT_TRUE(event());
  EXPECT_EQ(event()->model->lit, 0);
}

TEST_F(ActivityManagerTest, MergeDataOfEarlierVersionsIsCarriedOver) {
  // The record moves from 10003 to 10001: both ids inside it are rewritten, the unknown field x
  // survives and the old key is removed.
  LocalStorage::SetString("ActivityMergeValentine_10003_data",
                          R"({"activityId": 10003, "oldData": {"activityId": 10003}, "x": 1})");
  // Text that is not JSON must neither stop the start nor spoil the record above.
  LocalStorage::SetString("ActivityMergeValentine_10004_data", "no save");
  start();
  EXPECT_EQ(LocalStorage::GetString("ActivityMergeValentine_10001_data"),
            R"({"activityId":10001,"oldData":{"activityId":10001},"x":1})");
  EXPECT_FALSE(LocalStorage::HasKey("ActivityMergeValentine_10003_data"));
}

// A slot is a day and a time of day. In the first case it is Wednesday 10:00: three days from
// Monday 0:00 are still running, while the two days of the second case ended at Wednesday 0:00.
// Day 0 means the Sunday before this Monday and day 7 the Sunday that ends this week.
TEST_F(ActivityManagerTest, WeeklyStarts) {
  struct {
    int64_t now;
    std::vector<ActivityStartTime> slots;
    int64_t duration;
    // When given, these days replace the slot's own day and only its time counts: {1, Hour} with
    // 5, 6, 7 opens at 1:00 on Friday, Saturday and Sunday.
    std::vector<int> days;
    int64_t start;  ///< from Monday; what was looked at last when nothing is open
    int day;        ///< 0: closed
  } const cases[] = {
      {2 * Day + 10 * Hour, {{1, 0}}, 3 * Day, {}, 0, 1},
      {2 * Day + 10 * Hour, {{1, 0}}, 2 * Day, {}, 0, 0},
      {Hour, {{0, 0}}, 2 * Day, {}, -Day, 7},  // last week's Sunday
      {Hour, {{7, 0}}, 2 * Day, {}, 6 * Day, 0},
      {0, {{1, 0}}, Day, {}, 0, 0},  // the ends lie outside
      {Day, {{1, 0}}, Day, {}, 0, 0},
      {5 * Day + 2 * Hour, {{1, Hour}}, 10 * Hour, {5, 6, 7}, 5 * Day + Hour, 6},
      {3 * Day + 2 * Hour, {{1, Hour}}, 10 * Hour, {5, 6, 7}, 6 * Day + Hour, 0},
      {Hour, {}, Day, {5}, -Monday, 0},
  };
  for (const auto& test : cases) {
    at(Monday + test.now);
    ActivityWindow window = ActivityWindow::weekly(test.slots, test.duration, test.days);
    // The index comes from the element's address, so the loop variable has to stay a reference.
    int which = int(&test - cases);
    EXPECT_EQ(window.startTime, Monday + test.start) << which;
    EXPECT_EQ(window.isNow, test.day != 0) << which;
    EXPECT_EQ(window.activityDayOfWeek, test.day) << which;
  }
}

TEST_F(ActivityManagerTest, ASaveHoldsWhatItsKindUses) {
  ActivityData race;
  race.activityId = 3001, race.activityType = ActivityType::Race;
  // The collect count is set on purpose although a race does not use it: the save has to leave it
  // out.
  race.collectCount = 9, race.seats = {2, 1}, race.mode = "easy";
  race.robotData = {ActivityPlayer::initSelfData()};
  race.robotData[0].updateScore(60, 5);
  Json saved = race.ToJson();
  EXPECT_FALSE(saved.contains("collectCount"));
  EXPECT_FALSE(saved.contains("selfData"));
  ActivityData::SaveToLocal("race", 3001, saved);
  auto read = ActivityData::ReadFromLocal("race", 3001);
  EXPECT_EQ(read->ToJson(), saved);
  EXPECT_EQ(read->robotData[0].finalScore, 5);

  LocalStorage::SetString("race_3001_data", "torn{");
  // A torn save reads as no record at all.
  EXPECT_FALSE(ActivityData::ReadFromLocal("race", 3001));
}

// A score holds from its own time until the next one: 5 from 60 to 119, then 9 from 120 on,
// however late one asks.
TEST(ActivityPlayerTest, ScoresOverTime) {
  ActivityPlayer player;
  for (auto [time, score] : {std::pair(0, 0), {60, 5}, {120, 9}}) player.updateScore(time, score);
  for (auto [time, score] : {std::pair(59, 0), {60, 5}, {119, 5}, {120, 9}, {500, 9}})
    EXPECT_EQ(player.getScore(time), score);
  EXPECT_EQ(player.getFinalScoreTime(), 120);
}

}  // namespace
