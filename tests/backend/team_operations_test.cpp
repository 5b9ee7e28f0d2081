/*
 * Checks the operations of the game service, from event log and wallet to teams, help and chat.
 * Each row is one operation: the macro makes a fresh client for it, calls it in four forms and
 * compares the raw requests with the one that the row describes. The replies are made from sample
 * values, so no team, room or wallet has to exist, and a row does not depend on what an earlier
 * one created.
 */
#include "backend/apis/game/chat.h"
#include "backend/apis/game/help.h"
#include "backend/apis/game/sessions.h"
#include "backend/apis/game/teams.h"
#include "backend/apis/game/wallet.h"
#include "backend/operations_world.h"

namespace Zorbel {

namespace BGameApi {
// A mismatch does not stop the test: it is reported with the controller and method of its row, and
// the rows after it still run. Clients and `service` are looked up in this namespace.
TEST_F(OperationsTest, TeamsAndTheirTalk) {
  // Arguments go to the braces first, then to the query names, then to the body. For HandleRequest
  // the first fills `{requestId}` and the second becomes `?status=`. A starred name such as
  // `region*` loses its star and is still expected in the query, because the walk passes a value
  // for every argument, also for those that may be left out. A mark such as `:s` vanishes together
  // with its braces.
  WALK(SessionRestControllerApi, Create1, Both, "POST /v1/eventlog/session")
  WALK(EventLogRestControllerApi, Create, Both, "POST /v1/eventlog ?sessionId")
  WALK(EventLogRestControllerApi, IndexAdEvent, Both, "POST /v1/eventlog/index")
  WALK(EventLogRestControllerApi, IndexEvent, Both, "POST /v1/eventlog/index/{indexName:s}")
  WALK(WalletRestControllerApi, DebugHeaders, Both, "GET /v1/wallet/debug")
  WALK(WalletRestControllerApi, DeleteValue, Both, "DELETE /v1/wallet/{key:s}")
  WALK(WalletRestControllerApi, GetData, Both, "GET /v1/wallet")
  WALK(WalletRestControllerApi, GetValue, Both, "GET /v1/wallet/{key:s}")
  WALK(WalletRestControllerApi, UpdateData, Both, "PUT /v1/wallet")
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
  WALK(HelpRestControllerApi, CreateHelpRequest, Both, "POST /v1/team/help/request ?amount,type")
  WALK(HelpRestControllerApi, GetAllActiveRequestsByTeam, Both, "GET /v1/team/help/{teamId}/requests")
  WALK(HelpRestControllerApi, GetWeeklyHelpResponseCount, Both, "GET /v1/team/help/{teamId}/count ?userId*")
  WALK(HelpRestControllerApi, ResponseToRequest, Both, "POST /v1/team/help/{requestId}/response")
  WALK(HelpInventoryRestControllerApi, GetUserActiveInventoryList, Both, "GET /v1/team/help/inventory/list")
  WALK(HelpInventoryRestControllerApi, UseInventory, Both, "POST /v1/team/help/inventory/{inventoryId}/use")
  WALK(RoomRestControllerApi, GetMembers, Both, "GET /v1/rooms/{roomId}/members")
  WALK(RoomRestControllerApi, GetRoom, Both, "GET /v1/rooms/{roomId}/room")
  WALK(MessageRestControllerApi, GetMessages, Both, "GET /v1/messages/{roomId}/get-messages")
  WALK(MessageRestControllerApi, SendMessage, Both, "POST /v1/messages/{roomId}/send")
}
}  // namespace BGameApi

}  // namespace Zorbel
