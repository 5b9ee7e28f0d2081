#pragma once

#include "zorbel/services/game/service.h"

/// Values that the service keeps for whoever the request's keys name.
namespace Zorbel::BGameApi {

namespace Model {

struct Wallet : Record<Wallet> {
  Zorbel::Data Data;
  template <class F>
  void fields(F& f) {
    f("data", Data);
  }
};

}  // namespace Model

namespace Api {

struct WalletRestControllerApi : Base {
  using Base::Base;
  OPERATION(DebugHeaders, Map<std::string>(), "GET /v1/wallet/debug");
  OPERATION(DeleteValue, Model::Wallet(Text), "DELETE /v1/wallet/{key}", {path("key")});
  OPERATION(GetData, Data(), "GET /v1/wallet");
  OPERATION(GetValue, Json(Text), "GET /v1/wallet/{key}", {path("key")});
  OPERATION(UpdateData, Model::Wallet(Data), "PUT /v1/wallet", {body("requestBody")});
};

}  // namespace Api

}  // namespace Zorbel::BGameApi
