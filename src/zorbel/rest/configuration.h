#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <mutex>

#include "engine/http/http.h"
#include "zorbel/rest/errors.h"
#include "zorbel/rest/shapes.h"

namespace Zorbel::Client {

class IApiResponse;
class Service;

/// Turns a reply into the error that it stands for, or none.
using ExceptionFactory = std::function<std::exception_ptr(const std::string& methodName, const IApiResponse& response)>;

/// An address that a service may also be found at. Requests go to the base path alone.
struct ServerVariable {
  std::string default_value;
  std::vector<std::string> enum_values = {};  ///< when there are any, no others are taken
};
struct ServerDescription {
  std::string url, description = "No description provided";
  OrderedMap<std::string, ServerVariable> variables = {};  ///< for the names in braces in the url
};
using ServerList = std::vector<ServerDescription>;

struct ClientCertificate {
  std::string certificate, key;  ///< PEM
};

/// How the clients of one service talk to it: where it is, who is calling, and how long they wait.
class Configuration {
 public:
  using Texts = OrderedMap<std::string, std::string>;
  static constexpr const char* Version = "1.0.0";
  static constexpr const char* ISO8601_DATETIME_FORMAT = "o";
  static const ExceptionFactory DefaultExceptionFactory;

  explicit Configuration(const Service& service);
  Configuration(const Service& service, const Texts& defaultHeaders, const Texts& apiKey, const Texts& apiKeyPrefix,
                const std::string& basePath);

  Text BasePath;  ///< what is none here is filled by the service's own configuration, below too
  Texts DefaultHeaders;
  double Timeout = 100;           ///< seconds
  size_t LargestReply = 4 << 20;  ///< bytes; a longer one fails with HttpError::Kind::TooLong
  Text Proxy, UserAgent, Username, Password, AccessToken;
  Texts ApiKey, ApiKeyPrefix;
  ServerList Servers;
  OrderedMap<std::string, ServerList> OperationServers;
  Nullable<ClientCertificate> ClientCertificates;
  /// These two are kept and merged for callers; the transport always checks certificates in the usual way.
  bool UseDefaultCredentials = false;
  std::function<bool(const std::string& certificate)> RemoteCertificateValidationCallback;

  [[deprecated("Use DefaultHeaders instead.")]] Texts& DefaultHeader() { return DefaultHeaders; }
  const std::string& DateTimeFormat() const { return _dateTimeFormat; }
  void SetDateTimeFormat(const std::string& form);
  /// Where downloaded files are written; made when it is not there, and ends with a slash.
  const std::string& TempFolderPath() const { return _tempFolderPath; }
  void SetTempFolderPath(const std::string& folder);

  void AddApiKey(const std::string& key, const std::string& value) { ApiKey[key] = value; }
  void AddApiKeyPrefix(const std::string& key, const std::string& value) { ApiKeyPrefix[key] = value; }
  Text GetApiKeyWithPrefix(const std::string& apiKeyIdentifier) const;

  std::string GetServerUrl(int index, const Texts& inputVariables = {}) const;
  Text GetOperationServerUrl(const Text& operation, int index, const Texts& inputVariables = {}) const;
  static std::string ToDebugReport(const Service& service);

  const Service& service() const { return *_service; }

 private:
  const Service* _service;
  std::string _dateTimeFormat = ISO8601_DATETIME_FORMAT, _tempFolderPath;
};

/// Settings that nobody changes any more, and that any thread may read.
using IReadableConfiguration = std::shared_ptr<const Configuration>;

/// Lays the second one over the first: its keys and headers win, and so does whatever else is not none in it.
IReadableConfiguration MergeConfigurations(const IReadableConfiguration& first, const IReadableConfiguration& second);

/// Where the maker's services are. All are settings, and none is ever empty.
struct ServiceAddresses {
  static constexpr const char* Nowhere = "http://127.0.0.1:9";  ///< nobody listens there

  std::string auth = Nowhere, profile = Nowhere, configuration = Nowhere, levelProgress = Nowhere,
              purchaseVerification = Nowhere, user = Nowhere, game = Nowhere, tournament = Nowhere,
              leaderboard = Nowhere, profanityCheck = Nowhere, crossPromotion = Nowhere, externalEvent = Nowhere,
              activity = Nowhere, general = Nowhere, reward = Nowhere;
  std::string tournamentNotification = "127.0.0.1:9";  ///< without a scheme

  template <class F>
  void fields(F& f) {
    f("auth", auth), f("profile", profile), f("configuration", configuration), f("levelProgress", levelProgress);
    f("purchaseVerification", purchaseVerification), f("user", user), f("game", game), f("tournament", tournament);
    f("leaderboard", leaderboard), f("profanityCheck", profanityCheck), f("crossPromotion", crossPromotion);
    f("externalEvent", externalEvent), f("activity", activity), f("general", general), f("reward", reward);
    f("tournamentNotification", tournamentNotification);
  }
};
ServiceAddresses& serviceAddresses();
/// One server that plays them all.
void useOneServer(const std::string& address);

/// One of the maker's REST services, and what its clients start with.
class Service {
 public:
  static constexpr int NoOther = 0, TheSameAgain = -1;
  /// `otherPort`: of a server on the developer's own machine, which the service lists beside its own.
  constexpr Service(const char* space, const char* version, std::string ServiceAddresses::* address,
                    int otherPort = NoOther, const char* below = "")
      : space(space), version(version), _address(address), _otherPort(otherPort), _below(below) {}

  const char* const space;    ///< its name, as in "Zorbel.BUserApi"
  const char* const version;  ///< of the service

  /// Throws an InvalidOperation for the address that stands where nobody has given one.
  void requireAddress(const std::string& address) const;
  std::string basePath() const { return serviceAddresses().*_address + _below; }
  ServerList servers() const;
  /// What all its clients fall back to. Replacing it reaches those that are made afterwards.
  IReadableConfiguration globalConfiguration() const;
  void setGlobalConfiguration(IReadableConfiguration configuration) const;

 private:
  std::string ServiceAddresses::* _address;
  int _otherPort;
  const char* _below;
  mutable std::mutex _globalConfigSync;
  mutable IReadableConfiguration _global;
};

/// Sends a request, and repeats it as it sees fit. Nobody sets one, so every request is sent once.
struct RetryConfiguration {
  using Exchange = std::function<HttpResponse()>;
  static inline std::function<HttpResponse(Exchange)> RetryPolicy;  ///< for callers' own use: no client asks it
  using Send = std::function<Task<HttpResponse>()>;
  static inline std::function<Task<HttpResponse>(Send)> AsyncRetryPolicy;  ///< of blocking requests, too
};

}  // namespace Zorbel::Client
