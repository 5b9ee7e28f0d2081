#include "zorbel/services/profile.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BProfileApi {

TEST_F(OperationsTest, Profiles) {
  WALK(ProfileRestControllerApi, Get, Both, "GET /v1/profiles")
  WALK(ProfileRestControllerApi, PublicProfilesOf, Both, "GET /v1/profiles/public/{userIds}")
  WALK(ProfileRestControllerApi, Update, Both, "PUT /v1/profiles")
}

}  // namespace Zorbel::BProfileApi
