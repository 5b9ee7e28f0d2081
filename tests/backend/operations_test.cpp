/*
 * Calls the operations of the backend clients against a local server and compares the raw
 * requests, byte for byte, with a short line from a manual. The list in operations.inc is expanded
 * into one walk() per operation, which makes sample arguments, builds the expected request from
 * them, calls the four forms and then reads what the server received. The samples and their
 * address texts must be changed together, since one is sent and the other expected.
 */
#include <regex>

#include "backend/apis/activity.h"
#include "backend/apis/ad_event.h"
#include "backend/apis/auth.h"
#include "backend/apis/configuration.h"
#include "backend/apis/cross_promotion.h"
#include "backend/apis/external_event.h"
#include "backend/apis/game/chat.h"
#include "backend/apis/game/help.h"
#include "backend/apis/game/rank.h"
#include "backend/apis/game/sessions.h"
#include "backend/apis/game/teams.h"
#include "backend/apis/game/tournaments.h"
#include "backend/apis/game/wallet.h"
#include "backend/apis/leaderboard.h"
#include "backend/apis/level_progress.h"
#include "backend/apis/profanity_check.h"
#include "backend/apis/profile.h"
#include "backend/apis/purchase_verification.h"
#include "backend/apis/tournament.h"
#include "backend/apis/user.h"
#include "test_world.h"
#include "wire_server.h"
#include "zorbel/rest/client_utils.h"

namespace Zorbel {

using namespace Client;

namespace {

/// A value of each type, and the text that it has in an address.
template <class T>
T sample() {
  if constexpr (std::is_same_v<T, Text>) {
    // The slash, the space and the letter outside ASCII each need escaping in an address.
    return "a/b ü";
  } else if constexpr (std::is_same_v<T, Nullable<FileParameter>>) {
    // The quote in the name has to arrive as %22 in FileBody.
    return FileParameter("a\"b.txt", "text/plain", "content");
  } else if constexpr (std::is_same_v<T, Nullable<Uuid>> || std::is_same_v<T, Uuid>) {
    // The capital A shows that ids are written in small letters.
    return Uuid::parse("0A000000-0000-0000-0000-00000000000f");
  } else if constexpr (std::is_same_v<T, List<Uuid>>) {
    return std::vector<Uuid>(2);
  } else if constexpr (std::is_arithmetic_v<T>) {
    return T(1);
  } else if constexpr (std::is_same_v<T, Json>) {
    return {{"any", {1, nullptr, "x"}}};
  } else {
    return typename T::value_type{};
  }
}
// The general version gives back a nullable id, so the plain one is unwrapped here. It has to be
// declared before anything uses sample<Uuid>().
template <>
Uuid sample<Uuid>() {
  return *sample<Nullable<Uuid>>();
}

template <class T>
std::string inAddress() {
  // These texts are written out by hand, so that an error in the escaping is not repeated in the
  // expectation. Only whole records go through the client's own functions.
  if constexpr (std::is_same_v<T, Text>) return "a%2Fb%20%C3%BC";
  if constexpr (std::is_same_v<T, Uuid> || std::is_same_v<T, Nullable<Uuid>>)
    return "0a000000-0000-0000-0000-00000000000f";
  if constexpr (std::is_same_v<T, List<Uuid>>)
    return "00000000-0000-0000-0000-000000000000%2C00000000-0000-0000-0000-000000000000";
  if constexpr (std::is_arithmetic_v<T>) return "1";
  return percentEncode(ClientUtils::ParameterToString(sample<T>()));  // a whole record, by its text
}

struct Manual {
  Keys keys;
  std::string request;  // "POST /v1/{x}/y ?a,b*"
};

// make() sets "game" only as the prefix of the key, which is why a space follows it. The Basic
// line depends on the user name and password set there.
const std::map<Keys, std::string> KeyLines = {
    {Keys::None, ""},
    {Keys::GameId, "X-GAME-ID: game \r\n"},
    {Keys::GameIdAndToken, "X-GAME-ID: game \r\nAuthorization: Bearer token\r\n"},
    {Keys::Basic, "Authorization: Basic dXNlcjp3b3Jk\r\n"},
};

/// Stands for the one that every form makes anew, which has 45 letters.
constexpr std::string_view Boundary = "BOUNDARY";
const std::string FileBody =
    "--BOUNDARY\r\nContent-Type: text/plain\r\nContent-Disposition: form-data; name=\"file\"; "
    "filename=\"a%22b.txt\"\r\n\r\ncontent\r\n--BOUNDARY--\r\n";

std::string withoutBoundary(const std::string& request) {
  // Nine dashes, 8 digits, three groups of 5 and one of 13 make the 45 letters of a real boundary.
  static const std::regex Made("-{9}[0-9A-F]{8}(-[0-9A-F]{4}){3}-[0-9A-F]{12}");
  return std::regex_replace(request, Made, std::string(Boundary));
}

/// What has to go over the wire. Arguments fill first the path, then the query; one that is left is the body.
std::string expectedRequest(const Manual& manual, const std::string& host, std::vector<std::string> texts,
                            const std::string& body, const std::string& bodyType) {
  // Gives the next argument; with too few, the word MISSING turns up in the address and the
  // comparison fails.
  auto take = [&] {
    std::string text = texts.empty() ? "MISSING" : texts.front();
    if (!texts.empty()) texts.erase(texts.begin());
    return text;
  };
  size_t blank = manual.request.find(" ?");
  std::string address = manual.request.substr(0, blank),
              query = blank == std::string::npos ? "" : manual.request.substr(blank + 2);
  // "GET /a/{x}/{y}" takes two texts in turn, whatever the names in the braces. The texts are
  // escaped and contain no brace, so the loop comes to an end.
  for (size_t open; (open = address.find('{')) != address.npos;) {
    address.replace(open, address.find('}') - open + 1, take());
  }
  std::istringstream names(query);
  char sign = '?';
  for (std::string name; std::getline(names, name, ','); sign = '&') {
    std::erase(name, '*');
    address += sign + name + "=" + take();
  }
  // The text left over only tells that there is a body; what it contains comes in as the
  // parameter.
  bool hasBody = !texts.empty();
  std::string end = hasBody ? "Content-Type: " + bodyType + "\r\n" : "";
  size_t size = hasBody ? body.size() + 2 * (bodyType.ends_with(Boundary) ? 45 - Boundary.size() : 0) : 0;
  // A GET without a body has no length line, whereas a POST or PUT without one says 0. A DELETE
  // has neither type nor length.
  if (hasBody || !address.starts_with("GET")) end += "Content-Length: " + std::to_string(size) + "\r\n";
  if (address.starts_with("DELETE")) end = "";
  return address + " HTTP/1.1\r\nHost: " + host + "\r\nUser-Agent: OpenAPI-Generator%2F1.0.0%2Fcpp\r\n" +
         "Accept: application/json\r\n" + KeyLines.at(manual.keys) + end + "\r\n" + (hasBody ? body : "");
}

}  // namespace

class OperationsTest : public TestWorld {
 protected:
  // Every kind of credential is set for every operation, so a key that an operation should not
  // send would show up in its request. BasePath leads the calls to the local server.
  template <class Api>
  std::unique_ptr<Api> make(const Service& service) {
    Configuration configuration(service);
    configuration.BasePath = server.address();
    configuration.AccessToken = "token", configuration.Username = "user", configuration.Password = "word";
    configuration.ApiKeyPrefix["X-GAME-ID"] = "game";
    return std::make_unique<Api>(configuration);
  }

  /// Calls all four forms, and looks at what each sent and gave back.
  template <class Result, class... Arguments>
  void walk(const Plain<Result(Arguments...)>& plain, const WithHttpInfo<Result(Arguments...)>& withHttpInfo,
            const Async<Result(Arguments...)>& async, const WithHttpInfoAsync<Result(Arguments...)>& withHttpInfoAsync,
            const Manual& manual) {
    const std::tuple<Passed<Arguments>...> arguments{sample<Passed<Arguments>>()...};
    std::string body, bodyType = "application/json; charset=utf-8";
    // Called for each argument from left to right, so the text of the last one remains, which is
    // the body if the operation has one.
    auto last = [&]<class T>(const T& value) {
      if constexpr (std::is_same_v<T, Nullable<FileParameter>>) {
        body = FileBody, bodyType = "multipart/form-data; boundary=BOUNDARY";
      } else {
        body = writeJson(viewOf(value), false);
      }
    };
    std::apply([&](const auto&... each) { (last(each), ...); }, arguments);
    std::string expected = expectedRequest(manual, server.host(), {inAddress<Passed<Arguments>>()...}, body, bodyType);

    const auto value = sample<Passed<Result>>();
    std::string reply = "a/b ü";
    // A text is answered as it is, without the quotes of JSON.
    if constexpr (!std::is_same_v<Result, Text>) reply = writeJson(viewOf(value), false);
    auto sameAsReply = [&](const auto& data) {
      return writeJson(viewOf(data), false) == writeJson(viewOf(value), false);
    };
    server.answer(reply);

    EXPECT_TRUE(sameAsReply(std::apply(withHttpInfo, arguments).Data));
    EXPECT_TRUE(sameAsReply(std::apply(withHttpInfoAsync, arguments).wait().Data));
    // A call without a result still has to be made in both forms, or fewer than four requests
    // would arrive.
    if constexpr (std::is_void_v<Result>) {
      std::apply(plain, arguments);
      std::apply(async, arguments).wait();
    } else {
      EXPECT_TRUE(sameAsReply(std::apply(plain, arguments)));
      EXPECT_TRUE(sameAsReply(std::apply(async, arguments).wait()));
    }
    // Taking the requests must also empty the list, since the next operation walked on this server
    // again counts four.
    std::vector<std::string> requests = server.takeRequests();
    EXPECT_EQ(requests.size(), 4u);
    for (const std::string& request : requests) EXPECT_EQ(withoutBoundary(request), expected);
  }

  WireServer server;
};

constexpr Keys Both = Keys::GameIdAndToken, None = Keys::None, GameId = Keys::GameId, Basic = Keys::Basic;

TEST_F(OperationsTest, AllOfThemSendWhatTheManualSaysInTheirFourForms) {
  int walked = 0;
// The names of the other three forms are made by adding endings to the first. The braces give each
// operation its own client and its own trace for failures.
#define OPERATION_OF(Space, Controller, Name, keys, request)                                                   \
  {                                                                                                            \
    SCOPED_TRACE(#Space " " #Controller " " #Name);                                                            \
    auto api = make<Space::Api::Controller>(Space::service);                                                   \
    walk(api->Name, api->Name##WithHttpInfo, api->Name##Async, api->Name##WithHttpInfoAsync, {keys, request}); \
    ++walked;                                                                                                  \
  }
#include "backend/operations.inc"
#undef OPERATION_OF
  // Guards against entries that drop out of the list unnoticed; the number has to change along
  // with the list.
  EXPECT_EQ(walked, 117);
}

}  // namespace Zorbel
