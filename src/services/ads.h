#pragma once

#include <functional>
#include <memory>

enum class AdFormat { Banner, Interstitial, Rewarded, AppOpen };
enum class AdEnd { FailedToShow, Closed, Rewarded };

/// Where ads come from. A load ends in exactly one answer, and so does a show; every answer comes on a later frame.
/// What is loaded stays ready until it is shown; then its format is not ready until a new load succeeds.
class AdNetwork {
 public:
  virtual ~AdNetwork() = default;
  virtual void start(std::function<void()> ready) = 0;
  virtual void load(AdFormat format, std::function<void(bool loaded)> answer) = 0;
  virtual bool isReady(AdFormat format) const = 0;
  /// A full-screen ad. The game is away while it shows, and back before the answer.
  virtual void show(AdFormat format, std::function<void(AdEnd)> answer) = 0;
  /// A loaded banner stays invisible until shown; showing and hiding need no new load.
  virtual void showBanner() = 0;
  virtual void hideBanner() = 0;
};

/// How the test ads behave.
struct TestAdSettings {
  double loadSeconds = 0.5;
  double rewardSeconds = 5;  ///< to watch before a reward is earned
  double closeSeconds = 2;   ///< before an ad without a reward can be closed
  int failingLoads = 0;      ///< so many of the next ones fail
};
TestAdSettings& testAdSettings();

/// Test ads, marked as such. A reward is earned only by watching one to its end. Scripts answer the system screen "ad"
/// with "watch", "close early" or "fail".
std::unique_ptr<AdNetwork> makeTestAds();
AdNetwork& adNetwork();
void useAdNetwork(std::unique_ptr<AdNetwork> network);
