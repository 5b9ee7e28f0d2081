/*
 * Checks the requests and replies of several smaller services, one test for each service
 * namespace. Each row makes its own client, calls one operation in four forms against a local
 * server and compares what was sent with the verb, path, query and keys written in the row. Rows
 * share no client, so their order does not matter. The macro looks up `Api` and `service` where it
 * is used, so a test has to stay inside the namespace of its service.
 */
#include "backend/apis/activity.h"
#include "backend/apis/ad_event.h"
#include "backend/apis/configuration.h"
#include "backend/apis/cross_promotion.h"
#include "backend/apis/external_event.h"
#include "backend/apis/profanity_check.h"
#include "backend/operations_world.h"

namespace Zorbel {

namespace BConfigApi {
TEST_F(OperationsTest, Configurations) {
  // Every client is set up with all the credentials, so a row with GameId or None also proves that
  // the token stays out of the request.
  WALK(BuildInfoRestControllerApi, Get, Both, "GET /v1/buildinfo/{info}")
  WALK(BuildInfoRestControllerApi, Save2, Both, "POST /v1/buildinfo")
  WALK(BuildInfoRestControllerApi, Update, Both, "PUT /v1/buildinfo/{info}")
  WALK(GameConfigRestControllerApi, GameConfig, GameId, "GET /configs/{tag:s}")
  WALK(GameConfigRestControllerApi, GetAllConfigs, GameId, "GET /configs/all")
  WALK(GameConfigRestControllerApi, ListConfigs, GameId, "GET /configs/")
  WALK(LibraryVersionRestControllerApi, GetAllLibraryVersions, None, "GET /v1/library-version/{gameId}")
  WALK(LocalizationDataRestControllerApi, Save1, Both, "POST /v1/localization-data ?name,category,level")
  WALK(ProfilerLogRestControllerApi, Save, Both, "POST /v1/profiler-log")
}
}  // namespace BConfigApi

namespace BCrossPromotionApi {
TEST_F(OperationsTest, CrossPromotions) {
  // With `?game` the first argument becomes the query value, and only an argument after it would
  // be expected as the body.
  WALK(CrossPromotionRestControllerV2Api, Award, Both, "PUT /v2/cross-promotions/award ?game")
  WALK(CrossPromotionRestControllerV2Api, AwardTargetGame, Both, "PUT /v2/cross-promotions/award-target")
  WALK(CrossPromotionRestControllerV2Api, Create, Both, "POST /v2/cross-promotions ?game")
  WALK(CrossPromotionRestControllerV2Api, Delete, Both, "DELETE /v2/cross-promotions ?game")
  WALK(CrossPromotionRestControllerV2Api, FindAll, Both, "GET /v2/cross-promotions")
  WALK(CrossPromotionRestControllerV2Api, Launch, Both, "PUT /v2/cross-promotions/launch")
  WALK(CrossPromotionRestControllerV2Api, ListCrossPromotionInfos, Both, "GET /v2/cross-promotions/promotions")
  WALK(CrossPromotionRestControllerV2Api, ListenEvents, Both, "GET /v2/cross-promotions/listen/{deviceId}")
}
}  // namespace BCrossPromotionApi

namespace BExternalEventApi {
TEST_F(OperationsTest, ExternalEvents) {
  // Two operations share this path but not their keys: saving uses the Basic header and sends no
  // X-GAME-ID. The name in braces is only a place for the first argument and is never compared.
  WALK(ExternalEventRestControllerApi, FindExternalEvents, Both, "GET /v1/events/{external-platform-name}")
  WALK(ExternalEventRestControllerApi, Save, Basic, "POST /v1/events/{external-platform-name}")
}
}  // namespace BExternalEventApi

namespace BActivityApi {
TEST_F(OperationsTest, Activities) {
  // Query names have to stand in the order of the arguments, since texts are handed out by
  // position: in the save rows `deviceId` takes the first one.
  WALK(ActivityRestControllerApi, Create, Both, "POST /v1.0.8/activities ?name,data")
  WALK(ActivityRestControllerApi, Create1, Both, "POST /v2/activities ?name,data")
  WALK(ActivityRestControllerApi, Save, Both, "POST /v1.0.8/activities/save ?deviceId,name,data")
  WALK(ActivityRestControllerApi, Save1, Both, "POST /v2/activities/save ?deviceId,name,data")
}
}  // namespace BActivityApi

namespace BAdEventService {
TEST_F(OperationsTest, AdEvents) { WALK(AdEventRestControllerApi, Save, Both, "POST /v1") }
}  // namespace BAdEventService

namespace BProfanityCheckApi {
// This must not be called Profanity: another test in the same namespace has that name, and linking
// both into one program would define the same test class twice.
TEST_F(OperationsTest, ProfanityChecks) {
  WALK(ProfanityCheckApi, CheckProfanityCheckPost, None, "POST /check")
  WALK(ProfanityCheckApi, CheckProfanityProbabilityCheckProbabilityPost, None, "POST /check/probability")
}
}  // namespace BProfanityCheckApi

}  // namespace Zorbel
