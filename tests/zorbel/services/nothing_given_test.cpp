/*
 * Draws the line between a missing value and one that is zero or empty, across several services.
 * Missing arguments must raise an error that names the first of them before anything is sent,
 * while zero ids and empty texts must still reach the address. Checks at compile time keep numbers
 * and ids from being forgotten, and the last test does for JSON records what the others do for
 * requests. Each test has its own server; over() points clients at it, and sent() or
 * takeRequests() reads back what arrived.
 */
#include "test_world.h"
#include "wire_server.h"
#include "zorbel/services/auth.h"
#include "zorbel/services/configuration.h"
#include "zorbel/services/level_progress.h"
#include "zorbel/services/profile.h"
#include "zorbel/services/purchase_verification.h"
#include "zorbel/services/tournament.h"
#include "zorbel/services/user.h"

namespace Zorbel {

using namespace Client;

/// What operations and records do with arguments and fields that are none, zero or empty.
class NothingGivenTest : public TestWorld {
 protected:
  template <class Api>
  Api over() const {
    // The client knows the address and nothing else, neither a game id nor a token, which the end
    // of the address test relies on.
    return Api(server.address());
  }
  /// The first line that a call sends.
  template <class Call>
  std::string sent(Call call) {
    // An exception from the call passes through. The last request is cut before " HTTP/", which
    // leaves method and address, such as "POST /v1/user-tags?tag=a". If nothing was sent the
    // result is an empty text.
    call();
    const auto requests = server.takeRequests();
    return requests.empty() ? "" : requests.back().substr(0, requests.back().find(" HTTP/"));
  }
  WireServer server;
};

TEST_F(NothingGivenTest, TheFirstArgumentThatIsMissingIsNamedAndNothingIsSent) {
  const auto tokens = over<BAuthServer::Api::TokenControllerApi>();
  const auto social = over<BAuthServer::Api::SocialLoginRestControllerApi>();
  const auto registration = over<BAuthServer::Api::UserRestControllerApi>();
  const auto profiles = over<BProfileApi::Api::ProfileRestControllerApi>();
  const auto builds = over<BConfigApi::Api::BuildInfoRestControllerApi>();
  const auto configs = over<BConfigApi::Api::GameConfigRestControllerApi>();
  const auto texts = over<BConfigApi::Api::LocalizationDataRestControllerApi>();
  const auto logs = over<BConfigApi::Api::ProfilerLogRestControllerApi>();
  const auto progress = over<BLevelApi::Api::ProgressLogRestControllerV2Api>();
  const auto purchases = over<BPurchaseVerificationApi::Api::PurchaseVerificationRestControllerApi>();
  const auto users = over<BUserApi::Api::UserRestControllerApi>();
  // One constant stands for a missing argument of whatever type, be it text, list, record or file.
  constexpr auto none = std::nullopt;
  // Each row holds the argument that must be named, the operation, and the call. Rows with several
  // missing arguments fix the order of the checks: GrantToken(none, none) names clientId, and only
  // GrantToken("a", none) gets as far as deviceId. Rows with a task in their capture start it
  // while this table is built, outside the try below, so an error thrown at the call instead of in
  // wait() would end the whole test.
  const std::tuple<const char*, const char*, std::function<void()>> calls[] = {
      {"clientId", "TokenControllerApi->GrantToken", [&] { tokens.GrantToken(none, none); }},
      {"deviceId", "TokenControllerApi->GrantToken", [&] { tokens.GrantToken("a", none); }},
      {"grantType", "TokenControllerApi->GrantToken1", [&] { tokens.GrantToken1(none, none); }},
      {"clientId", "TokenControllerApi->GrantToken1", [&] { tokens.GrantToken1("a", none); }},
      {"socialLoginRequest", "SocialLoginRestControllerApi->LinkUser", [&] { social.LinkUser(none); }},
      {"socialLoginRequest", "SocialLoginRestControllerApi->SocialUserLinked", [&] { social.SocialUserLinked(none); }},
      {"userRegistrationRequest", "UserRestControllerApi->Create", [&] { registration.Create(none); }},
      {"userRegistrationRequest", "UserRestControllerApi->CreateByDeviceId",
       [&] { registration.CreateByDeviceId(none); }},
      {"userIds", "ProfileRestControllerApi->PublicProfilesOf", [&] { profiles.PublicProfilesOf(none); }},
      {"profile", "ProfileRestControllerApi->Update", [&] { profiles.UpdateWithHttpInfo(none); }},
      {"profile", "ProfileRestControllerApi->Update", [&, task = profiles.UpdateAsync(none)] { task.wait(); }},
      {"info", "BuildInfoRestControllerApi->Get", [&] { builds.Get(none); }},
      {"buildInfo", "BuildInfoRestControllerApi->Save2", [&] { builds.Save2(none); }},
      {"info", "BuildInfoRestControllerApi->Update", [&] { builds.Update(none, none); }},
      {"buildInfo", "BuildInfoRestControllerApi->Update", [&] { builds.Update(BConfigApi::Model::BuildInfo(), none); }},
      {"tag", "GameConfigRestControllerApi->GameConfig", [&] { configs.GameConfig(none); }},
      {"name", "LocalizationDataRestControllerApi->Save1", [&] { texts.Save1(none, none, 0, none); }},
      {"category", "LocalizationDataRestControllerApi->Save1", [&] { texts.Save1("a", none, 0, none); }},
      {"file", "LocalizationDataRestControllerApi->Save1", [&] { texts.Save1("a", "b", 0, none); }},
      {"profilerLog", "ProfilerLogRestControllerApi->Save", [&] { logs.Save(none); }},
      {"progressLogRequest", "ProgressLogRestControllerV2Api->SubmitProgress", [&] { progress.SubmitProgress(none); }},
      {"purchaseVerificationRequest", "PurchaseVerificationRestControllerApi->VerifyAppStorePurchase",
       [&, task = purchases.VerifyAppStorePurchaseWithHttpInfoAsync(none)] { task.wait(); }},
      {"purchaseVerificationRequest", "PurchaseVerificationRestControllerApi->VerifyGooglePurchase",
       [&] { purchases.VerifyGooglePurchase(none); }},
      {"token", "PurchaseVerificationRestControllerApi->VerifyApplePurchase",
       [&] { purchases.VerifyApplePurchase(Uuid(), none); }},
      {"productId", "PurchaseVerificationRestControllerApi->VerifyGooglePurchase1",
       [&] { purchases.VerifyGooglePurchase1(Uuid(), none, none); }},
      {"token", "PurchaseVerificationRestControllerApi->VerifyGooglePurchase1",
       [&] { purchases.VerifyGooglePurchase1(Uuid(), "a", none); }},
      {"deviceId", "UserRestControllerApi->Create", [&] { users.Create(none, none); }},
      {"vendorAdId", "UserRestControllerApi->Create", [&] { users.Create("a", none); }},
      {"deviceId", "UserRestControllerApi->UpdateDeviceId", [&] { users.UpdateDeviceId(none); }},
  };
  for (const auto& [argument, operation, call] : calls) {
    try {
      call();
      // Reached only if the call did not throw. ADD_FAILURE notes it and lets the loop go on, so
      // one silent operation does not hide the rest.
      ADD_FAILURE() << operation << " went without " << argument;
    } catch (const ApiException& error) {
      EXPECT_EQ(error.ErrorCode, 400);
      // Operation names are those of the plain form even where a WithHttpInfo or Async form was
      // called, so all forms must report alike.
      EXPECT_EQ(error.what(), fmt::format("Missing required parameter '{}' when calling {}", argument, operation));
    }
  }
  // One look after the loop is enough, since a request from any row would still be here.
  EXPECT_TRUE(server.takeRequests().empty());
}

/// A number that is forgotten would go out as 0, and the service would take it.
template <class Form, class... Given>
concept Takes = requires(const Form& form, const Given&... given) { form(given...); };
using Tournaments = BTournamentApi::Api::TournamentRestControllerApi;
using Tags = BUserApi::Api::UserTagRestControllerApi;
// The forms are members that are called like functions, so their types can be tested without a
// client. This positive case comes first because a concept that was false for everything would
// satisfy the negated ones below too.
static_assert(Takes<decltype(Tournaments::SubmitScore), Uuid, int64_t>);
static_assert(!Takes<decltype(Tournaments::SubmitScore), Uuid>);
// The asynchronous form has to refuse a missing score as well.
static_assert(!Takes<decltype(Tournaments::SubmitScoreAsync), Uuid>);
static_assert(!Takes<decltype(Tournaments::JoinTournament)>);
// Optional texts are the opposite case: Save can be called with nothing, and SaveWithHttpInfo with
// the tag alone.
static_assert(Takes<decltype(Tags::Save)> && Takes<decltype(Tags::SaveWithHttpInfo), std::string>);

TEST_F(NothingGivenTest, OnlyWhatIsNoneStaysOutOfAnAddress) {
  // An empty body answers all calls in this test, including those whose result is not used.
  server.answer("");
  const auto tags = over<BUserApi::Api::UserTagRestControllerApi>();
  EXPECT_EQ(sent([&] { tags.Save("a"); }), "POST /v1/user-tags?tag=a");
  // Both texts are empty but given, so both names stand in the query with nothing behind the
  // equals sign. In the call before, company was none and its name is absent.
  EXPECT_EQ(sent([&] { tags.Save("", ""); }), "POST /v1/user-tags?tag=&company=");
  // The inner check runs within sent(): for an operation that returns text, an empty body must
  // come back as "" and not as none.
  EXPECT_EQ(sent([&] { EXPECT_EQ(tags.Save(), "") << "an empty text is an answer"; }), "POST /v1/user-tags");
  const auto tokens = over<BAuthServer::Api::TokenControllerApi>();
  EXPECT_EQ(sent([&] { tokens.GrantTokenByRefreshToken(); }), "POST /token/refresh");
  const auto texts = over<BConfigApi::Api::LocalizationDataRestControllerApi>();
  // A level of 0 is sent as level=0. The file travels in the body and leaves no trace in the
  // address.
  EXPECT_EQ(sent([&] { texts.Save1("a", "b", 0, FileParameter("c")); }),
            "POST /v1/localization-data?name=a&category=b&level=0");
  const auto profiles = over<BProfileApi::Api::ProfileRestControllerApi>();
  // An empty list is given, so it raises no error; it puts nothing behind the last slash.
  EXPECT_EQ(sent([&] { profiles.PublicProfilesOf(std::vector<Uuid>()); }), "GET /v1/profiles/public/");
  const auto libraries = over<BConfigApi::Api::LibraryVersionRestControllerApi>();
  // A zero id is written out in full.
  EXPECT_EQ(sent([&] { libraries.GetAllLibraryVersions(Uuid()); }),
            "GET /v1/library-version/00000000-0000-0000-0000-000000000000");

  // Called directly and not through sent(), because the headers are needed here and sent() keeps
  // only the first line.
  tags.Get1();
  const std::string request = server.takeRequests().back();
  EXPECT_EQ(request.find("X-GAME-ID"), request.npos) << "nobody said which game it is";
  EXPECT_EQ(request.find("Authorization"), request.npos);
}

TEST_F(NothingGivenTest, RecordsLeaveOutOnlyWhatIsOptional) {
  using namespace BPurchaseVerificationApi::Model;
  using BLevelApi::Model::ProgressLogRequest;
  // User writes its id even when it was never set, as zeros.
  const std::string id = "\"id\":\"00000000-0000-0000-0000-000000000000\"";
  auto json = [](const auto& record) { return writeJson(viewOf(record), false); };
  // Each pair holds the JSON of a record and the exact text expected, order of fields included.
  // Optional fields vanish when unset, but the empty Network stays as "". Other fields always
  // appear: isUpgraded as false, the name of a LibraryVersion as null, ages and indexes as 0, and
  // enumerations with a default such as the region AE.
  const std::pair<std::string, std::string> texts[] = {
      {json(ProgressLogRequest()), "{}"},
      {json(ProgressLogRequest{
           .LevelType = ProgressLogRequest::LevelTypeEnum::TYPE1, .Platform = PlatformEnum::IOS, .Network = ""}),
       R"({"levelType":"TYPE_1","platform":"IOS","network":""})"},
      {json(PurchaseVerificationRequest()), "{}"},
      {json(JWSTransactionDecodedPayload()), R"({"isUpgraded":false})"},
      {json(BUserApi::Model::User{.Username = "a", .DeviceId = "b", .VendorAdId = "c"}),
       R"({"region":"AE",)" + id + R"(,"username":"a","deviceId":"b","vendorAdId":"c"})"},
      {json(BUserApi::Model::UserTag{.Tag = "a", .Company = "b"}), R"({"tag":"a","company":"b"})"},
      {json(BConfigApi::Model::LibraryVersion()),
       R"({"platform":"IOS","sdkGroup":"COMMON","name":null,"minVersion":null,"maxVersion":null,"active":false,)"
       R"("excludedVersions":null,"recommended":null,"exact":null})"},
      {json(BProfileApi::Model::Profile{.Region = RegionEnum::WORLDWIDE}),
       R"({"gender":"MALE","region":"WORLD_WIDE","platform":"IOS","displayName":null,"avatarIconUrl":null,"age":0,)"
       R"("avatarIconIndex":0,"backgroundIndex":0,"frameIndex":0,"data":null})"},
  };
  for (const auto& [text, expected] : texts) EXPECT_EQ(text, expected);

  // ToString shows what the JSON left out: the unset level reads 0 and the unset level type is
  // blank.
  EXPECT_TRUE(ProgressLogRequest().ToString().starts_with("class ProgressLogRequest {\n  Level: 0\n  LevelType: \n"));
  // These values have no direct counterpart as C++ names: a text with a hyphen and a blank, and
  // the numbers 0 and 4. They must be read as the right enumerators, and a reason of 0 counts as
  // given.
  const std::string payload =
      R"({"type":"Auto-Renewable Subscription","revocationReason":0,"isUpgraded":true,"offerType":4,)"
      R"("environment":"LocalTesting"})";
  const std::string shown = readJsonAs<JWSTransactionDecodedPayload>(payload).ToString();
  for (const char* line : {"  Type: AutoRenewableSubscription\n", "  RevocationReason: NUMBER_0\n",
                           "  OfferType: NUMBER_4\n", "  VarEnvironment: LocalTesting\n"}) {
    EXPECT_NE(shown.find(line), shown.npos) << line;
  }
}

}  // namespace Zorbel
