/*
 * Leaves the game for a link, with the ad flag raised before the game goes into the background.
 */
#include "home/open_page.h"

#include "ads/ad_manager.h"
#include "foundation/config.h"
#include "services/device_profile.h"
#include "services/device_services.h"

void openPage(const char* address) {
  AdManager::Instance().ForBidBackgroundAd = true;
  deviceServices().openLink(address);
}

void openStorePage() {
  // Any platform but iOS gets the Google Play address.
  openPage(deviceProfile().platform == Platform::iOS ? Config::appstoreUrl : Config::googleplayUrl);
}
