/*
 * Checks the tournament service's operations against the request that each should send. Every row
 * calls one operation in four forms through a client of its own, and the server answers with a
 * sample value, so no tournament has to be running and the rows can stand in any order.
 */
#include "backend/apis/tournament.h"

#include "backend/operations_world.h"

namespace Zorbel::BTournamentApi {

TEST_F(OperationsTest, SoloTournaments) {
  // The region list must go out without any key, although the client has them all. Joining and
  // leaving are GET requests too, so no Content-Length is expected for them; SubmitScore is the
  // only POST here, with its first two arguments in the query.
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

}  // namespace Zorbel::BTournamentApi
