/*
 * Checks the requests of the login service, whose operations differ in the keys they carry:
 * certificates, issuer and tokens go without, social links carry both, and new users only the game
 * id.
 */
#include "zorbel/services/auth.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BAuthServer {

TEST_F(OperationsTest, LogIn) {
  // A star marks an argument that may be none. The walk still fills it, so the expectation strips
  // the star and wants refresh_token= in the query.
  WALK(CertControllerApi, Certificates, None, "GET /certs")
  WALK(CertControllerApi, Certificates1, None, "GET /realms/zorbel/protocol/openid-connect/certs")
  WALK(CertControllerApi, Issuer, None, "GET /realms/zorbel")
  WALK(SocialLoginRestControllerApi, LinkUser, Both, "POST /v1/social/link-user")
  WALK(SocialLoginRestControllerApi, SocialUserLinked, Both, "POST /v1/social/is-linked")
  WALK(TokenControllerApi, GrantToken, None, "POST /token ?clientId,deviceId")
  WALK(TokenControllerApi, GrantToken1, None,
       "POST /realms/zorbel/protocol/openid-connect/token ?grant_type,client_id,username*,password*,refresh_token*")
  WALK(TokenControllerApi, GrantTokenByRefreshToken, None, "POST /token/refresh ?refreshToken*,refresh_token*")
  WALK(UserRestControllerApi, Create, GameId, "POST /v1/users/anonymous")
  WALK(UserRestControllerApi, CreateByDeviceId, GameId, "POST /v1/users")
}

}  // namespace Zorbel::BAuthServer
