/*
 * Draws a pretend full-screen ad and a pretend banner from templates written in code. showTestAd
 * opens a system screen and puts a TestAdScreen on its canvas; that component counts down and
 * closes the screen with a word, which showTestAd turns into a TestAdEnd for the caller.
 * makeTestBanner stands apart: it builds a canvas of its own and returns it, placed as the given
 * look asks.
 */
#include "services/test_ad_screen.h"

#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/object/world.h"
#include "engine/system_screen/system_screen.h"
#include "engine/text/label.h"
#include "engine/time/clock.h"
#include "engine/time/main_queue.h"
#include "engine/window/screen.h"
#include "services/device_profile.h"
#include "services/system_form.h"

namespace {

constexpr const char *Watched = "watch", *ClosedEarly = "close early", *Failed = "fail";

/// Counts down on the ad, and lets the player out: at any time when there is a reward to lose, else after a while.
class TestAdScreen : public Component {
 public:
  // start() picks the countdown by this, so it must be set before start() runs; showTestAd sets it
  // in the statement that adds the component.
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

    // Positions count from the middle of the canvas, so half the height is its top edge. With a
    // height of 1600 and a safe area share of 0.05, the row sits at 800 - 80 - 70 = 650.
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
    close.get<Button>()->onClick.add([this] { closeSystemScreen(_left <= 0 ? Watched : ClosedEarly); });
    _close = &close;
    _left = format == AdFormat::Rewarded ? testAdSettings().rewardSeconds : testAdSettings().closeSeconds;
    show();
  }

  void update() override {
    // Unscaled time keeps the countdown going while the game's own time is slowed or stopped.
    _left -= gameClock().unscaledFrameTime();
    show();
  }

 private:
  void show() {
    bool hasReward = format == AdFormat::Rewarded, isOver = _left <= 0;
    _close->setActive(hasReward || isOver);
    std::string left = std::to_string(int(std::ceil(std::max(_left, 0.0))));
    _status->setText(isOver ? (hasReward ? "Reward earned" : "") : (hasReward ? "Reward in " : "") + left);
  }

  Ref<Label> _status;
  Ref<Object> _close;
  double _left = 0;
};

}  // namespace

void showTestAd(AdFormat format, std::function<void(TestAdEnd)> answer) {
  if (scriptedAnswer("ad") == Failed) {
    return mainQueue().push([answer = std::move(answer)] { answer(TestAdEnd::Failed); });
  }
  auto build = [format](Object& canvas) { canvas.add<TestAdScreen>().format = format; };
  // A reward needs both the rewarded format and the full wait. An interstitial that ran out also
  // ends with Watched, and the format check turns that into Closed.
  openSystemScreen({"ad", build, [format, answer = std::move(answer)](const std::string& end) {
                      answer(format == AdFormat::Rewarded && end == Watched ? TestAdEnd::Rewarded : TestAdEnd::Closed);
                    }});
}

Object& makeTestBanner(const BannerLook& look) {
  // Indexed by look.position, so the order must match that enum: x runs from left to right, y is 1
  // at the top and -1 at the bottom.
  constexpr glm::vec2 Places[] = {{-1, 1}, {0, 1}, {1, 1}, {0, 0}, {-1, 0}, {1, 0}, {-1, -1}, {0, -1}, {1, -1}};
  glm::vec2 place = Places[size_t(look.position)];
  bool isTablet = screen().aspect() >= 1 / 1.6f;
  glm::vec2 size =
      (isTablet ? glm::vec2(728, 90) : glm::vec2(320, 50)) * screenDensity() * Canvas::Width / float(screen().size.x);
  size.x = std::min(size.x, Canvas::Width);
  const glm::vec4& covered = deviceProfile().safeArea;
  float edge = place.y < 0 ? covered.y : covered.w;

  Object& canvas = world().create("TestBanner");
  canvas.add<Canvas>();
  Object& strip = buildFromJson(canvas, {{"name", "strip"},
                                         {"size", {Canvas::Width, size.y}},
                                         {"Image", {{"colour", look.background.toText()}, {"hits", true}}}});
  // Half the free height brings the strip flush to the edge, then the safe area pushes it inwards.
  // In the middle row place.y is 0, which cancels both.
  strip.setLocalPosition({0, place.y * ((Canvas::height() - size.y) / 2 - edge * Canvas::height()), 0});
  Object& ad = buildFromJson(
      strip, {{"name", "ad"},
              {"size", {size.x, size.y}},
              {"Image", {{"colour", "#4f6d9e"}}},
              {"children", Json::array({systemText("text", "TEST AD", size.y * 0.4f, "#ffffff", {500, size.y})})}});
  ad.setLocalPosition({place.x * (Canvas::Width - size.x) / 2, 0, 0});
  return canvas;
}
