/*
 * Gathers the app's fixed links, names and switches, and the numbers that layouts share, as static
 * members that need no object.
 */
#pragma once

#include <string>

#include "engine/drawing/colour.h"

/// What is fixed for the whole app.
struct Config {
  static constexpr const char* privacyUrl = "https://larkvane.example/spindlewick/privacy";
  static constexpr const char* termsUrl = "https://larkvane.example/spindlewick/terms";
  static constexpr const char* appstoreUrl = "https://larkvane.example/spindlewick/appstore";
  static constexpr const char* googleplayUrl = "https://play.google.com/store/apps/details?id=net.larkvane.spindlewick";
  static constexpr const char* googleplaySubscribeUrl = "https://play.google.com/store/account/subscriptions";
  static constexpr const char* fbHomePageUrl = "https://larkvane.example/spindlewick/social";
  static constexpr const char* fbAppPackage = "example.social.app";  ///< where that is installed, it shows the page
  static constexpr const char* fbAppPageUrl = "social-app://page/spindlewick";
  static constexpr const char* supportAddress = "support@larkvane.example";
  static constexpr const char* displayName = "Spindlewick";
  static constexpr const char* productNamePre = "net.larkvane.spindlewick";
  static constexpr int AppVersion = 2;
  static constexpr bool IsDebug = false;
};

/// What all layouts share.
struct Constants {
  // `DeviceHelper` measures its interface units by `DesignWidth`: the screen is always that many
  // units wide and its height follows from the real shape. Another width therefore changes every
  // conversion from pixels there; on a screen 720 pixels wide, one pixel is 768 / 720, about 1.07
  // units.
  static constexpr float DesignWidth = 768, DesignHeight = 1364;
  static constexpr float PadScale = 0.77f;
  static constexpr int targetFrameRate = 60;
  static constexpr float globalScale = 1, GlobalAccelerate = 1;
  // `inline` lets every source file that includes this header share one object.
  static inline const Colour DefaultWhite{1, 1, 1, 1};
};
