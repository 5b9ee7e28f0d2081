#include "zorbel/ads/ad_diary.h"

#include "engine/log/log.h"

namespace Zorbel::Ads::Core {

namespace {

constexpr const char* Formats[] = {"Banner", "Interstitial", "Rewarded", "App open"};

/// By moment. {0} is the format, {1} the unit, and {2} what there is to say about it.
constexpr const char* Mediated[] = {
    "Loading {0} {1} as {2}",
    "{0} Loaded - {1}, {2}",
    "{0} Load Failed - {1}: {2}",
    "Scheduling {0} {1} retry in {2}s",
    "Showing {0} {1}",
    "On{0}ReceivedRewardEvent - {1}",
    "On{0}HiddenEvent - {1}",
    "{0} Display Failed - {1}: {2}",
    "{0} {1} paid {2}.",
};
constexpr const char* Direct[] = {
    "Loading {0} ad.",
    "{0} ad loaded with response : {2}",
    "{0} ad failed to load with error : {2}",
    "{0} ad is loaded again in {2}s.",
    "Showing {0} ad.",
    "{0} ad granted a reward.",
    "{0} ad full screen content closed.",
    "{0} ad failed to open full screen content with error : {2}",
    "{0} ad paid {2}.",
};

}  // namespace

void note(const AdLoaderName& loader, AdMoment moment, AdFormat format, const std::string& unit,
          const std::string& detail) {
  const char* words = (loader.side == AdSide::Direct ? Direct : Mediated)[size_t(moment)];
  std::string line =
      fmt::format("{}: {}", loader.text, fmt::format(fmt::runtime(words), Formats[size_t(format)], unit, detail));
  // Networks fail all day, and the game goes on: nothing here is an error of ours.
  bool isProblem = moment == AdMoment::LoadFailed || moment == AdMoment::NotShown;
  gameLog().write(isProblem ? Severity::Warning : Severity::Information, std::move(line));
}

}  // namespace Zorbel::Ads::Core
