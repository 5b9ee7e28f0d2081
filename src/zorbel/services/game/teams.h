#pragma once

#include "zorbel/services/game/service.h"

/// Teams, who belongs to them, and who would like to.
namespace Zorbel::BGameApi {

namespace Model {

enum class TeamTypeEnum { PUBLIC, PRIVATE };
inline Members membersOf(TeamTypeEnum) { return {{"PUBLIC", "PRIVATE"}}; }

struct TeamCreateRequest : Record<TeamCreateRequest> {
  using TypeEnum = TeamTypeEnum;
  using RegionEnum = Zorbel::RegionEnum;
  Text Name, Description, AvatarUrl;
  TypeEnum Type{};
  int RequiredLevel = 0;
  Nullable<RegionEnum> Region;
  template <class F>
  void fields(F& f) {
    f("name", Name), f("description", Description), f("avatarUrl", AvatarUrl), f("type", Type);
    f("requiredLevel", RequiredLevel), f("region", Region, Optional);
  }
};

struct TeamUpdateRequest : Record<TeamUpdateRequest> {
  using TypeEnum = TeamTypeEnum;
  Text Description;
  Nullable<TypeEnum> Type;
  int RequiredLevel = 0;
  template <class F>
  void fields(F& f) {
    f("description", Description), f("type", Type, Optional), f("requiredLevel", RequiredLevel, Optional);
  }
};

struct TeamResponse : Record<TeamResponse> {
  using TypeEnum = TeamTypeEnum;
  using RegionEnum = Zorbel::RegionEnum;
  Uuid Id;
  Text Name, Code, Description, AvatarUrl;
  int TotalScore = 0, RequiredLevel = 0, MemberCount = 0;
  Uuid OwnerUserId;
  TypeEnum Type{};
  RegionEnum Region{};
  Uuid RoomId;
  template <class F>
  void fields(F& f) {
    f("id", Id, Optional), f("name", Name), f("code", Code), f("description", Description), f("avatarUrl", AvatarUrl);
    f("totalScore", TotalScore), f("requiredLevel", RequiredLevel), f("memberCount", MemberCount);
    f("ownerUserId", OwnerUserId), f("type", Type), f("region", Region), f("roomId", RoomId);
  }
};

struct MemberResponse : Record<MemberResponse> {
  enum class RoleEnum { LEADER, COLEADER, MEMBER };
  friend Members membersOf(RoleEnum) { return {{"LEADER", "CO_LEADER", "MEMBER"}}; }
  Uuid MemberId, UserId;
  Text UserName;
  RoleEnum Role{};
  int UserLevel = 0;
  template <class F>
  void fields(F& f) {
    f("memberId", MemberId), f("userId", UserId), f("userName", UserName), f("role", Role), f("userLevel", UserLevel);
  }
};

/// Somebody's wish to join a team, and what became of it.
struct ParticipationResponse : Record<ParticipationResponse> {
  enum class StatusEnum { PENDING, APPROVED, REJECTED, BANNED, LEFT, CANCELED };
  friend Members membersOf(StatusEnum) { return {{"PENDING", "APPROVED", "REJECTED", "BANNED", "LEFT", "CANCELED"}}; }
  Uuid Id, UserId;
  StatusEnum Status{};
  DateTime CreatedAt;
  template <class F>
  void fields(F& f) {
    f("id", Id, Optional), f("userId", UserId), f("status", Status), f("createdAt", CreatedAt);
  }
};

}  // namespace Model

namespace Api {

struct TeamRestControllerApi : Base {
  using Base::Base;
  OPERATION(CreateTeam, Model::TeamResponse(Model::TeamCreateRequest), "POST /v1/team/create",
            {body("teamCreateRequest")});
  OPERATION(GetRandomTeams, List<Model::TeamResponse>(int, Text), "GET /v1/team/random",
            {query("count"), query("region", Optional)});
  OPERATION(GetTeamInfo, Model::TeamResponse(Uuid), "GET /v1/team/{teamId}/info", {path("teamId")});
  OPERATION(GetTopTeams, List<Model::TeamResponse>(int, int, Text), "GET /v1/team/top",
            {query("page"), query("size"), query("region", Optional)});
  OPERATION(SearchTeams, List<Model::TeamResponse>(Text), "GET /v1/team/search", {query("query")});
  OPERATION(UpdateTeam, Model::TeamResponse(Uuid, Model::TeamUpdateRequest), "PUT /v1/team/{teamId}/update",
            {path("teamId"), body("teamUpdateRequest")});
};

struct MemberRestControllerApi : Base {
  using Base::Base;
  OPERATION(ChangeRole, void(Uuid, Text), "POST /v1/team/members/{memberId}/role", {path("memberId"), query("role")});
  OPERATION(GetMemberList, List<Model::MemberResponse>(Uuid), "GET /v1/team/members/{teamId}/list", {path("teamId")});
};

struct ParticipationRestControllerApi : Base {
  using Base::Base;
  OPERATION(CreateRequest, Model::ParticipationResponse(Uuid), "POST /v1/team/participation/{teamId}/join",
            {path("teamId")});
  OPERATION(GetPendingRequests, List<Model::ParticipationResponse>(Uuid),
            "GET /v1/team/participation/{teamId}/requests", {path("teamId")});
  OPERATION(HandleRequest, Model::ParticipationResponse(Uuid, Text), "POST /v1/team/participation/{requestId}/handle",
            {path("requestId"), query("status")});
  OPERATION(KickMember, void(Uuid, Text), "POST /v1/team/participation/kick", {query("memberId"), query("reason")});
  OPERATION(LeaveTeam, void(), "POST /v1/team/participation/leave");
};

}  // namespace Api

}  // namespace Zorbel::BGameApi
