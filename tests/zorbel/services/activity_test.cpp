/*
 * Walks the activity operations and compares the request each one sends: creating and saving exist
 * under a v1.0.8 and a v2 address, and saving adds deviceId ahead of name and data.
 */
#include "zorbel/services/activity.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BActivityApi {

TEST_F(OperationsTest, Activities) {
  WALK(ActivityRestControllerApi, Create, Both, "POST /v1.0.8/activities ?name,data")
  WALK(ActivityRestControllerApi, Create1, Both, "POST /v2/activities ?name,data")
  WALK(ActivityRestControllerApi, Save, Both, "POST /v1.0.8/activities/save ?deviceId,name,data")
  WALK(ActivityRestControllerApi, Save1, Both, "POST /v2/activities/save ?deviceId,name,data")
}

}  // namespace Zorbel::BActivityApi
