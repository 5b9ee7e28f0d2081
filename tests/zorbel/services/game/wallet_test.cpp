/*
 * Checks the wallet's requests: the whole data lives at /v1/wallet, single values one step below.
 * The key is filled with a text that holds a slash, which must arrive as %2F.
 */
#include "zorbel/services/game/wallet.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BGameApi {

TEST_F(OperationsTest, Wallet) {
  WALK(WalletRestControllerApi, DebugHeaders, Both, "GET /v1/wallet/debug")
  WALK(WalletRestControllerApi, DeleteValue, Both, "DELETE /v1/wallet/{key:s}")
  WALK(WalletRestControllerApi, GetData, Both, "GET /v1/wallet")
  WALK(WalletRestControllerApi, GetValue, Both, "GET /v1/wallet/{key:s}")
  WALK(WalletRestControllerApi, UpdateData, Both, "PUT /v1/wallet")
}

}  // namespace Zorbel::BGameApi
