/*
 * Checks that saving an ad event posts to /v1 itself.
 */
#include "backend/apis/ad_event.h"

#include "backend/operations_world.h"

namespace Zorbel::BAdEventService {

TEST_F(OperationsTest, AdEvents) { WALK(AdEventRestControllerApi, Save, Both, "POST /v1") }

}  // namespace Zorbel::BAdEventService
