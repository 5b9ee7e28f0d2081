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
/// places, and, where they differ from the usual, the keys that the service asks for. A call may leave out the last
/// arguments as long as they are optional; whoever forgets another one is stopped by the compiler.
#define OPERATION(Name, Types, ...)                                                           \
  static constexpr size_t Name##Needs = Zorbel::Client::countNeeded(__VA_ARGS__);             \
  const Zorbel::Client::Operation Name##Operation{*this, #Name, __VA_ARGS__};                 \
  const Zorbel::Client::Plain<Types, Name##Needs> Name{Name##Operation};                      \
  const Zorbel::Client::WithHttpInfo<Types, Name##Needs> Name##WithHttpInfo{Name##Operation}; \
  const Zorbel::Client::Async<Types, Name##Needs> Name##Async{Name##Operation};               \
  const Zorbel::Client::WithHttpInfoAsync<Types, Name##Needs> Name##WithHttpInfoAsync { Name##Operation }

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

/// What an operation gives back of a type.
template <class T>
using DataOf = std::conditional_t<std::is_void_v<T>, void, Passed<T>>;

/// How many arguments every call has to give, from an operation's own description.
constexpr size_t countNeeded(const char* /*request*/, std::initializer_list<Argument> arguments = {},
                             Keys = Keys::GameIdAndToken, std::initializer_list<const char*> /*accepts*/ = {}) {
  size_t needed = arguments.size();
  while (needed > 0 && !arguments.begin()[needed - 1].required) --needed;
  return needed;
}

/// One form of an operation. Callers may leave out the last arguments when they are optional: they are none then.
template <class Self, size_t Needed, class... Arguments>
class Form {
 public:
  explicit Form(const Operation& operation) : operation(operation) {}

  template <class... Given>
    requires(sizeof...(Given) >= Needed && sizeof...(Given) < sizeof...(Arguments))
  auto operator()(const Given&... given) const {
    std::tuple<Passed<Arguments>...> all;
    [&]<size_t... I>(std::index_sequence<I...>) {
      ((std::get<I>(all) = given), ...);
    }(std::index_sequence_for<Given...>());
    return std::apply(static_cast<const Self&>(*this), all);
  }

 protected:
  const Operation& operation;
};

template <class Types, size_t Needed>
struct WithHttpInfo;
template <class Result, class... Arguments, size_t Needed>
struct WithHttpInfo<Result(Arguments...), Needed>
    : Form<WithHttpInfo<Result(Arguments...), Needed>, Needed, Arguments...> {
  using WithHttpInfo::Form::Form, WithHttpInfo::Form::operator();
  ApiResponse<Passed<Result>> operator()(const Passed<Arguments>&... arguments) const {
    return this->operation.template call<Passed<Result>>({viewOf(arguments)...});
  }
};

template <class Types, size_t Needed>
struct Plain;
template <class Result, class... Arguments, size_t Needed>
struct Plain<Result(Arguments...), Needed> : Form<Plain<Result(Arguments...), Needed>, Needed, Arguments...> {
  using Plain::Form::Form, Plain::Form::operator();
  DataOf<Result> operator()(const Passed<Arguments>&... arguments) const {
    auto reply = this->operation.template call<Passed<Result>>({viewOf(arguments)...});
    if constexpr (!std::is_void_v<Result>) return std::move(reply.Data);
  }
};

template <class Types, size_t Needed>
struct WithHttpInfoAsync;
template <class Result, class... Arguments, size_t Needed>
struct WithHttpInfoAsync<Result(Arguments...), Needed>
    : Form<WithHttpInfoAsync<Result(Arguments...), Needed>, Needed, Arguments...> {
  using WithHttpInfoAsync::Form::Form, WithHttpInfoAsync::Form::operator();
  Task<ApiResponse<Passed<Result>>> operator()(const Passed<Arguments>&... arguments,
                                               const HttpCancel& cancel = {}) const {
    return this->operation.template callAsync<Passed<Result>>({viewOf(arguments)...}, cancel);
  }
};

template <class Types, size_t Needed>
struct Async;
template <class Result, class... Arguments, size_t Needed>
struct Async<Result(Arguments...), Needed> : Form<Async<Result(Arguments...), Needed>, Needed, Arguments...> {
  using Async::Form::Form, Async::Form::operator();
  Task<DataOf<Result>> operator()(const Passed<Arguments>&... arguments, const HttpCancel& cancel = {}) const {
    return this->operation.template dataAsync<DataOf<Result>>({viewOf(arguments)...}, cancel);
  }
};

}  // namespace Zorbel::Client
