/*
 * Reports a player's progress to its service with a single POST, whose body is a
 * ProgressLogRequest and whose answer is a text. The request's fields are all marked Optional, so
 * a caller fills in what it knows.
 */
#pragma once

#include "zorbel/services/shared.h"

/// Hears of each step of a player's progress.
namespace Zorbel::BLevelApi {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BLevelApi", "106.0.0", &ServiceAddresses::levelProgress, DevelopmentPort};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct ProgressLogRequest : Record<ProgressLogRequest> {
  enum class LevelTypeEnum { TYPE1, TYPE2, TYPE3, TYPE4, TYPE5 };
  friend Members membersOf(LevelTypeEnum) { return {{"TYPE_1", "TYPE_2", "TYPE_3", "TYPE_4", "TYPE_5"}}; }
  using PlatformEnum = Zorbel::PlatformEnum;
  // A plain int has no null, so a level that was set to 0 looks the same as one that was never
  // set.
  int Level = 0;  ///< or whatever else the type counts
  // Nullable because TYPE1 has the value 0: without it, a type that was left out could not be told
  // from TYPE_1.
  Nullable<LevelTypeEnum> LevelType;
  Nullable<PlatformEnum> Platform;
  Text Network, Campaign, Channel, DeviceId, VendorAdId, AppVersion;
  template <class F>
  void fields(F& f) {
    f("level", Level, Optional), f("levelType", LevelType, Optional), f("platform", Platform, Optional);
    f("network", Network, Optional), f("campaign", Campaign, Optional), f("channel", Channel, Optional);
    f("deviceId", DeviceId, Optional), f("vendorAdId", VendorAdId, Optional), f("appVersion", AppVersion, Optional);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct ProgressLogRestControllerV2Api : Base {
  using Base::Base;
  OPERATION(SubmitProgress, Text(Model::ProgressLogRequest), "POST /v2/progress", {body("progressLogRequest")});
};

}  // namespace Api

}  // namespace Zorbel::BLevelApi
