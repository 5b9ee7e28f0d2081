#include "zorbel/ads/ad_diary.h"

#include "engine/log/log.h"

namespace Zorbel::Ads::Core {

namespace {

/// How the log speaks of the ads of one side.
struct Words {
  struct Names {
    const char *ad, *other;
  } formats[4];
  const char* moments[9];  ///< {0} and {3} are the names of the format, {1} the unit, {2} what there is to say about it
};

constexpr Words Mediated = {
    {{"Banner", "Banner"}, {"Interstitial", "Interstitial"}, {"Rewarded", "RewardedAd"}, {"App open", "AppOpen"}},
    {
        "Loading {0} {1} as {2}",
        "{0} Loaded - {1}, {2}",
        "{0} Load Failed - {1}: {2}",
        "Scheduling {0} {1} retry in {2}s",
        "Showing {0} {1}",
        "On{3}ReceivedRewardEvent - {1}",
        "On{3}HiddenEvent - {1}",
        "{0} Display Failed - {1}: {2}",
        "{0} {1} paid {2}.",
    }};
constexpr Words Direct = {{{"Banner view", "banner ad"},
                           {"Interstitial ad", "interstitial ad"},
                           {"Rewarded ad", "rewarded ad"},
                           {"App open ad", "app open ad"}},
                          {
                              "Loading {3}.",
                              "{0} loaded with response : {2}",
                              "{0} failed to load with error : {2}",
                              "{0} is loaded again in {2}s.",
                              "Showing {3}.",
                              "{0} granted a reward.",
                              "{0} full screen content closed.",
                              "{0} failed to open full screen content with error : {2}",
                              "{0} paid {2}.",
                          }};

}  // namespace

void note(const AdLoaderName& loader, AdMoment moment, AdFormat format, const std::string& unit,
          const std::string& detail) {
  const Words& words = loader.side == AdSide::Direct ? Direct : Mediated;
  const Words::Names& names = words.formats[size_t(format)];
  std::string line = fmt::format(fmt::runtime(words.moments[size_t(moment)]), names.ad, unit, detail, names.other);
  // Networks fail all day, and the game goes on: nothing here is an error of ours.
  bool isProblem = moment == AdMoment::LoadFailed || moment == AdMoment::NotShown;
  gameLog().write(isProblem ? Severity::Warning : Severity::Information, fmt::format("{}: {}", loader.text, line));
}

}  // namespace Zorbel::Ads::Core
