/*
 * Names one HTTP service and the records and operations used to talk to it. Each record's fields
 * template hands its members, by reference and under their wire names, to a visitor, so one
 * listing serves whatever visitor is passed. The two controllers share a base bound to the service
 * constant, and their operations return these records or plain text.
 */
#pragma once

#include "zorbel/services/shared.h"

/// The record and the tag of the user who is signed in.
namespace Zorbel::BUserApi {

using namespace Zorbel::Client;
// Serves as a template argument below, so its identity is part of those types; inline keeps it one
// object across the files that include this header.
inline const Service service{"Zorbel.BUserApi", "66.0.0", &ServiceAddresses::user, DevelopmentPort};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct Profile : Record<Profile> {
  Text DisplayName, AvatarIconUrl;
  template <class F>
  void fields(F& f) {
    f("displayName", DisplayName), f("avatarIconUrl", AvatarIconUrl);
  }
};

struct User : Record<User> {
  using RegionEnum = Zorbel::RegionEnum;
  using PlatformEnum = Zorbel::PlatformEnum;
  Uuid Id;
  Text Username, DeviceId, VendorAdId;
  RegionEnum Region{};
  Nullable<PlatformEnum> Platform;
  Text Game;
  // The type needs its namespace here, because the member takes the same name inside the struct.
  Nullable<Model::Profile> Profile;
  Data GameData;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("username", Username), f("deviceId", DeviceId), f("vendorAdId", VendorAdId), f("region", Region);
    f("platform", Platform, Optional), f("game", Game, Optional), f("profile", Profile, Optional);
    f("gameData", GameData, Optional);
  }
};

struct UserTag : Record<UserTag> {
  Uuid Id;
  Text Tag, Company;
  template <class F>
  void fields(F& f) {
    f("id", Id, Optional), f("tag", Tag), f("company", Company);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct UserRestControllerApi : Base {
  using Base::Base;
  OPERATION(Create, Model::User(Text, Text), "POST /v3/users", {query("deviceId"), query("vendorAdId")});
  OPERATION(Get, Model::User(), "GET /v3/users");
  OPERATION(UpdateDeviceId, Text(Text), "PUT /v3/users", {query("deviceId")});
};

struct UserTagRestControllerApi : Base {
  using Base::Base;
  OPERATION(Get1, Model::UserTag(), "GET /v1/user-tags");
  OPERATION(Save, Text(Text, Text), "POST /v1/user-tags", {query("tag", Optional), query("company", Optional)});
};

}  // namespace Api

}  // namespace Zorbel::BUserApi
