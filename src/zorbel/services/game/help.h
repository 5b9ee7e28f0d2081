#pragma once

#include "zorbel/services/game/service.h"

/// Members ask their team for help, and keep what they got.
namespace Zorbel::BGameApi {

namespace Model {

enum class HelpTypeEnum { LIFE, BOOST };
inline Members membersOf(HelpTypeEnum) { return {{"LIFE", "BOOST"}}; }

struct HelpRequestDto : Record<HelpRequestDto> {
  enum class StatusEnum { ACTIVE, COMPLETED, EXPIRED };
  friend Members membersOf(StatusEnum) { return {{"ACTIVE", "COMPLETED", "EXPIRED"}}; }
  using TypeEnum = HelpTypeEnum;
  Uuid Id, UserId;
  DateTime CreatedAt, CooldownAt;
  int Amount = 0, Received = 0;
  StatusEnum Status{};
  TypeEnum Type{};
  template <class F>
  void fields(F& f) {
    f("id", Id), f("userId", UserId), f("createdAt", CreatedAt), f("cooldownAt", CooldownAt), f("amount", Amount);
    f("received", Received), f("status", Status), f("type", Type);
  }
};

struct InventoryResponse : Record<InventoryResponse> {
  using TypeEnum = HelpTypeEnum;
  enum class StatusEnum { AVAILABLE, USED };
  friend Members membersOf(StatusEnum) { return {{"AVAILABLE", "USED"}}; }
  Uuid Id;
  DateTime CreatedAt;
  Uuid UserId, TeamId, GameId;
  TypeEnum Type{};
  StatusEnum Status{};
  template <class F>
  void fields(F& f) {
    f("id", Id), f("createdAt", CreatedAt), f("userId", UserId), f("teamId", TeamId), f("gameId", GameId);
    f("type", Type), f("status", Status);
  }
};

}  // namespace Model

namespace Api {

struct HelpRestControllerApi : Base {
  using Base::Base;
  OPERATION(CreateHelpRequest, void(int, Text), "POST /v1/team/help/request", {query("amount"), query("type")});
  OPERATION(GetAllActiveRequestsByTeam, List<Model::HelpRequestDto>(Uuid), "GET /v1/team/help/{teamId}/requests",
            {path("teamId")});
  OPERATION(GetWeeklyHelpResponseCount, int(Uuid, Nullable<Uuid>), "GET /v1/team/help/{teamId}/count",
            {path("teamId"), query("userId", Optional)});
  OPERATION(ResponseToRequest, void(Uuid), "POST /v1/team/help/{requestId}/response", {path("requestId")});
};

struct HelpInventoryRestControllerApi : Base {
  using Base::Base;
  OPERATION(GetUserActiveInventoryList, List<Model::InventoryResponse>(), "GET /v1/team/help/inventory/list");
  OPERATION(UseInventory, void(Uuid), "POST /v1/team/help/inventory/{inventoryId}/use", {path("inventoryId")});
};

}  // namespace Api

}  // namespace Zorbel::BGameApi
