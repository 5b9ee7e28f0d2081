/*
 * Opens the ad debug view in a running game and photographs the system screen that it shows.
 */
#include "ads/ad_manager.h"
#include "engine/system_screen/system_screen.h"
#include "photographed_world.h"

class AdUnitsPicture : public PhotographedWorld<> {};
TEST_F(AdUnitsPicture, DevelopersSeeWhatEachUnitDoes) {
  runFor(8);
  scriptSystemScreens({});
  AdManager::Instance().showAdDebugView();
  step(5);
  EXPECT_TRUE(isSystemScreenOpen());
  photograph("ad_units");
}
