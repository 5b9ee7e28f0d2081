#pragma once

#include "engine/object/event.h"
#include "engine/time/task.h"
#include "foundation/singleton.h"

namespace Zorbel::Attribution::Adjust::Core {

/// Knows which device this is, and what brought the player here. The ids are never empty.
class IAttributionFetcher {
 public:
  virtual ~IAttributionFetcher() = default;
  virtual Task<std::string> GetAdjustIdAsync() = 0;    ///< the attribution's own
  virtual Task<std::string> GetAdjustIdfvAsync() = 0;  ///< of the vendor
  virtual Task<std::string> GetVendorIdAsync() = 0;    ///< for advertising
  virtual std::string GetNetworkInfo() = 0;
  virtual std::string GetCampaignInfo() = 0;
  virtual std::string GetChannelInfo() = 0;
};

}  // namespace Zorbel::Attribution::Adjust::Core

namespace Zorbel::Api::Core {

using Attribution::Adjust::Core::IAttributionFetcher;

namespace Services {

/// Logs the game in at the maker's backend.
class AuthService {
 public:
  bool IsAuthenticated() const { return _isAuthenticated; }
  /// At once when the log-in is done already; the number ends it.
  Event<>::Id SubscribeAuthenticated(std::function<void()> handler);
  void UnsubscribeAuthenticated(Event<>::Id subscription) { _authenticated.remove(subscription); }

  Routine AuthenticateAsync();
  Routine EnsureAuthenticationAsync(std::string deviceId, std::string vendorId, std::string idfv);
  /// A game may stay open for longer than its token lasts: whoever has something to tell renews it first. Clients keep
  /// the one that they were made with.
  Task<void> RenewTokenAsync();

  // --- not called by this game, but open to whoever builds on it ---
  /// Two repairs of what was registered wrongly; false when there was nothing to mend.
  Task<bool> FixWrongDeviceId();
  Task<bool> LogoutAndFixDeviceId();

 private:
  Routine fixWrongDeviceId(Task<bool> result);
  Routine renewToken(Task<void> result);
  bool _isAuthenticated = false;
  std::optional<Task<void>> _renewal;  // one for all who ask meanwhile: a token may be good for only one other
  Event<> _authenticated;
};

class PurchaseService;
class ProgressService;
class LoggerService;
class ProfileService;
class UserTagService;

}  // namespace Services

/// The game's way to the maker's backend. One run in the background logs in and gives the services their clients;
/// nothing in the game waits for it, and a report that comes too early is skipped with a line in the log.
class ZorbelApi : public Singleton<ZorbelApi> {
 public:
  /// Returns at once. Only the first call starts anything, whatever becomes of it.
  static void Init(std::shared_ptr<IAttributionFetcher> attributionFetcher);

  static Services::AuthService& AuthenticationService() { return *Instance()._authService; }
  static Services::PurchaseService& PurchaseService() { return *Instance()._purchaseService; }
  static Services::ProgressService& ProgressService() { return *Instance()._progressService; }
  static Services::LoggerService& LoggerService() { return *Instance()._loggerService; }
  static Services::ProfileService& ProfileService() { return *Instance()._profileService; }
  static Services::UserTagService& UserTagService() { return *Instance()._userTagService; }
  static IAttributionFetcher& AttributionFetcher();  ///< throws before `Init`

  ZorbelApi();

  // --- not called by this game, but open to whoever builds on it ---
  static bool IsServicesCreated() { return Instance()._isServicesCreated; }
  static Event<>::Id SubscribeServicesCreated(std::function<void()> handler);
  static void UnsubscribeServicesCreated(Event<>::Id subscription);

 private:
  Routine InitInternalAsync(std::string gameId, std::shared_ptr<IAttributionFetcher> attributionFetcher);
  Routine InitAsync(std::string gameId, std::shared_ptr<IAttributionFetcher> attributionFetcher);
  void InitServicesAfterAuthentication();

  bool _started = false;
  std::shared_ptr<IAttributionFetcher> _attributionFetcher;
  std::shared_ptr<Services::AuthService> _authService;
  std::shared_ptr<Services::PurchaseService> _purchaseService;
  std::shared_ptr<Services::ProgressService> _progressService;
  std::shared_ptr<Services::LoggerService> _loggerService;
  std::shared_ptr<Services::ProfileService> _profileService;
  std::shared_ptr<Services::UserTagService> _userTagService;
  bool _isServicesCreated = false;
  Event<> _servicesCreated;
};

}  // namespace Zorbel::Api::Core
