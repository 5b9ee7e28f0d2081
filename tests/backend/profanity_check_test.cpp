/*
 * Walks both profanity operations through their four call forms and expects that neither sends a
 * key header.
 */
#include "backend/apis/profanity_check.h"

#include "backend/operations_world.h"

namespace Zorbel::BProfanityCheckApi {

TEST_F(OperationsTest, Profanity) {
  WALK(ProfanityCheckApi, CheckProfanityCheckPost, None, "POST /check")
  WALK(ProfanityCheckApi, CheckProfanityProbabilityCheckProbabilityPost, None, "POST /check/probability")
}

}  // namespace Zorbel::BProfanityCheckApi
