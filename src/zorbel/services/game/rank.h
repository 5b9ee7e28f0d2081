#pragma once

#include "zorbel/services/game/service.h"

/// What a team reached this week and the last one, and its reward.
namespace Zorbel::BGameApi {

namespace Model {

struct GoalSnapshot : Record<GoalSnapshot> {
  enum class TypeEnum { WEEKLYMEMBERCOUNT, WEEKLYHELPS, WEEKLYLEVELS, WEEKLYTEAMADVENTURE, WEEKLYBATTLETOPRANK };
  friend Members membersOf(TypeEnum) {
    return {
        {"WEEKLY_MEMBER_COUNT", "WEEKLY_HELPS", "WEEKLY_LEVELS", "WEEKLY_TEAM_ADVENTURE", "WEEKLY_BATTLE_TOP_RANK"}};
  }
  TypeEnum Type{};
  int TargetValue = 0, CurrentValue = 0;
  bool IsCompleted = false;
  int RewardCoins = 0, Order = 0;
  template <class F>
  void fields(F& f) {
    f("type", Type), f("targetValue", TargetValue), f("currentValue", CurrentValue), f("isCompleted", IsCompleted);
    f("rewardCoins", RewardCoins), f("order", Order);
  }
};

struct RankStatsDTO : Record<RankStatsDTO> {
  Text WeekKey;
  int TotalStars = 0;
  List<GoalSnapshot> Goals;
  template <class F>
  void fields(F& f) {
    f("weekKey", WeekKey), f("totalStars", TotalStars), f("goals", Goals);
  }
};

struct TeamRankInfoDTO : Record<TeamRankInfoDTO> {
  Nullable<RankStatsDTO> CurrentWeek, LastWeek;
  bool CanClaimLastWeek = false;
  template <class F>
  void fields(F& f) {
    f("currentWeek", CurrentWeek), f("lastWeek", LastWeek, Optional), f("canClaimLastWeek", CanClaimLastWeek);
  }
};

struct RankClaimResult : Record<RankClaimResult> {
  int TotalCoins = 0;
  bool Success = false;
  template <class F>
  void fields(F& f) {
    f("totalCoins", TotalCoins), f("success", Success);
  }
};

}  // namespace Model

namespace Api {

struct RankRestControllerApi : Base {
  using Base::Base;
  OPERATION(ClaimReward1, Model::RankClaimResult(Uuid), "POST /v1/team/rank/{teamId}/claim", {path("teamId")});
  OPERATION(GetTeamRankInfo, Model::TeamRankInfoDTO(Uuid), "GET /v1/team/rank/{teamId}", {path("teamId")});
};

}  // namespace Api

}  // namespace Zorbel::BGameApi
