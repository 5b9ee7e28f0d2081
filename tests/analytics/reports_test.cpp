/*
 * Checks which reports are sent, which are held back, and what their fields contain. The fixture
 * installs a recording service and starts the game once, and the tests then read the recorder's
 * list. Reports made before FirebaseManager is initialised wait and are sent afterwards in their
 * order. A call of resetWorld stands for a restart, which keeps the stored values; tests that need
 * a fresh player empty the store themselves.
 */
#include "analytics/adjust_manager.h"
#include "analytics/economy_events.h"
#include "analytics/firebase_manager.h"
#include "analytics/level_events.h"
#include "analytics/log_manager.h"
#include "foundation/happenings.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "recorded_reports.h"
#include "services/messaging.h"
#include "test_world.h"

namespace {

using Sent = RecordedReports::Sent;
// A reference to the recorder's own list, so clearing it here clears it for the service too.
auto& sent = RecordedReports::sent;
constexpr auto last = &RecordedReports::last;

int count(const std::string& name) {
  return int(std::count_if(sent.begin(), sent.end(), [&](const Sent& event) { return event.name == name; }));
}

}  // namespace

class ReportsTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    useAnalyticsService(std::make_unique<RecordedReports>());
    begin();
  }
  void begin() {
    // The start itself sends a user_state, so the list is cleared only after the step; otherwise
    // that report would upset the counts of every test.
    ProfileManager::Instance().initDataFromLocal();
    FirebaseManager::Instance().Init();
    step();
    sent.clear();
  }
  LogManager& reports() { return LogManager::Instance(); }
  void fail(const std::string& type, int screwsLeft, int screws) {
    reports().logLevelFail(3, type, 1, 2, screwsLeft, screws, "normal", "model");
  }
};

TEST_F(ReportsTest, WhatIsReportedBeforeTheServiceIsReadyWaitsInOrder) {
  // Starts over without initialising FirebaseManager, which leaves the two reports below waiting.
  // The user_state that follows them in the list comes from the later start of the service.
  resetWorld();
  sent.clear();
  ProfileManager::Instance().initDataFromLocal();
  reports().logLevelReached(5);
  reports().logCheckConnect("shop");
  EXPECT_TRUE(sent.empty());
  FirebaseManager::Instance().Init();
  step();
  ASSERT_EQ(sent.size(), 3u);
  EXPECT_EQ(sent[0].name + " " + sent[1].name + " " + sent[2].name, "level_enter_0005 check_connection user_state");
  EXPECT_EQ(reports().sessionId, 2) << "the first start was the fixture's";
}

TEST_F(ReportsTest, OnlySomePlayersReportEverything) {
  struct Case {
    const char *region, *event;
    bool paid, askedForHelp, isSent;
  };
  // BR is not among the countries that report everything, so a plain user_state is held back
  // there. It goes through if the player has paid or asked for help, and order_pay goes through
  // regardless. An empty region reports like an allowed one.
  for (const Case& test : {Case{"US", "user_state", false, false, true}, Case{"BR", "user_state", false, false, false},
                           Case{"BR", "order_pay", false, false, true}, Case{"BR", "user_state", true, false, true},
                           Case{"BR", "user_state", false, true, true}, Case{"", "user_state", false, false, true}}) {
    deviceProfile().region = test.region;
    resetWorld();
    // The flags of the previous case have to go first, and those of this case must be stored
    // before the profile is loaded.
    store().removeAll();
    LocalStorage::SetInt("iapCount", test.paid);
    LocalStorage::SetBool("user_help", test.askedForHelp);
    ProfileManager::Instance().initDataFromLocal();
    EXPECT_EQ(reports().needSendLog(test.event), test.isSent) << test.region << " " << test.event;
  }
  deviceProfile().region = "DE";
  resetWorld();
  store().removeAll();
  // The closing bracket is missing, so the text cannot be read and DE stays allowed. The complete
  // list below replaces the old one, and DE drops out.
  reports().updateAllowCountryList("[\"US\"");
  EXPECT_TRUE(reports().needSendLog("user_state")) << "a broken list keeps the one in use";
  reports().updateAllowCountryList("[\"US\"]");
  EXPECT_FALSE(reports().needSendLog("user_state"));
}

TEST_F(ReportsTest, ErrorsAreKeptWithTheirLike) {
  // Each error is sent twice: under its own type, and under a group with the type as a field.
  // RestoreError matches no special group and falls to CustomGameException.
  for (auto [type, kind] : {std::pair("RecoverError_RemovedScrew", "RemovedScrewException"),
                            {"ScrewColorLost", "ScrewColorException"},
                            {"RestoreError", "CustomGameException"}}) {
    reports().logError(type, "what happened");
    EXPECT_EQ(count(type), 1) << "players with this error can be counted";
    EXPECT_EQ(last(kind)["type"], type);
  }
}

TEST_F(ReportsTest, ATopicIsAskedForUntilSomebodyTakesIt) {
  struct Messages final : MessagingService {
    bool isThere = false;
    int asked = 0;
    void start(std::function<void(const std::string&)> reachable) override { reachable("token"); }
    // Counts the request even when it is refused.
    bool subscribe(const std::string&) override { return ++asked, isThere; }
  };
  auto service = std::make_unique<Messages>();
  // Taken before the pointer is moved away; moving a unique_ptr leaves the object where it is, so
  // the reference stays good.
  Messages& messages = *service;
  useMessagingService(std::move(service));
  resetWorld();
  begin();
  EXPECT_EQ(FirebaseManager::Instance().fcmToken, "token");
  auto subscribe = [](const char* topic) { FirebaseManager::Instance().subscribeTopic(topic, "topic"); };
  subscribe("news");
  messages.isThere = true;
  for (const char* topic : {"news", "news", "offers", "offers"}) subscribe(topic);
  // The three requests are the refused "news", the accepted "news" and the first "offers". Once a
  // topic has been accepted, asking for it again does not reach the service.
  EXPECT_EQ(messages.asked, 3);
}

TEST_F(ReportsTest, RecordsCarryTheirFieldsAndLeaveOutWhatIsUnset) {
  // Five days after the start the report says "005", and level 7 is padded to "0007". The extra
  // text "a#b#c" is split at each #, so param1 is "a" and param2 is "b".
  gameClock().setUtcMilliseconds(TimeUtil::getTimeStampUTC() + 5 * TimeUtil::MILLISECS_PER_DAY);
  ProfileManager::Instance().setCurLevel(7);
  reports().logItemChange("Coin", "buy", 90, -10, "a#b#c");
  Json change = last("item_change");
  EXPECT_EQ(change["param1"], "a");
  EXPECT_EQ(change["param2"], "b");
  EXPECT_EQ(change["cur_level_str"], "0007");
  EXPECT_EQ(change["born_days_str"], "005");
  EXPECT_TRUE(readText(change, "remote_configs").starts_with("{\"vr\":"));
  EXPECT_EQ(count("item_change_payer"), 0);
  // From the first purchase on, a change of coins is reported a second time for payers. The change
  // of UnlimitedEnergy is not, so the count stays at 1, and an empty extra text leaves param2 out
  // altogether.
  ProfileManager::Instance().addIapInfo(199);
  reports().logItemChange("Coin", "buy", 90, -10, "");
  reports().logItemChange("UnlimitedEnergy", "buy", 0, 600, "");
  EXPECT_EQ(count("item_change_payer"), 1);
  EXPECT_FALSE(last("item_change_payer").contains("param2"));

  reports().logOrderPay("success", "", "coins1", 1.99f, "USD", "none", "none", 0, std::string(200, 'x'));
  Json order = last("order_pay");
  // The long text is spread over several fields of at most 90 characters. Both lengths are folded
  // into one number: 90 * 1000 + 20, as 200 characters fill two fields and leave 20 for params3.
  EXPECT_EQ(readText(order, "params2").size() * 1000 + readText(order, "params3").size(), 90020u);
  EXPECT_EQ(order["params5"], "");
  EXPECT_EQ(order["order_id"], "");
  EXPECT_TRUE(order["order_amount"].is_number_float());
  reports().logOrderPay("failure", "", "coins1", 0, "USD", "x", "x", 1, "");
  EXPECT_FALSE(last("order_pay").contains("params1"));
}

TEST_F(ReportsTest, ALevelKeepsItsRecordThroughASave) {
  reports().logLevelEnter(3, 3, "normal", "model");
  reports().addAdReviveTimes(12, 40);
  // With the ad revive before them these make four revives, one of them by an ad, which is the 41
  // checked further down. The pair of zeros covers a level without screws.
  for (auto [out, inAll] : {std::pair{1, 8}, {3, 8}, {0, 0}}) reports().addReviveTimes(out, inAll);
  reports().addUsedProps("hammer");
  reports().addUsedProps("broom");
  reports().addUsedProps("broom");
  reports().addItemCountWithItemType(ItemType::AddBox);
  reports().setDegreeTime(70);
  Json saved = reports().getCurLevelInfo();

  resetWorld();
  begin();
  // This comes before the restore on purpose: the saved record still holds 70, and the restore
  // must not put it back over the new 90.
  reports().setDegreeTime(90);  // the restored level has just dealt its colours
  // The record goes through text and back, as it would in a save on the device.
  reports().logLevelRestore(3, 3, "normal", "model", 1, 2, 3, 4, parseJson(writeJson(saved)));
  EXPECT_EQ(last("level_restore")["degree_time"], 90);
  EXPECT_EQ(reports().getLevelReviveTimes() * 10 + reports().getLevelAdReviveTimes(), 41);
  EXPECT_EQ(reports().getAdPlayCountWithItemType(ItemType::AddBox), 1);
  fail("fail", 21, 30);
  Json failed = last("level_failed");
  // Each entry is a share in per cent: 12 of 40 is 30, 1 of 8 is 12.5 and 3 of 8 is 37.5. The
  // halves go to the even neighbour, giving 12 and 38, and 0 of 0 gives 0 instead of a division by
  // zero.
  EXPECT_EQ(failed["revive_pos"], "[30,12,38,0]");
  EXPECT_EQ(failed["used_props"], "{\"hammer\":1,\"broom\":2,\"u_r\":1}");
  EXPECT_EQ(failed["stat"], "{\"bl\":1,\"bt\":2,\"sl\":21,\"st\":30,\"dt\":90}");
  EXPECT_EQ(last("level_restore").contains("dda"), false);

  // Both fields have the wrong type. The restore must drop the whole record and still leave one to
  // which the next prop can be added.
  reports().logLevelRestore(3, 3, "normal", "model", 1, 2, 3, 4, parseJson("{\"up\":[1],\"rt\":\"x\"}"));
  reports().addUsedProps("hammer");
  EXPECT_EQ(reports().getLevelReviveTimes(), 0) << "a damaged save gives a fresh record";
}

TEST_F(ReportsTest, FailsAndWinsAreCountedOverTheTriesOfALevel) {
  // Static, so that the listener needs no capture and would hold no dangling reference if it were
  // called after the test. It has to be emptied by hand for the same reason.
  static std::vector<int> backend;
  backend.clear();
  hear<LevelReportDue>([](const LevelReportDue& won) { backend.push_back(won.level); });
  fail("fail", 22, 30);  // 8 of 30 out: not worth counting
  fail("exit", 0, 30);
  // A fail is valid from 9 of 30 screws, or 30 per cent, while 8 of 30 is too few. Leaving by
  // "exit" is not valid even with every screw out, nor is a level with none. All four raise the
  // plain count, but only this one the valid count.
  fail("fail", 21, 30);  // 9 of 30
  fail("fail", 0, 0);
  EXPECT_EQ(reports().getFailTimes(), 4);
  EXPECT_EQ(reports().GetValidCurLevelFailTimes(), 1);
  // The report carries the number of fails before the current one, so the fourth says 3. The win
  // that follows says 4 and then sets both counts back to 0.
  EXPECT_EQ(last("level_failed")["fail_times"], 3);
  reports().logLevelComplete(50, 3, "normal", 0.125f, 0, "model");
  EXPECT_EQ(last("level_complete")["stat"], "{\"dt\":0,\"oh\":12,\"mca\":0}");
  EXPECT_EQ(last("level_complete")["fail_times"], 4);
  EXPECT_EQ(reports().getFailTimes() + reports().GetValidCurLevelFailTimes(), 0);
  EXPECT_EQ(reports().win_streak, 1);
  EXPECT_EQ(count("level_complete_0050"), 1);

  AdjustManager::SetAttributionLogged(true);
  AdjustManager::UpdateServerLevelCompletedBanNetworks("other,banned");
  // The attribution now counts as known, so of these three wins only the one with a network that
  // has a name and is not banned reaches the backend. Level 50 was reported earlier, before that
  // was settled.
  for (const char* name : {"", "banned", "known"}) {
    AdjustManager::SetAttributionNetwork(name);
    reports().logLevelComplete(51, 4, "normal", 0, 0, "model");
  }
  EXPECT_EQ(backend, (std::vector<int>{50, 51})) << "to everybody before the network is known, then to some";
  fail("exit", 1, 2);
  // The default of -1 tells a streak that was set to 0 from one that was never stored.
  EXPECT_EQ(LocalStorage::GetInt("win_streak", -1), 0);

  sent.clear();
  // Only 20 of the 1200 levels have an event of their own. The lines below pick three that do and
  // three that do not, over the whole range.
  for (int level = 1; level <= 1200; ++level) reports().logLevelReached(level);
  EXPECT_EQ(sent.size(), 20u);
  EXPECT_EQ(count("level_enter_0005") + count("level_enter_0450") + count("level_enter_1000"), 3);
  EXPECT_EQ(count("level_enter_0060") + count("level_enter_0550") + count("level_enter_1100"), 0);
}
