#pragma once

#include "zorbel/services/shared.h"

/// Registers devices as users, grants and refreshes their tokens, and links social accounts to them.
namespace Zorbel::BAuthServer {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BAuthServer", "31.0.0", &ServiceAddresses::auth, DevelopmentPort};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct TokenResponse : Record<TokenResponse> {
  Text AccessToken, RefreshToken;
  template <class F>
  void fields(F& f) {
    f("access_token", AccessToken), f("refresh_token", RefreshToken);
  }
};

struct User : Record<User> {
  Uuid Id;
  Text Username, DeviceId, VendorAdId;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("username", Username), f("deviceId", DeviceId), f("vendorAdId", VendorAdId);
  }
};

struct UserResponse : Record<UserResponse> {
  Nullable<Model::User> User;
  Nullable<TokenResponse> Token;
  template <class F>
  void fields(F& f) {
    f("user", User), f("token", Token);
  }
};

struct UserRegistrationRequest : Record<UserRegistrationRequest> {
  using PlatformEnum = Zorbel::PlatformEnum;
  Text Brand, Model, OsVersion, DeviceId, VendorAdId;
  PlatformEnum Platform{};
  Text Idfv;
  template <class F>
  void fields(F& f) {
    f("brand", Brand), f("model", Model), f("osVersion", OsVersion), f("deviceId", DeviceId);
    f("vendorAdId", VendorAdId), f("platform", Platform), f("idfv", Idfv);
  }
};

struct SocialLoginRequest : Record<SocialLoginRequest> {
  enum class ProviderEnum { GOOGLE, FACEBOOK, APPLE };
  friend Members membersOf(ProviderEnum) { return {{"GOOGLE", "FACEBOOK", "APPLE"}}; }
  ProviderEnum Provider{};
  Text Token;
  template <class F>
  void fields(F& f) {
    f("provider", Provider), f("token", Token);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct CertControllerApi : Base {
  using Base::Base;
  OPERATION(Certificates, Text(), "GET /certs", {}, Keys::None);
  OPERATION(Certificates1, Text(), "GET /realms/zorbel/protocol/openid-connect/certs", {}, Keys::None);
  OPERATION(Issuer, Text(), "GET /realms/zorbel", {}, Keys::None);
};

struct SocialLoginRestControllerApi : Base {
  using Base::Base;
  OPERATION(LinkUser, Model::UserResponse(Model::SocialLoginRequest), "POST /v1/social/link-user",
            {body("socialLoginRequest")});
  OPERATION(SocialUserLinked, bool(Model::SocialLoginRequest), "POST /v1/social/is-linked",
            {body("socialLoginRequest")});
};

struct TokenControllerApi : Base {
  using Base::Base;
  OPERATION(GrantToken, Model::TokenResponse(Text, Text), "POST /token", {query("clientId"), query("deviceId")},
            Keys::None);
  OPERATION(GrantToken1, Model::TokenResponse(Text, Text, Text, Text, Text),
            "POST /realms/zorbel/protocol/openid-connect/token",
            {query("grantType", Required, "grant_type"), query("clientId", Required, "client_id"),
             query("username", Optional), query("password", Optional),
             query("refreshToken", Optional, "refresh_token")},
            Keys::None);
  OPERATION(GrantTokenByRefreshToken, Model::TokenResponse(Text, Text), "POST /token/refresh",
            {query("refreshToken", Optional), query("refreshToken2", Optional, "refresh_token")}, Keys::None);
};

struct UserRestControllerApi : Base {
  using Base::Base;
  OPERATION(Create, Model::UserResponse(Model::UserRegistrationRequest), "POST /v1/users/anonymous",
            {body("userRegistrationRequest")}, Keys::GameId);
  OPERATION(CreateByDeviceId, Model::UserResponse(Model::UserRegistrationRequest), "POST /v1/users",
            {body("userRegistrationRequest")}, Keys::GameId);
};

}  // namespace Api

}  // namespace Zorbel::BAuthServer
