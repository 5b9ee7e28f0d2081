/*
 * Checks the requests of team tournaments and their rewards. Joining and leaving are GET requests
 * although they act on a team, while submitting a score and claiming a reward are POST.
 */
#include "zorbel/services/game/tournaments.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BGameApi {

TEST_F(OperationsTest, TeamTournaments) {
  // Where one address holds two values of type Uuid, fill gives them different first bytes, so
  // exchanging them would break the comparison.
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
  WALK(RewardRestControllerApi, ClaimReward, Both, "POST /v1/team/tournaments/rewards/claim/{rewardId}")
  WALK(RewardRestControllerApi, GetEligibleRewardsForCurrentMember, Both, "GET /v1/team/tournaments/rewards")
}

}  // namespace Zorbel::BGameApi
