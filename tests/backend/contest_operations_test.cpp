/*
 * Compares the requests of the solo tournaments, leaderboards and team tournaments with a written
 * line for each. Solo and team tournaments both have a TournamentRestControllerApi with many of
 * the same operation names, so the namespace around each test decides which one is meant.
 * Arguments fill the braces of the path from left to right and then the names of the query, so
 * their order in a line has to match the parameters of the operation.
 */
#include "backend/apis/game/rank.h"
#include "backend/apis/game/tournaments.h"
#include "backend/apis/leaderboard.h"
#include "backend/apis/tournament.h"
#include "backend/operations_world.h"

namespace Zorbel {

namespace BTournamentApi {
// Joining and leaving are GET requests here although they change something; only submitting a
// score is a POST, with player and score in the query instead of the path. The list of regions is
// the one call that goes out without keys.
TEST_F(OperationsTest, SoloTournaments) {
  WALK(RegionRestControllerApi, Regions, None, "GET /regions")
  WALK(TournamentRestControllerApi, ActiveEvent, Both, "GET /v1/tournaments/active-event/{tournament}")
  WALK(TournamentRestControllerApi, ActivePlayer, Both, "GET /v1/tournaments/active-player/{tournament}")
  WALK(TournamentRestControllerApi, EventInfo, Both, "GET /v1/tournaments/event-info/{tournament}")
  WALK(TournamentRestControllerApi, JoinTournament, Both, "GET /v1/tournaments/join/{tournament}")
  WALK(TournamentRestControllerApi, LastMatch, Both, "GET /v1/tournaments/last-match/{tournament}")
  WALK(TournamentRestControllerApi, LeaveTournament, Both, "GET /v1/tournaments/leave/{tournament}")
  WALK(TournamentRestControllerApi, Match, Both, "GET /v1/tournaments/match/{match}")
  WALK(TournamentRestControllerApi, Matches, Both, "GET /v1/tournaments/matches/{tournament}")
  WALK(TournamentRestControllerApi, NextEvent, Both, "GET /v1/tournaments/next-event/{tournament}")
  WALK(TournamentRestControllerApi, PreviousEvent, Both, "GET /v1/tournaments/previous-event/{tournament}")
  WALK(TournamentRestControllerApi, RanksOfMatch, Both, "GET /v1/tournaments/ranks/{match}")
  WALK(TournamentRestControllerApi, SubmitScore, Both, "POST /v1/tournaments/submit-score ?player,score")
  WALK(TournamentRestControllerApi, Tournaments, Both, "GET /v1/tournaments")
  WALK(TournamentRestControllerApi, TournamentsOfMine, Both, "GET /v1/tournaments/mine")
}
}  // namespace BTournamentApi

namespace BLeaderboardApi {
// The rankings are asked for by POST with nothing in the address, while the leaderboards are plain
// GET requests narrowed by their path. In the combined call the region comes before the period. A
// score travels in the query, not in the path.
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
}  // namespace BLeaderboardApi

namespace BGameApi {
// Unlike the solo calls, joining and leaving name the team after the tournament, and a score puts
// tournament and member in the path, leaving only the score itself for the query. Claims are POST
// requests that name the team or the reward in the path.
TEST_F(OperationsTest, TeamTournaments) {
  WALK(TournamentRestControllerApi, ActiveEvent, Both, "GET /v1/team/tournaments/active-event/{tournamentId}")
  WALK(TournamentRestControllerApi, JoinTournament, Both, "GET /v1/team/tournaments/join/{tournamentId}/{teamId}")
  WALK(TournamentRestControllerApi, LeaveTournament, Both, "GET /v1/team/tournaments/leave/{tournamentId}/{teamId}")
  WALK(TournamentRestControllerApi, NextEvent, Both, "GET /v1/team/tournaments/next-event/{tournamentId}")
  WALK(TournamentRestControllerApi, PreviousEvent, Both, "GET /v1/team/tournaments/previous-event/{tournamentId}")
  WALK(TournamentRestControllerApi, SubmitScore, Both,
       "POST /v1/team/tournaments/submit-score/{tournamentId}/{memberId} ?score")
  WALK(TournamentRestControllerApi, Tournaments, Both, "GET /v1/team/tournaments")
  WALK(TournamentRestControllerApi, TournamentsOfTeam, Both,
       "GET /v1/team/tournaments/team-active-tournaments/{teamId}")
  WALK(RankRestControllerApi, ClaimReward1, Both, "POST /v1/team/rank/{teamId}/claim")
  WALK(RankRestControllerApi, GetTeamRankInfo, Both, "GET /v1/team/rank/{teamId}")
  WALK(RewardRestControllerApi, ClaimReward, Both, "POST /v1/team/tournaments/rewards/claim/{rewardId}")
  WALK(RewardRestControllerApi, GetEligibleRewardsForCurrentMember, Both, "GET /v1/team/tournaments/rewards")
}
}  // namespace BGameApi

}  // namespace Zorbel
