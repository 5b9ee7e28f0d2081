#pragma once

#include <mutex>

#include "zorbel/api/login_files.h"

namespace AuthClient {

using Callback = std::function<void()>;
using ErrorCallback = std::function<void(const std::exception&)>;

/// The service took the registration, and gave back no user.
class UserCreationException : public std::runtime_error {
 public:
  UserCreationException(const std::string& message, Model::UserRegistrationRequest request)
      : std::runtime_error(message), Request(std::move(request)) {}
  Model::UserRegistrationRequest Request;
};

/// The player has to log in with a social account again.
class SocialLoginStateException : public std::runtime_error {
 public:
  SocialLoginStateException(AuthClient::Provider provider, const std::string& message)
      : std::runtime_error(message), Provider(provider) {}
  AuthClient::Provider Provider;
};

/// Makes clients of the auth service over one HTTP client, with the game's id.
class ApiClientFactory {
 public:
  ApiClientFactory(std::string gameId, std::function<std::string()> accessTokenProvider);
  Zorbel::Client::Configuration GetConfiguration() const;  ///< with the token of this moment
  Zorbel::Client::Configuration::Texts GetApiKeyPrefix() const;
  std::shared_ptr<Api::UserRestControllerApi> CreateUserApi() const;

  // --- not called by this game, but open to whoever builds on it ---
  std::shared_ptr<Api::SocialLoginRestControllerApi> CreateSocialLoginApi() const;

 private:
  std::string _gameId;
  std::function<std::string()> _accessTokenProvider;
  std::shared_ptr<HttpClient> _client = std::make_shared<HttpClient>();
};

}  // namespace AuthClient

namespace ZorbelApiClient {

/// Gives the game an account without asking the player anything. A first start registers the device; later ones use the
/// tokens that are kept, and renew them. For the main thread; whoever awaits a routine goes on there, also when another
/// client has taken this one's place meanwhile: it lives as long as its routines.
class Authentication : public std::enable_shared_from_this<Authentication> {
 public:
  using Callback = AuthClient::Callback;
  using ErrorCallback = AuthClient::ErrorCallback;
  using Request = AuthClient::Model::UserRegistrationRequest;
  using SocialRequest = AuthClient::Model::SocialLoginRequest;
  using User = AuthClient::Model::User;

  static void Init(const std::string& gameId, const std::string& dataDirectory, std::shared_ptr<ILogger> logger);
  static std::shared_ptr<Authentication> Instance();  ///< none before `Init`
  static std::shared_ptr<Authentication> RequireInstance();
  static void Release();
  /// Reads the current client's token at each call.
  static std::function<std::string()> TokenProvider();
  static Zorbel::Client::Configuration::Texts GetApiKeyPrefix();

  Authentication(const std::string& gameId, const std::string& dataDirectory, std::shared_ptr<ILogger> logger);

  bool Authenticated() const { return _tokenManager.IsAuthenticated(); }
  std::string AccessToken() const { return _tokenManager.AccessToken(); }
  User CurrentUser() const { return _userManager.CurrentUser(); }
  void SaveUser(const User& user) { _userManager.SaveUser(user); }

  /// One attempt. A registration that fails is told to `onError`, and ends the attempt as if it had worked.
  Routine EnsureAuthenticated(Request request, Callback callback, ErrorCallback onError = {});
  /// Whatever else fails is tried again, each time after twice the pause.
  Routine EnsureAuthenticatedWithRetry(Request request, int maxRetries, int initialDelayMs, Callback callback,
                                       ErrorCallback onError = {});
  Routine EnsureValidToken();
  void TokenRefused() { _tokenManager.Refused(); }  ///< by a service: the next report renews it
  void Logout();

  // --- not called by this game, but open to whoever builds on it ---
  bool HasUser() const { return _userManager.HasUser(); }
  Routine RegisterAnonymously(Request request);
  void BackupCredentials();
  void RestoreCredentials();
  /// These two hold the thread until the service has answered.
  bool isUserLinked(const SocialRequest& request);
  User LinkSocialUser(const SocialRequest& request);

 private:
  Routine authenticate(Request request, Callback callback, ErrorCallback onError);
  Routine authenticateWithRetry(Request request, int maxRetries, int initialDelayMs, Callback callback,
                                ErrorCallback onError);
  Routine registerDevice(Request request);

  std::shared_ptr<ILogger> _logger;
  AuthClient::TokenManager _tokenManager;
  AuthClient::UserManager _userManager;
  AuthClient::ApiClientFactory _apiClientFactory;
};

/// Who vouches for a player on the page for social log-ins.
struct Idp {
  const char* name;
  static const Idp Google, Facebook, Apple, Twitter, Instagram;

  // --- not called by this game, but open to whoever builds on it ---
  static std::string GetSocialLoginUrl(const std::string& userId, const std::string& schema, const Idp* idp = nullptr);
};

}  // namespace ZorbelApiClient
