#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/drawing/colour.h"
#include "engine/object/event.h"

enum class AdFormat { Banner, Interstitial, Rewarded, AppOpen };

enum class BannerPosition {
  TopLeft = 0,
  TopCenter = 1,
  TopRight = 2,
  Centered = 3,
  CenterLeft = 4,
  CenterRight = 5,
  BottomLeft = 6,
  BottomCenter = 7,
  BottomRight = 8,
};

/// Where a banner lies, and the colour of the strip that it lies on.
struct BannerLook {
  BannerPosition position = BannerPosition::BottomCenter;
  Colour background{1, 1, 1, 0};
};

/// How a load has ended.
struct AdLoad {
  std::string problem{};  ///< empty: the ad is there
  double revenue = 0;     ///< that it will bring when it is shown, as far as the network knows
  std::string network{};
  bool hasArrived() const { return problem.empty(); }
};

/// What an ad on the screen has earned.
struct PaidAd {
  AdFormat format = AdFormat::Banner;
  std::string unit{}, network{};
  double revenue = 0;
  std::string currency = "USD";
};

/// What the player has decided.
struct AdPrivacy {
  bool hasConsent = false, doNotSell = false;
};

/// Where ads come from, unit by unit. Every answer comes on the main thread, on a later frame.
class AdNetwork {
 public:
  virtual ~AdNetwork() = default;
  Event<const PaidAd&> paid;
  Event<AdFormat> clicked;
  Event<bool> coversGame;  ///< a full-screen ad hides the game, or has gone

  /// Before the start, and again whenever the player changes his mind.
  virtual void setPrivacy(const AdPrivacy& privacy) = 0;
  virtual void start(std::function<void()> ready) = 0;

  /// Answers once. `floor`: an ad that brings less is of no use.
  virtual void load(AdFormat format, const std::string& unit, double floor,
                    std::function<void(const AdLoad&)> answer) = 0;
  /// From now on the network itself holds so many ads ready, and says when one has arrived.
  virtual void keepReady(AdFormat format, const std::string& unit, int count, std::function<void()> arrived) = 0;
  virtual bool isReady(const std::string& unit) const = 0;
  /// The same for whoever asks in the middle of something: a network that throws has no ad.
  bool holds(const std::string& unit) const;
  /// `ended` comes once, with what kept the ad from being seen, if anything did; `rewarded` before it or shortly after,
  /// or never. Where a network forgets to say that an ad has ended, it ends by itself.
  void show(AdFormat format, const std::string& unit, std::function<void()> rewarded,
            std::function<void(const std::string& problem)> ended);

  /// A new banner is hidden, and its ad has yet to be loaded.
  virtual void createBanner(const std::string& unit, const BannerLook& look) = 0;
  virtual void setBannerVisible(const std::string& unit, bool visible) = 0;
  virtual void destroyBanner(const std::string& unit) = 0;

 protected:
  virtual void present(AdFormat format, const std::string& unit, std::function<void()> rewarded,
                       std::function<void(const std::string& problem)> ended) = 0;
};

/// The game's ads come from two sides: a mediation that asks many networks, and one network directly. Both show test
/// ads here, marked as such.
enum class AdSide { Mediation, Direct };
AdNetwork& adNetwork(AdSide side);
void useAdNetwork(AdSide side, std::unique_ptr<AdNetwork> network);

/// How the test ads behave. A reward is earned only by watching one to its end. Scripts answer the system screen "ad"
/// with "watch", "close early" or "fail".
struct TestAdSettings {
  double loadSeconds = 0.5;
  double rewardSeconds = 5;  ///< to watch before a reward is earned
  double closeSeconds = 2;   ///< before an ad without a reward can be closed
};
TestAdSettings& testAdSettings();

/// Knows what price to ask for the next ad, and learns from what comes of it.
class AdPriceAdvisor {
 public:
  virtual ~AdPriceAdvisor() = default;
  virtual void start(const std::string& appId) = 0;
  /// Answers once, within seconds, with a price or with none. `previous`: the last one, when it has brought no ad.
  virtual void propose(AdFormat format, std::optional<double> previous,
                       std::function<void(std::optional<double> floor)> answer) = 0;
  virtual void requested(AdFormat format, const std::string& unit, std::optional<double> floor) = 0;
  virtual void loadEnded(const std::string& unit, const AdLoad& load) = 0;
};
AdPriceAdvisor& adPriceAdvisor();
/// None: one who knows no price, and says so after the usual wait.
void useAdPriceAdvisor(std::unique_ptr<AdPriceAdvisor> advisor);
