#include "zorbel/services/user.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BUserApi {

TEST_F(OperationsTest, Users) {
  WALK(UserRestControllerApi, Create, Both, "POST /v3/users ?deviceId,vendorAdId")
  WALK(UserRestControllerApi, Get, Both, "GET /v3/users")
  WALK(UserRestControllerApi, UpdateDeviceId, Both, "PUT /v3/users ?deviceId")
  WALK(UserTagRestControllerApi, Get1, Both, "GET /v1/user-tags")
  WALK(UserTagRestControllerApi, Save, Both, "POST /v1/user-tags ?tag*,company*")
}

}  // namespace Zorbel::BUserApi
