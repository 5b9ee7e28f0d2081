#pragma once

#include <array>
#include <string>

#include "foundation/singleton.h"

/// The game's single door to the device: ids, region, the screen's shape, vibration, other apps and mail.
class DeviceHelper : public SingletonPersistent<DeviceHelper> {
 public:
  void Init();

  // --- who and where ---
  std::string GetGAID();
  std::string GetUDID();  ///< made once, then kept for good
  std::string GetAndroidID();
  /// Upper-cased; "UNKNOWN REGION" when the device does not say.
  static std::string GetRegion();
  int getAndroidApiLevel();

  // --- how strong ---
  bool isOlderModels();
  int GetDeviceCoreCount();
  int GetDeviceMemory();

  // --- the screen, in units of a UI that is 768 wide ---
  bool IsPad();
  bool isNonPadShortScreen();
  float shortScreenRatio();
  glm::vec2 getUIScreenSize();
  glm::vec2 getSafeAreaOffset(int direction);  ///< 1: top, else bottom
  float Point2Pixel(float point);
  float Point2UIPixel(float point);
  float Pixel2UIPixel(float pixel);

  // --- vibration ---
  void lightVibrate() { vibratePreset(0); }
  void mediumVibrate() { vibratePreset(1); }
  void AndroidVibrate(int64_t milliseconds, int amplitude);
  bool HasVibrator();
  void OutputAndroidVibratorInfo();
  void UpdateAndroidVibratorParams(int milliseconds, int amplitude, int index);

  // --- other apps ---
  static bool androidInstalledApp(const std::string& appName);
  void openAppUrl(const std::string& webUrl, const std::string& androidPackage, const std::string& androidSchemes,
                  const std::string& iosBundleId, const std::string& iosSchemes);
  std::string GetAssetsPathOfAssetPack(const std::string& assetPackName);

  float SceneSizeX = 0, SceneSizeY = 0;
  int DeviceRotation = 0;
  bool isVibrateOn = false;  ///< the player's wish

  // --- not called by this game, but open to whoever builds on it ---
  std::string GetIDFA() { return "editor_idfa"; }
  std::string GetIDFV() { return "editor_idfV"; }
  std::string GetVersionCode() { return GetAndroidVersionCode(); }
  static std::string GetAndroidVersionCode();
  bool IsIPhone7OrBelow() { return false; }
  bool IsIpad();
  bool isLongScreen();
  float Pixel2Point(float pixel);
  void heavyVibrate() { vibratePreset(2); }
  void customVibrate(int type);
  void androidVibrate(int64_t milliseconds);
  static bool iosInstanlledApp(const std::string&) { return false; }

 private:
  void vibratePreset(size_t row);
  static float screenRatio();

  struct Preset {
    int milliseconds, amplitude;
  };
  std::array<Preset, 5> _androidVibrateParams{{{5, 50}, {50, 100}, {60, 100}, {90, 120}, {120, 120}}};
  std::string _UDID;
  bool _hasVibrator = true;
  int _isPadState = -1;
  bool _initSafeArea = false;
  glm::vec2 _safeAreaTopOffset{0}, _safeAreaBottomOffset{0};
};
