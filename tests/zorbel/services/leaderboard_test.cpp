/*
 * Checks the requests for leaderboards, rankings and scores, and separately the one operation
 * whose arguments come in another order than its address.
 */
#include "zorbel/services/leaderboard.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BLeaderboardApi {

// The walk fills both texts with the same "a/b ü" and so cannot notice a swap. Here "weekly" and
// "EU" differ, and each must land behind its own word in the address.
TEST_F(OperationsTest, APeriodIsGivenBeforeItsRegionAndStandsBehindItInTheAddress) {
  WireServer server;
  server.answer("[]");
  const Api::LeaderboardRestControllerApi api(server.address());
  EXPECT_TRUE(api.LeaderboardByPeriodAndRegion("weekly", "EU")->empty());
  EXPECT_TRUE(server.takeRequests().at(0).starts_with("GET /v1/leaderboards/region/EU/period/weekly HTTP"));
  try {
    // With both missing, the error names period, the first argument, although region comes first
    // in the address. FAIL() catches the case that nothing is thrown.
    api.LeaderboardByPeriodAndRegion(std::nullopt, std::nullopt);
    FAIL();
  } catch (const ApiException& error) {
    EXPECT_STREQ(error.what(),
                 "Missing required parameter 'period' when calling "
                 "LeaderboardRestControllerApi->LeaderboardByPeriodAndRegion");
  }
}

TEST_F(OperationsTest, Leaderboards) {
  WALK(LeaderboardRestControllerApi, AllLeaderboards, Both, "GET /v1/leaderboards")
  WALK(LeaderboardRestControllerApi, LeaderboardByPeriodAndRegion, Both,
       "GET /v1/leaderboards/region/{region}/period/{period}")
  WALK(LeaderboardRestControllerApi, LeaderboardsByPeriod, Both, "GET /v1/leaderboards/period/{period}")
  WALK(LeaderboardRestControllerApi, LeaderboardsByRegion, Both, "GET /v1/leaderboards/region/{region}")
  WALK(LeaderboardRestControllerApi, Regions, Both, "GET /v1/leaderboards/regions")
  WALK(RankingRestControllerApi, NeighborRankings, Both, "POST /v1/rankings/neighbors")
  WALK(RankingRestControllerApi, TopRankings, Both, "POST /v1/rankings/top")
  WALK(RankingRestControllerApi, UserNeighborRankings, Both, "POST /v1/rankings/user-neighbors")
  WALK(ScoreRestControllerApi, SubmitScore, Both, "POST /v1/scores ?region,value")
}

}  // namespace Zorbel::BLeaderboardApi
