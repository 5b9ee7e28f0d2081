/*
 * Checks that submitting progress is a POST to /v2/progress.
 */
#include "zorbel/services/level_progress.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BLevelApi {

TEST_F(OperationsTest, Progress) { WALK(ProgressLogRestControllerV2Api, SubmitProgress, Both, "POST /v2/progress") }

}  // namespace Zorbel::BLevelApi
