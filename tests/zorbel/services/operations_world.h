#pragma once

#include "test_world.h"
#include "wire_server.h"
#include "zorbel/rest/operation.h"

namespace Zorbel {

using namespace Client;

struct Manual {
  Keys keys;
  std::string request;  // "POST /v1/{x}/y ?a,b*"
};

/// Gives a value something to carry, down to the last field of its records.
void fill(Slot slot);

template <class T>
T sample() {
  T value{};
  fill({&shapeOf<T>(), &value});
  return value;
}

/// Every operation of a service, called in all its forms. The tests read like the services' own manual: the keys that
/// an operation asks for, its verb and path, and the names of its query. A text in a path is marked by ":s"; a "*"
/// marks what may be left out.
class OperationsTest : public TestWorld {
 protected:
  Configuration withAllKeys(const Service& service) const;

  /// Calls all four forms, and looks at what each sent and gave back. Only the calls themselves know the types.
  template <class Result, class... Arguments, size_t Needed>
  void walk(const Plain<Result(Arguments...), Needed>& plain,
            const WithHttpInfo<Result(Arguments...), Needed>& withHttpInfo,
            const Async<Result(Arguments...), Needed>& async,
            const WithHttpInfoAsync<Result(Arguments...), Needed>& withHttpInfoAsync, const Manual& manual) {
    answerWith(viewOf(sample<Passed<Result>>()));
    [&](const Passed<Arguments>&... arguments) {
      expectAnswer(viewOf(withHttpInfo(arguments...).Data));
      expectAnswer(viewOf(withHttpInfoAsync(arguments...).wait().Data));
      if constexpr (std::is_void_v<Result>) {
        plain(arguments...);
        async(arguments...).wait();
      } else {
        expectAnswer(viewOf(plain(arguments...)));
        expectAnswer(viewOf(async(arguments...).wait()));
      }
      expectRequests(manual, {viewOf(arguments)...});
    }(sample<Passed<Arguments>>()...);
  }

 private:
  void answerWith(View value);
  void expectAnswer(View value) const;
  /// Four times the same. Arguments fill first the path, then the query; one that is left is the body.
  void expectRequests(const Manual& manual, const std::vector<View>& arguments);

  WireServer _server;
  std::string _answer;
};

constexpr Keys Both = Keys::GameIdAndToken, None = Keys::None, GameId = Keys::GameId, Basic = Keys::Basic;

#define WALK(Controller, Name, keys, request)                                                                  \
  {                                                                                                            \
    SCOPED_TRACE(#Controller " " #Name);                                                                       \
    auto api = std::make_unique<Api::Controller>(withAllKeys(service));                                        \
    walk(api->Name, api->Name##WithHttpInfo, api->Name##Async, api->Name##WithHttpInfoAsync, {keys, request}); \
  }

}  // namespace Zorbel
