/*
 * Runs HttpManager against a local HttpServer that returns whatever the test has put into answer.
 * hear() checks the checksum and type of each request, opens its envelope and keeps address and
 * content in heard, so a test can look at both directions. A test sets the answer, calls the
 * client and then steps the game, because callbacks run in later frames and not inside the call.
 * Time is moved by the game's clock, which lets retries and long breaks pass quickly.
 */
#include "server_calls/http_manager.h"

#include <thread>

#include "analytics/firebase_manager.h"
#include "assets/table_manager.h"
#include "engine/http/http_server.h"
#include "foundation/event_manager.h"
#include "profile/profile_manager.h"
#include "recorded_reports.h"
#include "server_calls/race_history.h"
#include "services/server_messages/envelope.h"
#include "services/server_messages/game_server_settings.h"
#include "test_world.h"

/// The client against a server that says what the test wants.
class HttpManagerTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    // A race is joined at a path that begins with two slashes, so it has a route beside the
    // pattern for two-part paths such as a/b.
    server.on("POST", "//boatrace/join", [this](const ReceivedRequest& request) { return hear(request); });
    server.on("POST", "/{room}/{what}", [this](const ReceivedRequest& request) { return hear(request); });
    server.start();
    // The key has to equal the one in envelope, or neither side could open what the other has
    // sealed.
    gameServerSettings() = {server.address() + "/", "0123456789abcdef"};
    // The count is static and would carry over from the test before, which would upset the number
    // of tries expected below.
    HttpManager::tryCount = 0;
  }
  void TearDown() override {
    gameServerSettings() = {};
    TestWorld::TearDown();
  }
  HttpResponse hear(const ReceivedRequest& request) {
    EXPECT_EQ(request.header("x-checksum"), toHexadecimal(sha1(request.body)));
    EXPECT_EQ(request.header("content-type"), "application/json");
    // A body that can't be opened is kept as null, so the test fails on what it expected to hear.
    heard.emplace_back(request.address, envelope.open(parseJson(request.body)).value_or(Json()));
    return answer;
  }
  void answerWith(const Json& json) { answer = jsonResponse("{\"data\":" + envelope.seal(writeJson(json)) + "}"); }
  static HttpManager& client() { return *HttpManager::Instance(); }

  Envelope envelope{"0123456789abcdef"};
  HttpServer server;
  HttpResponse answer;  // changed only while no request is open
  std::vector<std::pair<std::string, Json>> heard;
};

TEST_F(HttpManagerTest, AsksForRivalsAndHandsTheAnswerOn) {
  writeRaceHistory({{"eventCount", 3}});
  answerWith({{"mode", "m"}});
  bool succeeded = false;
  Json node;
  client().JoinRace([&](bool ok, const Json& json) { succeeded = ok, node = json; });
  EXPECT_TRUE(node.is_null()) << "never inside the call";
  step(3);
  EXPECT_TRUE(succeeded);
  EXPECT_EQ(node, (Json{{"mode", "m"}}));
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0].first, "//boatrace/join");
  EXPECT_EQ(heard[0].second["historyData"]["eventCount"], 3);
}

TEST_F(HttpManagerTest, TellsWhatWentWrong) {
  using Result = HttpManager::HttpResult;
  Result result{};
  Json node;
  auto ask = [&] {
    client().SendRequest("a/b", Json::object(), [&](Result how, const Json& json) { result = how, node = json; });
    step(3);
  };
  answer = {.status = 500, .body = "out of order"};
  ask();
  EXPECT_EQ(result, Result::Error);
  EXPECT_EQ(node["result"], "ProtocolError");
  EXPECT_EQ(node["text"], "out of order");
  EXPECT_EQ(logged().size(), 1u);

  for (const char* useless :
       {"", "{}", "<html>", R"({"data":{"encryptedData":"AAAA","iv":"?"}})", R"({"data":{"iv":1}})"}) {
    answer = jsonResponse(useless);
    ask();
    EXPECT_EQ(result, Result::Error) << useless;
    EXPECT_EQ(node, (Json{{"error", ""}, {"result", ""}, {"text", useless}}));
  }

  server.stop();
  ask();
  EXPECT_EQ(result, Result::TimeOut);
  EXPECT_EQ(node["result"], "ConnectionError");
}

TEST_F(HttpManagerTest, ReportsTheBeginningOfAFailure) {
  useAnalyticsService(std::make_unique<RecordedReports>());
  FirebaseManager::Instance().Init();
  // A body of 99 characters is reported whole, while 100 and 150 are both cut to 98.
  for (auto [size, reported] : {std::pair{99, 99}, {100, 98}, {150, 98}}) {
    answer = {.status = 503, .body = std::string(size_t(size), 'x')};
    int failures = 0;
    // Only a refusal with an empty object counts, so 1 also proves that the callback came exactly
    // once.
    client().JoinTempleRun(7, [&](bool ok, const Json& json) { failures += !ok && json == Json::object(); });
    step(3);
    EXPECT_EQ(failures, 1);
    EXPECT_EQ(toText(RecordedReports::last("temple_run_join")["errorText"]).size(), size_t(reported));
  }
  EXPECT_EQ(heard.back().second["score"], 7);
}

TEST_F(HttpManagerTest, KeepsTheServersTime) {
  // The listener is a plain function pointer and can't capture, hence a static that is set back by
  // hand.
  static int told;
  told = 0;
  EventManager::Instance().AddListener(EventKeys::ServerTimeUpdate, +[]() { ++told; });
  answer = {.status = 500};
  client().InitServerTime();
  // The first retry must not come within 4.9 seconds; the next 30 seconds have room for all three.
  runFor(4.9);
  EXPECT_EQ(heard.size(), 1u);
  runFor(30);
  EXPECT_EQ(heard.size(), 4u) << "one try and three more";
  EXPECT_EQ(client().GetServerTime(), -1);

  answerWith({{"serverTs", 1000000}});
  client().ReFetchServerTime();
  step(3);
  // The game's time stands still for these ten seconds, yet the server's must go on: 1000000 + 10
  // * 1000 = 1010000.
  gameClock().setScale(0);
  runFor(10);
  gameClock().setScale(1);
  EXPECT_NEAR(double(client().GetServerTime()), 1010000, 100);
  EXPECT_EQ(told, 1);
}

TEST_F(HttpManagerTest, TheServersTimeIsRightAfterABreak) {
  constexpr double Told = 1000000, Hour = 3600000;
  answerWith({{"serverTs", Told}});
  client().ReFetchServerTime();
  // The answer arrives while the game is suspended and is handled only after the clock has skipped
  // an hour. The time must therefore count from the arrival, or it would be an hour behind.
  suspend();
  step();
  while (countOpenRequests() > 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  answer = {.status = 500};
  gameClock().skip(3600);
  resume();
  step(3);
  EXPECT_NEAR(double(client().GetServerTime()), Told + Hour, 200) << "it was told before the break";

  answerWith({{"serverTs", Told + 9 * Hour}});
  suspend();
  step();
  resume();
  step(3);
  EXPECT_NEAR(double(client().GetServerTime()), Told + 9 * Hour, 200) << "the server's clock was put right";
  runFor(30);
  EXPECT_EQ(heard.size(), 3u) << "nobody asks any more";
}

TEST_F(HttpManagerTest, NumbersThatCantBeUsedAreAFailedAnswer) {
  for (const Json& time :
       {Json::object(), Json{{"serverTs", "soon"}}, Json{{"serverTs", 0}}, Json{{"serverTs", 1e30}}}) {
    answerWith(time);
    client().ReFetchServerTime();
    step(3);
    EXPECT_EQ(client().GetServerTime(), -1) << writeJson(time);
  }
  // Empty until the first answer, so a callback that never comes doesn't pass for a refusal.
  std::optional<bool> succeeded;
  auto take = [&](bool ok, const Json&) { succeeded = ok; };
  // Both large goals end in 32 zero bits: cut down to 32 bits they would turn into 0 and look like
  // a valid number.
  for (auto [goal, isUsable] : {std::pair(8ll, true), {1ll << 40, false}, {1ll << 32, false}}) {
    answerWith({{"scoreNeed", goal}});
    client().JoinRace(take);
    step(3);
    EXPECT_EQ(succeeded, isUsable) << goal;
  }
}

TEST_F(HttpManagerTest, ShowsRankingsFromTheLevelThatOpensThem) {
  TableManager::getGameConfig().leader_board_unlock = 17;
  // One level below the limit nothing may be sent at all; at 17 itself the request goes out.
  ProfileManager::Instance().setCurLevel(16);
  client().GetPlayerRank();
  step(3);
  EXPECT_TRUE(heard.empty());

  ProfileManager::Instance().setCurLevel(17);
  answerWith({{"globalRankList", {{{"p", "a"}, {"r", 1}}}}, {"globalSelfRank", 2}, {"globalRankSize", 9}});
  client().GetPlayerRank();
  step(3);
  EXPECT_EQ(heard.at(0).second["level"], 17);
  EXPECT_EQ(ProfileManager::Instance().getGlobalRank().at(0).playerId, "a");
  EXPECT_EQ(ProfileManager::Instance().getGlobalSelfRank(), 2);
}
