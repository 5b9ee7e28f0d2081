/*
 * Answers questions about the device and its screen, and passes vibrations and links on to the
 * device services. Many answers are read from `deviceProfile` at each call, but the device id, the
 * pad test and the safe area are worked out once and kept, so a later change of screen size
 * doesn't reach them. `Init` takes over the number signs and the vibrator flag that
 * `AndroidVibrate` tests.
 */
#include "foundation/device_helper.h"

#include <algorithm>

#include "engine/format/format.h"
#include "engine/random/random.h"
#include "engine/time/clock.h"
#include "engine/time/timers.h"
#include "engine/window/screen.h"
#include "foundation/config.h"
#include "foundation/local_storage.h"
#include "foundation/logging.h"
#include "foundation/time_util.h"
#include "services/device_profile.h"
#include "services/device_services.h"

void DeviceHelper::Init() {
  numberSigns() = {deviceProfile().decimalSign, deviceProfile().groupSign};
  _hasVibrator = HasVibrator();
}

std::string DeviceHelper::GetGAID() { return deviceProfile().advertisingId; }
std::string DeviceHelper::GetAndroidID() { return deviceProfile().deviceId; }

// Tries the id in memory, then the stored one, then the device's own, and makes one up last. A new
// id is stored, so that later starts find the same one.
std::string DeviceHelper::GetUDID() {
  if (!_UDID.empty()) return _UDID;
  std::string id = LocalStorage::GetString("deviceId");
  if (id.empty()) {
    id = GetAndroidID();
    // Ids of up to 15 characters are not used. The address of zeros has 17 and would pass that
    // test, so it is compared separately.
    if (id == "00:00:00:00:00:00" || id.size() <= 15) {
      constexpr int64_t SecondsBefore1970 = 62135596800;
      int64_t utc = gameClock().utcMilliseconds();
      int64_t local = utc + gameClock().localOffsetSeconds(utc / 1000) * 1000;
      // Local time in steps of 100 nanoseconds since the year 1: the first moment of 1970 gives
      // 621355968000000000. The random characters after it tell apart ids made in the same
      // millisecond.
      id = std::to_string((local + SecondsBefore1970 * 1000) * 10000);
      constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz1234567890";
      for (int i = 0; i < 10; ++i) id += Alphabet[size_t(gameRandom().integer(0, int(Alphabet.size())))];
    }
    LocalStorage::SetString("deviceId", id);
  }
  return _UDID = id;
}

std::string DeviceHelper::GetRegion() {
  std::string region = deviceProfile().region;
  if (region.empty()) region = "Unknown Region";
  // `toupper` is undefined for negative values, which a plain `char` may hold, hence the cast.
  for (char& c : region) c = char(std::toupper((unsigned char)c));
  return region;
}

int DeviceHelper::getAndroidApiLevel() { return deviceProfile().apiLevel; }
std::string DeviceHelper::GetAndroidVersionCode() { return std::to_string(deviceProfile().versionCode); }

// Either limit is enough: four cores count as older with any amount of memory, and so does a
// memory of 3072 with any number of cores.
bool DeviceHelper::isOlderModels() { return GetDeviceCoreCount() <= 4 || GetDeviceMemory() < 3073; }
int DeviceHelper::GetDeviceCoreCount() { return deviceProfile().cores; }
int DeviceHelper::GetDeviceMemory() { return deviceProfile().memory; }

float DeviceHelper::screenRatio() { return float(screen().size.y) / float(screen().size.x); }

bool DeviceHelper::IsPad() {
  constexpr float StandardPadRatio = 1.6f;
  // A negative state means not decided yet; the comparison stores 0 or 1. Height over width is
  // 1.78 for 720 x 1280, so no pad, and 1.33 for a 3:4 screen, so a pad.
  if (_isPadState < 0) _isPadState = screenRatio() <= StandardPadRatio;
  return _isPadState == 1;
}

bool DeviceHelper::IsIpad() {
  std::string model = lowerCase(deviceProfile().model);
  // For a model of blanks alone the search finds nothing, and `min` turns that into erasing the
  // whole text.
  model.erase(0, std::min(model.find_first_not_of(" \t"), model.size()));
  return model.starts_with("ipa");
}

bool DeviceHelper::isLongScreen() { return screenRatio() > 1.9f; }
bool DeviceHelper::isNonPadShortScreen() { return !IsPad() && screenRatio() < 1.9f; }
float DeviceHelper::shortScreenRatio() {
  // 720 x 1280 gives 1.778 * 0.74 - 0.46, about 0.86. Below a ratio of about 1.70 the floor of 0.8
  // holds.
  return isNonPadShortScreen() ? std::max(screenRatio() * 0.74f - 0.46f, 0.8f) : 1;
}
glm::vec2 DeviceHelper::getUIScreenSize() {
  // The width is fixed and the height follows the shape: 720 x 1280 pixels become 768 x 1365
  // units.
  return {Constants::DesignWidth, float(screen().size.y) * Constants::DesignWidth / float(screen().size.x)};
}

glm::vec2 DeviceHelper::getSafeAreaOffset(int direction) {
  if (!std::exchange(_initSafeArea, true)) {
    float height = getUIScreenSize().y;
    _safeAreaBottomOffset = {0, deviceProfile().safeArea.y * height};
    float top = -deviceProfile().safeArea.w * height;
    // The top offset is negative, as it points down. Beyond 30 units, 25 are given back: -54
    // becomes -29, while -30 stays.
    _safeAreaTopOffset = {0, top < -30 ? top + 25 : top};
  }
  // Any direction other than 1 means the bottom.
  return direction == 1 ? _safeAreaTopOffset : _safeAreaBottomOffset;
}

float DeviceHelper::Point2Pixel(float point) { return point * screenDensity(); }
float DeviceHelper::Pixel2Point(float pixel) { return pixel / screenDensity(); }
float DeviceHelper::Point2UIPixel(float point) { return Pixel2UIPixel(Point2Pixel(point)); }
float DeviceHelper::Pixel2UIPixel(float pixel) { return pixel * Constants::DesignWidth / float(screen().size.x); }

// The row must exist in the table, as it is not checked here; `customVibrate` passes 0 to 2.
void DeviceHelper::vibratePreset(size_t row) {
  if (!isVibrateOn) return;
  AndroidVibrate(_androidVibrateParams[row].milliseconds, _androidVibrateParams[row].amplitude);
}

void DeviceHelper::customVibrate(int type) {
  if (!isVibrateOn || type <= 0) return;
  if (type <= 3) return vibratePreset(size_t(type - 1));
  AndroidVibrate(10, 60);
  // From type 4 on, a short pulse is followed by three stronger ones. These call `AndroidVibrate`
  // directly, so switching `isVibrateOn` off in the meantime doesn't stop them.
  for (double delay : {0.1, 0.2, 0.3}) after(this, delay, [this] { AndroidVibrate(45, 120); });
}

void DeviceHelper::AndroidVibrate(int64_t milliseconds, int amplitude) {
  if (_hasVibrator) deviceServices().vibrate(milliseconds, amplitude);
}
void DeviceHelper::androidVibrate(int64_t milliseconds) {
  constexpr int DeviceAmplitude = -1;  // whatever the device takes by itself
  AndroidVibrate(milliseconds, DeviceAmplitude);
}
bool DeviceHelper::HasVibrator() { return deviceProfile().vibrator; }
void DeviceHelper::OutputAndroidVibratorInfo() {
  Logging::LogFormat("hasVibrator: {0}, hasAmplitudeControl: {0}", HasVibrator());
}
void DeviceHelper::UpdateAndroidVibratorParams(int milliseconds, int amplitude, int index) {
  // `at` throws for an index outside the table; a negative one becomes huge in the cast and throws
  // too.
  _androidVibrateParams.at(size_t(index)) = {milliseconds, amplitude};
}

bool DeviceHelper::androidInstalledApp(const std::string& appName) {
  const auto& packages = deviceProfile().installedPackages;
  return std::find(packages.begin(), packages.end(), appName) != packages.end();
}

void DeviceHelper::openAppUrl(const std::string& webUrl, const std::string& androidPackage,
                              const std::string& androidSchemes, const std::string&, const std::string&) {
  // The app's own scheme is used only where its package is installed; everywhere else the web page
  // opens. The last two parameters are ignored.
  deviceServices().openLink(androidInstalledApp(androidPackage) ? androidSchemes : webUrl);
}

std::string DeviceHelper::GetAssetsPathOfAssetPack(const std::string& assetPackName) {
  return deviceServices().levelPackFolder(assetPackName);
}
