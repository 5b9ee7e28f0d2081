#pragma once

#include <functional>
#include <mutex>
#include <optional>

#include "foundation/singleton.h"
#include "services/consent.h"

/// Where a player changes his privacy choice: in the platform's form, in the game's own popup, or nowhere.
enum class GdprType { Default = 0, Custom = 1, None = 2 };

/// What the privacy checks need to know from outside. Without an address a look-up fails, and the game goes on.
struct PrivacySettings {
  std::vector<std::string> testDevices;
  std::string ipInformationAddress;  ///< answers with "country" and "region"
  std::string ipLookupAddress, ipLookupToken;
  double lookupSeconds = 2;  ///< the game stands still for the first of them, once an install
  /// Opens the game's own privacy popup; it calls back when the player agrees.
  std::function<void(std::function<void()>)> openPrivacyPopup = [](std::function<void()>) {};
};
PrivacySettings& privacySettings();

/// Settles the player's consent, and only then lets ads start.
class GdprManager : public Singleton<GdprManager> {
 public:
  static constexpr const char* DoNotSellKey = "net.larkvane.doNotSell";

  /// `initAdManager` runs once, on the main thread, as soon as ads are allowed or the question itself has failed.
  void Init(std::function<void()> initAdManager);

  static bool IsDoNotSell();
  static ::GdprType GdprType();
  static void ShowPrivacyOptionsForm();
  static void OpenCustomGdpr();

  // --- not called by this game, but open to whoever builds on it ---
  static void SetIsDoNotSell(bool value);

 private:
  void OnConsentInfoUpdated(const std::optional<ConsentError>& error);
  void InitAdManager(const std::optional<ConsentError>& formError);

  std::mutex _initLock;
  bool _isInitAdManagerCalled = false;
  std::function<void()> _initAdManager;
};

/// Whether the device is in a region with privacy rules of its own; decided once an install.
struct GdprUtilities {
  static constexpr const char* IsCustomGdprRegionKey = "net.larkvane.isCustomGdprRegion";
  struct IPInfo {
    std::string country, region;
    template <class F>
    void fields(F& f) {
      f("country", country), f("region", region);
    }
  };
  static bool IsCustomGdprRegion();
  static void SetCustomGdprRegion();
};
