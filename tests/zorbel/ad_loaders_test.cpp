#include "engine/data/fields.h"
#include "test_world.h"
#include "zorbel/ads/ad_manager_factory.h"
#include "zorbel/ads/tiered_ad_manager.h"

using namespace Zorbel::Ads::Core;

namespace {

/// A network that does what a test says, and remembers when it was asked for what.
class ScriptedAds final : public AdUnitNetwork {
 public:
  enum class Load { Arrives, Fails, Hangs, ArrivesLate };
  enum class End { Rewarded, Closed, RewardedAfterClose, FailsToShow };
  static inline std::map<std::string, Load> loads;
  static inline std::map<std::string, End> ends;
  static inline std::map<std::string, double> revenues;
  static inline std::vector<std::pair<std::string, double>> asked;  ///< unit and second
  static inline std::vector<std::string> shown;

  static void forget() { loads.clear(), ends.clear(), revenues.clear(), asked.clear(), shown.clear(); }

  void start(const AdPrivacy&, std::function<void()> ready) override { mainQueue().push(std::move(ready)); }
  void load(AdFormat, const std::string& unit, double, std::function<void(std::optional<LoadedAd>)> answer) override {
    asked.emplace_back(unit, gameClock().realSeconds());
    if (loads[unit] == Load::Hangs) return;
    after(loads[unit] == Load::ArrivesLate ? 61 : 0, [this, unit, answer] {
      bool arrived = loads[unit] != Load::Fails;
      if (arrived) _ready.insert(unit);
      answer(arrived ? std::optional(LoadedAd{revenues[unit]}) : std::nullopt);
    }).unscaled();
  }
  void keepReady(AdFormat, const std::string& unit, int, std::function<void()> arrived) override {
    asked.emplace_back(unit, gameClock().realSeconds());
    if (loads[unit] != Load::Arrives) return;
    _kept.insert(unit);
    mainQueue().push(arrived);
  }
  bool isReady(const std::string& unit) const override { return _ready.contains(unit) || _kept.contains(unit); }
  void show(AdFormat, const std::string& unit, std::function<void()> rewarded,
            std::function<void(bool)> ended) override {
    shown.push_back(unit);
    _ready.erase(unit);
    End end = ends[unit];
    if (end == End::Rewarded) mainQueue().push(rewarded);
    mainQueue().push([ended, end] { ended(end != End::FailsToShow); });
    if (end == End::RewardedAfterClose) after(0.5, rewarded);
  }
  void setBannerVisible(const std::string& unit, bool visible) override { seen = visible ? unit : ""; }
  static inline std::string seen;

 private:
  std::set<std::string> _ready, _kept;
};

using Load = ScriptedAds::Load;
using End = ScriptedAds::End;

AdManagerSettings mediated() {
  AdManagerSettings settings;
  settings._androidMediation = MediationType::MaxAndAdmob;
  settings._maxAndroidBannerAdUnitId = "max banner";
  settings._maxAndroidInterstitialAdUnitId = "max inter";
  settings._maxAndroidRewardedAdUnitId = "max rewarded";
  settings._adMobAndroidBackfillBannerAdUnitId = "fill banner";
  settings._adMobAndroidBackfillInterstitialAdUnitId = "fill inter";
  settings._adMobAndroidBackfillRewardedAdUnitIds = {"fill one", "fill two", "fill one", " "};
  return settings;
}
AdManagerSettings priced() {
  AdManagerSettings settings = mediated();
  settings._isNeftaActive4Android = true;
  settings._neftaAndroidAppId = "app";
  settings._maxAndroidInterstitialAdUnitIdB = "max inter B";
  settings._maxAndroidRewardedAdUnitIdB = "max rewarded B";
  return settings;
}
AdManagerSettings waterfall() {
  AdManagerSettings settings = mediated();
  settings._maxIosInterstitialAdHighUnitId = "high";
  settings._maxIosInterstitialAdMediumUnitId = "medium";
  settings._maxIosInterstitialAdMainUnitId = "main";
  return settings;
}
AdManagerSettings direct() {
  AdManagerSettings settings = mediated();
  settings._androidMediation = MediationType::AdmobMediation;
  settings._adMobAndroidMainBannerAdUnitId = "main banner";
  settings._adMobAndroidMainInterstitialAdUnitId = "main inter";
  settings._adMobAndroidMainRewardedAdUnitId = "main rewarded";
  return settings;
}

}  // namespace

class AdLoadersTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    ScriptedAds::forget();
    _advisor = priceAdvisor();
    priceAdvisor() = [](AdFormat, std::optional<double>, auto answer) { mainQueue().push([answer] { answer(0.01); }); };
  }
  void TearDown() override {
    priceAdvisor() = _advisor;
    TestWorld::TearDown();
  }
  void begin(const AdManagerSettings& settings, int interval = 0) {
    resetWorld();
    for (AdSide side : {AdSide::Mediation, AdSide::Direct}) useAdUnits(side, std::make_unique<ScriptedAds>());
    auto shared = std::make_shared<AdManagerSettings>(settings);
    ads = AdManagerFactory::GetAdManager(shared);
    auto yes = [] { return true; };
    ScriptedAds::asked.clear(), ScriptedAds::shown.clear();
    _start = gameClock().realSeconds();
    ads->Init(
        shared, AbstractAdManager::BannerPosition::BottomCenter, {}, yes, yes, yes, yes,
        [interval] { return interval; }, [](bool) {}, false);
  }
  /// The seconds after the start at which a unit was asked to load.
  std::vector<int> secondsOf(const std::string& unit) const {
    std::vector<int> seconds;
    for (const auto& [name, at] : ScriptedAds::asked) {
      if (name == unit) seconds.push_back(int(std::lround(at - _start)));
    }
    return seconds;
  }
  /// Every answer to one request, in their order: x for yes.
  std::string show(bool rewarded) {
    std::string answers;
    auto answer = [&](bool good) { answers += good ? 'x' : '.'; };
    rewarded ? ads->ShowRewardedAd(answer) : ads->ShowInterstitial(answer);
    runFor(3);
    return answers;
  }

  std::shared_ptr<AbstractAdManager> ads;

 private:
  double _start = 0;
  PriceAdvisor _advisor;
};

TEST_F(AdLoadersTest, FormatsBeginOneAfterTheOther) {
  begin(mediated());
  runFor(30);
  for (auto [unit, second] : {std::pair("max banner", 0),
                              {"max inter", 3},
                              {"max rewarded", 5},
                              {"fill banner", 0},
                              {"fill inter", 8},
                              {"fill one", 18},
                              {"fill two", 18}}) {
    EXPECT_EQ(secondsOf(unit), std::vector<int>{second}) << unit;
  }
  begin(direct());
  runFor(30);
  for (auto [unit, second] :
       {std::pair("main banner", 0), {"main inter", 3}, {"main rewarded", 5}, {"fill inter", 8}, {"fill one", 18}}) {
    EXPECT_EQ(secondsOf(unit), std::vector<int>{second}) << unit;
  }
  EXPECT_TRUE(secondsOf("fill banner").empty()) << "one banner is enough for one network";
}

TEST_F(AdLoadersTest, FailedLoadsAreTriedAfterGrowingWaits) {
  struct Case {
    AdManagerSettings settings;
    const char* unit;
    std::vector<int> waits;
  };
  for (const Case& test :
       {Case{mediated(), "max inter", {2, 4, 8, 16, 32, 32}}, Case{mediated(), "max rewarded", {2, 4, 8, 16, 32, 32}},
        Case{mediated(), "fill inter", {2, 4, 8, 16, 32, 32}}, Case{mediated(), "fill one", {2, 4, 8, 16, 32, 64, 64}},
        Case{priced(), "max inter", {2, 4, 8, 16, 32, 64, 64}}, Case{waterfall(), "high", {2, 4, 8, 16, 32, 64, 64}},
        Case{direct(), "main banner", {2, 4, 8, 16, 32, 64, 64}}}) {
    ScriptedAds::forget();
    for (const char* unit : {"max inter", "max inter B", "max rewarded", "fill inter", "fill one", "high", "medium",
                             "main", "main banner"}) {
      ScriptedAds::loads[unit] = Load::Fails;
    }
    begin(test.settings);
    runFor(230);
    std::vector<int> at = secondsOf(test.unit), waits;
    for (size_t i = 1; i < at.size() && waits.size() < test.waits.size(); ++i) waits.push_back(at[i] - at[i - 1]);
    EXPECT_EQ(waits, test.waits) << test.unit;
  }
}

TEST_F(AdLoadersTest, ALoadWithoutAnAnswerIsGivenUp) {
  for (Load load : {Load::Hangs, Load::ArrivesLate}) {
    ScriptedAds::loads["max inter"] = load;
    begin(mediated());
    runFor(64);
    ScriptedAds::loads["max inter"] = Load::Arrives;
    EXPECT_EQ(show(false), "x");
    EXPECT_EQ(ScriptedAds::shown, std::vector<std::string>{"fill inter"});
    runFor(5);
    EXPECT_EQ(show(false), "x");
    EXPECT_EQ(ScriptedAds::shown.back(), "max inter") << "it was asked again";
  }
}

TEST_F(AdLoadersTest, EveryRequestEndsInOneAnswer) {
  for (const AdManagerSettings& settings : {mediated(), priced(), waterfall(), direct()}) {
    for (End end : {End::Rewarded, End::Closed, End::RewardedAfterClose, End::FailsToShow}) {
      for (bool loads : {true, false}) {
        ScriptedAds::forget();
        for (const char* unit : {"max inter", "max inter B", "max rewarded", "max rewarded B", "fill inter", "fill one",
                                 "fill two", "high", "medium", "main", "main inter", "main rewarded"}) {
          ScriptedAds::ends[unit] = end;
          ScriptedAds::loads[unit] = loads ? Load::Arrives : Load::Fails;
        }
        begin(settings);
        EXPECT_EQ(show(false) + show(true), "..") << "nothing is there yet";
        runFor(25);
        bool isDirect = settings._androidMediation == MediationType::AdmobMediation;
        bool earned = end == End::Rewarded || (end == End::RewardedAfterClose && isDirect);
        for (int round = 0; round < 2; ++round) {
          EXPECT_EQ(show(false), loads && end != End::FailsToShow ? "x" : ".") << int(end);
          EXPECT_EQ(show(true), loads && earned ? "x" : ".") << int(end);
          runFor(3);
        }
      }
    }
  }
}

TEST_F(AdLoadersTest, TheNextSourceStepsInWithinTheSameRequest) {
  ScriptedAds::ends = {{"max inter", End::FailsToShow}, {"max rewarded", End::FailsToShow}};
  begin(mediated());
  runFor(25);
  EXPECT_EQ(show(false) + show(true), "xx");
  EXPECT_EQ(ScriptedAds::shown, (std::vector<std::string>{"max inter", "fill inter", "max rewarded", "fill one"}));

  ScriptedAds::forget();
  ScriptedAds::ends["max rewarded"] = End::Closed;
  begin(mediated());
  runFor(25);
  EXPECT_EQ(show(true), ".");
  EXPECT_EQ(ScriptedAds::shown.size(), 1u) << "who closes an ad is not shown another one";
}

TEST_F(AdLoadersTest, OneAdAtATimeAndWithTheirDistance) {
  begin(mediated(), 30);
  runFor(25);
  std::string answers;
  auto answer = [&](bool good) { answers += good ? 'x' : '.'; };
  ads->ShowInterstitial(answer);
  ads->ShowInterstitial(answer);
  ads->ShowRewardedAd(answer);
  runFor(1);
  EXPECT_EQ(answers, "..x");
  runFor(20);
  EXPECT_FALSE(ads->IsInterstitialAdReady());
  EXPECT_EQ(show(false), ".");
  runFor(10);
  EXPECT_EQ(show(false), "x");
}

TEST_F(AdLoadersTest, TheDearerAdIsShown) {
  for (auto [first, second, expected] :
       {std::tuple(0.002, 0.003, "max inter B"), {0.003, 0.003, "max inter"}, {0.004, 0.003, "max inter"}}) {
    ScriptedAds::forget();
    ScriptedAds::revenues = {{"max inter", first}, {"max inter B", second}};
    begin(priced());
    runFor(10);
    EXPECT_EQ(show(false), "x");
    EXPECT_EQ(ScriptedAds::shown, std::vector<std::string>{expected});
  }
}

TEST_F(AdLoadersTest, AWaterfallShowsTheHighestLevelThatHasAnAd) {
  ScriptedAds::loads["high"] = Load::Fails;
  begin(waterfall());
  runFor(5);
  EXPECT_TRUE(secondsOf("main").empty());
  EXPECT_EQ(show(false), "x");
  EXPECT_EQ(ScriptedAds::shown, std::vector<std::string>{"medium"});
  EXPECT_EQ(secondsOf("high").size(), 2u) << "after a show it begins at the top again";
}

TEST_F(AdLoadersTest, ABetterBannerTakesThePlaceOfALesserOne) {
  ScriptedAds::loads["max banner"] = Load::Fails;
  begin(mediated());
  ads->ShowBanner();
  runFor(1);
  EXPECT_EQ(ScriptedAds::seen, "fill banner");
  ScriptedAds::loads["max banner"] = Load::Arrives;
  runFor(3);
  EXPECT_EQ(ScriptedAds::seen, "max banner");
  ads->HideBanner();
  EXPECT_EQ(ScriptedAds::seen, "");
}
