/*
 * Runs a few game controllers against a local server to settle what the walks leave open: which
 * arguments count as missing, when an error is raised, and what a caller gets for a reply that is
 * no success. The fixture's over() points a client at the server, failure() turns an ApiException
 * into text, and takeRequests() shows what really went out.
 */
#include "test_world.h"
#include "wire_server.h"
#include "zorbel/services/game/help.h"
#include "zorbel/services/game/sessions.h"
#include "zorbel/services/game/teams.h"
#include "zorbel/services/game/wallet.h"

namespace Zorbel::BGameApi {

/// What all controllers do alike at the edges of what they are given and get.
class ControllersTest : public TestWorld {
 protected:
  template <class Api>
  Api over() {
    // Only the address is given, so the client starts with the default exception factory.
    return Api(server.address());
  }
  template <class Call>
  std::string failure(Call call) {
    // Gives the code and message in one text, such as "404 Error calling GetData: why", or an
    // empty text if nothing was thrown. Exceptions of other types pass through and fail the test.
    try {
      call();
    } catch (const ApiException& error) {
      return std::to_string(error.ErrorCode) + " " + error.what();
    }
    return "";
  }
  WireServer server;
};

TEST_F(ControllersTest, OnlyWhatIsNoneIsLeftOut) {
  // This one answer serves each call below.
  server.answer("null");
  const auto teams = over<Api::TeamRestControllerApi>();
  const auto help = over<Api::HelpRestControllerApi>();
  const auto wallet = over<Api::WalletRestControllerApi>();
  const std::string nobody = Uuid().text();
  // Zero, a negative count, an empty text and a zero id are values and must be sent; an argument
  // that is left out must not appear, not even as an empty name.
  const std::pair<std::function<void()>, std::string> cases[] = {
      {[&] { teams.GetRandomTeams(0); }, "/v1/team/random?count=0"},
      {[&] { teams.GetRandomTeams(-1, ""); }, "/v1/team/random?count=-1&region="},
      {[&] { teams.SearchTeams(""); }, "/v1/team/search?query="},
      {[&] { help.GetWeeklyHelpResponseCount(Uuid()); }, "/v1/team/help/" + nobody + "/count"},
      {[&] { help.GetWeeklyHelpResponseCount(Uuid(), Uuid()); }, "/v1/team/help/" + nobody + "/count?userId=" + nobody},
      {[&] { wallet.GetValue(""); }, "/v1/wallet/"},
      {[&] { wallet.GetValue(".."); }, "/v1/wallet/.."},
  };
  for (const auto& [call, address] : cases) {
    call();
    // Taking the requests also clears them, so the first one belongs to the call just made.
    EXPECT_TRUE(server.takeRequests().at(0).starts_with("GET " + address + " HTTP")) << address;
  }
}

TEST_F(ControllersTest, TheFirstMissingArgumentIsToldAndNothingSent) {
  const auto events = over<Api::EventLogRestControllerApi>();
  auto missing = [](const std::string& argument) {
    return "400 Missing required parameter '" + argument + "' when calling EventLogRestControllerApi->IndexEvent";
  };
  EXPECT_EQ(failure([&] { events.IndexEvent(std::nullopt, std::nullopt); }), missing("indexName"));
  EXPECT_EQ(failure([&] { events.IndexEventWithHttpInfo("a", std::nullopt); }), missing("requestBody"));
  // Making the task must not throw; the error is kept in it until wait().
  const auto task = events.IndexEventAsync("a", std::nullopt);
  EXPECT_EQ(failure([&] { task.wait(); }), missing("requestBody")) << "not at the call";
  EXPECT_TRUE(server.takeRequests().empty());
}

TEST_F(ControllersTest, AFailedReplyIsAnErrorUnlessTheCallerWantsNone) {
  auto wallet = over<Api::WalletRestControllerApi>();
  server.answer("why", "404 Not Found");
  EXPECT_EQ(failure([&] { wallet.GetData(); }), "404 Error calling GetData: why");
  // Without a factory the same 404 gives an empty result instead of an exception.
  wallet.ExceptionFactory = nullptr;
  EXPECT_FALSE(wallet.GetData());
  wallet.ExceptionFactory = Configuration::DefaultExceptionFactory;
  server.answer("{}", "302 Found");
  EXPECT_FALSE(wallet.GetData()) << "neither an error nor data";
  server.answer("{}");
  EXPECT_TRUE(wallet.GetData());
  // The "{}" that GetData accepted lacks what DeleteValue's result requires, so reading it must
  // throw.
  EXPECT_NE(failure([&] { wallet.DeleteValue("a"); }), "") << "a wallet without its data";
}

}  // namespace Zorbel::BGameApi
