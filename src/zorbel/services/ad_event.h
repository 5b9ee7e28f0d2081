#pragma once

#include "zorbel/services/shared.h"

/// Hears of each ad that was shown.
namespace Zorbel::BAdEventService {

using namespace Zorbel::Client;
inline const Service service{"Zorbel.BAdEventService", "11.0.0", &ServiceAddresses::general, DevelopmentPort,
                             "/ad-events"};
namespace Client {
using namespace Zorbel::Client;
using Configuration = ServiceConfiguration<service>;
using GlobalConfiguration = ServiceGlobalConfiguration<service>;
}  // namespace Client

namespace Model {

struct AdEvent : Record<AdEvent> {
  int Session = 0;
  Text MediationName, AdType;
  Decimal Revenue;
  Text Currency, NetworkName;
  DateTime AdLoadTime, AdWatchTime;
  int TimeSinceLastLoadedAd = 0;
  Text AdPlacement;
  int CampaignType = 0;
  Text Country, Cmp;
  int Att = 0;
  Decimal AdLoadedRevenue;
  int AdUnitIdIndex = 0;
  Text AdUnitId;
  template <class F>
  void fields(F& f) {
    f("session", Session), f("mediationName", MediationName), f("adType", AdType), f("revenue", Revenue);
    f("currency", Currency), f("networkName", NetworkName), f("adLoadTime", AdLoadTime), f("adWatchTime", AdWatchTime);
    f("timeSinceLastLoadedAd", TimeSinceLastLoadedAd), f("adPlacement", AdPlacement), f("campaignType", CampaignType);
    f("country", Country), f("cmp", Cmp), f("att", Att), f("adLoadedRevenue", AdLoadedRevenue);
    f("adUnitIdIndex", AdUnitIdIndex), f("adUnitId", AdUnitId);
  }
};

}  // namespace Model

namespace Api {

using Base = ServiceController<service>;

struct AdEventRestControllerApi : Base {
  using Base::Base;
  OPERATION(Save, Text(Model::AdEvent), "POST /v1", {body("adEvent")});
};

}  // namespace Api

}  // namespace Zorbel::BAdEventService
