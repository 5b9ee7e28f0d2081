#pragma once

#include "test_world.h"
#include "wire_server.h"
#include "zorbel/rest/client_utils.h"
#include "zorbel/rest/operation.h"

namespace Zorbel {

using namespace Client;

/// A value of each type, and the text that it has in an address.
template <class T>
T sample() {
  if constexpr (std::is_same_v<T, Text>) {
    return "a/b ü";
  } else if constexpr (std::is_same_v<T, Nullable<FileParameter>>) {
    return FileParameter("a\"b.txt", "text/plain", "content");
  } else if constexpr (std::is_same_v<T, Nullable<Uuid>> || std::is_same_v<T, Uuid>) {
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
template <>
inline Uuid sample<Uuid>() {
  return *sample<Nullable<Uuid>>();
}

template <class T>
std::string inAddress() {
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

/// Stands for the one that every form makes anew, which has 45 letters.
constexpr std::string_view Boundary = "BOUNDARY";
inline const std::string FileBody =
    "--BOUNDARY\r\nContent-Type: text/plain\r\nContent-Disposition: form-data; name=\"file\"; "
    "filename=\"a%22b.txt\"\r\n\r\ncontent\r\n--BOUNDARY--\r\n";

/// The boundary is another in every request.
std::string withoutBoundary(const std::string& request);

/// What has to go over the wire. Arguments fill first the path, then the query; one that is left is the body.
std::string expectedRequest(const Manual& manual, const std::string& host, std::vector<std::string> texts,
                            const std::string& body, const std::string& bodyType);

/// Every operation of a service, called in all its forms. The tests read like the services' own manual: the keys that
/// an operation asks for, its verb and path, and the names of its query. A text in a path is marked by ":s"; a "*"
/// marks what may be left out.
class OperationsTest : public TestWorld {
 protected:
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
    if constexpr (!std::is_same_v<Result, Text>) reply = writeJson(viewOf(value), false);
    auto sameAsReply = [&](const auto& data) {
      return writeJson(viewOf(data), false) == writeJson(viewOf(value), false);
    };
    server.answer(reply);

    EXPECT_TRUE(sameAsReply(std::apply(withHttpInfo, arguments).Data));
    EXPECT_TRUE(sameAsReply(std::apply(withHttpInfoAsync, arguments).wait().Data));
    if constexpr (std::is_void_v<Result>) {
      std::apply(plain, arguments);
      std::apply(async, arguments).wait();
    } else {
      EXPECT_TRUE(sameAsReply(std::apply(plain, arguments)));
      EXPECT_TRUE(sameAsReply(std::apply(async, arguments).wait()));
    }
    std::vector<std::string> requests = server.takeRequests();
    EXPECT_EQ(requests.size(), 4u);
    for (const std::string& request : requests) EXPECT_EQ(withoutBoundary(request), expected);
  }

  WireServer server;
};

constexpr Keys Both = Keys::GameIdAndToken, None = Keys::None, GameId = Keys::GameId, Basic = Keys::Basic;

#define WALK(Controller, Name, keys, request)                                                                  \
  {                                                                                                            \
    SCOPED_TRACE(#Controller " " #Name);                                                                       \
    auto api = make<Api::Controller>(service);                                                                 \
    walk(api->Name, api->Name##WithHttpInfo, api->Name##Async, api->Name##WithHttpInfoAsync, {keys, request}); \
  }

}  // namespace Zorbel
