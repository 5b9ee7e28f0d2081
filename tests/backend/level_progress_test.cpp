/*
 * Checks that progress is submitted by POST to the second version's path.
 */
#include "backend/apis/level_progress.h"

#include "backend/operations_world.h"

namespace Zorbel::BLevelApi {

TEST_F(OperationsTest, Progress) { WALK(ProgressLogRestControllerV2Api, SubmitProgress, Both, "POST /v2/progress") }

}  // namespace Zorbel::BLevelApi
