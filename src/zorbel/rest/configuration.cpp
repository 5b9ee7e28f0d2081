/*
 * Says where a service is and with what settings its clients call it. A Service reads the shared
 * serviceAddresses() at each basePath() call, but a Configuration copies the result when it is
 * made, so addresses have to be set first. MergeConfigurations joins a caller's settings with the
 * global ones and changes neither. The lock in Service guards the pointer to the global
 * configuration alone.
 */
#include "zorbel/rest/configuration.h"

#include <sys/utsname.h>

#include <algorithm>
#include <filesystem>

#include "engine/lifetime/world_value.h"
#include "zorbel/rest/api_response.h"
#include "zorbel/rest/texts.h"

namespace Zorbel::Client {

// --- the services ---

ServiceAddresses& serviceAddresses() {
  static DeviceValue<ServiceAddresses> addresses;
  return addresses;
}

void useOneServer(const std::string& address) {
  struct All {
    const std::string& address;
    void operator()(const char*, std::string& value) { value = address; }
  } all{address};
  serviceAddresses().fields(all);
  // The loop above wrote the full address to this field too, so it is set again without its
  // scheme.
  size_t scheme = address.find("://");
  serviceAddresses().tournamentNotification = scheme == address.npos ? address : address.substr(scheme + 3);
}

void Service::requireAddress(const std::string& address) const {
  if (!(address + "/").starts_with(std::string(ServiceAddresses::Nowhere) + "/")) return;  // port 9, not 9090
  struct Finder {
    const std::string& wanted;
    std::string name;
    void operator()(const char* field, const std::string& value) {
      // Compares where the texts lie, not what they say: addresses that nobody has set are equal,
      // and comparing texts would end on the last of them.
      if (&value == &wanted) name = field;
    }
  } finder{serviceAddresses().*_address, ""};
  serviceAddresses().fields(finder);
  throw InvalidOperation(
      fmt::format("Nobody has said where {} is: set \"{}\" of the service addresses", space, finder.name));
}

ServerList Service::servers() const {
  ServerList servers{{.url = basePath()}};
  if (_otherPort > 0) servers.push_back({.url = fmt::format("http://127.0.0.1:{}", _otherPort)});
  // TheSameAgain is -1, so the test above skips it, and indexes 0 and 1 then give the same url.
  if (_otherPort == TheSameAgain) servers.push_back(servers.front());
  return servers;
}

IReadableConfiguration Service::globalConfiguration() const {
  std::lock_guard lock(_globalConfigSync);
  // Until one is set, each call makes a new one and does not keep it, so it follows later changes
  // of the addresses. It is made under a lock that is not recursive, so Configuration's
  // constructor must not ask for the global configuration.
  return _global ? _global : std::make_shared<const Configuration>(*this);
}

void Service::setGlobalConfiguration(IReadableConfiguration configuration) const {
  std::lock_guard lock(_globalConfigSync);
  _global = std::move(configuration);
}

// --- one configuration ---

const ExceptionFactory Configuration::DefaultExceptionFactory = [](const std::string& methodName,
                                                                   const IApiResponse& response) {
  // Anything below 400 is no error, even the 0 that StatusCode starts with.
  if (response.StatusCode < 400) return std::exception_ptr();
  std::string message = "Error calling " + methodName + ": " + response.RawContent.value_or("");
  return std::make_exception_ptr(ApiException(response.StatusCode, message, response.RawContent, response.Headers));
};

// Keeps a pointer to the service, which must outlive this configuration and its copies.
Configuration::Configuration(const Service& service)
    : BasePath(service.basePath()),
      UserAgent(percentEncode("OpenAPI-Generator/1.0.0/cpp")),
      Servers(service.servers()),
      _service(&service) {
  SetTempFolderPath("");
}

Configuration::Configuration(const Service& service, const Texts& defaultHeaders, const Texts& apiKey,
                             const Texts& apiKeyPrefix, const std::string& basePath)
    : Configuration(service) {
  if (basePath.find_first_not_of(" \t\r\n") == basePath.npos) {
    throw ArgumentError("The provided basePath is invalid.", "basePath");
  }
  BasePath = basePath;
  DefaultHeaders = defaultHeaders;
  ApiKey = apiKey;
  ApiKeyPrefix = apiKeyPrefix;
}

void Configuration::SetDateTimeFormat(const std::string& form) {
  _dateTimeFormat = form.empty() ? ISO8601_DATETIME_FORMAT : form;
}

void Configuration::SetTempFolderPath(const std::string& folder) {
  static const std::string OfTheSystem = std::filesystem::temp_directory_path();
  // Comes before the path is stored, so if the folder can't be made, the exception leaves the old
  // path in place.
  if (!folder.empty()) std::filesystem::create_directories(folder);
  _tempFolderPath = folder.empty() ? OfTheSystem : folder;
  if (!_tempFolderPath.ends_with('/')) _tempFolderPath += '/';
}

Text Configuration::GetApiKeyWithPrefix(const std::string& apiKeyIdentifier) const {
  const std::string* key = ApiKey.find(apiKeyIdentifier);
  const std::string* prefix = ApiKeyPrefix.find(apiKeyIdentifier);
  // The prefix "Token" and the key "42" give "Token 42"; with neither the answer is none, not an
  // empty text.
  if (prefix) return *prefix + " " + (key ? *key : "");
  return key ? Text(*key) : Text();
}

namespace {

std::string resolve(const ServerList& servers, int index, const Configuration::Texts& inputVariables) {
  if (index < 0 || size_t(index) >= servers.size()) {
    throw InvalidOperation(
        fmt::format("Invalid index {} when selecting the server. Must be less than {}.", index, servers.size()));
  }
  std::string url = servers[size_t(index)].url;
  for (const auto& [name, variable] : servers[size_t(index)].variables) {
    const std::string* given = inputVariables.find(name);
    const auto& allowed = variable.enum_values;
    if (given && !allowed.empty() && !std::ranges::count(allowed, *given)) {
      throw InvalidOperation(fmt::format("The variable `{}` in the server URL has invalid value #{}. Must be {}", name,
                                         *given, fmt::join(allowed, ", ")));
    }
    // With the url "{env}/v1" and the default "live", no input gives "live/v1" and "test" gives
    // "test/v1". Input for names that the server does not list is ignored.
    url = replaceEach(url, "{" + name + "}", given ? *given : variable.default_value);
  }
  return url;
}

}  // namespace

std::string Configuration::GetServerUrl(int index, const Texts& inputVariables) const {
  return resolve(Servers, index, inputVariables);
}

Text Configuration::GetOperationServerUrl(const Text& operation, int index, const Texts& inputVariables) const {
  const ServerList* servers = operation ? OperationServers.find(*operation) : nullptr;
  return servers ? Text(resolve(*servers, index, inputVariables)) : Text();
}

std::string Configuration::ToDebugReport(const Service& service) {
  utsname system{};
  uname(&system);
  return fmt::format(
      "C++ client ({}) Debug Report:\n    OS: {} {}\n    C++ version: {}\n    Version of the API: {}\n"
      "    SDK Package Version: {}\n",
      service.space, system.sysname, system.release, __cplusplus, service.version, Version);
}

IReadableConfiguration MergeConfigurations(const IReadableConfiguration& first, const IReadableConfiguration& second) {
  if (!second) return first;
  // Starts from a copy of the second, so what can't be none, such as Timeout and the date format,
  // comes from it. Server lists are not merged: Servers is asked anew of the service, and
  // OperationServers is emptied, even without a first one.
  auto merged = std::make_shared<Configuration>(*second);
  merged->Servers = second->service().servers();
  merged->OperationServers.clear();
  if (!first) return merged;
  auto layOver = [&](Configuration::Texts Configuration::* map) {
    (*merged).*map = (*first).*map;
    // First {a: 1, b: 2} and second {b: 3} give {a: 1, b: 3}.
    for (const auto& [key, value] : (*second).*map) ((*merged).*map)[key] = value;
  };
  layOver(&Configuration::ApiKey), layOver(&Configuration::ApiKeyPrefix), layOver(&Configuration::DefaultHeaders);
  for (auto text : {&Configuration::BasePath, &Configuration::Proxy, &Configuration::UserAgent,
                    &Configuration::Username, &Configuration::Password, &Configuration::AccessToken}) {
    // Tests for none, not for empty, so an empty text in the second one stays.
    if (!((*merged).*text)) (*merged).*text = (*first).*text;
  }
  if (!merged->ClientCertificates) merged->ClientCertificates = first->ClientCertificates;
  if (!merged->RemoteCertificateValidationCallback) {
    merged->RemoteCertificateValidationCallback = first->RemoteCertificateValidationCallback;
  }
  return merged;
}

}  // namespace Zorbel::Client
