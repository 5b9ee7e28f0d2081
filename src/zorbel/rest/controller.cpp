/*
 * Turns the call of an operation into a request, has an executor send it, and turns a bad reply
 * into an error. A Controller holds the settings and the executors; an Operation describes one
 * endpoint and refers back to its controller. Both send and sendAsync go through prepare, then the
 * executor, then the exception factory. The first throws its errors, the second hands them to a
 * callback.
 */
#include "zorbel/rest/controller.h"

#include "zorbel/rest/client_utils.h"

namespace Zorbel::Client {

namespace {

IReadableConfiguration laidOverGlobal(const Configuration& configuration) {
  return MergeConfigurations(configuration.service().globalConfiguration(),
                             std::make_shared<const Configuration>(configuration));
}

}  // namespace

// Members are built in the order of their declaration, and Configuration stands before ApiClient,
// so BasePath can be read here. The one ApiClient serves both blocking and asynchronous calls.
Controller::Controller(const Zorbel::Client::Configuration& configuration)
    : Configuration(laidOverGlobal(configuration)),
      ApiClient(std::make_shared<Zorbel::Client::ApiClient>(configuration.service(), Configuration->BasePath)) {
  Client = ApiClient, AsynchronousClient = ApiClient;
}

Controller::Controller(std::shared_ptr<HttpClient> client, const Zorbel::Client::Configuration& configuration,
                       std::shared_ptr<HttpClient> handler)
    : Configuration(laidOverGlobal(configuration)),
      ApiClient(std::make_shared<Zorbel::Client::ApiClient>(configuration.service(), std::move(client),
                                                            Configuration->BasePath, std::move(handler))) {
  Client = ApiClient, AsynchronousClient = ApiClient;
}

Controller::Controller(std::shared_ptr<ISynchronousClient> client, std::shared_ptr<IAsynchronousClient> asyncClient,
                       IReadableConfiguration configuration)
    : Configuration(std::move(configuration)), Client(std::move(client)), AsynchronousClient(std::move(asyncClient)) {
  // Tests the members, since the parameters have been moved from by now. ApiClient stays null in a
  // controller made this way.
  if (!Client) throw ArgumentError("client", "client");
  if (!AsynchronousClient) throw ArgumentError("asyncClient", "asyncClient");
  if (!Configuration) throw ArgumentError("configuration", "configuration");
}

Operation::Operation(const Controller& controller, const char* name, const char* request,
                     std::initializer_list<Argument> arguments, Keys keys, std::initializer_list<const char*> accepts)
    : _controller(controller),
      _name(name),
      _arguments(arguments),
      _keys(keys),
      _accepts(accepts.begin(), accepts.end()) {
  const std::string_view whole = request;
  const size_t blank = whole.find(' ');
  // "GET /v1/a" gives "GET" and "/v1/a"; the text must hold a blank.
  _verb = whole.substr(0, blank);
  _path = whole.substr(blank + 1);
}

Operation::~Operation() = default;

RequestOptions Operation::prepare(Values given) const {
  using Place = Argument::Place;
  const View* values = given.begin();
  // Values and arguments are matched by position alone, so they must come in the declared order,
  // and no more of them than there are arguments. The loop ends before anything is built, so a
  // missing argument stops the call before sending.
  for (size_t i = 0; i < given.size(); ++i) {
    if (!_arguments[i].required || !values[i].shape->isNone(values[i].value)) continue;
    throw ApiException(400, fmt::format("Missing required parameter '{}' when calling {}->{}", _arguments[i].name,
                                        shortName(typeid(_controller)), _name));
  }

  RequestOptions options;
  std::vector<std::string> contentTypes;
  // Asked at each call, so a date format set globally later reaches older controllers too; the
  // controller's own format is not used.
  const IReadableConfiguration dates = _controller.Configuration->service().globalConfiguration();
  for (size_t i = 0; i < given.size(); ++i) {
    const Argument& argument = _arguments[i];
    const View value = values[i].shape->content(values[i].value);
    if (argument.place == Place::Path) {
      options.PathParameters[argument.wire] = ClientUtils::ParameterToString(value, dates.get());
    } else if (argument.place == Place::Query && !value.shape->isNone(value.value)) {
      for (const auto& [name, texts] : ClientUtils::ParameterToMultiMap("", argument.wire, value, dates.get())) {
        options.QueryParameters.Add(name, texts);
      }
    } else if (argument.place == Place::Body) {
      // Only a View is kept, so the caller's value must live until the client has read it.
      options.Data = value;
      contentTypes = {"application/json"};
    } else if (argument.place == Place::File) {
      options.FileParameters.Add(argument.wire, *static_cast<const FileParameter*>(value.value));
      contentTypes = {"multipart/form-data", "application/octet-stream"};
    }
  }
  // A body gives application/json; a file gives multipart/form-data, the first of its list, as
  // neither entry is JSON; without both the choice is none.
  options.HeaderParameters.Add("Content-Type", ClientUtils::SelectHeaderContentType(contentTypes));
  options.HeaderParameters.Add("Accept", ClientUtils::SelectHeaderAccept(_accepts));
  addKeys(options);
  return options;
}

void Operation::addKeys(RequestOptions& options) const {
  const Configuration& configuration = *_controller.Configuration;
  auto add = [&](const char* header, const std::string& value) { options.HeaderParameters.Add(header, value); };
  if (_keys == Keys::GameId || _keys == Keys::GameIdAndToken) {
    Text gameId = configuration.GetApiKeyWithPrefix("X-GAME-ID");
    if (gameId && !gameId->empty()) add("X-GAME-ID", *gameId);
  }
  const std::string token = configuration.AccessToken.value_or("");
  if (_keys == Keys::GameIdAndToken && !token.empty()) add("Authorization", "Bearer " + token);
  const std::string user = configuration.Username.value_or(""), password = configuration.Password.value_or("");
  // One half is enough: the user "a" without a password is sent as "a:", encoded.
  if (_keys == Keys::Basic && !(user + password).empty()) {
    add("Authorization", "Basic " + ClientUtils::Base64Encode(user + ":" + password));
  }
}

namespace {

void throwIfFailed(const ExceptionFactory& factory, const std::string& operation, const IApiResponse& reply) {
  // Without a factory no status counts as an error.
  std::exception_ptr problem = factory ? factory(operation, reply) : nullptr;
  if (problem) std::rethrow_exception(problem);
}

}  // namespace

void Operation::send(Values values, IApiResponse& reply) const {
  const RequestOptions options = prepare(values);
  _controller.Client->Exec(_verb.c_str(), _path, options, _controller.Configuration, reply);
  throwIfFailed(_controller.ExceptionFactory, _name, reply);
}

/// Whatever happens, `finished` hears of it, not the caller. The controller may be gone when the answer comes.
void Operation::sendAsync(Values values, std::shared_ptr<IApiResponse> reply, const HttpCancel& cancel,
                          Finished finished) const {
  try {
    const RequestOptions options = prepare(values);
    Task<void> sent = _controller.AsynchronousClient->ExecAsync(_verb.c_str(), _path, options,
                                                                _controller.Configuration, reply, cancel);
    // Holds copies of the factory, name and reply and touches no member, as it may run after this
    // operation is gone. Using _name or _controller inside would capture this and break that.
    sent.onFinished([=, factory = _controller.ExceptionFactory, name = _name] {
      std::exception_ptr problem;
      try {
        // Rethrows a failure of the sending, and then the reply is not looked at.
        sent.get();
        throwIfFailed(factory, name, *reply);
      } catch (...) {
        problem = std::current_exception();
      }
      finished(problem);
    });
  } catch (...) {
    // Takes what prepare throws, so a missing argument also arrives through the task.
    finished(std::current_exception());
  }
}

}  // namespace Zorbel::Client
