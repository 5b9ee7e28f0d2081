#include "zorbel/api/authentication.h"

#include "zorbel/rest/client_utils.h"
#include "zorbel/services/user.h"

namespace AuthClient {

ApiClientFactory::ApiClientFactory(std::string gameId, std::function<std::string()> accessTokenProvider)
    : _gameId(std::move(gameId)), _accessTokenProvider(std::move(accessTokenProvider)) {}

Zorbel::Client::Configuration ApiClientFactory::GetConfiguration() const {
  Zorbel::Client::Configuration configuration(service);
  configuration.ApiKeyPrefix = GetApiKeyPrefix();
  configuration.AccessToken = _accessTokenProvider();
  return configuration;
}

Zorbel::Client::Configuration::Texts ApiClientFactory::GetApiKeyPrefix() const {
  Zorbel::Client::Configuration::Texts prefix;
  prefix["X-GAME-ID"] = _gameId;
  return prefix;
}

std::shared_ptr<Api::UserRestControllerApi> ApiClientFactory::CreateUserApi() const {
  return std::make_shared<Api::UserRestControllerApi>(_client, GetConfiguration(), _client);
}
std::shared_ptr<Api::SocialLoginRestControllerApi> ApiClientFactory::CreateSocialLoginApi() const {
  return std::make_shared<Api::SocialLoginRestControllerApi>(_client, GetConfiguration(), _client);
}

}  // namespace AuthClient

namespace ZorbelApiClient {

using namespace AuthClient;

// --- the current one ---

namespace {

std::mutex InitLock;
std::shared_ptr<Authentication> instance;

std::string sound(const std::string& gameId) {
  if (gameId.find_first_not_of(" \t\r\n") != std::string::npos) return gameId;
  throw ArgumentError("Game ID cannot be null or empty.", "gameId");
}

}  // namespace

void Authentication::Init(const std::string& gameId, const std::string& dataDirectory,
                          std::shared_ptr<ILogger> logger) {
  std::lock_guard lock(InitLock);
  instance = std::make_shared<Authentication>(gameId, dataDirectory, std::move(logger));
}

std::shared_ptr<Authentication> Authentication::Instance() {
  std::lock_guard lock(InitLock);
  return instance;
}

std::shared_ptr<Authentication> Authentication::RequireInstance() {
  if (auto current = Instance()) return current;
  throw InvalidOperation("There is no log-in client yet.");
}

void Authentication::Release() {
  std::lock_guard lock(InitLock);
  instance.reset();
}

std::function<std::string()> Authentication::TokenProvider() {
  return [] { return Instance() ? Instance()->AccessToken() : ""; };
}

Zorbel::Client::Configuration::Texts Authentication::GetApiKeyPrefix() {
  return RequireInstance()->_apiClientFactory.GetApiKeyPrefix();
}

Authentication::Authentication(const std::string& gameId, const std::string& dataDirectory,
                               std::shared_ptr<ILogger> logger)
    : _logger(logger ? std::move(logger) : std::make_shared<ConsoleLogger>()),
      _tokenManager((sound(gameId), std::make_shared<FileStorage>(dataDirectory, _logger)), _logger,
                    [] { return std::make_shared<Api::TokenControllerApi>(); }),
      _userManager(std::make_shared<FileStorage>(dataDirectory, _logger), _logger),
      _apiClientFactory(gameId, [this] { return AccessToken(); }) {}

// --- the log-in ---

namespace {

/// Keeps the client from before a routine starts until after it has ended.
Routine keeping(std::shared_ptr<Authentication> /*client*/, Routine routine) { co_await std::move(routine); }

}  // namespace

Routine Authentication::EnsureAuthenticated(Request request, Callback callback, ErrorCallback onError) {
  return keeping(shared_from_this(), authenticate(std::move(request), std::move(callback), std::move(onError)));
}
Routine Authentication::EnsureAuthenticatedWithRetry(Request request, int maxRetries, int initialDelayMs,
                                                     Callback callback, ErrorCallback onError) {
  return keeping(shared_from_this(), authenticateWithRetry(std::move(request), maxRetries, initialDelayMs,
                                                           std::move(callback), std::move(onError)));
}
Routine Authentication::RegisterAnonymously(Request request) {
  return keeping(shared_from_this(), registerDevice(std::move(request)));
}
Routine Authentication::EnsureValidToken() { return keeping(shared_from_this(), _tokenManager.EnsureValidToken()); }

Routine Authentication::authenticate(Request request, Callback callback, ErrorCallback onError) {
  if (auto provider = _userManager.GetSocialProvider(); provider && _tokenManager.IsRefreshTokenExpired()) {
    throw SocialLoginStateException(*provider, "RefreshToken expired, please login again");
  }
  co_await _tokenManager.EnsureValidToken();
  if (_tokenManager.IsAuthenticated()) {
    _logger->Log("AccessToken is valid and user is authenticated successfully, launching...");
    if (callback) callback();
    co_return;
  }
  _logger->Log("Could not found valid AccessToken, logging in as anonymous user with DeviceId: " +
               request.DeviceId.value_or(""));
  try {
    co_await registerDevice(request);
    if (callback) callback();
  } catch (const std::exception& problem) {
    _logger->LogError(std::string("Anonymous Login Error: ") + problem.what());
    if (onError) onError(problem);
  }
}

Routine Authentication::authenticateWithRetry(Request request, int maxRetries, int initialDelayMs, Callback callback,
                                              ErrorCallback onError) {
  if (maxRetries < 1) throw ArgumentError("Max retries must be greater than 0", "maxRetries");
  if (initialDelayMs <= 0) throw ArgumentError("Initial delay must be greater than 0", "initialDelayMs");
  for (int attempts = 1, pause = initialDelayMs;; ++attempts, pause *= 2) {
    try {
      co_await authenticate(request, callback, onError);
      co_return;
    } catch (const ArgumentError&) {
      throw;
    } catch (const SocialLoginStateException&) {
      throw;
    } catch (const std::exception& problem) {
      if (attempts == maxRetries) {
        _logger->LogError(
            fmt::format("EnsureAuthenticated failed after {} attempts. Last error: {}", maxRetries, problem.what()));
        throw;
      }
      _logger->LogWarning(fmt::format("EnsureAuthenticated attempt {} failed. Retrying in {}ms. Error: {}", attempts,
                                      pause, problem.what()));
    }
    co_await realSeconds(pause / 1000.0);
  }
}

Routine Authentication::registerDevice(Request request) {
  auto userApi = _apiClientFactory.CreateUserApi();
  const Nullable<Model::UserResponse> response = co_await userApi->CreateByDeviceIdAsync(request);
  if (!response || !response->User) {
    throw UserCreationException(
        "UserApi.CreateAsync() rest call returned HttpStatus.OK, but returned user data is null or it could not be "
        "deserialized.",
        request);
  }
  requireTokens(response->Token);
  const Model::User& user = *response->User;
  _logger->Log(fmt::format(
      "Anonymous User registration is successful. Access and refresh tokens are granted for user: "
      "ID ({}) , Username ({}), DeviceId ({}), VendorAdId ({})",
      user.Id.text(), user.Username.value_or(""), request.DeviceId.value_or(""), request.VendorAdId.value_or("")));
  _tokenManager.SaveTokenResponse(response->Token);
  _userManager.SaveUser(user);
}

void Authentication::Logout() {
  _tokenManager.ClearTokens();
  _userManager.ClearUserData();
}

// --- social accounts ---

void Authentication::BackupCredentials() { _tokenManager.Backup(), _userManager.Backup(); }
void Authentication::RestoreCredentials() { _tokenManager.Restore(), _userManager.Restore(); }

bool Authentication::isUserLinked(const SocialRequest& request) {
  return _apiClientFactory.CreateSocialLoginApi()->SocialUserLinked(request);
}

Authentication::User Authentication::LinkSocialUser(const SocialRequest& request) {
  BackupCredentials();
  const std::string provider = ClientUtils::GetEnumMemberAttrValue(request.Provider).value_or("");
  const Nullable<Model::UserResponse> response = _apiClientFactory.CreateSocialLoginApi()->LinkUser(request);
  if (!response || !response->User) throw std::runtime_error("the reply holds no user");
  requireTokens(response->Token);
  _logger->Log("Linked (" + CurrentUser().DeviceId.value_or("") + ") user with social login provider: " + provider);
  _logger->Log("User linked to: " + response->User->ToString() + " with " + provider);
  _logger->Log("Logging out current user");
  Logout();
  _logger->Log("Saving token and user data of linked user");
  _tokenManager.SaveTokenResponse(response->Token);
  _userManager.SaveUserWithSocialProvider(*response->User, request.Provider);
  _logger->Log("User and TokenData is persisted successfully for (" + provider + ") login");
  return CurrentUser();
}

const Idp Idp::Google{"google"}, Idp::Facebook{"facebook"}, Idp::Apple{"apple"}, Idp::Twitter{"twitter"},
    Idp::Instagram{"instagram"};

std::string Idp::GetSocialLoginUrl(const std::string& userId, const std::string& schema, const Idp* idp) {
  std::string address = Zorbel::BUserApi::service.basePath() + "/v3/users/social-login/" + percentEncode(userId) +
                        "?schema=" + percentEncode(schema);
  return idp ? address + "&kc_idp_hint=" + idp->name : address;
}

}  // namespace ZorbelApiClient
