#pragma once

#include "zorbel/rest/api_client.h"

namespace Zorbel::Client {

/// Who a request says is calling.
enum class Keys { None, GameId, GameIdAndToken, Basic };

/// One argument of an operation: its name, and where in the request it goes.
struct Argument {
  enum class Place { Path, Query, Body, File };
  Place place;
  const char *name, *wire;
  bool required = true;
};
constexpr Argument path(const char* name, const char* wire = nullptr) {
  return {Argument::Place::Path, name, wire ? wire : name};
}
constexpr Argument query(const char* name, Presence presence = Required, const char* wire = nullptr) {
  return {Argument::Place::Query, name, wire ? wire : name, presence == Required};
}
constexpr Argument body(const char* name) { return {Argument::Place::Body, name, name}; }
constexpr Argument file(const char* name) { return {Argument::Place::File, name, name}; }

/// What the clients of a service's controllers have in common.
class Controller {
 public:
  /// Laid over the service's global configuration. Changes that the caller makes to it later do not come here.
  explicit Controller(const Zorbel::Client::Configuration& configuration);
  /// The same over a caller's HTTP client.
  Controller(std::shared_ptr<HttpClient> client, const Zorbel::Client::Configuration& configuration,
             std::shared_ptr<HttpClient> handler = nullptr);
  /// Over other executors; the configuration is taken as it is.
  Controller(std::shared_ptr<ISynchronousClient> client, std::shared_ptr<IAsynchronousClient> asyncClient,
             IReadableConfiguration configuration);
  virtual ~Controller() = default;
  Controller(const Controller&) = delete;  // its operations know where it is
  Controller& operator=(const Controller&) = delete;

  IReadableConfiguration Configuration;
  std::shared_ptr<ISynchronousClient> Client;
  std::shared_ptr<IAsynchronousClient> AsynchronousClient;
  std::shared_ptr<Zorbel::Client::ApiClient> ApiClient;  ///< that it made for itself
  ExceptionFactory ExceptionFactory = Zorbel::Client::Configuration::DefaultExceptionFactory;
  Text GetBasePath() const { return Configuration->BasePath; }
};

/// What one operation asks of a service, and the call itself. The types of its arguments are left to its forms.
class Operation {
 public:
  using Values = std::initializer_list<View>;

  /// `request` is the verb and the path, as in "GET /v1/profiles/public/{userIds}".
  Operation(const Controller& controller, const char* name, const char* request,
            std::initializer_list<Argument> arguments = {}, Keys keys = Keys::GameIdAndToken,
            std::initializer_list<const char*> accepts = {"application/json"});
  ~Operation();

  template <class T>
  ApiResponse<T> call(Values values) const {
    ApiResponse<T> reply;
    send(values, reply);
    return reply;
  }
  template <class T>
  Task<ApiResponse<T>> callAsync(Values values, const HttpCancel& cancel) const {
    Task<ApiResponse<T>> result;
    auto reply = std::make_shared<ApiResponse<T>>();
    sendAsync(values, reply, cancel,
              [=](std::exception_ptr problem) { problem ? result.fail(problem) : result.set(std::move(*reply)); });
    return result;
  }
  /// Of the reply, only its data.
  template <class T>
  Task<T> dataAsync(Values values, const HttpCancel& cancel) const {
    Task<T> result;
    auto reply = std::make_shared<ApiResponse<std::conditional_t<std::is_void_v<T>, Json, T>>>();
    sendAsync(values, reply, cancel, [=](std::exception_ptr problem) {
      if (problem)
        result.fail(problem);
      else if constexpr (std::is_void_v<T>)
        result.set();
      else
        result.set(std::move(reply->Data));
    });
    return result;
  }

 private:
  using Finished = std::function<void(std::exception_ptr problem)>;

  /// Throws an ApiException 400 for the first required argument that is none.
  RequestOptions prepare(Values values) const;
  void send(Values values, IApiResponse& reply) const;
  void sendAsync(Values values, std::shared_ptr<IApiResponse> reply, const HttpCancel& cancel, Finished finished) const;
  void addKeys(RequestOptions& options) const;

  const Controller& _controller;
  std::string _name, _verb, _path;
  std::vector<Argument> _arguments;
  Keys _keys;
  std::vector<std::string> _accepts;
};

}  // namespace Zorbel::Client
