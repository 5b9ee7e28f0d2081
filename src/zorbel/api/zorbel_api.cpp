#include "zorbel/api/zorbel_api.h"

#include "engine/files/files.h"
#include "engine/log/log.h"
#include "engine/store/store.h"
#include "foundation/zorbel_logger.h"
#include "services/device_profile.h"
#include "zorbel/api/api_util.h"
#include "zorbel/api/logger_service.h"
#include "zorbel/api/player_services.h"
#include "zorbel/api/report_services.h"
#include "zorbel/services/user.h"

namespace Zorbel::Api::Core {

using ZorbelApiClient::ApiUtil;
using ZorbelApiClient::Authentication;

namespace {

struct ZorbelLoggerForApi final : ZorbelApiClient::ILogger {
  void Log(const std::string& message) override { gameLog().write(Severity::Information, message); }
  void LogWarning(const std::string& message) override { gameLog().write(Severity::Warning, message); }
  void LogError(const std::string& message) override { gameLog().write(Severity::Error, message); }
};

}  // namespace

// --- the set-up ---

ZorbelApi::ZorbelApi()
    : _authService(std::make_shared<Services::AuthService>()),
      _purchaseService(std::make_shared<Services::PurchaseService>()),
      _progressService(std::make_shared<Services::ProgressService>()),
      _loggerService(std::make_shared<Services::LoggerService>()),
      _profileService(std::make_shared<Services::ProfileService>()),
      _userTagService(std::make_shared<Services::UserTagService>()) {}

void ZorbelApi::Init(std::shared_ptr<IAttributionFetcher> attributionFetcher) {
  [[maybe_unused]] static bool hooked = (onWorldReset(&ApiUtil::Release), true);
  const std::string& gameId = ZorbelConfig::Instance().GameId;
  if (gameId.find_first_not_of(" \t\r\n") == gameId.npos) {
    logError("GameId is required but was not set.");
    throw Client::ArgumentError("GameId is required", "GameId");
  }
  if (!attributionFetcher) throw Client::ArgumentError("attributionFetcher", "attributionFetcher");
  if (std::exchange(Instance()._started, true)) return;
  run(Instance().InitInternalAsync(gameId, std::move(attributionFetcher)));
}

IAttributionFetcher& ZorbelApi::AttributionFetcher() {
  if (auto& fetcher = Instance()._attributionFetcher) return *fetcher;
  throw Client::InvalidOperation("ZorbelApi is not initialized");
}

Event<>::Id ZorbelApi::SubscribeServicesCreated(std::function<void()> handler) {
  return Instance()._servicesCreated.add(std::move(handler));
}
void ZorbelApi::UnsubscribeServicesCreated(Event<>::Id subscription) {
  Instance()._servicesCreated.remove(subscription);
}

Routine ZorbelApi::InitInternalAsync(std::string gameId, std::shared_ptr<IAttributionFetcher> attributionFetcher) {
  try {
    co_await InitAsync(gameId, attributionFetcher);
  } catch (const std::exception& problem) {
    logError("The maker's backend can't be used in this run: {}", problem.what());
  }
}

Routine ZorbelApi::InitAsync(std::string gameId, std::shared_ptr<IAttributionFetcher> attributionFetcher) {
  _attributionFetcher = attributionFetcher;
  ApiUtil::Init(gameId, dataFolder(), std::make_shared<ZorbelLoggerForApi>());
  co_await _authService->AuthenticateAsync();
  InitServicesAfterAuthentication();
}

void ZorbelApi::InitServicesAfterAuthentication() {
  _purchaseService->Init();
  _progressService->Init();
  _loggerService->Init();
  _profileService->Init();
  _userTagService->Init();
  _isServicesCreated = true;
  _servicesCreated();
}

// --- the log-in ---

namespace Services {

Event<>::Id AuthService::SubscribeAuthenticated(std::function<void()> handler) {
  if (_isAuthenticated) return handler(), 0;
  return _authenticated.add(std::move(handler));
}

Routine AuthService::AuthenticateAsync() {
  if (store().has("migrate_authentication_fix")) {  // an earlier version of the game wants a fresh registration
    store().remove("migrate_authentication_fix");
    Authentication::RequireInstance()->Logout();
    co_await realSeconds(0.1);
  }
  IAttributionFetcher& fetcher = ZorbelApi::AttributionFetcher();
  std::string deviceId = co_await fetcher.GetAdjustIdAsync();
  std::string vendorId = co_await fetcher.GetVendorIdAsync();
  std::string idfv = co_await fetcher.GetAdjustIdfvAsync();
  co_await EnsureAuthenticationAsync(deviceId, vendorId, idfv);
}

namespace {

auto registrationOf(const std::string& deviceId, const std::string& vendorId, const std::string& idfv) {
  const DeviceProfile& device = deviceProfile();
  return Client::complete(BAuthServer::Model::UserRegistrationRequest{.Brand = device.model,
                                                                      .Model = device.model,
                                                                      .OsVersion = device.system,
                                                                      .DeviceId = deviceId,
                                                                      .VendorAdId = vendorId,
                                                                      .Platform = PlatformEnum::ANDROID,
                                                                      .Idfv = idfv});
}

/// A refused refresh forgets the tokens, and the next attempt registers anew. Each pause, in milliseconds, is twice as
/// long as the one before.
constexpr int Attempts = 5, FirstPause = 1000;

}  // namespace

Routine AuthService::EnsureAuthenticationAsync(std::string deviceId, std::string vendorId, std::string idfv) {
  auto request = registrationOf(deviceId, vendorId, idfv);
  auto client = Authentication::RequireInstance();
  co_await client->EnsureAuthenticatedWithRetry(request, Attempts, FirstPause, [this] {
    logInformation("AuthService → Raising Authenticated event...");
    _isAuthenticated = true;
    _authenticated();
  });
  logInformation("Authenticated : {}", client->Authenticated() ? "True" : "False");
}

Task<void> AuthService::RenewTokenAsync() {
  if (!_renewal || _renewal->isDone()) run(renewToken(_renewal.emplace()));
  return *_renewal;
}

Routine AuthService::renewToken(Task<void> result) {
  try {
    IAttributionFetcher& fetcher = ZorbelApi::AttributionFetcher();
    std::string deviceId = co_await fetcher.GetAdjustIdAsync();
    std::string vendorId = co_await fetcher.GetVendorIdAsync();
    std::string idfv = co_await fetcher.GetAdjustIdfvAsync();
    auto request = registrationOf(deviceId, vendorId, idfv);
    // Without a token whatever waits for it would be refused: a failed registration is tried again as well.
    auto tryAgain = [](const std::exception& problem) { throw std::runtime_error(problem.what()); };
    co_await Authentication::RequireInstance()->EnsureAuthenticatedWithRetry(request, Attempts, FirstPause, {},
                                                                             tryAgain);
    result.set();
  } catch (...) {
    result.fail(std::current_exception());
  }
}

Task<bool> AuthService::FixWrongDeviceId() {
  Task<bool> result;
  const auto user = Authentication::RequireInstance()->CurrentUser();
  if (user.DeviceId != user.VendorAdId) {
    result.set(false);
  } else {
    run(fixWrongDeviceId(result));
  }
  return result;
}

Routine AuthService::fixWrongDeviceId(Task<bool> result) {
  bool isTaken = false;
  try {
    std::string deviceId = co_await ZorbelApi::AttributionFetcher().GetAdjustIdAsync();
    auto api = ApiUtil::UserApi();
    co_await api->UpdateDeviceIdAsync(deviceId);
    auto user = Authentication::RequireInstance()->CurrentUser();
    user.DeviceId = deviceId;
    Authentication::RequireInstance()->SaveUser(user);
  } catch (const Client::ApiException& problem) {
    logError("{}", problem.what());
    isTaken = problem.ErrorCode == 409;
  } catch (const std::exception& problem) {
    logError("{}", problem.what());
  }
  try {
    if (isTaken) {
      Authentication::RequireInstance()->Logout();
      co_await AuthenticateAsync();
    }
    result.set(true);
  } catch (...) {
    result.fail(std::current_exception());
  }
}

namespace {

Routine authenticateAnew(AuthService& service, Task<bool> result) {
  try {
    co_await service.AuthenticateAsync();
    result.set(true);
  } catch (...) {
    result.fail(std::current_exception());
  }
}

}  // namespace

Task<bool> AuthService::LogoutAndFixDeviceId() {
  Task<bool> result;
  if (Authentication::RequireInstance()->CurrentUser().DeviceId != Client::Uuid().text()) {
    result.set(false);
    return result;
  }
  Authentication::RequireInstance()->Logout();
  store().save();
  run(authenticateAnew(*this, result));
  return result;
}

}  // namespace Services

}  // namespace Zorbel::Api::Core
