/*
 * Plays the ad networks with test ads until others are put in their place. Ads are only counted,
 * unit by unit: load and refill add to the count, show takes from it, and a unit given to
 * keepReady is filled up again by itself. The price advisor at the end answers with no price.
 */
#include "services/ad_units.h"

#include <array>
#include <map>

#include "engine/frame/frame.h"
#include "engine/object/object.h"
#include "engine/time/main_queue.h"
#include "engine/time/timers.h"
#include "services/test_ad_screen.h"

namespace {

class TestAdUnits final : public AdUnitNetwork {
 public:
  void start(const AdPrivacy&, std::function<void()> ready) override { mainQueue().push(std::move(ready)); }

  void load(AdFormat, const std::string& unit, double, std::function<void(std::optional<LoadedAd>)> answer) override {
    loadTestAd([this, unit, answer = std::move(answer)](bool loaded) {
      // Counted before the answer, so that whoever hears it can show the ad at once.
      if (loaded) ++_held[unit];
      answer(loaded ? std::optional(LoadedAd{0, "test"}) : std::nullopt);
    });
  }

  void keepReady(AdFormat, const std::string& unit, int count, std::function<void()> arrived) override {
    _kept[unit] = {count, std::move(arrived)};
    refill(unit);
  }

  bool isReady(const std::string& unit) const override {
    auto held = _held.find(unit);
    return held != _held.end() && held->second > 0;
  }

  void show(AdFormat format, const std::string& unit, std::function<void()> rewarded,
            std::function<void(bool)> ended) override {
    // Even a refusal comes through the queue, so `ended` never runs inside show.
    if (!isReady(unit)) return mainQueue().push([ended = std::move(ended)] { ended(false); });
    --_held[unit];
    // The next ad starts loading while this one is on the screen.
    if (_kept.contains(unit)) refill(unit);
    showTestAd(format, [rewarded = std::move(rewarded), ended = std::move(ended)](AdEnd end) {
      if (end == AdEnd::Rewarded) rewarded();
      ended(end != AdEnd::FailedToShow);
    });
  }

  void setBannerVisible(const std::string& unit, bool visible) override {
    Ref<Object>& banner = _banners[unit];
    // Made when it is first shown; hiding one that was never shown does nothing.
    if (visible && !banner) banner = &makeTestBanner();
    if (!banner) return;
    banner->setActive(visible);
    if (visible) banner->setLastSibling();
  }

 private:
  struct Kept {
    int count = 0;
    std::function<void()> arrived{};
    bool isLoading = false;
  };

  // Loads one ad at a time until the count is reached: with a count of 2 and none held it loads,
  // holds 1, calls itself, loads again, holds 2 and stops.
  void refill(const std::string& unit) {
    constexpr double SecondsToNextTry = 10;
    Kept& kept = _kept[unit];
    if (_held[unit] >= kept.count || std::exchange(kept.isLoading, true)) return;
    loadTestAd([this, unit](bool loaded) {
      Kept& kept = _kept[unit];
      // Cleared before refill is called again below, which would otherwise return at once.
      kept.isLoading = false;
      // A failed load keeps the unit trying, ten seconds later each time, and `arrived` hears
      // nothing of it.
      if (!loaded) return (void)after(SecondsToNextTry, [this, unit] { refill(unit); }).unscaled();
      ++_held[unit];
      refill(unit);
      kept.arrived();
    });
  }

  std::map<std::string, int> _held;
  std::map<std::string, Kept> _kept;
  std::map<std::string, Ref<Object>> _banners;
};

std::unique_ptr<AdUnitNetwork>& current(AdSide side) {
  static std::array<std::unique_ptr<AdUnitNetwork>, 2> networks;
  // A static's initializer runs once, so the reset is hooked once, however often this is called.
  static bool hooked = (onWorldReset([] { networks = {}; }), true);
  (void)hooked;
  auto& network = networks[size_t(side)];
  // An empty place gets new test ads, after a world reset as well as after useAdUnits was given
  // none.
  if (!network) network = std::make_unique<TestAdUnits>();
  return network;
}

}  // namespace

AdUnitNetwork& adUnits(AdSide side) { return *current(side); }
void useAdUnits(AdSide side, std::unique_ptr<AdUnitNetwork> network) { current(side) = std::move(network); }

PriceAdvisor& priceAdvisor() {
  // Nobody here knows any price, and that is what a caller hears after the usual wait.
  static PriceAdvisor advisor = [](AdFormat, std::optional<double>, std::function<void(std::optional<double>)> answer) {
    constexpr double LongestWait = 5;
    after(LongestWait, [answer = std::move(answer)] { answer(std::nullopt); }).unscaled();
  };
  // Handed out by reference, so that another advisor can be assigned to it.
  return advisor;
}
