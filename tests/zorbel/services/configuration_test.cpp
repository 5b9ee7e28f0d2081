/*
 * Checks the requests for build infos, game configurations, library versions, localization data
 * and profiler logs.
 */
#include "zorbel/services/configuration.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BConfigApi {

TEST_F(OperationsTest, Configurations) {
  // Everything between the braces is replaced by the next argument, so the ":s" of {tag:s} changes
  // nothing here. The slash that ends /configs/ counts, because whole requests are compared.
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

}  // namespace Zorbel::BConfigApi
