#include "zorbel/services/purchase_verification.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BPurchaseVerificationApi {

TEST_F(OperationsTest, Purchases) {
  WALK(PurchaseVerificationRestControllerApi, VerifyAppStorePurchase, Both, "POST /v1/verification/appstore")
  WALK(PurchaseVerificationRestControllerApi, VerifyApplePurchase, Both,
       "GET /v1/verification/appstore/{gameId} ?token")
  WALK(PurchaseVerificationRestControllerApi, VerifyGooglePurchase, Both, "POST /v1/verification/google")
  WALK(PurchaseVerificationRestControllerApi, VerifyGooglePurchase1, Both,
       "GET /v1/verification/google/{gameId} ?productId,token")
}

}  // namespace Zorbel::BPurchaseVerificationApi
