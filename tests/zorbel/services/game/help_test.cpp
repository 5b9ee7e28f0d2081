/*
 * Checks the requests by which team members ask for help, answer, and use what they received. The
 * weekly count takes a team's id and an optional user's id, which the walk fills with different
 * values, so a swap would show.
 */
#include "zorbel/services/game/help.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BGameApi {

TEST_F(OperationsTest, Help) {
  WALK(HelpRestControllerApi, CreateHelpRequest, Both, "POST /v1/team/help/request ?amount,type")
  WALK(HelpRestControllerApi, GetAllActiveRequestsByTeam, Both, "GET /v1/team/help/{teamId}/requests")
  WALK(HelpRestControllerApi, GetWeeklyHelpResponseCount, Both, "GET /v1/team/help/{teamId}/count ?userId*")
  WALK(HelpRestControllerApi, ResponseToRequest, Both, "POST /v1/team/help/{requestId}/response")
  WALK(HelpInventoryRestControllerApi, GetUserActiveInventoryList, Both, "GET /v1/team/help/inventory/list")
  WALK(HelpInventoryRestControllerApi, UseInventory, Both, "POST /v1/team/help/inventory/{inventoryId}/use")
}

}  // namespace Zorbel::BGameApi
