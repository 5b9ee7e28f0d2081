/*
 * Checks the requests of chat rooms and their messages; each address holds the room's id, and only
 * sending is a POST.
 */
#include "zorbel/services/game/chat.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BGameApi {

TEST_F(OperationsTest, Chat) {
  WALK(RoomRestControllerApi, GetMembers, Both, "GET /v1/rooms/{roomId}/members")
  WALK(RoomRestControllerApi, GetRoom, Both, "GET /v1/rooms/{roomId}/room")
  WALK(MessageRestControllerApi, GetMessages, Both, "GET /v1/messages/{roomId}/get-messages")
  WALK(MessageRestControllerApi, SendMessage, Both, "POST /v1/messages/{roomId}/send")
}

}  // namespace Zorbel::BGameApi
