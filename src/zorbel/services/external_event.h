#pragma once

#include "zorbel/services/shared.h"

/// Events that concern a platform outside, kept under its name.
namespace Zorbel::BExternalEventApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BExternalEventApi", "1.0", &ServiceAddresses::externalEvent, DevelopmentPort};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct ExternalEventRequest : Record<ExternalEventRequest> {
  Uuid GameId, UserId;
  Text MobilePlatform;
  Zorbel::Data Data;
  template <class F>
  void fields(F& f) {
    f("gameId", GameId), f("userId", UserId), f("mobilePlatform", MobilePlatform), f("data", Data);
  }
};

struct ExternalEventResponse : Record<ExternalEventResponse> {
  Uuid Id;
  DateTime CreatedAt;
  Uuid GameId, UserId;
  Text Platform, ExternalPlatformName;
  Zorbel::Data Data;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("createdAt", CreatedAt), f("gameId", GameId), f("userId", UserId), f("platform", Platform);
    f("externalPlatformName", ExternalPlatformName), f("data", Data);
  }
};

struct StatusResponse : Record<StatusResponse> {
  bool Success = false;
  Text Message;
  template <class F>
  void fields(F& f) {
    f("success", Success), f("message", Message);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct ExternalEventRestControllerApi : Base {
  using Base::Base;
  OPERATION(FindExternalEvents, List<Model::ExternalEventResponse>(Text), "GET /v1/events/{external-platform-name}",
            {path("externalPlatformName", "external-platform-name")});
  OPERATION(Save, Model::StatusResponse(Text, Model::ExternalEventRequest), "POST /v1/events/{external-platform-name}",
            {path("externalPlatformName", "external-platform-name"), body("externalEventRequest")}, Keys::Basic);
};

}  // namespace Api

}  // namespace Zorbel::BExternalEventApi
