/*
 * Covers tournaments of single players, from finding an event through joining and scoring to
 * reading the ranks of a match. The records nest: a Player holds a User and a Match, a Rank holds
 * a User, and events, matches and tournaments carry a DateRange, in each case nullable. Most
 * operations take a tournament's id, but a few take that of a match or a player, and the type is
 * Uuid throughout, so only the binding's name tells which is meant.
 */
#pragma once

#include "zorbel/services/shared.h"

/// Tournaments of single players: their events, matches, ranks and scores.
namespace Zorbel::BTournamentApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BTournamentApi", "88.0.0", &ServiceAddresses::tournament, DevelopmentPort};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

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

struct Event : Record<Event> {
  using DayOfWeekEnum = Zorbel::DayOfWeekEnum;
  DayOfWeekEnum DayOfWeek{};
  Nullable<Model::DateRange> DateRange;
  template <class F>
  void fields(F& f) {
    f("dayOfWeek", DayOfWeek), f("dateRange", DateRange);
  }
};

struct EventInfo : Record<EventInfo> {
  bool Active = false;
  // Can be null apart from what Active says, so test this field itself before reading the event.
  Nullable<Event> EventData;
  template <class F>
  void fields(F& f) {
    f("active", Active), f("eventData", EventData);
  }
};

struct Match : Record<Match> {
  // The order gives the values 0, 1 and 2, and an unfilled Match reads as PENDING.
  enum class StatusEnum { PENDING, STARTED, FINISHED };
  friend Members membersOf(StatusEnum) { return {{"PENDING", "STARTED", "FINISHED"}}; }
  Uuid Id;
  Text Name;
  StatusEnum Status{};
  Nullable<Model::DateRange> DateRange;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("name", Name), f("status", Status), f("dateRange", DateRange);
  }
};

struct Profile : Record<Profile> {
  Text DisplayName, AvatarIconUrl;
  template <class F>
  void fields(F& f) {
    f("displayName", DisplayName), f("avatarIconUrl", AvatarIconUrl);
  }
};

struct User : Record<User> {
  using PlatformEnum = Zorbel::PlatformEnum;
  using RegionEnum = Zorbel::RegionEnum;
  Uuid Id;
  Text Username, DeviceId, VendorAdId;
  // Nullable and Optional, unlike Region below, so a user without a platform can be told from one
  // on IOS, which has the value 0. An unset Region just reads as AE.
  Nullable<PlatformEnum> Platform;
  RegionEnum Region{};
  Text Game;
  Nullable<Model::Profile> Profile;
  Data GameData;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("username", Username), f("deviceId", DeviceId), f("vendorAdId", VendorAdId);
    f("platform", Platform, Optional), f("region", Region), f("game", Game), f("profile", Profile);
    f("gameData", GameData);
  }
};

/// A user's entry in a match.
struct Player : Record<Player> {
  enum class StatusEnum { ACTIVE, LEFT };
  friend Members membersOf(StatusEnum) { return {{"ACTIVE", "LEFT"}}; }
  Uuid Id;
  int64_t Score = 0;
  // Model:: is needed on this line and the next, since both members have the names of their types.
  // Test them for null before following them to a profile or a date range.
  Nullable<Model::User> User;
  Nullable<Model::Match> Match;
  StatusEnum Status{};
  template <class F>
  void fields(F& f) {
    f("id", Id), f("score", Score), f("user", User), f("match", Match), f("status", Status);
  }
};

struct Rank : Record<Rank> {
  int VarRank = 0;
  int64_t Score = 0;
  DateTime CreatedAt, UpdatedAt;
  Nullable<Model::User> User;
  template <class F>
  void fields(F& f) {
    // The key is "rank" and the member VarRank, so the member's name is passed along as well.
    // Required is spelled out only to reach that fourth argument.
    f("rank", VarRank, Required, "VarRank"), f("score", Score), f("createdAt", CreatedAt), f("updatedAt", UpdatedAt);
    f("user", User);
  }
};

struct Tournament : Record<Tournament> {
  using EventDaysEnum = Zorbel::EventDaysEnum;
  using RegionEnum = Zorbel::RegionEnum;
  // Not the same numbers as the enum of this name for team tournaments: TIMEBASED is 1 here and 0
  // there, TEAMBASED 4 here and 1 there. Go through the texts to convert, never through a cast.
  enum class MatchTypeEnum { SCORETHRESHOLD, TIMEBASED, ELIMINATION, FIRSTTOSCORE, TEAMBASED };
  friend Members membersOf(MatchTypeEnum) {
    return {{"SCORE_THRESHOLD", "TIME_BASED", "ELIMINATION", "FIRST_TO_SCORE", "TEAM_BASED"}};
  }
  enum class ScoreSubmissionTypeEnum { INCREMENT, REPLACE, TEAMBASED };
  friend Members membersOf(ScoreSubmissionTypeEnum) { return {{"INCREMENT", "REPLACE", "TEAM_BASED"}}; }
  Uuid Id;
  Text Name;
  // Counts from 1, while Event::DayOfWeek counts from 0. To find out whether an event's day is in
  // this list, add 1 first: WEDNESDAY is 2 in the event and 3 here.
  List<EventDaysEnum> EventDays;
  int EventDuration = 0, MatchDuration = 0;
  RegionEnum Region{};
  Nullable<Model::DateRange> DateRange;
  MatchTypeEnum MatchType{};
  ScoreSubmissionTypeEnum ScoreSubmissionType{};
  template <class F>
  void fields(F& f) {
    f("id", Id), f("name", Name), f("eventDays", EventDays), f("eventDuration", EventDuration);
    f("matchDuration", MatchDuration), f("region", Region), f("dateRange", DateRange), f("matchType", MatchType);
    f("scoreSubmissionType", ScoreSubmissionType);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct RegionRestControllerApi : Base {
  using Base::Base;
  // Differs from the operations below in two ways: the path has no /v1, and Keys::None is passed
  // where they keep the default.
  OPERATION(Regions, List<std::string>(), "GET /regions", {}, Keys::None);
};

struct TournamentRestControllerApi : Base {
  using Base::Base;
  OPERATION(ActiveEvent, Model::Event(Uuid), "GET /v1/tournaments/active-event/{tournament}", {path("tournament")});
  OPERATION(ActivePlayer, Model::Player(Uuid), "GET /v1/tournaments/active-player/{tournament}", {path("tournament")});
  OPERATION(EventInfo, Model::EventInfo(Uuid), "GET /v1/tournaments/event-info/{tournament}", {path("tournament")});
  // Returns the Player that the join yields, where the operation of the same name for team
  // tournaments returns nothing.
  OPERATION(JoinTournament, Model::Player(Uuid), "GET /v1/tournaments/join/{tournament}", {path("tournament")});
  OPERATION(LastMatch, Model::Match(Uuid), "GET /v1/tournaments/last-match/{tournament}", {path("tournament")});
  OPERATION(LeaveTournament, void(Uuid), "GET /v1/tournaments/leave/{tournament}", {path("tournament")});
  // Takes the id of a match, as RanksOfMatch does. LastMatch and Matches take the tournament's id
  // and are ways to get at a match.
  OPERATION(Match, Model::Match(Uuid), "GET /v1/tournaments/match/{match}", {path("match")});
  OPERATION(Matches, List<Model::Match>(Uuid), "GET /v1/tournaments/matches/{tournament}", {path("tournament")});
  OPERATION(NextEvent, Model::Event(Uuid), "GET /v1/tournaments/next-event/{tournament}", {path("tournament")});
  OPERATION(PreviousEvent, Model::Event(Uuid), "GET /v1/tournaments/previous-event/{tournament}", {path("tournament")});
  OPERATION(RanksOfMatch, List<Model::Rank>(Uuid), "GET /v1/tournaments/ranks/{match}", {path("match")});
  // The first id is the player's, not the tournament's or the user's. Both values go into the
  // query, and the updated entry comes back as a Player.
  OPERATION(SubmitScore, Model::Player(Uuid, int64_t), "POST /v1/tournaments/submit-score",
            {query("player"), query("score")});
  OPERATION(Tournaments, List<Model::Tournament>(), "GET /v1/tournaments");
  OPERATION(TournamentsOfMine, List<Model::Tournament>(), "GET /v1/tournaments/mine");
};

}  // namespace Api

}  // namespace Zorbel::BTournamentApi
