/*
 * Checks the JSON of cross promotion records and the requests of the operations that create,
 * award, launch, list and listen to them.
 */
#include "zorbel/services/cross_promotion.h"

#include "zorbel/rest/json_reader.h"
#include "zorbel/services/operations_world.h"

namespace Zorbel::BCrossPromotionApi {

TEST(CrossPromotionRecords, KeepTheServicesTextsAndLeaveOutNoTimeout) {
  using Model::CrossPromotionInfo, Model::SseEmitter;
  // The enumerator ZHHANTHK must go out as the service's own text, ZH_HANT_HK. Platform and status
  // are left unset and still appear, as IOS and PENDING.
  const CrossPromotionInfo info{.Language = CrossPromotionInfo::LanguageEnum::ZHHANTHK};
  EXPECT_TRUE(writeJson(viewOf(info), false)
                  .starts_with(R"({"language":"ZH_HANT_HK","platform":"IOS","status":"PENDING","id":)"));
  // Each text is read and written back and must not change: a timeout that was absent may not
  // return as null or 0, and 30000 has to survive.
  for (const char* text : {"{}", R"({"timeout":30000})"}) {
    EXPECT_EQ(writeJson(viewOf(readJsonAs<SseEmitter>(text)), false), text);
  }
}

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
