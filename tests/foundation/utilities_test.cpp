/*
 * Checks the small helpers around the game: time and number texts, random draws, old prices, the
 * event bus, device questions, coroutines, attribution, logging, grid layout and managers. Text
 * helpers are mostly run through tables that pair an input with the expected text, picked around
 * the values where the format switches. Tests that need time or frames advance the test world with
 * step and runFor instead of waiting. Some change shared state such as the clock or the number
 * signs and put it back before they end.
 */
#include "analytics/adjust_helper.h"
#include "assets/game_util.h"
#include "engine/format/format.h"
#include "engine/system_screen/system_screen.h"
#include "engine/text/label.h"
#include "foundation/coroutine_manager.h"
#include "foundation/curved_text.h"
#include "foundation/device_helper.h"
#include "foundation/event_params.h"
#include "foundation/time_util.h"
#include "foundation/ui_util.h"
#include "foundation/util.h"
#include "foundation/zorbel_logger.h"
#include "services/device_services.h"
#include "test_world.h"

namespace {

class Utilities : public TestWorld {};

// In a braced table only the first row has to name the type; the rows after it take it over.
template <class Value>
struct TextCase {
  Value value;
  const char* text;
};

TEST_F(Utilities, CountdownsReadAsPlayersExpect) {
  // Hours appear from 3600 on and days from 86400 on, where minutes and seconds drop out: 90061 is
  // one day, one hour, one minute and one second, and reads "1d 1h". Negative time reads as zero.
  for (auto [seconds, text] : {TextCase<int>{59, "00:59"},
                               {3599, "59:59"},
                               {3600, "01:00:00"},
                               {86399, "23:59:59"},
                               {86400, "1d 0h"},
                               {90061, "1d 1h"},
                               {-5, "00:00"}}) {
    EXPECT_EQ(TimeUtil::getLetterTime(seconds, false), text);
  }
  EXPECT_EQ(TimeUtil::getLetterTime(59, true), "00:00:59");
  // Two results are joined here: "59:59", where a full hour stops at the highest value without
  // hours, and "00:00:00" for the negative input.
  EXPECT_EQ(TimeUtil::second2String(3600, true) + TimeUtil::second2String(-10, false), "59:5900:00:00");
  // A larger unit starts only above its limit: 3600 is still "60m", and 3601 is "1h".
  for (auto [seconds, text] : {TextCase<int>{3600, "60m"}, {3601, "1h"}, {60, "60s"}, {61, "1m"}, {0, "0s"}}) {
    EXPECT_EQ(TimeUtil::getFormatTimeStr(seconds), text);
  }
  // The limits are exclusive here as well, so exactly one day is "24h" and exactly one second
  // falls through to "0 seconds". Fractions are cut off: 90 seconds read "1m".
  for (auto [seconds, text] :
       {TextCase<double>{90000, "1d"}, {90, "1m"}, {1.5, "1s"}, {1, "0 seconds"}, {86400, "24h"}}) {
    EXPECT_EQ(TimeUtil::GetFormattedTime(seconds), text);
  }
}

TEST_F(Utilities, DaysChangeAtMidnightUtc) {
  EXPECT_EQ(TimeUtil::dateToTimeStamp("2024-03-01"), 1709251200000);
  // The pattern is strict about two digits and dashes, and a date that the calendar doesn't have
  // is refused rather than carried into the next month.
  for (const char* wrong : {"2024-3-1", "2024-02-30", "2024-13-01", "today", "2024/03/01"}) {
    EXPECT_THROW(TimeUtil::dateToTimeStamp(wrong), std::invalid_argument) << wrong;
  }
  // 86399999 is the last millisecond of day 0, so tomorrow begins one millisecond later.
  EXPECT_EQ(TimeUtil::getDayByTs(86399999), 0);
  EXPECT_EQ(TimeUtil::getTomorrowTimestamp(86399999), 86400000);
  EXPECT_EQ(TimeUtil::getTomorrowTimestamp(-1), 86400000);
  const int64_t now = gameClock().utcMilliseconds();
  gameClock().setUtcMilliseconds(4102444800000);  // beyond what 32 bits of seconds hold
  EXPECT_EQ(TimeUtil::getTimeStampSecond(), 4102444800);
  EXPECT_EQ(TimeUtil::getDateTimeNow().year, 2100);
  gameClock().setUtcMilliseconds(now);  // later tests ask a server that lives today
}

TEST_F(Utilities, NumbersAreWrittenWithTheRegionsSigns) {
  // Below 10000 the number is written out in groups. The unit is picked before rounding, which is
  // why 999999 becomes "1,000K" and not "1M"; 12500 rounds up to "13K".
  for (auto [number, text] : {TextCase<int64_t>{9999, "9,999"},
                              {10000, "10K"},
                              {12500, "13K"},
                              {999999, "1,000K"},
                              {1250000, "1.3M"},
                              {9999999, "10M"},
                              {1500000000, "1.5B"},
                              {25000000000, "25B"},
                              {-5, "-5"}}) {
    EXPECT_EQ(Util::formatNumber(number), text);
  }
  EXPECT_EQ(Util::centToDollar(1999) + " " + Util::centToDollar(5), "19.99 0.05");
  // The decimal sign comes first, the grouping sign second. Both are shared by the number helpers,
  // so the defaults are put back before the next checks.
  numberSigns() = {",", "."};
  EXPECT_EQ(Util::toThreeParts(1234567) + " " + Util::centToDollar(499), "1.234.567 4,99");
  numberSigns() = NumberSigns();
  // Placeholders without an argument, by number or by name, stay in the text as they are.
  EXPECT_EQ(format("{0} of {1:D3}, {2} {x} {0:F2}", 7, 5), "7 of 005, {2} {x} 7.00");
  // Halves go to the even neighbour: 2 + 4 = 6, where rounding halves up would give 3 + 4 = 7.
  EXPECT_EQ(roundEven(2.5) + roundEven(3.5), 6);
}

TEST_F(Utilities, DrawsKeepTheirPromises) {
  // The list holds weights, so only index 2 can be drawn. Without entries the answer is -1, and
  // with nothing but zeros it is the last index.
  EXPECT_EQ(Util::RandomIndex({0, 0, 5}), 2);
  EXPECT_EQ(Util::RandomIndex({}), -1);
  EXPECT_EQ(Util::RandomIndex({0, 0}), 1);
  EXPECT_THROW(Util::Pick(3, 4), std::invalid_argument);
  // The results are random, so rules that must hold for any draw are tried fifty times.
  for (int round = 0; round < 50; ++round) {
    auto picked = Util::Pick(5, 5);
    std::sort(picked.begin(), picked.end());
    EXPECT_EQ(picked, (std::vector{0, 1, 2, 3, 4}));
    std::vector<int> moved{0, 1, 2, 3, 4, 5};
    Util::shuffle(moved);
    // A shuffle leaves no element in its old place, which is more than a plain random order
    // promises.
    for (int i = 0; i < 6; ++i) EXPECT_NE(moved[size_t(i)], i);
    std::vector<int> part{0, 1, 2, 3, 4, 5};
    // The arguments are a start and a count: indices 2, 3 and 4 may change, and 0, 1 and 5 must
    // not.
    Util::ShuffleRange(part, 2, 3);
    EXPECT_TRUE(part[0] == 0 && part[1] == 1 && part[5] == 5);
    auto buckets = Util::PickByBucket(10, 3);
    EXPECT_TRUE(std::is_sorted(buckets.begin(), buckets.end()) && buckets.size() == 3 && buckets[2] < 10);
  }
  std::vector<int> four(4);
  // Start 2 and count 3 would reach index 4, one past the end of four elements.
  EXPECT_THROW(Util::ShuffleRange(four, 2, 3), std::out_of_range);
}

TEST_F(Utilities, TextsAndSmallMathematics) {
  EXPECT_TRUE(Util::isValidName("Player_1") && Util::isValidName("a b"));
  EXPECT_FALSE(Util::isValidName("") || Util::isValidName("hey!") || Util::isValidName("Zoë"));
  EXPECT_TRUE(Util::containEmoj("hi 😀") && !Util::containEmoj("Zoë's level-3"));
  EXPECT_EQ(Util::removeEmojis(" ab😀c "), "abc");
  EXPECT_TRUE(Util::containPunctuation("a&b") && !Util::containPunctuation("it's-ok"));
  EXPECT_EQ(Util::compareVersion("1.2.10", "1.2.9"), 1);
  // Parts compare as numbers, so 10 is above 9, and if all shared parts are equal the version with
  // fewer parts is the lower one.
  EXPECT_EQ(Util::compareVersion("1.2", "1.2.0"), -1);
  // Divisors come in pairs, so the root of a square is listed twice: 4 times 4 is 16.
  EXPECT_EQ(Util::GetDivisors(16), (std::vector{1, 2, 4, 4, 8, 16}));
  std::vector<std::vector<int>> splits;
  Util::addSplit(splits, 5, 3, 1);
  // These are the ways to write 5 as a sum of parts no larger than 3, with the larger parts first
  // so that no sum appears twice.
  EXPECT_EQ(splits, (std::vector<std::vector<int>>{{3, 2}, {3, 1, 1}, {2, 2, 1}, {2, 1, 1, 1}, {1, 1, 1, 1, 1}}));
}

TEST_F(Utilities, RewardsMergeByKindAndPiecesById) {
  std::vector<Item> own{{ItemType::Coin, 100}};
  EXPECT_EQ(GameUtil::mergeItems(own, {{ItemType::Coin, 50}, {ItemType::Hammer, 1}, {ItemType::Coin, 10}}),
            (std::vector<Item>{{ItemType::Coin, 160}, {ItemType::Hammer, 1}}));
  // The first list is changed in place as well as returned: 100 + 50 + 10 = 160.
  EXPECT_EQ(own[0].itemCount, 160);
  // The third value is the id. The two pieces with id 3 become one entry, and the one with id 4
  // stays apart.
  EXPECT_EQ(
      GameUtil::mergeItems({{ItemType::MergePiece, 1, 3}, {ItemType::MergePiece, 1, 4}, {ItemType::MergePiece, 2, 3}})
          .size(),
      2u);
}

TEST_F(Utilities, AnOldPriceIsWrittenAsTheStoreWritesItsOwn) {
  struct Case {
    const char *price, *before;
    int percent = 200;
  };
  // The percentage is added on top of the price: 200 makes $1.99 three times as much, $5.97, and
  // 50 makes $4.99 into 7.485, rounded to $7.49. The sign, its side, the spaces, the grouping, the
  // number of decimals and even the digits' script are taken from the store's text.
  const Case cases[] = {{"$1.99", "$5.97"},
                        {"$4.99", "$7.49", 50},
                        {"1,99 €", "5,97 €"},
                        {"Rs.450.00", "Rs.1350.00"},
                        {"1.234,50 €", "3.703,50 €"},
                        {"₹1,999.00", "₹5,997.00"},
                        {"12\u202f990,00\u00a0₽", "38\u202f970,00\u00a0₽"},
                        {"CHF 1’500.00", "CHF 4’500.00"},
                        {"¥300", "¥900"},
                        {"₩2,500", "₩7,500"},
                        {"Rp 29.000", "Rp 87.000"},
                        {"KWD 0.200", "KWD 0.600"},
                        {"٤٫٩٩ ر.س.", "١٤٫٩٧ ر.س."}};
  Label& origin = world().create("origin").add<Label>();
  for (const Case& test : cases) {
    GameUtil::showOriginPrice(test.price, 499, origin, test.percent);
    EXPECT_TRUE(origin.object().isActive());
    EXPECT_EQ(origin.text(), test.before);
  }
  // A price without digits gives nothing to calculate from, so the label is hidden.
  GameUtil::showOriginPrice("?", 499, origin, 200);
  EXPECT_FALSE(origin.object().isActive()) << "with the line that strikes it out";
}

// Notes what it hears and can then run `also`, which lets a test change the listeners in the
// middle of a call.
struct Heard {
  std::vector<int> values;
  std::function<void()> also;
  void hear(const CommonIntParam& heard) {
    values.push_back(heard.param);
    if (also) also();
  }
};
class HearingComponent : public Component {
 public:
  // Static, so that it can still be read once the component is destroyed.
  static inline int count;
  void hear() { ++count; }
};

TEST_F(Utilities, TheBusCallsWhoWasThereWhenTheCallBegan) {
  auto& bus = EventManager::Instance();
  constexpr EventKey<CommonIntParam> Test("Test");
  Heard first, second, late;
  // Runs while the bus is calling: `second` is removed before its turn and `late` is added.
  // Neither may affect the call under way, only the next one.
  first.also = [&] {
    bus.RemoveListener(Test, &second, &Heard::hear);
    bus.AddListener(Test, &late, &Heard::hear);
  };
  auto& component = world().create("listener").add<HearingComponent>();
  HearingComponent::count = 0;
  bus.AddListener(Test, &first, &Heard::hear);
  bus.AddListener(Test, &component, &HearingComponent::hear);
  bus.AddListener(Test, &second, &Heard::hear);
  bus.AddListener(Test, &second, &Heard::hear);
  CommonIntParam param;
  param.param = 4;
  bus.TriggerEvent(Test, param);
  // It was registered twice and hears 4 twice, although it had been removed by then. That one
  // removal took out both registrations, as the unchanged size after the next call shows.
  EXPECT_EQ(second.values, (std::vector{4, 4}));
  EXPECT_TRUE(late.values.empty());
  // The component never removes itself from the bus; destroying its object has to be enough to end
  // the calls.
  destroy(&component.object());
  step();
  first.also = nullptr;
  param.param = 5;
  bus.TriggerEvent(Test, param);
  EXPECT_EQ(second.values.size(), 2u);
  EXPECT_EQ(late.values, std::vector{5});
  EXPECT_EQ(HearingComponent::count, 1) << "it is gone";
  first.also = [] { throw std::runtime_error("no"); };
  // An exception in a listener isn't swallowed but reaches whoever triggered the event.
  EXPECT_THROW(bus.TriggerEvent(Test, param), std::runtime_error);
  bus.TriggerEvent(EventKey("nobody listens"));
}

TEST_F(Utilities, ScreensOfAllShapesAreMeasuredInTheSameUnits) {
  struct Case {
    glm::ivec2 size;
    bool pad, isLong;
    float shortRatio;
  };
  // Pads and long screens keep the ratio 1; only the shorter phones shrink. The last two rows lie
  // close together: height by width is 1.65 for a phone and 1.6 for a pad.
  for (const Case& one : {Case{{1080, 1920}, false, false, 0.856f},
                          {{1080, 2400}, false, true, 1},
                          {{1536, 2048}, true, false, 1},
                          {{1000, 1650}, false, false, 0.8f},
                          {{1600, 2560}, true, false, 1}}) {
    resetWorld();
    setScreenSize(one.size);
    auto device = DeviceHelper::Instance();
    EXPECT_EQ(device->IsPad(), one.pad);
    EXPECT_EQ(device->isLongScreen(), one.isLong);
    EXPECT_NEAR(device->shortScreenRatio(), one.shortRatio, 1e-3);
  }
  resetWorld();
  setScreenSize({1080, 1920});
  deviceProfile().safeArea = {0, 0, 0, 100.0f / 1920};
  EXPECT_NEAR(DeviceHelper::Instance()->getSafeAreaOffset(1).y, -46.1, 0.1);
  deviceProfile().cores = 4;
  EXPECT_TRUE(DeviceHelper::Instance()->isOlderModels());
}

TEST_F(Utilities, TheDeviceIdIsMadeOnceAndKept) {
  deviceProfile().deviceId = "short";
  std::string id = DeviceHelper::Instance()->GetUDID();
  EXPECT_GT(id.size(), 25u);
  resetWorld();
  deviceProfile().deviceId = "0123456789abcdef";
  // After the restart the device offers a longer id, but the one made and stored before wins, so
  // the player's id doesn't change.
  EXPECT_EQ(DeviceHelper::Instance()->GetUDID(), id);
  deviceProfile().region = "";
  EXPECT_EQ(DeviceHelper::GetRegion(), "UNKNOWN REGION");
}

TEST_F(Utilities, TheDeviceShakesInItsPatternsUnlessSwitchedOff) {
  deviceProfile().vibrator = true;
  auto device = DeviceHelper::Instance();
  device->isVibrateOn = true;
  device->Init();
  // Counts only the vibrations that this pattern adds, and runs long enough for those that follow
  // the first.
  auto shakes = [&](int pattern) {
    int count = deviceServices().vibrations;
    device->customVibrate(pattern);
    runFor(0.35);
    return deviceServices().vibrations - count;
  };
  // Braced lists are evaluated from left to right, so one pattern ends before the next begins.
  EXPECT_EQ(std::vector({shakes(0), shakes(2), shakes(7)}), (std::vector{0, 1, 4}));
  device->isVibrateOn = false;
  EXPECT_EQ(shakes(7), 0);
}

TEST_F(Utilities, AlertsOfTheDeviceAnswerWhenTheGameIsBack) {
  std::vector<int> pressed;
  deviceServices().showAlert("Title", "Text", {"No", "Yes"}, [&](int button) { pressed.push_back(button); });
  EXPECT_TRUE(pressed.empty());
  step(2);
  EXPECT_TRUE(isSuspended());
  // The answer is the index of the button, here "Yes". It arrives some frames later, when the game
  // runs again.
  closeSystemScreen("1");
  step(2);
  EXPECT_EQ(pressed, std::vector{1});
  EXPECT_FALSE(isSuspended());
}

TEST_F(Utilities, DelayedWorkCountsItsOwnTime) {
  int runs = 0, done = 0;
  bool interrupted = false;
  // Runs at 0, 1 and 2 seconds and then calls the last function once, which adds 1 to `done`.
  CoroutineManagerExtensions::StartCoroutine(
      CoroutineManager::RunPeriodicallyForAWhileCoroutine(3, 1, [&] { ++runs; }, 0, [&] { ++done; }));
  CoroutineManagerExtensions::StartCoroutine(
      CoroutineManager::RunDelayedCoroutine(2, [&] { done += 10; }, [&] { return interrupted; }));
  runFor(0.5);
  EXPECT_EQ(runs, 1);
  // An interruption doesn't cancel the work but brings it forward: the 10 arrive after 0.6 seconds
  // instead of 2.
  interrupted = true;
  runFor(0.1);
  EXPECT_EQ(done, 10);
  runFor(3);
  EXPECT_EQ(runs, 3);
  EXPECT_EQ(done, 11);
  std::vector<float> values;
  CoroutineManagerExtensions::StartCoroutine(
      CoroutineManager::LerpCoroutine([&](float v) { values.push_back(v); }, {}, {}, {}, 0.1f));
  runFor(0.5);
  // Both ends are hit exactly, whatever the frame times are.
  EXPECT_EQ(values.front(), 0);
  EXPECT_EQ(values.back(), 1);
}

// An attribution service whose id is empty for the first three questions and there from the fourth
// on.
struct LateAttribution : AttributionService {
  int asked = 0;
  void start(AttributionListener) override {}
  void endFirstSessionDelay() override {}
  void trackEvent(const std::string&) override {}
  void trackPurchase(const AttributedPurchase&) override {}
  void trackSubscription(const AttributedSubscription&) override {}
  void trackAdRevenue(const std::string&, double, const std::string&) override {}
  void getId(std::function<void(std::string)> answer) override { answer(++asked > 3 ? "adjust-1" : ""); }
  void getGoogleAdId(std::function<void(std::string)> answer) override { answer("gaid"); }
  void getIdfa(std::function<void(std::string)> answer) override { answer(""); }
  void getAttribution(std::function<void(std::optional<AttributionRecord>)> answer) override {
    answer(AttributionRecord{"tracker", "Google Ads Installs ACI", ""});
  }
};

TEST_F(Utilities, TheAttributionIdIsAskedForUntilItIsThere) {
  auto service = std::make_unique<LateAttribution>();
  // The service is given away in the next line; this reference still reaches its counter.
  LateAttribution& late = *service;
  useAttributionService(std::move(service));
  auto id = AdjustHelper::GetCachedOrFetchAdjustIdAsync();
  auto infos = AdjustHelper::GetNetworkInfos();
  runFor(5.5);
  EXPECT_FALSE(id.isDone());
  runFor(1);
  ASSERT_TRUE(id.isDone());
  EXPECT_EQ(id.get(), "adjust-1");
  EXPECT_EQ(infos.get()[0], "GoogleAdsACI");
  EXPECT_TRUE(AdjustHelper::GetCachedOrFetchAdjustIdAsync().isDone());
  // The second request was answered from the cache, so the service wasn't asked a fifth time.
  EXPECT_EQ(late.asked, 4);
}

TEST_F(Utilities, TheLibrarysLogLinesNameTheirCaller) {
  // The caller's name is put together from the file name without folder and ending, and the
  // method.
  EXPECT_TRUE(
      ZorbelLogger::Format("x", "Init", "src/api/ApiService.cpp").ends_with("] [ZorbelSdk] (ApiService.Init) :: x"));
  ZorbelLogger::Log("quiet");
  ZorbelLogger::LogError("loud");
  EXPECT_EQ(logged().size(), 1u);
  EXPECT_TRUE(logged(Severity::Information).empty());
}

TEST_F(Utilities, AGridCentresEachRow) {
  Object& grid = world().create("grid");
  for (int i = 0; i < 6; ++i) world().create("cell", &grid).setActive(i != 2);
  auto& layout = grid.add<CustomLayoutGroup>();
  layout.column = 3, layout.itemWidth = 100, layout.itemHeight = 120;
  step();
  // The inactive cell takes no place, so five cells fill a row of three and a row of two. The
  // first row starts at -100; the second is centred by itself at -50 and 50, and the rows lie 60
  // above and below the middle.
  EXPECT_EQ(grid.child(0)->localPosition(), glm::vec3(-100, 60, 0));
  EXPECT_EQ(grid.child(5)->localPosition(), glm::vec3(50, -60, 0));
  // The layout leaves the inactive cell where it was.
  EXPECT_EQ(grid.child(2)->localPosition(), glm::vec3(0, 0, 0));
}

TEST_F(Utilities, ManagersAreMadeOnceAndNeverWhileTheGameQuits) {
  // Asking whether it exists doesn't create it; the first call of Instance does.
  EXPECT_FALSE(CoroutineProvider::InstanceExists());
  auto provider = CoroutineProvider::Instance();
  EXPECT_EQ(provider->object().name, "CoroutineProvider");
  Object& other = world().create("duplicate");
  other.add<CoroutineProvider>();
  EXPECT_EQ(CoroutineProvider::Instance(), provider);
  CoroutineProvider::DestroySelf();
  EXPECT_FALSE(CoroutineProvider::InstanceExists());
  world().beginQuit();
  // While the game quits, Instance returns null instead of making a new manager.
  EXPECT_FALSE(CoroutineProvider::Instance());
}

}  // namespace
