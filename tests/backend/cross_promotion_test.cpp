/*
 * Compares the requests of the cross promotion calls with a written line for each. Several
 * operations share the bare path and differ only by method: POST creates, DELETE removes and GET
 * finds them all. Creating, deleting and awarding name the game in the query, whereas award-target
 * and launch take nothing there.
 */
#include "backend/apis/cross_promotion.h"

#include "backend/operations_world.h"

namespace Zorbel::BCrossPromotionApi {

TEST_F(OperationsTest, CrossPromotions) {
  WALK(CrossPromotionRestControllerV2Api, Award, Both, "PUT /v2/cross-promotions/award ?game")
  WALK(CrossPromotionRestControllerV2Api, AwardTargetGame, Both, "PUT /v2/cross-promotions/award-target")
  WALK(CrossPromotionRestControllerV2Api, Create, Both, "POST /v2/cross-promotions ?game")
  WALK(CrossPromotionRestControllerV2Api, Delete, Both, "DELETE /v2/cross-promotions ?game")
  WALK(CrossPromotionRestControllerV2Api, FindAll, Both, "GET /v2/cross-promotions")
  WALK(CrossPromotionRestControllerV2Api, Launch, Both, "PUT /v2/cross-promotions/launch")
  WALK(CrossPromotionRestControllerV2Api, ListCrossPromotionInfos, Both, "GET /v2/cross-promotions/promotions")
  WALK(CrossPromotionRestControllerV2Api, ListenEvents, Both, "GET /v2/cross-promotions/listen/{deviceId}")
}

}  // namespace Zorbel::BCrossPromotionApi
