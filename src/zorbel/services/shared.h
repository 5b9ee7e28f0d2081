#pragma once

#include "zorbel/rest/operation.h"

/// What several of the maker's services have in common.
namespace Zorbel {

enum class RegionEnum {
  AE,
  AR,
  AT,
  AU,
  BE,
  BD,
  BR,
  CA,
  CH,
  CN,
  DE,
  DK,
  EG,
  ES,
  FI,
  FR,
  GB,
  HK,
  ID,
  IN,
  IS,
  IT,
  JP,
  KR,
  KZ,
  LATAM,
  LU,
  MX,
  MY,
  NA,
  NG,
  NL,
  NO,
  PL,
  PK,
  QA,
  RU,
  SA,
  SE,
  SG,
  TH,
  TR,
  UK,
  US,
  VN,
  WORLDWIDE,
  EMEA,
  APAC,
  OTHER
};
Client::Members membersOf(RegionEnum);

enum class PlatformEnum { IOS, ANDROID };
Client::Members membersOf(PlatformEnum);

enum class BothPlatformsEnum { IOS, ANDROID, BOTH };
Client::Members membersOf(BothPlatformsEnum);

enum class DayOfWeekEnum { MONDAY, TUESDAY, WEDNESDAY, THURSDAY, FRIDAY, SATURDAY, SUNDAY };
Client::Members membersOf(DayOfWeekEnum);

enum class EventDaysEnum { MONDAY = 1, TUESDAY, WEDNESDAY, THURSDAY, FRIDAY, SATURDAY, SUNDAY };  // same texts
Client::Members membersOf(EventDaysEnum);

inline constexpr int DevelopmentPort = 8080;  ///< where most services listen on their developers' machines

using Data = Client::Map<Json>;  ///< whatever a service keeps without looking at it

/// The settings of one service, as its own types.
template <const Client::Service& Of>
struct ServiceConfiguration : Client::Configuration {
  ServiceConfiguration() : Client::Configuration(Of) {}
  ServiceConfiguration(const Texts& defaultHeaders, const Texts& apiKey, const Texts& apiKeyPrefix,
                       const std::string& basePath)
      : Client::Configuration(Of, defaultHeaders, apiKey, apiKeyPrefix, basePath) {}

  /// Without either of them, what all the service's clients fall back to.
  static Client::IReadableConfiguration MergeConfigurations(const Client::IReadableConfiguration& first,
                                                            const Client::IReadableConfiguration& second) {
    return first || second ? Client::MergeConfigurations(first, second) : Of.globalConfiguration();
  }
  static std::string ToDebugReport() { return Client::Configuration::ToDebugReport(Of); }
};

/// What all clients of one service fall back to. Another instance reaches those that are made afterwards.
template <const Client::Service& Of>
struct ServiceGlobalConfiguration : ServiceConfiguration<Of> {
  using ServiceConfiguration<Of>::ServiceConfiguration;
  static Client::IReadableConfiguration Instance() { return Of.globalConfiguration(); }
  static void SetInstance(Client::IReadableConfiguration instance) { Of.setGlobalConfiguration(std::move(instance)); }
};

/// A controller of one service; without arguments it talks to the service's usual address.
template <const Client::Service& Of>
struct ServiceController : Client::Controller {
  using Client::Controller::Controller;
  explicit ServiceController(const Client::Text& basePath = {}) : Client::Controller(at(basePath)) {}
  /// Over a caller's HTTP client.
  explicit ServiceController(std::shared_ptr<HttpClient> client, std::shared_ptr<HttpClient> handler = nullptr)
      : ServiceController(std::move(client), {}, std::move(handler)) {}
  ServiceController(std::shared_ptr<HttpClient> client, const Client::Text& basePath,
                    std::shared_ptr<HttpClient> handler = nullptr)
      : Client::Controller(std::move(client), at(basePath), std::move(handler)) {}

 private:
  static Client::Configuration at(const Client::Text& basePath) {
    Client::Configuration configuration(Of);
    configuration.BasePath = basePath;
    return configuration;
  }
};

}  // namespace Zorbel
