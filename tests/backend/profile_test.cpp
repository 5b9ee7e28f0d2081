/*
 * Walks three profile operations, each of which must send the game id and the token; `userIds`
 * fills the path.
 */
#include "backend/apis/profile.h"

#include "backend/operations_world.h"

namespace Zorbel::BProfileApi {

TEST_F(OperationsTest, Profiles) {
  WALK(ProfileRestControllerApi, Get, Both, "GET /v1/profiles")
  WALK(ProfileRestControllerApi, PublicProfilesOf, Both, "GET /v1/profiles/public/{userIds}")
  WALK(ProfileRestControllerApi, Update, Both, "PUT /v1/profiles")
}

}  // namespace Zorbel::BProfileApi
