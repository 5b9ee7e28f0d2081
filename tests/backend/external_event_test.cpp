/*
 * Checks the two calls for external events, which share a path but not their keys: saving uses
 * Basic.
 */
#include "backend/apis/external_event.h"

#include "backend/operations_world.h"

namespace Zorbel::BExternalEventApi {

TEST_F(OperationsTest, ExternalEvents) {
  WALK(ExternalEventRestControllerApi, FindExternalEvents, Both, "GET /v1/events/{external-platform-name}")
  WALK(ExternalEventRestControllerApi, Save, Basic, "POST /v1/events/{external-platform-name}")
}

}  // namespace Zorbel::BExternalEventApi
