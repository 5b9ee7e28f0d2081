/*
 * Checks how the ad event service is set up by default, how an event becomes JSON, and that saving
 * one is a POST to /v1.
 */
#include "zorbel/services/ad_event.h"

#include "zorbel/services/operations_world.h"

namespace Zorbel::BAdEventService {

TEST(AdEvents, GoBelowTheGeneralAddressWithAllTheirZeros) {
  const Client::Configuration configuration;
  EXPECT_EQ(configuration.BasePath, serviceAddresses().general + "/ad-events");
  EXPECT_EQ(configuration.GetServerUrl(1), "http://127.0.0.1:8080");
  EXPECT_NE(configuration.ToDebugReport().find("(Zorbel.BAdEventService)"), std::string::npos);
  EXPECT_NE(configuration.ToDebugReport().find("Version of the API: 11.0.0\n"), std::string::npos);

  // The amount has 24 decimal places, more than a double can hold, and ends in a zero that a plain
  // number would drop. The JSON must show all of them, unquoted. Fields left unset come out as
  // null, 0 or a time in year 1.
  const Model::AdEvent event{.Revenue = *Decimal::parse("0.000012345678901234567890")};
  EXPECT_EQ(writeJson(viewOf(event), false),
            R"({"session":0,"mediationName":null,"adType":null,"revenue":0.000012345678901234567890,"currency":null,)"
            R"("networkName":null,"adLoadTime":"0001-01-01T00:00:00","adWatchTime":"0001-01-01T00:00:00",)"
            R"("timeSinceLastLoadedAd":0,"adPlacement":null,"campaignType":0,"country":null,"cmp":null,"att":0,)"
            R"("adLoadedRevenue":0,"adUnitIdIndex":0,"adUnitId":null})");
}

TEST_F(OperationsTest, AdEvents) { WALK(AdEventRestControllerApi, Save, Both, "POST /v1") }

}  // namespace Zorbel::BAdEventService
