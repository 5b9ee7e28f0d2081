/*
 * Checks the requests for teams, their members, and joining or leaving them.
 */
#include "zorbel/services/game/teams.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BGameApi {

TEST_F(OperationsTest, Teams) {
  // The names behind the question mark must keep the order in which the arguments are taken, since
  // each name uses up the next one: page, size, then region for GetTopTeams. An argument left over
  // after the braces and names is expected as the body, so these texts need no mark for it.
  WALK(TeamRestControllerApi, CreateTeam, Both, "POST /v1/team/create")
  WALK(TeamRestControllerApi, GetRandomTeams, Both, "GET /v1/team/random ?count,region*")
  WALK(TeamRestControllerApi, GetTeamInfo, Both, "GET /v1/team/{teamId}/info")
  WALK(TeamRestControllerApi, GetTopTeams, Both, "GET /v1/team/top ?page,size,region*")
  WALK(TeamRestControllerApi, SearchTeams, Both, "GET /v1/team/search ?query")
  WALK(TeamRestControllerApi, UpdateTeam, Both, "PUT /v1/team/{teamId}/update")
  WALK(MemberRestControllerApi, ChangeRole, Both, "POST /v1/team/members/{memberId}/role ?role")
  WALK(MemberRestControllerApi, GetMemberList, Both, "GET /v1/team/members/{teamId}/list")
  WALK(ParticipationRestControllerApi, CreateRequest, Both, "POST /v1/team/participation/{teamId}/join")
  WALK(ParticipationRestControllerApi, GetPendingRequests, Both, "GET /v1/team/participation/{teamId}/requests")
  WALK(ParticipationRestControllerApi, HandleRequest, Both, "POST /v1/team/participation/{requestId}/handle ?status")
  WALK(ParticipationRestControllerApi, KickMember, Both, "POST /v1/team/participation/kick ?memberId,reason")
  WALK(ParticipationRestControllerApi, LeaveTeam, Both, "POST /v1/team/participation/leave")
}

}  // namespace Zorbel::BGameApi
