/*
 * Shows ads so that the game gets one answer for each, whatever the network does, and supplies
 * test networks for both sides and an advisor without prices. AdNetwork::show wraps the network's
 * own present with a time limit and a catch. TestAds keeps its stock as a count for each unit,
 * which load and refill raise and present lowers. The player's refusal overrides that stock
 * without emptying it.
 */
#include "services/ads.h"

#include <array>
#include <map>

#include "engine/frame/frame.h"
#include "engine/lifetime/world_value.h"
#include "engine/log/log.h"
#include "engine/object/object.h"
#include "engine/time/main_queue.h"
#include "engine/time/timers.h"
#include "services/device_profile.h"
#include "services/test_ad_screen.h"

bool AdNetwork::holds(const std::string& unit) const {
  bool isHeld = false;
  // `isHeld` starts as false, so a network that fails while it is asked counts as having no ad.
  guarded("an ad network's stock", [&] { isHeld = isReady(unit); });
  return isHeld;
}

// Three ways lead to the end: the network says so, the time runs out, or present throws. Whichever
// comes first calls `ended`, and the others find nothing left to call.
void AdNetwork::show(AdFormat format, const std::string& unit, std::function<void()> rewarded,
                     std::function<void(const std::string&)> ended) {
  constexpr double LongestShow = 10;  // seconds in which the game runs: below an ad it stands still
  coversGame(true);
  // Shared, because each copy of `end` and the timer must see that the call has been used up.
  auto waiting = std::make_shared<std::function<void(const std::string&)>>(std::move(ended));
  auto end = [this, waiting](const std::string& problem) {
    // Emptied before the call, so that an end reported from within it finds nothing either.
    auto call = std::exchange(*waiting, nullptr);
    if (!call) return;
    // The game is uncovered first, so the caller goes on in a game that is no longer under an ad.
    coversGame(false);
    call(problem);
  };
  after(LongestShow, [waiting, end, unit] {
    // The timer isn't cancelled when the ad ends; it looks here and leaves quietly.
    if (!*waiting) return;
    logWarning("The ad {} never said that it has ended", unit);
    // An empty problem, the same as after an ad that was shown to its end.
    end("");
  }).unscaled();
  try {
    // `rewarded` goes to the network unwrapped, so a reward that comes after the time limit is
    // still passed on.
    present(format, unit, std::move(rewarded), end);
  } catch (const std::exception& error) {  // the game waits for an answer
    // Queued, so that `ended` doesn't run inside show. The text is copied because the exception is
    // gone by then.
    mainQueue().push([end, problem = std::string(error.what())] { end(problem); });
  }
}

namespace {

class TestAds final : public AdNetwork {
 public:
  // Only a change counts: false at the start and false again leaves ads wanted, true and then
  // false makes them unwanted, and true once more brings them back.
  void setPrivacy(const AdPrivacy& privacy) override {
    // No consent at the start means that the question had failed, and that keeps no ad away. Taking it back does.
    if (std::exchange(_hasConsent, privacy.hasConsent) != privacy.hasConsent) _isUnwanted = !privacy.hasConsent;
    for (auto& [unit, banner] : _banners) {
      // Banners are hidden but not destroyed, and renewed consent doesn't show them again by
      // itself. The unit is already in the map, so nothing is inserted during the loop.
      if (_isUnwanted) setBannerVisible(unit, false);
    }
  }
  void start(std::function<void()> ready) override { mainQueue().push(std::move(ready)); }

  void load(AdFormat, const std::string& unit, double, std::function<void(const AdLoad&)> answer) override {
    fetch([this, unit, answer = std::move(answer)](const AdLoad& load) {
      // Set to 1 and not raised, unlike in refill: loading a unit twice still leaves one ad.
      if (load.hasArrived()) _held[unit] = 1;
      answer(load);
    });
  }

  void keepReady(AdFormat, const std::string& unit, int count, std::function<void()> arrived) override {
    _kept[unit] = {count, std::move(arrived)};
    refill(unit);
  }

  bool isReady(const std::string& unit) const override {
    auto held = _held.find(unit);
    // Ads already held stay counted while they are unwanted, and are ready again when consent
    // returns.
    return !_isUnwanted && held != _held.end() && held->second > 0;
  }

  // Only the look is kept here; the strip is made when the banner is first shown.
  void createBanner(const std::string& unit, const BannerLook& look) override { _banners[unit] = {look, {}}; }
  void setBannerVisible(const std::string& unit, bool visible) override {
    Banner& banner = _banners[unit];
    if (visible && !banner.strip) banner.strip = &makeTestBanner(banner.look);
    if (!banner.strip) return;
    banner.strip->setActive(visible);
    if (visible) banner.strip->setLastSibling();
  }
  void destroyBanner(const std::string& unit) override {
    // Before the entry is erased, for that holds the reference to the strip.
    destroy(_banners[unit].strip);
    _banners.erase(unit);
    _held.erase(unit);
  }

 private:
  struct Banner {
    BannerLook look;
    Ref<Object> strip;
  };
  struct Kept {
    int count = 0;
    std::function<void()> arrived{};
    bool isLoading = false;
  };

  void present(AdFormat format, const std::string& unit, std::function<void()> rewarded,
               std::function<void(const std::string&)> ended) override {
    if (!isReady(unit)) return mainQueue().push([ended = std::move(ended)] { ended("no ad is held"); });
    --_held[unit];
    // The ad was taken from the stock just before, so refill sees the gap and loads the next one
    // while this one is on the screen.
    if (_kept.contains(unit)) refill(unit);
    showTestAd(format, [rewarded = std::move(rewarded), ended = std::move(ended)](TestAdEnd end) {
      // The reward goes first, so it is already given when the game hears of the end.
      if (end == TestAdEnd::Rewarded) rewarded();
      ended(end == TestAdEnd::Failed ? "the test wants it so" : "");
    });
  }

  // Consent and network are looked at after the wait, so a change during the load decides its
  // outcome.
  void fetch(std::function<void(const AdLoad&)> answer) {
    after(testAdSettings().loadSeconds, [this, answer = std::move(answer)] {
      if (_isUnwanted) return answer({.problem = "the player wants no ads"});
      if (!deviceProfile().network) return answer({.problem = "no network"});
      answer({.network = "test"});
    }).unscaled();
  }

  // Fills the stock one load at a time, and calls itself after each until `count` is reached.
  void refill(const std::string& unit) {
    constexpr double SecondsToNextTry = 10;
    Kept& kept = _kept[unit];
    // The first half leaves isLoading alone when there is enough; the second marks the load and
    // returns if one is running already.
    if (_held[unit] >= kept.count || std::exchange(kept.isLoading, true)) return;
    fetch([this, unit](const AdLoad& load) {
      Kept& kept = _kept[unit];
      kept.isLoading = false;
      // Without a network or consent this goes on every ten seconds, so the stock fills by itself
      // once they are back.
      if (!load.hasArrived()) return (void)after(SecondsToNextTry, [this, unit] { refill(unit); }).unscaled();
      ++_held[unit];
      refill(unit);
      kept.arrived();
    });
  }

  bool _hasConsent = false, _isUnwanted = false;
  // By unit. A unit that isn't there yet starts at 0 when refill looks it up.
  std::map<std::string, int> _held;
  std::map<std::string, Kept> _kept;
  std::map<std::string, Banner> _banners;
};

using NetworkSlot = ServiceSlot<AdNetwork, onWorldReset>;
// One for each AdSide, in the order of the enum, which serves as the index. Each has a stock of
// its own.
NetworkSlot networks[]{NetworkSlot(&makeLocal<AdNetwork, TestAds>), NetworkSlot(&makeLocal<AdNetwork, TestAds>)};

class NoPrices final : public AdPriceAdvisor {
 public:
  void start(const std::string&) override {}
  void propose(AdFormat, std::optional<double>, std::function<void(std::optional<double>)> answer) override {
    // The caller waits five seconds for nothing, as it would with an advisor that is slow to
    // answer.
    constexpr double LongestWait = 5;
    after(LongestWait, [answer = std::move(answer)] { answer(std::nullopt); }).unscaled();
  }
  void requested(AdFormat, const std::string&, std::optional<double>) override {}
  void loadEnded(const std::string&, const AdLoad&) override {}
};

ServiceSlot<AdPriceAdvisor> advisor(&makeLocal<AdPriceAdvisor, NoPrices>);

}  // namespace

AdNetwork& adNetwork(AdSide side) { return *networks[size_t(side)]; }
void useAdNetwork(AdSide side, std::unique_ptr<AdNetwork> network) { networks[size_t(side)] = std::move(network); }

// fetch reads the settings at each load, so a change counts from the next load on.
TestAdSettings& testAdSettings() {
  static DeviceValue<TestAdSettings> settings;
  return settings;
}

AdPriceAdvisor& adPriceAdvisor() { return *advisor; }
void useAdPriceAdvisor(std::unique_ptr<AdPriceAdvisor> other) { advisor = std::move(other); }
