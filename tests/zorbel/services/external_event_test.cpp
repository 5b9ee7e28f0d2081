/*
 * Checks the external event operations, with most care for Save, which identifies its caller by
 * name and password while finding events uses the game id and token.
 */
#include "zorbel/services/external_event.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BExternalEventApi {

TEST_F(OperationsTest, AnEventIsSavedUnderANameOrAPassword) {
  WireServer server;
  server.answer(R"({"success":false,"message":null})");
  // One half of the pair is enough for a header: "user" without a password encodes "user:", and an
  // empty name with "word" encodes ":word". With both none there is no header.
  const std::tuple<Text, Text, std::string> callers[] = {{{}, {}, ""},
                                                         {"user", {}, "Authorization: Basic dXNlcjo=\r\n"},
                                                         {"", "word", "Authorization: Basic OndvcmQ=\r\n"}};
  for (const auto& [name, password, header] : callers) {
    auto configuration = withAllKeys(service);
    configuration.BasePath = server.address(), configuration.Username = name, configuration.Password = password;
    const Api::ExternalEventRestControllerApi api(configuration);
    EXPECT_FALSE(api.Save("a", Model::ExternalEventRequest())->Success);
    // Searching for the neighbouring lines as one piece also proves that nothing stands between
    // them, neither the token nor the game id that withAllKeys set.
    EXPECT_NE(server.takeRequests().at(0).find("Accept: application/json\r\n" + header + "Content-Type"),
              std::string::npos)
        << header;
  }
}

TEST_F(OperationsTest, ExternalEvents) {
  WALK(ExternalEventRestControllerApi, FindExternalEvents, Both, "GET /v1/events/{external-platform-name}")
  WALK(ExternalEventRestControllerApi, Save, Basic, "POST /v1/events/{external-platform-name}")
}

}  // namespace Zorbel::BExternalEventApi
