/*
 * Checks that a team's rank is read with GET and its reward claimed with POST one step below.
 */
#include "zorbel/services/game/rank.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BGameApi {

TEST_F(OperationsTest, WeeklyRank) {
  WALK(RankRestControllerApi, ClaimReward1, Both, "POST /v1/team/rank/{teamId}/claim")
  WALK(RankRestControllerApi, GetTeamRankInfo, Both, "GET /v1/team/rank/{teamId}")
}

}  // namespace Zorbel::BGameApi
