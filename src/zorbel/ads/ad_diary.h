#pragma once

#include <string>

#include "services/ads.h"

namespace Zorbel::Ads::Core {

/// What happens to an ad, from the wish for one to what it has earned.
enum class AdMoment { Loading, Loaded, LoadFailed, Retry, Showing, Rewarded, Closed, NotShown, Paid };

/// Who loads an ad, as the log names it.
struct AdLoaderName {
  const char* text = "MaxAdManager";
  AdSide side = AdSide::Mediation;
};

/// Writes one line into the log, in the words that developers know from either side.
void note(const AdLoaderName& loader, AdMoment moment, AdFormat format, const std::string& unit,
          const std::string& detail = {});

}  // namespace Zorbel::Ads::Core
