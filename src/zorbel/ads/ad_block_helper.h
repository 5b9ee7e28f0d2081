#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/data/json.h"
#include "services/ads.h"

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

  static void Init(Document deviceJsonGetter, Document ramJsonGetter);
  static bool IsInitialized() { return bool(_deviceJsonGetter); }
  /// `adIndex`: the unit's place in its list from 1 on, or 0.
  static bool IsAdTypeBlocked(const std::string& adNetwork, const std::string& adType, int adIndex = 0);
  static bool IsAdTypeBlockedForDevice(const std::string& deviceModel, const std::string& adNetwork,
                                       const std::string& adType);
  static bool IsAdTypeBlockedForRam(int deviceRam, const std::string& adNetwork, const std::string& adType,
                                    int adIndex);

 private:
  static inline Document _deviceJsonGetter, _ramJsonGetter;
  static inline std::optional<Json> _deviceBlocked, _ramBlocked;
};

}  // namespace Zorbel::Ads::Core
