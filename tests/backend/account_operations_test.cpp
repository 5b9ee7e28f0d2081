/*
 * Compares the requests of the login, profile, user, progress and purchase calls with a written
 * line for each. An entry names the controller, the operation, the keys that go along and the
 * request, in which braces mark arguments in the path and the names after the question mark those
 * in the query. Each test stands in the namespace of its service, because a controller name such
 * as UserRestControllerApi occurs in more than one.
 */
#include "backend/apis/auth.h"
#include "backend/apis/level_progress.h"
#include "backend/apis/profile.h"
#include "backend/apis/purchase_verification.h"
#include "backend/apis/user.h"
#include "backend/operations_world.h"

namespace Zorbel {

namespace BAuthServer {
// Fetching certificates and tokens takes no keys, and creating a user takes only the game id,
// since these calls come before there is a token. Linking a social account takes both.
TEST_F(OperationsTest, LogIn) {
  // Operations that differ only by a 1 at the end are separate calls with paths of their own, so
  // one cannot stand in for the other.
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
}  // namespace BAuthServer

namespace BProfileApi {
TEST_F(OperationsTest, Profiles) {
  WALK(ProfileRestControllerApi, Get, Both, "GET /v1/profiles")
  WALK(ProfileRestControllerApi, PublicProfilesOf, Both, "GET /v1/profiles/public/{userIds}")
  WALK(ProfileRestControllerApi, Update, Both, "PUT /v1/profiles")
}
}  // namespace BProfileApi

namespace BUserApi {
TEST_F(OperationsTest, Users) {
  WALK(UserRestControllerApi, Create, Both, "POST /v3/users ?deviceId,vendorAdId")
  WALK(UserRestControllerApi, Get, Both, "GET /v3/users")
  WALK(UserRestControllerApi, UpdateDeviceId, Both, "PUT /v3/users ?deviceId")
  WALK(UserTagRestControllerApi, Get1, Both, "GET /v1/user-tags")
  WALK(UserTagRestControllerApi, Save, Both, "POST /v1/user-tags ?tag*,company*")
}
}  // namespace BUserApi

namespace BLevelApi {
TEST_F(OperationsTest, Progress) { WALK(ProgressLogRestControllerV2Api, SubmitProgress, Both, "POST /v2/progress") }
}  // namespace BLevelApi

namespace BPurchaseVerificationApi {
// Each store has a POST without arguments in the address and a GET that carries the game in the
// path and the token in the query.
TEST_F(OperationsTest, Purchases) {
  WALK(PurchaseVerificationRestControllerApi, VerifyAppStorePurchase, Both, "POST /v1/verification/appstore")
  WALK(PurchaseVerificationRestControllerApi, VerifyApplePurchase, Both,
       "GET /v1/verification/appstore/{gameId} ?token")
  WALK(PurchaseVerificationRestControllerApi, VerifyGooglePurchase, Both, "POST /v1/verification/google")
  WALK(PurchaseVerificationRestControllerApi, VerifyGooglePurchase1, Both,
       "GET /v1/verification/google/{gameId} ?productId,token")
}
}  // namespace BPurchaseVerificationApi

}  // namespace Zorbel
