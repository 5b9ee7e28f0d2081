/*
 * Plays an ad network without a real one behind it. Loading waits on a timer and sets a ready flag
 * for the format; a full-screen show uses that flag up and opens a system screen, whose closing
 * word becomes an AdEnd, while the banner only reads its flag. The network in use lives in
 * current(), which starts with the test network and goes back to it when the world is reset.
 * Answers arrive later, by timer, main queue or the closing of the screen.
 */
#include <array>

#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/frame/frame.h"
#include "engine/object/world.h"
#include "engine/system_screen/system_screen.h"
#include "engine/text/label.h"
#include "engine/time/clock.h"
#include "engine/time/main_queue.h"
#include "engine/time/timers.h"
#include "engine/window/screen.h"
#include "services/ads.h"
#include "services/device_profile.h"
#include "services/system_form.h"
#include "services/test_ad_screen.h"

namespace {

// The close button answers with the first two. Failed is only compared with the scripted answer,
// before a screen is opened.
constexpr const char *Watched = "watch", *ClosedEarly = "close early", *Failed = "fail";

/// Counts down on the ad, and lets the player out: at any time when there is a reward to lose, else after a while.
class TestAdScreen : public Component {
 public:
  AdFormat format = AdFormat::Interstitial;

  void start() override {
    constexpr const char* Ink = "#ffffff";
    buildFromJson(object(), {{"name", "ground"},
                             {"anchorMin", {0, 0}},
                             {"anchorMax", {1, 1}},
                             {"Image", {{"colour", "#33415c"}, {"hits", true}}}});
    Object& card = buildFromJson(
        object(), {{"name", "card"}, {"size", {600, 420}}, {"Image", {{"sprite", "rounded"}, {"colour", "#4f6d9e"}}}});
    buildFromJson(card, systemText("title", "TEST AD", 84, Ink, {560, 200}));
    Object& line = buildFromJson(card, systemText("line", "No one is advertising here.", 32, "#dfe8f7", {560, 80}));
    line.setLocalPosition({0, -110, 0});

    float top = Canvas::height() / 2 - deviceProfile().safeArea.w * Canvas::height() - 70;
    Object& status = buildFromJson(object(), systemText("status", "", 34, Ink, {460, 60}));
    status.setLocalPosition({-110, top, 0});
    _status = status.get<Label>();
    Object& close = buildFromJson(object(), {{"name", "close"},
                                             {"size", {90, 90}},
                                             {"Image", {{"sprite", "rounded"}, {"colour", "#1d2638"}, {"hits", true}}},
                                             {"Button", Json::object()},
                                             {"children", Json::array({systemText("mark", "X", 44, Ink, {90, 90})})}});
    close.setLocalPosition({310, top, 0});
    // The end is judged at the moment of the press, by the same _left that show() puts on screen,
    // so text and outcome agree.
    close.get<Button>()->onClick.add([this] { closeSystemScreen(_left <= 0 ? Watched : ClosedEarly); });
    _close = &close;
    _left = format == AdFormat::Rewarded ? testAdSettings().rewardSeconds : testAdSettings().closeSeconds;
    // Sets the text and the close button at once, so neither waits for the first update().
    show();
  }

  void update() override {
    _left -= gameClock().unscaledFrameTime();
    show();
  }

 private:
  void show() {
    bool hasReward = format == AdFormat::Rewarded, isOver = _left <= 0;
    _close->setActive(hasReward || isOver);
    // Rounding up keeps the last second readable: 4.2 seconds show as 5, and 0.1 still shows as 1.
    std::string left = std::to_string(int(std::ceil(std::max(_left, 0.0))));
    _status->setText(isOver ? (hasReward ? "Reward earned" : "") : (hasReward ? "Reward in " : "") + left);
  }

  Ref<Label> _status;
  Ref<Object> _close;
  double _left = 0;
};

}  // namespace

void loadTestAd(std::function<void(bool loaded)> answer) {
  after(testAdSettings().loadSeconds, [answer = std::move(answer)] {
    // Read when the timer fires, so settings changed during the wait still count. With
    // failingLoads at 2, two loads fail and the third succeeds if there is a network; a load that
    // fails for lack of network uses up one of them too.
    int& failing = testAdSettings().failingLoads;
    bool loaded = deviceProfile().network && failing <= 0;
    if (!loaded) failing = std::max(failing - 1, 0);
    answer(loaded);
  }).unscaled();
}

void showTestAd(AdFormat format, std::function<void(AdEnd)> answer) {
  if (scriptedAnswer("ad") == Failed) {
    return mainQueue().push([answer = std::move(answer)] { answer(AdEnd::FailedToShow); });
  }
  auto build = [format](Object& canvas) { canvas.add<TestAdScreen>().format = format; };
  openSystemScreen({"ad", build, [format, answer = std::move(answer)](const std::string& end) {
                      answer(format == AdFormat::Rewarded && end == Watched ? AdEnd::Rewarded : AdEnd::Closed);
                    }});
}

Object& makeTestBanner() {
  Object& canvas = world().create("TestBanner");
  canvas.add<Canvas>();
  bool isTablet = screen().aspect() >= 1 / 1.6f;
  // The banner's height in pixels, turned into canvas units: 50 at a density of 3 is 150 pixels,
  // which on a screen 1080 wide is about 0.14 of Canvas::Width.
  float height = (isTablet ? 90 : 50) * screenDensity() * Canvas::Width / float(screen().size.x);
  Json text = systemText("text", "TEST AD", height * 0.4f, "#ffffff", {500, height});
  Object& strip = buildFromJson(canvas, {{"name", "strip"},
                                         {"size", {Canvas::Width, height}},
                                         {"Image", {{"colour", "#4f6d9e"}, {"hits", true}}},
                                         {"children", Json::array({text})}});
  // Rests the strip on the lower edge, raised by the safe area. With a canvas height of 1600, a
  // strip of 100 and a share of 0.02 it is at -750 + 32 = -718.
  strip.setLocalPosition({0, (height - Canvas::height()) / 2 + deviceProfile().safeArea.y * Canvas::height(), 0});
  return canvas;
}

namespace {

class TestAds final : public AdNetwork {
 public:
  void start(std::function<void()> ready) override { mainQueue().push(std::move(ready)); }

  void load(AdFormat format, std::function<void(bool)> answer) override {
    loadTestAd([this, format, answer = std::move(answer)](bool loaded) {
      // Set before the answer, so the caller can show the ad from within its callback.
      if (loaded) _ready[size_t(format)] = true;
      answer(loaded);
    });
  }

  bool isReady(AdFormat format) const override { return _ready[size_t(format)]; }

  void show(AdFormat format, std::function<void(AdEnd)> answer) override {
    // One load pays for one show: the flag is cleared before the screen opens, even if a script
    // then makes the show fail.
    if (std::exchange(_ready[size_t(format)], false)) return showTestAd(format, std::move(answer));
    mainQueue().push([answer = std::move(answer)] { answer(AdEnd::FailedToShow); });
  }

  void showBanner() override {
    // The flag is not cleared here, so a banner can be hidden and shown again without another
    // load.
    if (!isReady(AdFormat::Banner)) return;
    if (!_banner) _banner = &makeTestBanner();
    _banner->setActive(true);
    _banner->setLastSibling();
  }
  void hideBanner() override {
    if (_banner) _banner->setActive(false);
  }

 private:
  // Indexed by the value of AdFormat, so those values must stay below 3.
  std::array<bool, 3> _ready{};
  Ref<Object> _banner;
};

std::unique_ptr<AdNetwork>& current() {
  static std::unique_ptr<AdNetwork> network = makeTestAds();
  // Runs once, on the first call. A reset drops whatever useAdNetwork had put in, and the test
  // settings return to their defaults.
  static bool hooked = (onWorldReset([] { network = makeTestAds(), testAdSettings() = {}; }), true);
  (void)hooked;
  return network;
}

}  // namespace

TestAdSettings& testAdSettings() {
  static TestAdSettings settings;
  return settings;
}

std::unique_ptr<AdNetwork> makeTestAds() { return std::make_unique<TestAds>(); }
AdNetwork& adNetwork() { return *current(); }
// The former network is destroyed here, so a reference taken from adNetwork() earlier must not be
// used afterwards.
void useAdNetwork(std::unique_ptr<AdNetwork> network) { current() = std::move(network); }
