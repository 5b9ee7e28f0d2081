#pragma once

#include "zorbel/services/game/service.h"

/// Rooms, who is in them, and what they say.
namespace Zorbel::BGameApi {

namespace Model {

enum class RoomTypeEnum { PRIVATE, GROUP };
inline Members membersOf(RoomTypeEnum) { return {{"PRIVATE", "GROUP"}}; }
enum class MessageTypeEnum { TEXT, SYSTEM, ACTION, ADMINACTION };
inline Members membersOf(MessageTypeEnum) { return {{"TEXT", "SYSTEM", "ACTION", "ADMIN_ACTION"}}; }

struct RoomDto : Record<RoomDto> {
  using TypeEnum = RoomTypeEnum;
  Uuid Id;
  Text Name, PhotoUrl;
  TypeEnum Type{};
  DateTime CreatedAt;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("name", Name), f("photoUrl", PhotoUrl), f("type", Type), f("createdAt", CreatedAt);
  }
};

struct RoomMemberDto : Record<RoomMemberDto> {
  enum class RoleEnum { ADMIN, MEMBER };
  friend Members membersOf(RoleEnum) { return {{"ADMIN", "MEMBER"}}; }
  Uuid UserId;
  RoleEnum Role{};
  DateTime JoinedAt;
  template <class F>
  void fields(F& f) {
    f("userId", UserId), f("role", Role), f("joinedAt", JoinedAt);
  }
};

struct MessageDto : Record<MessageDto> {
  using TypeEnum = MessageTypeEnum;
  Uuid Id, SenderId;
  TypeEnum Type{};
  Text Content;
  DateTime CreatedAt;
  Zorbel::Data Data;
  template <class F>
  void fields(F& f) {
    f("id", Id), f("senderId", SenderId, Optional), f("type", Type), f("content", Content);
    f("createdAt", CreatedAt), f("data", Data, Optional);
  }
};

struct SendMessageRequest : Record<SendMessageRequest> {
  Text Content;
  template <class F>
  void fields(F& f) {
    f("content", Content);
  }
};

/// A room as a message tells it; `RoomDto` is what is asked for alone.
struct Room : Record<Room> {
  using TypeEnum = RoomTypeEnum;
  Uuid Id;
  DateTime CreatedAt;
  Uuid TenantId;
  TypeEnum Type{};
  Text Name, PhotoUrl;
  template <class F>
  void fields(F& f) {
    f("id", Id, Optional), f("createdAt", CreatedAt), f("tenantId", TenantId), f("type", Type), f("name", Name);
    f("photoUrl", PhotoUrl);
  }
};

/// What sending gives back; `MessageDto` is one of a room's list.
struct Message : Record<Message> {
  using TypeEnum = MessageTypeEnum;
  Uuid Id;
  DateTime CreatedAt;
  Nullable<Model::Room> Room;
  Uuid SenderId;
  Text Content;
  TypeEnum Type{};
  Zorbel::Data Data;
  template <class F>
  void fields(F& f) {
    f("id", Id, Optional), f("createdAt", CreatedAt), f("room", Room), f("senderId", SenderId, Optional);
    f("content", Content), f("type", Type), f("data", Data, Optional);
  }
};

}  // namespace Model

namespace Api {

struct RoomRestControllerApi : Base {
  using Base::Base;
  OPERATION(GetMembers, List<Model::RoomMemberDto>(Uuid), "GET /v1/rooms/{roomId}/members", {path("roomId")});
  OPERATION(GetRoom, Model::RoomDto(Uuid), "GET /v1/rooms/{roomId}/room", {path("roomId")});
};

struct MessageRestControllerApi : Base {
  using Base::Base;
  OPERATION(GetMessages, List<Model::MessageDto>(Uuid), "GET /v1/messages/{roomId}/get-messages", {path("roomId")});
  OPERATION(SendMessage, Model::Message(Uuid, Model::SendMessageRequest), "POST /v1/messages/{roomId}/send",
            {path("roomId"), body("sendMessageRequest")});
};

}  // namespace Api

}  // namespace Zorbel::BGameApi
