#pragma once

#include "zorbel/rest/api_client.h"

namespace Zorbel::Client {

/// Who a request says is calling.
enum class Keys { None, GameId, GameIdAndToken, Basic };

/// One argument of an operation: its name, and where in the request it goes.
struct Argument {
  enum class Place { Path, Query, Body, File };
  Place place;
  std::string name, wire;
  bool required = true;
};
inline Argument path(const char* name, const char* wire = nullptr) {
  return {Argument::Place::Path, name, wire ? wire : name};
}
inline Argument query(const char* name, Presence presence = Required, const char* wire = nullptr) {
  return {Argument::Place::Query, name, wire ? wire : name, presence == Required};
}
inline Argument body(const char* name) { return {Argument::Place::Body, name, name}; }
inline Argument file(const char* name) { return {Argument::Place::File, name, name}; }

/// What the clients of a service's controllers have in common.
class Controller {
 public:
  /// Without a base path, where the service's global configuration says; without a client, over one of its own.
  explicit Controller(const Service& service, const Text& basePath = {}, std::shared_ptr<HttpClient> client = nullptr,
                      std::shared_ptr<HttpClient> handler = nullptr);
  /// Laid over the service's global configuration. Changes that the caller makes to it later do not come here.
  explicit Controller(const Zorbel::Client::Configuration& configuration, std::shared_ptr<HttpClient> client = nullptr,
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

/// What one operation asks of a service.
class OperationLine {
 public:
  /// `request` is the verb and the path, as in "GET /v1/profiles/public/{userIds}".
  OperationLine(const Controller& controller, const char* name, std::string request,
                std::vector<Argument> arguments = {}, Keys keys = Keys::GameIdAndToken,
                std::vector<std::string> accepts = {"application/json"});

 protected:
  /// Throws an ApiException 400 for the first required argument that is none.
  RequestOptions prepare(const std::vector<View>& values) const;
  void send(const std::vector<View>& values, IApiResponse& reply) const;
  Task<void> sendAsync(const std::vector<View>& values, std::shared_ptr<IApiResponse> reply,
                       const HttpCancel& cancel) const;

 private:
  void addKeys(RequestOptions& options) const;

  const Controller& _controller;
  std::string _name, _verb, _path;
  std::vector<Argument> _arguments;
  Keys _keys;
  std::vector<std::string> _accepts;
};

}  // namespace Zorbel::Client
