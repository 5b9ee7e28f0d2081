/*
 * Checks that sessions and logged events are posted below /v1/eventlog, with sessionId in the
 * query but indexName in the address.
 */
#include "zorbel/services/game/sessions.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BGameApi {

TEST_F(OperationsTest, Sessions) {
  WALK(SessionRestControllerApi, Create1, Both, "POST /v1/eventlog/session")
  WALK(EventLogRestControllerApi, Create, Both, "POST /v1/eventlog ?sessionId")
  WALK(EventLogRestControllerApi, IndexAdEvent, Both, "POST /v1/eventlog/index")
  WALK(EventLogRestControllerApi, IndexEvent, Both, "POST /v1/eventlog/index/{indexName:s}")
}

}  // namespace Zorbel::BGameApi
