#include "zorbel/services/tournament.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BTournamentApi {

TEST(TournamentRecords, HaveTheirOwnNamesAndNumbers) {
  using Model::Tournament;
  const Tournament cup{.Name = "Cup",
                       .EventDays = {{EventDaysEnum::MONDAY, EventDaysEnum::SUNDAY}},
                       .Region = RegionEnum::WORLDWIDE,
                       .MatchType = Tournament::MatchTypeEnum::FIRSTTOSCORE,
                       .ScoreSubmissionType = Tournament::ScoreSubmissionTypeEnum::TEAMBASED};
  EXPECT_EQ(writeJson(viewOf(cup), false),
            R"({"region":"WORLD_WIDE","matchType":"FIRST_TO_SCORE","scoreSubmissionType":"TEAM_BASED",)"
            R"("id":"00000000-0000-0000-0000-000000000000","name":"Cup","eventDays":["MONDAY","SUNDAY"],)"
            R"("eventDuration":0,"matchDuration":0,"dateRange":null})");

  const Model::Rank third{.VarRank = 3};
  EXPECT_TRUE(writeJson(viewOf(third), false).starts_with(R"({"rank":3,"score":0,)"));
  EXPECT_TRUE(third.ToString().starts_with("class Rank {\n  VarRank: 3\n"));
}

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

}  // namespace Zorbel::BTournamentApi
