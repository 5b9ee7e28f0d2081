#pragma once

#include "zorbel/services/game/service.h"

/// Sessions of play, and what happens in them.
namespace Zorbel::BGameApi {

namespace Model {

struct EventLogCreateRequest : Record<EventLogCreateRequest> {
  enum class TypeEnum { SDKINIT, ADLOADED, REMOTECONFIG };
  friend Members membersOf(TypeEnum) { return {{"SDK_INIT", "AD_LOADED", "REMOTE_CONFIG"}}; }
  Zorbel::Data Data;
  TypeEnum Type{};
  DateTime Time;
  template <class F>
  void fields(F& f) {
    f("data", Data), f("type", Type), f("time", Time);
  }
};

struct SessionCreateRequest : Record<SessionCreateRequest> {
  using PlatformEnum = Zorbel::PlatformEnum;
  Text DeviceId;
  Data DeviceInfo;
  Text Idfv, VendorId;
  int GameVersionCode = 0;
  Text GameVersionName;
  PlatformEnum Platform{};
  template <class F>
  void fields(F& f) {
    f("deviceId", DeviceId), f("deviceInfo", DeviceInfo), f("idfv", Idfv), f("vendorId", VendorId);
    f("gameVersionCode", GameVersionCode), f("gameVersionName", GameVersionName), f("platform", Platform);
  }
};

}  // namespace Model

namespace Api {

struct SessionRestControllerApi : Base {
  using Base::Base;
  OPERATION(Create1, Text(Model::SessionCreateRequest), "POST /v1/eventlog/session", {body("sessionCreateRequest")});
};

struct EventLogRestControllerApi : Base {
  using Base::Base;
  OPERATION(Create, Text(Uuid, Model::EventLogCreateRequest), "POST /v1/eventlog",
            {query("sessionId"), body("eventLogCreateRequest")});
  OPERATION(IndexAdEvent, Json(Data), "POST /v1/eventlog/index", {body("requestBody")});
  OPERATION(IndexEvent, Json(Text, Data), "POST /v1/eventlog/index/{indexName}",
            {path("indexName"), body("requestBody")});
};

}  // namespace Api

}  // namespace Zorbel::BGameApi
