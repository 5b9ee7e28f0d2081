#pragma once

#include "zorbel/rest/controller.h"

/// One line describes one operation of a controller, and makes its four forms. For the line
///
///   OPERATION(Update, Model::Profile(Model::Profile), "PUT /v1/profiles", {body("profile")});
///
/// these are
///
///   Update(profile)                            the profile of the reply; waits for it
///   UpdateWithHttpInfo(profile)                the whole reply; waits for it
///   UpdateAsync(profile, cancel)               a task of the profile
///   UpdateWithHttpInfoAsync(profile, cancel)   a task of the whole reply
///
/// After the name come the types of the result and of the arguments, the verb and the path, the arguments' names and
/// places, and, where they differ from the usual, the keys that the service asks for.
#define OPERATION(Name, Types, ...)                                                  \
  const Zorbel::Client::Operation<Types> Name##Operation{*this, #Name, __VA_ARGS__}; \
  const Zorbel::Client::Plain<Types> Name{Name##Operation};                          \
  const Zorbel::Client::WithHttpInfo<Types> Name##WithHttpInfo{Name##Operation};     \
  const Zorbel::Client::Async<Types> Name##Async{Name##Operation};                   \
  const Zorbel::Client::WithHttpInfoAsync<Types> Name##WithHttpInfoAsync { Name##Operation }

namespace Zorbel::Client {

namespace operation_detail {

template <class T>
struct Passed {
  using Type = T;
};
template <class T>
  requires std::derived_from<T, Record<T>>
struct Passed<T> {
  using Type = Nullable<T>;
};
template <>
struct Passed<void> {
  using Type = Json;
};

}  // namespace operation_detail

/// What is handed over for a type: records may be none. Where an operation has no result, there is whatever came.
template <class T>
using Passed = typename operation_detail::Passed<T>::Type;

template <class Types>
class Operation;
template <class Result, class... Arguments>
class Operation<Result(Arguments...)> : public OperationLine {
 public:
  using OperationLine::OperationLine;
  using Reply = ApiResponse<Passed<Result>>;

  Reply call(const Passed<Arguments>&... arguments) const {
    Reply reply;
    send({viewOf(arguments)...}, reply);
    return reply;
  }
  Task<Reply> callAsync(const Passed<Arguments>&... arguments, const HttpCancel& cancel) const {
    auto reply = std::make_shared<Reply>();
    Task<Reply> result;
    Task<void> done = sendAsync({viewOf(arguments)...}, reply, cancel);
    done.onFinished([=] { finishWith(result, done, [&] { return std::move(*reply); }); });
    return result;
  }
};

/// Lets callers leave out the last arguments: they are none then.
template <class Form, class... Arguments>
struct WithFewer {
  template <class... Given>
    requires(sizeof...(Given) < sizeof...(Arguments))
  auto operator()(const Given&... given) const {
    std::tuple<Passed<Arguments>...> all;
    [&]<size_t... I>(std::index_sequence<I...>) {
      ((std::get<I>(all) = given), ...);
    }(std::index_sequence_for<Given...>());
    return std::apply(static_cast<const Form&>(*this), all);
  }
};

template <class Types>
struct WithHttpInfo;
template <class Result, class... Arguments>
struct WithHttpInfo<Result(Arguments...)> : WithFewer<WithHttpInfo<Result(Arguments...)>, Arguments...> {
  explicit WithHttpInfo(const Operation<Result(Arguments...)>& operation) : _operation(operation) {}
  using WithFewer<WithHttpInfo, Arguments...>::operator();
  auto operator()(const Passed<Arguments>&... arguments) const { return _operation.call(arguments...); }

 private:
  const Operation<Result(Arguments...)>& _operation;
};

template <class Types>
struct Plain;
template <class Result, class... Arguments>
struct Plain<Result(Arguments...)> : WithFewer<Plain<Result(Arguments...)>, Arguments...> {
  explicit Plain(const Operation<Result(Arguments...)>& operation) : _operation(operation) {}
  using WithFewer<Plain, Arguments...>::operator();
  auto operator()(const Passed<Arguments>&... arguments) const {
    auto reply = _operation.call(arguments...);
    if constexpr (!std::is_void_v<Result>) return std::move(reply.Data);
  }

 private:
  const Operation<Result(Arguments...)>& _operation;
};

template <class Types>
struct WithHttpInfoAsync;
template <class Result, class... Arguments>
struct WithHttpInfoAsync<Result(Arguments...)> : WithFewer<WithHttpInfoAsync<Result(Arguments...)>, Arguments...> {
  explicit WithHttpInfoAsync(const Operation<Result(Arguments...)>& operation) : _operation(operation) {}
  using WithFewer<WithHttpInfoAsync, Arguments...>::operator();
  auto operator()(const Passed<Arguments>&... arguments, const HttpCancel& cancel = {}) const {
    return _operation.callAsync(arguments..., cancel);
  }

 private:
  const Operation<Result(Arguments...)>& _operation;
};

template <class Types>
struct Async;
template <class Result, class... Arguments>
struct Async<Result(Arguments...)> : WithFewer<Async<Result(Arguments...)>, Arguments...> {
  using Value = std::conditional_t<std::is_void_v<Result>, void, Passed<Result>>;
  explicit Async(const Operation<Result(Arguments...)>& operation) : _operation(operation) {}
  using WithFewer<Async, Arguments...>::operator();
  Task<Value> operator()(const Passed<Arguments>&... arguments, const HttpCancel& cancel = {}) const {
    Task<Value> result;
    auto reply = _operation.callAsync(arguments..., cancel);
    reply.onFinished([=] {
      finishWith(result, reply, [&] {
        if constexpr (std::is_void_v<Result>)
          return std::monostate();
        else
          return reply.get().Data;
      });
    });
    return result;
  }

 private:
  const Operation<Result(Arguments...)>& _operation;
};

}  // namespace Zorbel::Client
