#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/data/json.h"
#include "engine/lifetime/world_value.h"
#include "services/ads.h"
#include "services/analytics.h"

namespace Zorbel::Ads::Core {

/// Names by which the documents below know networks and kinds of ads.
struct AdConstants {
  static constexpr const char *Admob = "admob", *Applovin = "applovin", *AmazonAPS = "amazonaps", *Odeeo = "odeeo",
                              *ImmersiveAds = "immersiveads", *AppOpen = "appopen", *AudioMob = "audiomob",
                              *AdInMo = "adinmo", *PlayGap = "playgap";
  static constexpr const char *All = "all", *Banner = "banner", *Inter = "inter", *Rewarded = "rewarded";
  static const char* nameOf(AdFormat format);
};

/// Some ads don't run on some devices. Two documents say which: one lists models for each network and kind of ad, the
/// other ranges of memory. Nothing is blocked until somebody brings them.
class AdBlockHelper {
 public:
  using Document = std::function<std::string()>;  ///< its JSON text; empty while there is none yet
  using LogEvent = std::function<void(const std::string& name, const AnalyticsParameters& parameters)>;

  /// Models are separated by commas. Ranges are megabytes, both ends included; "inter_2" is about the second unit
  /// alone.
  static constexpr const char* BLOCK_DEVICE_LIST_JSON = R"({
    "Admob": {"all": "", "banner": "Model One, Model Two", "inter": "", "rewarded": "Model Three"},
    "AppOpen": {"all": "Model One"}})";
  static constexpr const char* BLOCK_RAM_LIST_JSON = R"({
    "Admob": {"all": ["0-1024"], "banner": ["0-2048"],
              "inter": {"all": ["0-1536"]}, "rewarded": {"all": [], "rewarded_2": ["0-2048", "3000-3100"]}}})";

  static void Init(Document deviceJsonGetter, Document ramJsonGetter, LogEvent logFirebaseEventAction);
  static bool IsInitialized() { return _isInitialized; }
  /// `adIndex`: the unit's place in its list from 1 on, or 0.
  static bool IsAdTypeBlocked(const std::string& adNetwork, const std::string& adType, int adIndex = 0);
  static bool IsAdTypeBlockedForDevice(const std::string& deviceModel, const std::string& adNetwork,
                                       const std::string& adType);
  static bool IsAdTypeBlockedForRam(int deviceRam, const std::string& adNetwork, const std::string& adType,
                                    int adIndex);

  // --- not called by this game, but open to whoever builds on it ---
  /// Once an install, so that whoever writes the documents knows what players have.
  static void LogDeviceModelIfNotLoggedBefore();

 private:
  static inline WorldValue<bool> _isInitialized;
  static inline WorldValue<Document> _deviceJsonGetter, _ramJsonGetter;
  static inline WorldValue<LogEvent> _logFirebaseEventAction;
  static inline WorldValue<std::optional<Json>> _deviceBlocked, _ramBlocked;
};

}  // namespace Zorbel::Ads::Core
