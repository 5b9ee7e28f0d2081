/*
 * Runs the log-in and the services behind it against a backend on this machine, or against a
 * server with scripted answers. A start resets the world, initializes the API and lets time run;
 * the tests then look at the log, at the token and user files in the data folder and at the rows
 * of the backend's database. These files and the database outlast a reset, which is how a second
 * start finds the account of the first. Tokens grow old because the tests move the game clock,
 * which the backend reads too.
 */
#include <filesystem>

#include "engine/ciphers/ciphers.h"
#include "engine/files/files.h"
#include "engine/store/database.h"
#include "foundation/zorbel_logger.h"
#include "local_servers/backend_server/backend_server.h"
#include "test_world.h"
#include "wire_server.h"
#include "zorbel/api/api_util.h"
#include "zorbel/api/logger_service.h"
#include "zorbel/api/player_services.h"
#include "zorbel/api/report_services.h"
#include "zorbel/api/zorbel_api.h"

namespace Zorbel::Api::Core {

namespace {

// Every task it hands out is finished already, so the log-in never waits for it. The values come
// back later: "device-1" as the device id and "advertising-1" as the vendor ad id of the
// registered user.
struct Fetcher final : IAttributionFetcher {
  static Task<std::string> now(std::string text) {
    Task<std::string> task;
    task.set(std::move(text));
    return task;
  }
  Task<std::string> GetAdjustIdAsync() override { return now("device-1"); }
  Task<std::string> GetAdjustIdfvAsync() override { return now(""); }
  Task<std::string> GetVendorIdAsync() override { return now("advertising-1"); }
  std::string GetNetworkInfo() override { return "network"; }
  std::string GetCampaignInfo() override { return "campaign"; }
  std::string GetChannelInfo() override { return "channel"; }
};

}  // namespace

class LogInTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    startServer();
  }
  // Called again, it opens the same database file, so accounts survive a restart of the server.
  // The address is passed on only after the start, and replaces the one of the server before.
  void startServer() {
    backend = std::make_unique<BackendServer>(BackendServerOptions{file, [] { return gameClock().utcMilliseconds(); }});
    http = std::make_unique<HttpServer>();
    backend->answerOn(*http);
    http->start();
    Client::useOneServer(http->address());
  }
  void TearDown() override {
    // The world ends first, while the server can still be reached; only then are the server and
    // the address that clients use taken away.
    TestWorld::TearDown();
    http.reset();
    Client::serviceAddresses() = {};
  }

  /// A start of the game, up to where the log-in has nothing more to do.
  void logIn(double seconds = 1) {
    // Files in the data folder stay, so tokens of an earlier start, or those a test wrote with
    // keep(), are what this start finds. The lines are replaced at the end: wasLogged() knows only
    // the latest start.
    resetWorld();
    ZorbelApi::Init(std::make_shared<Fetcher>());
    runFor(seconds);
    lines = gameLog().takeLines();
  }
  bool wasLogged(std::string_view text) const {
    return std::ranges::any_of(lines, [&](const LogLine& line) { return line.text.find(text) != line.text.npos; });
  }
  static std::string kept(const char* name) { return readFile(dataFolder() + "/" + name).value_or(""); }
  static void keep(const std::string& access, const std::string& refresh) {
    writeFile(dataFolder() + "/tokenData.dat", writeJson({{"access_token", access}, {"refresh_token", refresh}}));
  }
  // Opens the database for itself, beside the running backend, and joins the first column of all
  // rows: three rows 11, 12 and 13 become "11;12;13". A command without rows gives an empty text.
  std::string ask(const char* command) {
    Database database(file);
    auto rows = database.run(command);
    std::string text;
    while (rows.next()) text += (text.empty() ? "" : ";") + rows.text(0);
    return text;
  }

  const std::string file = dataFolder() + "/backend.db";
  std::unique_ptr<BackendServer> backend;
  std::unique_ptr<HttpServer> http;  // ends before the one that answers on it
  std::vector<LogLine> lines;
};

// Pieces of the log that tell which way a start went: a new account, or new tokens for the old
// one. Neither appears when the kept tokens still hold.
constexpr const char* Registers = "logging in as anonymous user with DeviceId: device-1";
constexpr const char* Refreshes = "Access Token expired, refreshing...";

TEST_F(LogInTest, AFirstStartRegistersTheDeviceAndLaterOnesKeepItsAccount) {
  std::vector<std::string> order;
  // Subscribed before Init so that nothing is missed. The callback also checks the order: services
  // must not exist yet at the moment of authentication.
  ZorbelApi::AuthenticationService().SubscribeAuthenticated(
      [&] { order.push_back(ZorbelApi::IsServicesCreated() ? "late" : "authenticated"); });
  ZorbelApi::SubscribeServicesCreated([&] { order.push_back("created"); });
  ZorbelApi::UnsubscribeServicesCreated(ZorbelApi::SubscribeServicesCreated([&] { order.push_back("never"); }));
  ZorbelApi::Init(std::make_shared<Fetcher>());
  // A second Init while the first is at work must not double anything: each event is expected
  // once, and there is one player.
  ZorbelApi::Init(std::make_shared<Fetcher>());
  runFor(1);
  lines = gameLog().takeLines();
  EXPECT_EQ(order, (std::vector<std::string>{"authenticated", "created"}));
  EXPECT_TRUE(wasLogged(Registers));
  EXPECT_EQ(ask("SELECT count(*) FROM players"), "1");
  EXPECT_TRUE(ZorbelApi::ProfileService().profile.has_value());
  EXPECT_FALSE(ZorbelApi::UserTagService().HasTag());

  const std::string tokens = kept("tokenData.dat"), user = kept("user.dat");
  EXPECT_TRUE(tokens.starts_with("{\n  \"access_token\": \"ey"));
  EXPECT_NE(user.find("\"deviceId\":\"device-1\",\"vendorAdId\":\"advertising-1\""), user.npos) << user;
  for (const char* name : {"tokenData.dat", "user.dat"}) {
    // The mask 077 picks the rights of the group and of everybody else. Both files must leave them
    // empty, since they hold tokens and ids.
    auto others = std::filesystem::status(dataFolder() + "/" + name).permissions() & std::filesystem::perms(077);
    EXPECT_EQ(others, std::filesystem::perms::none) << name;
  }
  const std::string secret = readText(parseJson(tokens), "access_token");
  // Looks for the part from the last dot on, the signature, so even a token logged without its
  // beginning would be found.
  EXPECT_FALSE(wasLogged(secret.substr(secret.rfind('.'))));

  logIn();
  EXPECT_TRUE(ZorbelApi::AuthenticationService().IsAuthenticated());
  EXPECT_FALSE(wasLogged(Registers) || wasLogged(Refreshes));
  EXPECT_EQ(kept("tokenData.dat"), tokens);

  // TokenLasts counts seconds, the clock milliseconds. After this step the access token has ended,
  // but the refresh token is still good: the tokens change and the player stays the same.
  gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + BackendServer::TokenLasts * 1000);
  logIn();
  EXPECT_TRUE(wasLogged(Refreshes));
  EXPECT_FALSE(wasLogged(Registers));
  EXPECT_NE(kept("tokenData.dat"), tokens);
  EXPECT_EQ(ask("SELECT count(*) FROM players"), "1");
}

TEST_F(LogInTest, TokensThatAreNoGoodEndInANewRegistration) {
  // Each pair fails in its own way: an access token without parts, one whose middle can't be read,
  // and one beside a refresh token whose end lies far ahead, so that its date alone doesn't rule
  // it out.
  const std::pair<std::string, std::string> broken[] = {
      {"no token at all", "refused"}, {"a.!!!.c", ""}, {"a.e30.c", "a." + toBase64Url(R"({"exp":9e9})") + ".c"}};
  for (const auto& [access, refresh] : broken) {
    keep(access, refresh);
    // Half a second falls within the wait before the new registration: the bad tokens are already
    // deleted, but nobody is logged in. The 1.5 seconds that follow take it past the wait.
    logIn(0.5);
    EXPECT_FALSE(ZorbelApi::AuthenticationService().IsAuthenticated()) << "waits a second first";
    EXPECT_EQ(kept("tokenData.dat"), "");
    runFor(1.5);
    EXPECT_TRUE(ZorbelApi::AuthenticationService().IsAuthenticated());
    EXPECT_EQ(ZorbelApiClient::Authentication::Instance()->CurrentUser().DeviceId, "device-1");
  }
  writeFile(dataFolder() + "/tokenData.dat", "{\"access_token\":");
  logIn();
  EXPECT_TRUE(wasLogged("Failed to deserialize token data"));
  EXPECT_TRUE(ZorbelApi::AuthenticationService().IsAuthenticated());

  // With a social provider on file the device is not registered anonymously in its place. The
  // player has to log in again, and until then no services are created.
  writeFile(dataFolder() + "/socialProvider.dat", "GOOGLE");
  keep("", "");
  logIn();
  EXPECT_TRUE(wasLogged("RefreshToken expired, please login again"));
  EXPECT_FALSE(ZorbelApi::IsServicesCreated());
}

TEST_F(LogInTest, AClientThatAnotherOneReplacesLivesAsLongAsItsRoutines) {
  logIn();
  const std::string access = readText(parseJson(kept("tokenData.dat")), "access_token");
  gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + BackendServer::TokenLasts * 1000);
  // Made by the client of now but not run yet. A second routine starts the refresh, then Init puts
  // another client in place; the new token must still be saved, and the prepared routine must
  // still find its own client alive when it runs at last.
  Routine prepared = ZorbelApiClient::Authentication::Instance()->EnsureValidToken();
  run(ZorbelApiClient::Authentication::Instance()->EnsureValidToken());
  ZorbelApiClient::ApiUtil::Init("g", dataFolder(), nullptr);
  runFor(1);
  EXPECT_NE(readText(parseJson(kept("tokenData.dat")), "access_token"), access);
  run(std::move(prepared));
  runFor(1);
  EXPECT_EQ(logged(), std::vector<std::string>());
}

/// A server that says whatever a test wants it to.
class LogInAtOddServer : public LogInTest {
 protected:
  void SetUp() override {
    LogInTest::SetUp();
    // The base class has just pointed all clients at the real backend; this must come after it to
    // send them to the scripted server instead.
    Client::useOneServer(server.address());
  }
  /// The answer to a registration, with these tokens.
  void answerUser(const std::string& tokens) {
    // The tokens are put in as raw JSON, not as a text, so a test can also pass null or an object
    // with members left out.
    server.answer(R"({"user":{"id":"0a000000-0000-0000-0000-00000000000f","username":"u","deviceId":"d",)"
                  R"("vendorAdId":"v"},"token":)" +
                  tokens + "}");
  }
  WireServer server;
};

TEST_F(LogInAtOddServer, ARegistrationWithoutATokenIsRefused) {
  // Empty, absent and null must all count as no token. Neither file may be written, or the next
  // start would take the half-made account for a real one.
  for (const char* token : {R"({"access_token":"","refresh_token":"r"})", R"({"refresh_token":"r"})", "null"}) {
    answerUser(token);
    logIn();
    EXPECT_FALSE(ZorbelApi::AuthenticationService().IsAuthenticated()) << token;
    EXPECT_TRUE(wasLogged("Anonymous Login Error: "));
    EXPECT_EQ(kept("tokenData.dat") + kept("user.dat"), "");
  }
}

TEST_F(LogInAtOddServer, ARefreshTokenNeverReachesTheLogAlsoWhenTheServerRepeatsIt) {
  // The server repeats the token in the body of its error. The log may name the call and the
  // status 404, but not that body.
  server.answer("Cannot POST /token/refresh?refreshToken=top-secret", "404 Not Found");
  keep("an.old.token", "top-secret");
  logIn(0.5);
  EXPECT_TRUE(wasLogged("Failed to refresh tokens: Error calling GrantTokenByRefreshToken: status 404"));
  EXPECT_FALSE(wasLogged("top-secret"));
}

TEST_F(LogInAtOddServer, ASocialAccountIsLinkedWithTheTokenOfThatMoment) {
  ZorbelApiClient::ApiUtil::Init("g", dataFolder(), nullptr);
  auto client = ZorbelApiClient::Authentication::Instance();
  answerUser(R"({"access_token":"first","refresh_token":"r"})");
  run(client->RegisterAnonymously({.DeviceId = "d", .VendorAdId = "v"}));
  runFor(1);
  // Throws away the request of the registration, so that the first one taken below is the question
  // about the link.
  server.takeRequests();
  server.answer("true");
  EXPECT_TRUE(client->isUserLinked({.Token = "social"}));
  EXPECT_NE(server.takeRequests().at(0).find("Authorization: Bearer first\r\n"), std::string::npos);
  answerUser("null");
  EXPECT_THROW(client->LinkSocialUser({.Token = "social"}), std::runtime_error);
  EXPECT_EQ(client->AccessToken(), "first") << "nobody is logged out for an answer without tokens";
}

// A failed log-in still ends with the services created, so the game can call them as usual. Each
// call then returns with a warning that names it, instead of sending anything.
TEST_F(LogInTest, WithoutANetworkTheGamePlaysOnAndReportsAreSkipped) {
  http.reset();
  logIn();
  EXPECT_TRUE(wasLogged("Anonymous Login Error: "));
  EXPECT_FALSE(ZorbelApi::AuthenticationService().IsAuthenticated());
  EXPECT_TRUE(ZorbelApi::IsServicesCreated());
  EXPECT_EQ(kept("tokenData.dat") + kept("user.dat"), "");

  ZorbelApi::ProgressService().SendLevelCompleteEventAsync(1);
  ZorbelApi::PurchaseService().SendPurchaseToServer({}, {}, {});
  ZorbelApi::LoggerService().SetUserTag("gold", "");
  EXPECT_EQ(logged(Severity::Warning),
            (std::vector<std::string>{"Cannot run SendLevelCompleteEventAsync. Authentication is not completed.",
                                      "Cannot run SendPurchaseToServer. Authentication is not completed.",
                                      "Cannot run SetUserTag. Authentication is not completed."}));
}

TEST_F(LogInTest, ReportsReachTheBackend) {
  logIn();
  using namespace Services;
  ZorbelApi::ProgressService().SendLevelCompleteEventAsync(12);
  ZorbelApi::ProgressService().SendRewardedWatchedInfoEventAsync(3);
  // Of three purchases one row remains. The second call repeats "t1" with a last function that
  // returns true, and the third has no product, which costs one line in the log.
  Order order{{Product{"pack", ProductType::Subscription, 0.99, "EUR"}}, "t1"};
  ZorbelApi::PurchaseService().SendPurchaseToServer(order, [] { return 7; }, [] { return false; });
  ZorbelApi::PurchaseService().SendPurchaseToServer(order, {}, [] { return true; });
  ZorbelApi::PurchaseService().SendPurchaseToServer({{}, "t2"}, {}, {});
  runFor(1);
  // Type and value are glued together: "TYPE_53" is TYPE_5 with the value 3, "TYPE_112" is TYPE_1
  // with 12. Sorting by value makes the order of arrival unimportant.
  EXPECT_EQ(ask("SELECT type || value FROM progress ORDER BY value"), "TYPE_53;TYPE_112");
  EXPECT_EQ(ask("SELECT purchase || product || price || currency FROM purchases"), "t1pack0.99EUR");
  EXPECT_EQ(logged(), std::vector<std::string>{"Product is null. Cannot send purchase to server."});

  auto& tags = ZorbelApi::UserTagService();
  tags.UpdateUserTag("gold", "larkvane");
  runFor(0.5);
  // An empty company leaves the known one as it is: the tag turns silver, larkvane stays.
  tags.UpdateUserTag("silver", "");
  runFor(0.5);
  EXPECT_EQ(tags.Tag() + tags.Company(), "silverlarkvane");
  ZorbelApi::ProfileService().profile->DisplayName = "Ada";
  ZorbelApi::ProfileService().UpdateProfile();
  runFor(0.5);
  logIn();
  EXPECT_EQ(ZorbelApi::UserTagService().Tag() + ZorbelApi::UserTagService().Company(), "silverlarkvane");
  EXPECT_EQ(ZorbelApi::ProfileService().profile->DisplayName, "Ada");
}

/// A phone keeps a game open for days.
TEST_F(LogInTest, ReportsOutliveTheTokenAndATimeWithoutANetwork) {
  logIn();
  // Moves the clock by the whole life of a token before it reports, so every call begins with an
  // access token that has ended and needs a new one first.
  auto tell = [](int level, double seconds) {
    gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + BackendServer::TokenLasts * 1000);
    ZorbelApi::ProgressService().SendLevelCompleteEventAsync(level);
    ZorbelApi::PurchaseService().SendPurchaseToServer(
        {{Services::Product{"pack", {}, 0.99, "EUR"}}, std::to_string(level)}, {}, {});
    runFor(seconds);
  };
  tell(1, 1);
  EXPECT_EQ(logged(), std::vector<std::string>());
  // Nothing is expected to listen there. The reports of level 2 fail and are logged, yet must
  // arrive once the real address is back, which the rows 1, 2 and 3 show.
  Client::useOneServer("http://127.0.0.1:1");
  tell(2, 1.5);
  EXPECT_FALSE(logged().empty());
  Client::useOneServer(http->address());
  tell(3, 3);
  EXPECT_EQ(logged(), std::vector<std::string>());
  EXPECT_EQ(ask("SELECT value FROM progress ORDER BY value"), "1;2;3");
  EXPECT_EQ(ask("SELECT purchase FROM purchases"), "1;2;3");
  EXPECT_EQ(ask("SELECT count(*) FROM players"), "1");
}

TEST_F(LogInTest, ReportsOutliveALongPause) {
  logIn();
  // 400 days in milliseconds are 34,560,000,000, too many for an int, hence the LL. By then both
  // tokens have ended, and three reports sent at once must all wait for the new log-in.
  gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + 400LL * 86400000);
  for (int level : {11, 12, 13}) ZorbelApi::ProgressService().SendLevelCompleteEventAsync(level);
  runFor(1.5);
  EXPECT_EQ(ask("SELECT value FROM progress"), "11;12;13");
  EXPECT_EQ(logged(), std::vector<std::string>()) << "tokens end: that is no fault";
}

TEST_F(LogInTest, ATokenThatIsRefusedBeforeItsTimeCostsOneReport) {
  logIn();
  // The HTTP server goes first because it answers through the backend. Both must be gone before
  // the key is deleted, so that the new server has to make another.
  http.reset(), backend.reset();
  ask("DELETE FROM secrets");  // the server signs with another key from now on
  startServer();
  // By its date the token still looks good, so only the refusal of 11 reveals it. The three
  // seconds after each report leave time for new tokens before 12 is sent.
  for (int level : {11, 12, 13}) ZorbelApi::ProgressService().SendLevelCompleteEventAsync(level), runFor(3);
  EXPECT_EQ(ask("SELECT value FROM progress"), "12;13");
  logged();
}

TEST_F(LogInTest, ARefusedReportIsALineInTheLogAndNothingElse) {
  logIn();
  http.reset();
  backend.reset();
  ZorbelApi::ProgressService().SendLevelCompleteEventAsync(12);
  runFor(0.5);
  EXPECT_TRUE(logged().at(0).starts_with("[ZorbelAPI] ProgressLog send failed (type=TYPE1, value=12): "));
}

TEST_F(LogInTest, WhatCantWorkIsRefusedAtOnce) {
  ZorbelConfig::Instance().GameId = "  ";
  EXPECT_THROW(ZorbelApi::Init(std::make_shared<Fetcher>()), Client::ArgumentError);
  // Back to the defaults, so that the next Init fails for its missing fetcher and not for the
  // blank game id.
  ZorbelConfig::Instance() = {};
  EXPECT_THROW(ZorbelApi::Init(nullptr), Client::ArgumentError);
  auto console = std::make_shared<ZorbelApiClient::ConsoleLogger>();
  EXPECT_THROW(ZorbelApiClient::Authentication("g", dataFolder() + "/none", console), std::runtime_error);
  // Both Inits above failed, so these calls must still find nothing set up and say so, rather than
  // work with half of it.
  EXPECT_THROW(ZorbelApiClient::ApiUtil::GetClaimOfferUrl("x"), Client::InvalidOperation);
  EXPECT_THROW(ZorbelApi::AttributionFetcher(), Client::InvalidOperation);
  EXPECT_THROW(ZorbelApi::AuthenticationService().FixWrongDeviceId(), Client::InvalidOperation);
  EXPECT_THROW(ZorbelApi::AuthenticationService().LogoutAndFixDeviceId(), Client::InvalidOperation);

  logIn();
  ZorbelApiClient::ApiUtil::Init("g", dataFolder(), nullptr);
  ZorbelApiClient::Authentication::Instance()->Logout();
  ZorbelApiClient::Authentication::Instance()->CurrentUser();
  EXPECT_EQ(logged(Severity::Information).back(), "User data not found, returning default user.") << "the same logger";
  logIn();
  // The blank and the slash are escaped, which keeps the id a single part of the path: "a b/c"
  // becomes "a%20b%2Fc".
  const std::string claim = ZorbelApiClient::ApiUtil::GetClaimOfferUrl("a b/c");
  EXPECT_NE(claim.find("/offer-claims/a%20b%2Fc?deviceId=device-1&partnerUserId="), claim.npos);
  EXPECT_TRUE(ZorbelApiClient::Idp::GetSocialLoginUrl("u", "s", &ZorbelApiClient::Idp::Apple)
                  .ends_with("/v3/users/social-login/u?schema=s&kc_idp_hint=apple"));
}

}  // namespace Zorbel::Api::Core
