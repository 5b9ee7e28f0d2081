/*
 * Declares the records and HTTP operations for tournaments between teams: finding event dates,
 * joining and leaving, submitting scores, and listing and claiming rewards. A record's fields
 * method pairs JSON names with members, so a member that is added or renamed has to be followed
 * there. The enums have texts of their own, which membersOf lists in the order of the enumerators.
 * An OPERATION line ties a C++ signature to a verb and a URL, and its bindings stand in the order
 * of the arguments.
 */
#pragma once

#include "zorbel/services/game/service.h"

/// Tournaments between teams, and their rewards.
namespace Zorbel::BGameApi {

namespace Model {

struct DateRange : Record<DateRange> {
  DateTime StartDate, EndDate;
  int64_t RemainingTime = 0;
  DateTime CurrentUtcTime;
  template <class F>
  void fields(F& f) {
    f("startDate", StartDate), f("endDate", EndDate), f("remainingTime", RemainingTime);
    f("currentUtcTime", CurrentUtcTime);
  }
};

struct EventDates : Record<EventDates> {
  using DayOfWeekEnum = Zorbel::DayOfWeekEnum;
  DayOfWeekEnum DayOfWeek{};
  // The type is written with Model:: because the member has the same name and hides it inside this
  // struct. The range can be null, so test it before reading its dates.
  Nullable<Model::DateRange> DateRange;
  template <class F>
  void fields(F& f) {
    f("dayOfWeek", DayOfWeek), f("dateRange", DateRange);
  }
};

struct Tournament : Record<Tournament> {
  enum class TypeEnum { BATTLE, TREASURE };
  friend Members membersOf(TypeEnum) { return {{"BATTLE", "TREASURE"}}; }
  using RegionEnum = Zorbel::RegionEnum;
  enum class StatusEnum { ACTIVE, FINISHED };
  friend Members membersOf(StatusEnum) { return {{"ACTIVE", "FINISHED"}}; }
  enum class LevelEnum { NORMAL, HARD, SUPERHARD };
  // Texts belong to enumerators by position: SUPERHARD is 2 and takes the third text,
  // "SUPER_HARD". A level put into the middle of one list needs the same place in the other, or
  // the levels after it get the wrong texts.
  friend Members membersOf(LevelEnum) { return {{"NORMAL", "HARD", "SUPER_HARD"}}; }
  using EventDaysEnum = Zorbel::EventDaysEnum;
  enum class InitStrategyEnum { IMMEDIATELY, ONTIME };
  friend Members membersOf(InitStrategyEnum) { return {{"IMMEDIATELY", "ON_TIME"}}; }
  enum class MatchTypeEnum { TIMEBASED, TEAMBASED };
  friend Members membersOf(MatchTypeEnum) { return {{"TIME_BASED", "TEAM_BASED"}}; }
  enum class ScoreSubmissionTypeEnum { INCREMENT };
  friend Members membersOf(ScoreSubmissionTypeEnum) { return {{"INCREMENT"}}; }

  Uuid Id;
  DateTime CreatedAt, UpdatedAt;
  Uuid GameId;
  Text Name;
  int GroupThreshold = 0;
  Text Description;
  // The braces give the first enumerator, so a record that nobody has filled in reads as a BATTLE,
  // and likewise as ACTIVE and NORMAL further down.
  TypeEnum Type{};
  RegionEnum Region{};
  Nullable<Model::DateRange> DateRange;
  StatusEnum Status{};
  int MinMemberLevel = 0;
  LevelEnum Level{};
  int MinMemberCount = 0;
  List<int> TreasureMilestones;
  // These days count from 1, while EventDates::DayOfWeek counts from 0: TUESDAY is 2 here and 1
  // there. Convert with that offset, since a plain cast lands on the wrong day.
  List<EventDaysEnum> EventDays;
  int EventDuration = 0;
  InitStrategyEnum InitStrategy{};
  MatchTypeEnum MatchType{};
  ScoreSubmissionTypeEnum ScoreSubmissionType{};
  int TopTeamCount = 0, TopContributorCount = 0;
  template <class F>
  void fields(F& f) {
    f("id", Id, Optional), f("createdAt", CreatedAt), f("updatedAt", UpdatedAt), f("gameId", GameId), f("name", Name);
    f("groupThreshold", GroupThreshold), f("description", Description), f("type", Type), f("region", Region);
    f("dateRange", DateRange), f("status", Status), f("minMemberLevel", MinMemberLevel), f("level", Level);
    f("minMemberCount", MinMemberCount), f("treasureMilestones", TreasureMilestones), f("eventDays", EventDays);
    f("eventDuration", EventDuration), f("initStrategy", InitStrategy), f("matchType", MatchType);
    f("scoreSubmissionType", ScoreSubmissionType), f("topTeamCount", TopTeamCount);
    f("topContributorCount", TopContributorCount);
  }
};

struct TournamentReward : Record<TournamentReward> {
  enum class RewardTypeEnum {
    BATTLENORMALTEAMREWARD,
    BATTLEHARDTEAMREWARD,
    BATTLESUPERHARDTEAMREWARD,
    BATTLENORMALTOPCONTRIBUTOR,
    BATTLEHARDTOPCONTRIBUTOR,
    BATTLESUPERHARDTOPCONTRIBUTOR,
    TREASUREMILESTONE1,
    TREASUREMILESTONE2,
    TREASUREMILESTONE3,
    TREASUREEXTRACONTRIBUTION
  };
  // Ten texts for ten enumerators, in the same order. TREASUREMILESTONE1, for instance, is 6 and
  // takes the seventh text, "TREASURE_MILESTONE_1".
  friend Members membersOf(RewardTypeEnum) {
    return {{"BATTLE_NORMAL_TEAM_REWARD", "BATTLE_HARD_TEAM_REWARD", "BATTLE_SUPER_HARD_TEAM_REWARD",
             "BATTLE_NORMAL_TOP_CONTRIBUTOR", "BATTLE_HARD_TOP_CONTRIBUTOR", "BATTLE_SUPER_HARD_TOP_CONTRIBUTOR",
             "TREASURE_MILESTONE_1", "TREASURE_MILESTONE_2", "TREASURE_MILESTONE_3", "TREASURE_EXTRA_CONTRIBUTION"}};
  }
  Uuid RewardId, TournamentId, TeamId, MatchId;
  RewardTypeEnum RewardType{};
  template <class F>
  void fields(F& f) {
    f("rewardId", RewardId), f("tournamentId", TournamentId), f("teamId", TeamId), f("matchId", MatchId);
    f("rewardType", RewardType);
  }
};

}  // namespace Model

namespace Api {

struct TournamentRestControllerApi : Base {
  using Base::Base;
  OPERATION(ActiveEvent, Model::EventDates(Uuid), "GET /v1/team/tournaments/active-event/{tournamentId}",
            {path("tournamentId")});
  // Both arguments are Uuids, so the compiler accepts them swapped. The tournament comes first and
  // the team second, here and in LeaveTournament.
  OPERATION(JoinTournament, void(Uuid, Uuid), "GET /v1/team/tournaments/join/{tournamentId}/{teamId}",
            {path("tournamentId"), path("teamId")});
  OPERATION(LeaveTournament, void(Uuid, Uuid), "GET /v1/team/tournaments/leave/{tournamentId}/{teamId}",
            {path("tournamentId"), path("teamId")});
  OPERATION(NextEvent, Model::EventDates(Uuid), "GET /v1/team/tournaments/next-event/{tournamentId}",
            {path("tournamentId")});
  OPERATION(PreviousEvent, Model::EventDates(Uuid), "GET /v1/team/tournaments/previous-event/{tournamentId}",
            {path("tournamentId")});
  // The score travels in the query although this is a POST. The second id names a member, not a
  // team as in JoinTournament.
  OPERATION(SubmitScore, void(Uuid, Uuid, int64_t), "POST /v1/team/tournaments/submit-score/{tournamentId}/{memberId}",
            {path("tournamentId"), path("memberId"), query("score")});
  OPERATION(Tournaments, List<Model::Tournament>(), "GET /v1/team/tournaments");
  OPERATION(TournamentsOfTeam, List<Model::Tournament>(Uuid),
            "GET /v1/team/tournaments/team-active-tournaments/{teamId}", {path("teamId")});
};

struct RewardRestControllerApi : Base {
  using Base::Base;
  // Takes the RewardId of a TournamentReward, not its TournamentId or MatchId, which have the same
  // type.
  OPERATION(ClaimReward, void(Uuid), "POST /v1/team/tournaments/rewards/claim/{rewardId}", {path("rewardId")});
  OPERATION(GetEligibleRewardsForCurrentMember, List<Model::TournamentReward>(), "GET /v1/team/tournaments/rewards");
};

}  // namespace Api

}  // namespace Zorbel::BGameApi
