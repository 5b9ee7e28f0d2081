#pragma once

#include <optional>
#include <string>

#include "engine/object/event.h"
#include "services/ads.h"

/// What a load has brought.
struct LoadedAd {
  double revenue = 0;  ///< that it will bring when it is shown, as far as the network knows
  std::string network{};
};

/// What an ad on the screen has earned.
struct PaidAd {
  AdFormat format = AdFormat::Banner;
  std::string unit{}, network{};
  double revenue = 0;
  std::string currency = "USD";
};

/// What the player has decided; every network is told before it starts.
struct AdPrivacy {
  bool hasConsent = false, doNotSell = false;
};

/// A network that is asked unit by unit. Every answer comes on the main thread, on a later frame.
class AdUnitNetwork {
 public:
  virtual ~AdUnitNetwork() = default;
  Event<const PaidAd&> paid;
  Event<> bannerClicked;

  virtual void start(const AdPrivacy& privacy, std::function<void()> ready) = 0;
  /// Answers once: with the ad, or with none. `floor`: an ad that brings less is of no use.
  virtual void load(AdFormat format, const std::string& unit, double floor,
                    std::function<void(std::optional<LoadedAd>)> answer) = 0;
  /// From now on the network itself holds so many ads ready, and says when one has arrived.
  virtual void keepReady(AdFormat format, const std::string& unit, int count, std::function<void()> arrived) = 0;
  virtual bool isReady(const std::string& unit) const = 0;
  /// `ended` comes once; `rewarded` before it or shortly after, or never.
  virtual void show(AdFormat format, const std::string& unit, std::function<void()> rewarded,
                    std::function<void(bool shown)> ended) = 0;
  virtual void setBannerVisible(const std::string& unit, bool visible) = 0;
};

/// The game's ads come from two sides: a mediation that asks many networks, and one network directly.
enum class AdSide { Mediation, Direct };
AdUnitNetwork& adUnits(AdSide side);
/// None: test ads again.
void useAdUnits(AdSide side, std::unique_ptr<AdUnitNetwork> network);

/// Knows what price to ask for the next ad. Answers once, within seconds, or with none.
using PriceAdvisor = std::function<void(AdFormat format, std::optional<double> previous,
                                        std::function<void(std::optional<double> floor)> answer)>;
PriceAdvisor& priceAdvisor();
