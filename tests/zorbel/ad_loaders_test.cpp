/*
 * Drives the ad managers from AdManagerFactory through loading, showing, banners, privacy and
 * earnings, with scripted networks and a scripted price advisor behind them. A test fills the
 * static tables of ScriptedAds, then begin() resets the world, installs one such network for each
 * side and starts the manager. runFor lets the time pass in which loads and shows are answered,
 * and show() collects the answers to one request. Both networks share the tables, so what one case
 * has set holds for the next until forget() or a new value replaces it.
 */
#include "engine/data/fields.h"
#include "engine/files/files.h"
#include "recorded_reports.h"
#include "services/attribution.h"
#include "test_world.h"
#include "zorbel/ads/ad_manager_factory.h"
#include "zorbel/ads/tiered_ad_manager.h"

using namespace Zorbel::Ads::Core;

namespace {

/// A network that does what a test says, and remembers when it was asked for what.
class ScriptedAds final : public AdNetwork {
 public:
  // Arrives and, below, Rewarded come first because loads[unit] and ends[unit] create a missing
  // entry with the value zero: a unit that a test does not mention loads and pays its reward.
  enum class Load { Arrives, Fails, Hangs, ArrivesLate, Throws };
  enum class End { Rewarded, RewardedLongBeforeClose, Closed, RewardedAfterClose, FailsToShow, Throws, Never };
  static inline std::map<std::string, Load> loads;
  static inline std::map<std::string, End> ends;
  static inline std::map<std::string, double> revenues;
  static inline std::vector<std::pair<std::string, double>> asked;  ///< unit and second
  static inline std::vector<std::string> shown;
  static inline std::set<std::string> ready;
  static inline std::string seen;  ///< the banner
  static inline std::map<std::string, BannerPosition> places;
  static inline std::vector<std::string> told;  ///< of the player's choices and of starts
  static inline std::string broken;             ///< the one call that throws

  static void forget() {
    loads.clear(), ends.clear(), revenues.clear(), asked.clear(), shown.clear(), ready.clear(), told.clear();
    broken.clear();
  }

  explicit ScriptedAds(std::string name) : _name(std::move(name)) {}
  static void mayThrow(const char* call) {
    if (broken == call) throw std::runtime_error("out of order");
  }
  void setPrivacy(const AdPrivacy& privacy) override {
    mayThrow("setPrivacy");
    told.push_back(_name + (privacy.hasConsent ? " agreed" : " declined") + (privacy.doNotSell ? ", not sold" : ""));
  }
  void start(std::function<void()> ready) override {
    told.push_back(_name + " starts");
    mainQueue().push(std::move(ready));
  }
  void load(AdFormat, const std::string& unit, double, std::function<void(const AdLoad&)> answer) override {
    // Noted before the outcome is looked at, so a load that hangs or throws counts as an attempt
    // too.
    asked.emplace_back(unit, gameClock().realSeconds());
    if (loads[unit] == Load::Hangs) return;
    if (loads[unit] == Load::Throws) throw std::runtime_error("no such unit");
    // The table is read again when the answer is due, so a test can change the outcome of a late
    // load while it is under way. ready is filled before the answer, so that isReady already
    // agrees with it.
    after(loads[unit] == Load::ArrivesLate ? 61 : 0, [unit, answer] {
      if (loads[unit] == Load::Fails) return answer({.problem = "no fill"});
      ready.insert(unit);
      answer({.revenue = revenues[unit]});
    }).unscaled();
  }
  // Here the network itself keeps a unit filled: present() takes units out of ready but not out of
  // _kept, so a kept unit can be shown again without a new load. There is no callback for a
  // failure, so a unit that does not arrive stays silent.
  void keepReady(AdFormat, const std::string& unit, int, std::function<void()> arrived) override {
    mayThrow("keepReady");
    asked.emplace_back(unit, gameClock().realSeconds());
    if (loads[unit] != Load::Arrives) return;
    _kept.insert(unit);
    mainQueue().push(arrived);
  }
  bool isReady(const std::string& unit) const override {
    // Only the units of first choice fail here, so a broken isReady still leaves the fill units to
    // show. createBanner and setBannerVisible spare the fill banner in the same way.
    if (unit.starts_with("max") || unit.starts_with("main")) mayThrow("isReady");
    return ready.contains(unit) || _kept.contains(unit);
  }
  void createBanner(const std::string& unit, const BannerLook& look) override {
    if (unit == "max banner") mayThrow("createBanner");
    places[unit] = look.position;
  }
  // Hiding any unit empties seen, whichever unit stands in it. If a swap hid the old banner after
  // showing the new one, the test would find none.
  void setBannerVisible(const std::string& unit, bool visible) override {
    if (unit == "max banner") mayThrow("setBannerVisible");
    seen = visible ? unit : "";
  }
  void destroyBanner(const std::string& unit) override { ready.erase(unit), seen = ""; }

 private:
  // shown gets the unit before the outcome is known, so it lists attempts, failed ones included.
  // end is copied, so a later change of the table does not touch an ad that is already open. An
  // empty text to ended means closed, any other a failure to show.
  void present(AdFormat, const std::string& unit, std::function<void()> rewarded,
               std::function<void(const std::string&)> ended) override {
    shown.push_back(unit);
    ready.erase(unit);
    End end = ends[unit];
    if (end == End::Throws) throw std::runtime_error("no screen");
    if (end == End::Never) return;
    if (end == End::Rewarded || end == End::RewardedLongBeforeClose) mainQueue().push(rewarded);
    after(end == End::RewardedLongBeforeClose ? 2 : 0,
          [ended, end] { ended(end == End::FailsToShow ? "no picture" : ""); });
    if (end == End::RewardedAfterClose) after(0.5, rewarded);
  }

  std::string _name;
  std::set<std::string> _kept;
};

/// Proposes a cent, and remembers what becomes of it.
struct ScriptedPrices final : AdPriceAdvisor {
  static inline std::vector<std::string> heard;
  void start(const std::string& appId) override { heard = {appId}; }
  enum class Mood { Helpful, Silent, Throws };
  static inline Mood mood = Mood::Helpful;
  void propose(AdFormat, std::optional<double>, std::function<void(std::optional<double>)> answer) override {
    if (mood == Mood::Throws) throw std::runtime_error("no idea");
    if (mood == Mood::Helpful) mainQueue().push([answer] { answer(0.01); });
  }
  void requested(AdFormat, const std::string& unit, std::optional<double> floor) override {
    if (mood == Mood::Throws) throw std::runtime_error("no idea");
    heard.push_back(unit + (floor ? " at 0.01" : " at any price"));
  }
  void loadEnded(const std::string& unit, const AdLoad& load) override {
    heard.push_back(unit + (load.hasArrived() ? " came" : " failed"));
  }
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
  // The repeated id and the blank one have to be dropped: the test of the start expects fill one
  // to be asked for once.
  settings._adMobAndroidBackfillRewardedAdUnitIds = {"fill one", "fill two", "fill one", " "};
  return settings;
}
AdManagerSettings priced() {
  AdManagerSettings settings = mediated();
  settings._isNeftaActive4Android = true;
  settings._neftaAndroidAppId = "app";
  // The B units are asked for without a proposed price and compete with the first ones by revenue.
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
/// Without one of the two networks.
AdManagerSettings without(bool AdManagerSettings::* network) {
  AdManagerSettings settings = mediated();
  settings.*network = false;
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
    useAdPriceAdvisor(std::make_unique<ScriptedPrices>());
  }
  // The networks are replaced before the manager is built, so it cannot work with those of the
  // case before. The clock is read right before Init, from where secondsOf() counts. asked and
  // shown are emptied on the way but told is not, so a test that compares told has to begin with
  // an empty one.
  void begin(const AdManagerSettings& settings, int interval = 0) {
    resetWorld();
    useAdNetwork(AdSide::Mediation, std::make_unique<ScriptedAds>("mediation"));
    useAdNetwork(AdSide::Direct, std::make_unique<ScriptedAds>("direct"));
    auto shared = std::make_shared<AdManagerSettings>(settings);
    ads = AdManagerFactory::GetAdManager(shared);
    ScriptedAds::asked.clear(), ScriptedAds::shown.clear();
    _start = gameClock().realSeconds();
    std::function<int()> distance;  // where there is nobody to ask, nothing is forbidden
    if (interval > 0) distance = [interval] { return interval; };
    ads->Init(shared, BannerPosition::CenterLeft, {}, {}, {}, {}, {}, distance, {}, false);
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
    // Three seconds outlast the slowest script, which closes after two, so a second answer would
    // show as a second letter. The callback refers to the local answers, so the request must be
    // over by the return.
    runFor(3);
    return answers;
  }

  std::shared_ptr<AbstractAdManager> ads;

 private:
  double _start = 0;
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
  // With levels there is no stagger: all three formats ask within the first second, and the
  // interstitial asks for high instead of max inter.
  begin(waterfall());
  runFor(1);
  for (const char* unit : {"max banner", "high", "max rewarded"}) {
    EXPECT_EQ(secondsOf(unit), std::vector<int>{0}) << "all together: " << unit;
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
    // Every level has to fail. An ad on medium would end the way down, and high would not be asked
    // again until a show had used that ad.
    for (const char* unit : {"max inter", "max inter B", "max rewarded", "fill inter", "fill one", "high", "medium",
                             "main", "main banner"}) {
      ScriptedAds::loads[unit] = Load::Fails;
    }
    begin(test.settings);
    // The longest row adds up to 2+4+8+16+32+64+64 = 190 seconds, and fill one begins at 18, which
    // makes 208.
    runFor(230);
    std::vector<int> at = secondsOf(test.unit), waits;
    // A failing load is answered at once, so the distance between two requests is the wait.
    // Requests beyond the expected row are not compared; its repeated last number shows that the
    // wait has stopped growing.
    for (size_t i = 1; i < at.size() && waits.size() < test.waits.size(); ++i) waits.push_back(at[i] - at[i - 1]);
    EXPECT_EQ(waits, test.waits) << test.unit;
  }
}

TEST_F(AdLoadersTest, ALoadWithoutAnAnswerIsGivenUp) {
  for (Load load : {Load::Hangs, Load::ArrivesLate, Load::Throws}) {
    ScriptedAds::loads["max inter"] = load;
    begin(mediated());
    // max inter is asked for at second 3, so the late answer comes at about 64. By then the
    // manager must have given the load up, whatever the trouble was, and shows fill inter, which
    // was asked for at 8.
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
  for (const AdManagerSettings& settings :
       {mediated(), priced(), waterfall(), direct(), without(&AdManagerSettings::_isUseAdMobAndroid),
        without(&AdManagerSettings::_isUseMaxAndroid)}) {
    for (End end : {End::Rewarded, End::Closed, End::RewardedAfterClose, End::FailsToShow, End::Throws}) {
      for (bool loads : {true, false}) {
        ScriptedAds::forget();
        for (const char* unit : {"max inter", "max inter B", "max rewarded", "max rewarded B", "fill inter", "fill one",
                                 "fill two", "high", "medium", "main", "main inter", "main rewarded"}) {
          ScriptedAds::ends[unit] = end;
          ScriptedAds::loads[unit] = loads ? Load::Arrives : Load::Fails;
        }
        begin(settings);
        EXPECT_EQ(show(false), ".") << "nothing is there yet";
        runFor(25);
        // An interstitial counts as good once it was seen. A rewarded ad also needs the reward,
        // and RewardedAfterClose requires that the manager waits a moment after the close before
        // it says no.
        bool isSeen = loads && end != End::FailsToShow && end != End::Throws;
        bool earned = end == End::Rewarded || end == End::RewardedAfterClose;
        for (int round = 0; round < 2; ++round) {
          EXPECT_EQ(show(false), isSeen ? "x" : ".") << int(end);
          EXPECT_EQ(show(true), loads && earned ? "x" : ".") << int(end);
          runFor(3);
        }
      }
    }
  }
}

TEST_F(AdLoadersTest, AShowThatANetworkNeverEndsEndsByItself) {
  for (const char* unit : {"max inter", "max rewarded"}) {
    // Two equal literals may have different addresses, so the texts are compared and not the
    // pointers.
    const bool rewarded = unit == std::string("max rewarded");
    ScriptedAds::ends[unit] = End::Never;
    begin(mediated());
    runFor(25);
    int covers = 0;
    // Added after begin(), which puts in a new network. The sum stands at 1 while an ad covers the
    // game and must return to 0 although the network reports no end.
    adNetwork(AdSide::Mediation).coversGame.add([&](bool covered) { covers += covered ? 1 : -1; });
    std::string answers;
    auto answer = [&](bool good) { answers += good ? 'x' : '.'; };
    rewarded ? ads->ShowRewardedAd(answer) : ads->ShowInterstitial(answer);
    // The manager's own limit lies between 9 and 12 seconds. A closed interstitial is a yes, a
    // rewarded ad without its reward a no.
    runFor(9);
    EXPECT_EQ(answers, "");
    EXPECT_EQ(covers, 1);
    runFor(3);
    EXPECT_EQ(answers, rewarded ? "." : "x") << "as if it had been closed";
    EXPECT_EQ(covers, 0) << "the music is back";
    ScriptedAds::ends.clear();
    runFor(5);
    EXPECT_EQ(show(false) + show(true), "xx");
  }
}

TEST_F(AdLoadersTest, ANetworkThatThrowsEndsNothingButItself) {
  for (const char* call : {"setPrivacy", "createBanner", "setBannerVisible", "isReady", "keepReady"}) {
    for (const AdManagerSettings& settings : {mediated(), direct()}) {
      SCOPED_TRACE(call);
      ScriptedAds::forget();
      ScriptedAds::broken = call;
      begin(settings);
      runFor(25);
      ads->ShowBanner();
      ads->HideBanner();
      ads->SetPrivacy({.hasConsent = true});
      ads->ShowBanner();
      EXPECT_EQ(show(false) + show(true), "xx") << "from what still works";
      ads->DestroyBanner();
    }
  }
}

TEST_F(AdLoadersTest, AnAdvisorWithoutAnAnswerKeepsNoAdAway) {
  for (auto mood : {ScriptedPrices::Mood::Silent, ScriptedPrices::Mood::Throws}) {
    ScriptedPrices::mood = mood;
    ScriptedAds::forget();
    begin(priced());
    runFor(20);
    EXPECT_EQ(show(false) + show(true), "xx");
    // The B units need no proposal, so they load in time. With Throws even the note of their
    // request fails, and that must not stop them either.
    EXPECT_EQ(ScriptedAds::shown, (std::vector<std::string>{"max inter B", "max rewarded B"}));
  }
  // The mood is static, and neither forget() nor SetUp() resets it, so later tests would meet an
  // advisor that throws.
  ScriptedPrices::mood = ScriptedPrices::Mood::Helpful;
}

TEST_F(AdLoadersTest, OneNetworkAloneIsEnough) {
  struct Case {
    bool AdManagerSettings::* missing;
    const char *banner, *interstitial;
    int readyAfter;
  };
  for (const Case& test : {Case{&AdManagerSettings::_isUseAdMobAndroid, "max banner", "max inter", 0},
                           Case{&AdManagerSettings::_isUseMaxAndroid, "fill banner", "fill inter", 18}}) {
    ScriptedAds::forget();
    begin(without(test.missing));
    // -1 stays if neither event comes, and then fails the comparison below. The handlers are added
    // after Init, so the event has to come later than that call.
    double start = gameClock().realSeconds(), readyAt = -1;
    auto ready = [&] { readyAt = gameClock().realSeconds(); };
    ads->AdMobInitialized.add(ready);
    std::static_pointer_cast<AdManagerMaxAdmob>(ads)->MaxAdInitialized.add(ready);
    ads->ShowBanner();
    runFor(20);
    EXPECT_NEAR(readyAt - start, test.readyAfter, 0.1);
    EXPECT_EQ(ScriptedAds::seen, test.banner);
    EXPECT_EQ(show(false), "x");
    EXPECT_EQ(ScriptedAds::shown, std::vector<std::string>{test.interstitial});
  }
  AdManagerSettings none = without(&AdManagerSettings::_isUseMaxAndroid);
  none._isUseAdMobAndroid = false;
  begin(none);
  runFor(20);
  EXPECT_EQ(show(false) + show(true), "..");
}

TEST_F(AdLoadersTest, NetworksHearWhatThePlayerHasDecided) {
  begin(mediated());
  // Each network must hear the player's choice before it starts, and as long as nobody has asked
  // the player, that choice is a no.
  EXPECT_EQ(ScriptedAds::told,
            (std::vector<std::string>{"mediation declined", "direct declined", "direct starts", "mediation starts"}));
  ScriptedAds::told.clear();
  ads->SetPrivacy({.hasConsent = true, .doNotSell = true});
  EXPECT_EQ(ScriptedAds::told, (std::vector<std::string>{"mediation agreed, not sold", "direct agreed, not sold"}));
}

TEST_F(AdLoadersTest, AnAdThatTheNetworkHasLostIsLoadedAgain) {
  for (const AdManagerSettings& settings : {mediated(), waterfall()}) {
    ScriptedAds::forget();
    begin(settings);
    runFor(25);
    // Empties the network behind the manager's back: nothing is called, so the loss can be noticed
    // only by asking isReady. The three seconds afterwards are for the new load.
    ScriptedAds::ready.clear();
    EXPECT_FALSE(ads->IsInterstitialAdReady() || ads->IsRewardedAdReady());
    runFor(3);
    EXPECT_EQ(show(false) + show(true), "xx");
  }
}

TEST_F(AdLoadersTest, AnEarnedRewardIsToldAtOnceAndTheNextAdWaitsForTheClose) {
  // The reward comes at once and the close two seconds later. After one second the answer is given
  // but the ad is still open, so the interstitial is refused on the spot; after three it is
  // allowed, which makes x.x.
  ScriptedAds::ends["max rewarded"] = End::RewardedLongBeforeClose;
  begin(mediated());
  runFor(25);
  std::string answers;
  auto answer = [&](bool good) { answers += good ? 'x' : '.'; };
  ads->ShowRewardedAd(answer);
  runFor(1);
  EXPECT_EQ(answers, "x");
  ads->ShowInterstitial(answer);
  EXPECT_EQ(answers, "x.");
  runFor(2);
  ads->ShowInterstitial(answer);
  runFor(1);
  EXPECT_EQ(answers, "x.x");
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
  // The second and third requests are refused at once because an ad is open, so their dots come
  // before the x that the first one gets.
  ads->ShowInterstitial(answer);
  ads->ShowInterstitial(answer);
  ads->ShowRewardedAd(answer);
  runFor(1);
  EXPECT_EQ(answers, "..x");
  // Counted from the first show, 21 of the 30 seconds are over after this wait. show() takes 3
  // more and the next wait 10, which makes 34, so the next one is allowed.
  runFor(20);
  EXPECT_FALSE(ads->IsInterstitialAdReady());
  EXPECT_EQ(show(false), ".");
  runFor(10);
  EXPECT_EQ(show(false), "x");
  runFor(31);
  auto& backEnd = dynamic_cast<TieredAdManager&>(*ads);
  EXPECT_TRUE(backEnd.HasInit() && ads->IsInterstitialAdReady());
  backEnd.ResetInterstitialShownTime();
  EXPECT_FALSE(ads->IsInterstitialAdReady());
}

TEST_F(AdLoadersTest, WhatIsBlockedMeanwhileIsNotShown) {
  begin(direct());
  // Both main units are there by now, asked for at 3 and 5, and fill inter is not due before 8.
  // The block comes after the load, so the manager has to ask about it again at the show.
  runFor(6);
  AdBlockHelper::Init({}, [] { return R"({"Admob": {"inter": {"all": ["0-99999"]}}})"; }, {});
  EXPECT_EQ(show(false) + show(true), ".x");
}

TEST_F(AdLoadersTest, TheDearerAdIsShown) {
  // Unit B has to earn more, not just as much: at 0.003 each the first unit wins.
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

TEST_F(AdLoadersTest, WhatAnAdEarnsIsReportedOnceByItsSide) {
  useAnalyticsService(std::make_unique<RecordedReports>());
  RecordedReports::sent.clear();
  const std::string tracked = dataFolder() + "/attribution.log";
  for (const AdManagerSettings& settings : {mediated(), direct()}) {
    begin(settings);
    runFor(20);
    std::vector<AdValue> direct;
    ads->AdMobAdPaid.add([&](const AdValue& value) { direct.push_back(value); });
    const size_t before = readFile(tracked).value_or("").size();
    // 1.5 makes 1500000 micros. A payment of the direct network goes to the manager's event and to
    // attribution but not to analytics, where the mediation's payment below is expected.
    adNetwork(AdSide::Direct).paid({.unit = "unit", .revenue = 1.5, .currency = "EUR"});
    ASSERT_EQ(direct.size(), 1u);
    EXPECT_EQ(direct[0].micros, 1500000);
    Json line = parseJson(readFile(tracked).value_or("").substr(before));
    ASSERT_TRUE(line.is_object());
    EXPECT_EQ(line["adRevenue"], "admob_sdk");
    EXPECT_EQ(line["revenue"], 1.5);
  }
  EXPECT_TRUE(RecordedReports::sent.empty());
  begin(mediated());
  adNetwork(AdSide::Mediation).paid({AdFormat::Rewarded, "unit", "a network", 0.002});
  ASSERT_EQ(RecordedReports::sent.size(), 1u);
  EXPECT_EQ(writeJson(RecordedReports::last("ad_impression")),
            R"({"ad_platform":"AppLovin","ad_source":"a network","ad_unit_name":"unit","ad_format":"REWARDED",)"
            R"("value":0.002,"currency":"USD"})");
}

TEST_F(AdLoadersTest, WhoProposesPricesHearsWhatBecomesOfThem) {
  ScriptedAds::loads["max inter"] = Load::Fails;
  begin(priced());
  // Four seconds are too short for the failed unit's second try, two seconds after its first, and
  // for the rewarded units, so the list ends with B.
  runFor(4);
  EXPECT_EQ(ScriptedPrices::heard, (std::vector<std::string>{"app", "max inter at 0.01", "max inter failed",
                                                             "max inter B at any price", "max inter B came"}));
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
  // The fill banner may take the place at first. max banner is tried again after a wait, and
  // within these four seconds it must take over without a new ShowBanner.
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

TEST_F(AdLoadersTest, ADestroyedBannerIsMadeAnew) {
  begin(mediated());
  runFor(1);
  EXPECT_EQ(ScriptedAds::places["max banner"], BannerPosition::CenterLeft);
  EXPECT_EQ(ScriptedAds::places["fill banner"], BannerPosition::Centered) << "it knows one place in the middle";
  ads->ShowBanner();
  EXPECT_TRUE(ads->IsBannerViewVisible);
  ads->DestroyBanner();
  EXPECT_EQ(ScriptedAds::seen, "");
  // The banner is gone, so this call cannot show it yet. IsBannerViewVisible tells what is on the
  // screen and not what was wished for; the wish is kept until the new load arrives.
  ads->ShowBanner();
  EXPECT_FALSE(ads->IsBannerViewVisible);
  runFor(1);
  EXPECT_EQ(ScriptedAds::seen, "max banner");
}
