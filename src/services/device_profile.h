#pragma once

#include <glm/glm.hpp>
#include <string>
#include <vector>

#include "engine/data/fields.h"

/// Whose rules the game follows where the two differ.
enum class Platform { Android, iOS };
template <>
struct JsonConverter<Platform> {
  static void read(const Json& json, Platform& platform) {
    platform = toText(json) == "iOS" ? Platform::iOS : Platform::Android;
  }
  static Json write(Platform platform) { return platform == Platform::iOS ? "iOS" : "Android"; }
};

/// What the game believes about the device that it runs on. A file, start options or a test fill it. The real machine
/// is asked only for a player at a window, so that a picture or a test comes out the same everywhere.
struct DeviceProfile {
  Platform platform = Platform::Android;
  std::string model = "Desktop";
  std::string system = "Linux";
  std::string versionName = "1.0.0";
  int versionCode = 1;
  int apiLevel = 34;
  int cores = 8;
  int memory = 8192;      ///< megabytes
  float density = 0;      ///< pixels a point; 0: from the window's width
  glm::vec4 safeArea{0};  ///< share of the screen that is covered: left, bottom, right, top
  int language = 10;      ///< number of the system's language
  std::string region = "US";
  std::string decimalSign = ".", groupSign = ",";
  bool vibrator = false;
  bool network = true;
  std::string networkKind = "wifi";  ///< "wifi", "cellular", "noInternet"
  std::string deviceId, advertisingId;
  bool notificationsAllowed = true;
  std::vector<std::string> installedPackages;

  template <class F>
  void fields(F& f) {
    f("platform", platform), f("model", model), f("system", system), f("versionName", versionName),
        f("versionCode", versionCode);
    f("apiLevel", apiLevel), f("cores", cores), f("memory", memory), f("density", density), f("safeArea", safeArea);
    f("language", language), f("region", region), f("decimalSign", decimalSign), f("groupSign", groupSign);
    f("vibrator", vibrator), f("network", network), f("networkKind", networkKind), f("deviceId", deviceId);
    f("advertisingId", advertisingId), f("notificationsAllowed", notificationsAllowed);
    f("installedPackages", installedPackages);
  }
};

DeviceProfile& deviceProfile();
/// Takes over the system's language, region and way of writing numbers: what its environment says, as for any program.
void askSystem();
/// Pixels for one point of the device; above 0 at any time.
float screenDensity();
