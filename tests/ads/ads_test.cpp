/*
 * Tests the rules that decide when an ad may be shown, what a watched ad pays and what is
 * reported, using a simulated ad service. begin starts the ads with ids for three kinds and waits
 * until they are loaded; offer asks for an interstitial and returns whether one was shown.
 * Full-screen ads and the consent form are answered by the fixture's script, which a test can
 * change midway. Several tests then let time pass, because caps, loading and late rewards are
 * measured in seconds.
 */
#include "services/ads.h"
#include "ads/ad_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/gdpr_manager.h"
#include "analytics/log_manager.h"
#include "engine/frame/driving.h"
#include "engine/system_screen/system_screen.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "game/join_rooms.h"
#include "profile/profile_manager.h"
#include "recorded_reports.h"
#include "test_world.h"
#include "zorbel/ads/ad_service.h"

using Zorbel::Ads::Core::AdManagerSettings;
using Zorbel::Ads::Core::AdService;

class AdsTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    joinRooms();
    // The function reads script at the moment a screen asks, so a new value counts from the next
    // screen on. It holds the fixture itself, and TearDown therefore removes it before the world
    // is taken down.
    scriptSystemScreens([this](const std::string&) { return script; });
    ProfileManager::Instance().initDataFromLocal();
    ProfileManager::Instance().setCurLevel(10);
  }
  void TearDown() override {
    scriptSystemScreens(nullptr);
    TestWorld::TearDown();
  }
  AdManager& ads() { return AdManager::Instance(); }
  /// Until one ad of each kind has come.
  void begin(AdManagerSettings given = {}) {
    auto settings = std::make_shared<AdManagerSettings>(std::move(given));
    settings->_androidMediation = Zorbel::Ads::Core::MediationType::MaxAndAdmob;
    settings->_maxAndroidBannerAdUnitId = "banner";
    settings->_maxAndroidInterstitialAdUnitId = "interstitial";
    settings->_maxAndroidRewardedAdUnitId = "rewarded";
    ads().init(settings);
    runFor(6);
  }
  /// Offers an interstitial and waits until it is over.
  bool offer(const std::string& placement = "level_complete") {
    std::optional<bool> shown;
    ads().checkShowInterstitial([&](bool answer) { shown = answer; }, placement);
    // Waits at most 600 frames. If no answer has come by then, value() throws and the test fails
    // instead of taking silence for a refusal.
    for (int frames = 0; !shown && frames < 600; ++frames) step();
    runFor(1);  // the next one loads
    return shown.value();
  }
  std::string script = "watch";
};

TEST_F(AdsTest, WithoutABackEndEveryWishIsRefusedAtOnce) {
  int answers = 0;
  ads().init(nullptr);
  step(10);
  EXPECT_EQ(std::ranges::count(logged(), "AdManagerSettings cannot be null!"), 1);
  AdService::ShowRewardedAd([&](bool earned) { answers += !earned; });
  AdService::ShowInterstitialAsync([&](bool shown) { answers += !shown; });
  ads().checkShowInterstitial([&](bool shown) { answers += !shown; }, "");
  EXPECT_EQ(answers, 3);
  // A refused video is told by the return value alone: the callback stays silent, so the count
  // remains 3.
  EXPECT_FALSE(ads().showRewardVideo(AdManager::RewardAdType::Revive, [&](bool) { ++answers; }));
  EXPECT_EQ(answers, 3);
}

TEST_F(AdsTest, ARewardIsEarnedOnlyByWatchingToTheEnd) {
  scriptSystemScreens(nullptr);  // a player's finger this time
  begin();
  std::vector<std::string> story;
  auto watch = [&] {
    return ads().showRewardVideo(AdManager::RewardAdType::Revive,
                                 [&](bool earned) { story.push_back(earned ? "earned" : "lost"); });
  };
  // The button is placed on a layout 768 wide and the screen is 720 wide, a factor of 0.9375. That
  // puts it at about (650.6, 1214.4), close to the upper right corner.
  const glm::vec2 close(360 + 310 * 720 / 768.0f, 1280 - 70 * 720 / 768.0f);
  ASSERT_TRUE(watch());
  EXPECT_FALSE(watch()) << "one at a time";
  runFor(2);
  tap(close);
  // The loss is told about one second after the close: nothing yet after 0.9 seconds, but it has
  // come after 1.1.
  runFor(0.9);
  EXPECT_TRUE(story.empty()) << "a reward may still be told";
  runFor(0.2);
  EXPECT_EQ(story, std::vector<std::string>{"lost"});
  EXPECT_EQ(ads().getTotalRewardCount(), 0);
  runFor(1);
  ASSERT_TRUE(watch());
  runFor(testAdSettings().rewardSeconds + 0.1);
  tap(close);
  // An earned reward does not wait for that second; three frames after the close are enough.
  step(3);
  EXPECT_EQ(story, (std::vector<std::string>{"lost", "earned"}));
  EXPECT_EQ(ads().getTotalRewardCount(), 1);
  EXPECT_EQ(LocalStorage::GetInt("adjustRewardedAdCount"), 1);
  EXPECT_EQ(LocalStorage::GetInt("adjustAdCount"), 1);

  scriptSystemScreens([](const std::string&) { return "fail"; });
  runFor(1);
  // The video is accepted, since it was ready, but then fails on the screen, and that counts as
  // lost.
  ASSERT_TRUE(watch());
  step(3);
  EXPECT_EQ(story.back(), "lost");
}

TEST_F(AdsTest, ReportsOfAdsCountThoseThatWereWatched) {
  // The recorder has to be in place before Init, so that the reports go to it from the start.
  useAnalyticsService(std::make_unique<RecordedReports>());
  FirebaseManager::Instance().Init();
  begin();
  auto counts = [](const char* report, const char* total) { return readInteger(RecordedReports::last(report), total); };
  auto watch = [&] {
    ASSERT_TRUE(ads().showRewardVideo(AdManager::RewardAdType::Revive, [](bool) {}));
    runFor(4);
  };
  watch(), watch();
  EXPECT_TRUE(offer());
  EXPECT_EQ(counts("ad_inters", "total_ads"), 3);
  script = "fail";
  watch();
  script = "watch";
  watch();
  // Two videos, one interstitial and one more video make 4 ads, 3 of them videos. The failed one
  // adds to neither number.
  EXPECT_EQ(counts("ad_start", "total_ads"), 4);
  EXPECT_EQ(counts("ad_start", "total_videos"), 3);
}

TEST_F(AdsTest, InterstitialsKeepTheirDistance) {
  begin();
  ads().setInterNormalCapInfo(R"({"Interstitial_cap_per_level_enabled": true, "Interstitial_cap_per_level": 3,
    "Interstitial_time_cap_enabled": true, "Interstitial_time_cap_second": 60,
    "Interstitial_cap_after_rewarded_enabled": true, "Interstitial_cap_after_rewarded_second": 30})",
                              true);
  std::string turns;
  // Offers 1, 3 and 6 are shown: the first one, and then those whose number is a multiple of the
  // cap of 3.
  for (int i = 0; i < 6; ++i) turns += offer() ? 'x' : '.';
  EXPECT_EQ(turns, "x.x..x") << "the first of a run, then each third";
  runFor(61);
  EXPECT_TRUE(offer()) << "a minute is long enough for any";

  ASSERT_TRUE(ads().showRewardVideo(AdManager::RewardAdType::Revive, [](bool) {}));
  runFor(1);
  turns = "";
  for (int i = 0; i < 3; ++i) turns += offer() ? 'x' : '.';
  EXPECT_EQ(turns, "...") << "the player has just watched one";
  ads().setInterNormalCapInfo("{\"Interstitial_cap_first_level\": 99, \"Interstitial_cap_first_level_enabled\": true}",
                              true);
  // Waits longer than the 30 seconds after a video, so that only the level can be the reason: the
  // player is at 10 and ads begin at 99.
  runFor(40);
  EXPECT_FALSE(offer()) << "too low a level";
  // Unreadable text must not replace the one stored before it. After the restart the stored limit
  // of level 99 is read back and still refuses.
  ads().setInterNormalCapInfo("no JSON", true);
  resetWorld();  // the next start
  ProfileManager::Instance().initDataFromLocal();
  begin();
  ads().initLocalInterNormalCapInfo();
  EXPECT_FALSE(offer()) << "the last usable text of the server still holds";
}

TEST_F(AdsTest, CapsForNewPlayersNeedBothReasons) {
  // The pairs are a switch and its limit, first for hours and then for sessions. Hours block below
  // 24, so 23 does and 24 does not; sessions block up to and including 3. A reason that is
  // switched off has no say, and with both off nothing is blocked.
  InterFirstInstallCapInfo both{true, 24, true, 3}, hours{true, 24, false, 3}, sessions{false, 24, true, 3};
  EXPECT_TRUE(both.blockInterstitial(23, 3));
  EXPECT_FALSE(both.blockInterstitial(24, 3));
  EXPECT_FALSE(both.blockInterstitial(23, 4));
  EXPECT_TRUE(hours.blockInterstitial(23, 9));
  EXPECT_TRUE(sessions.blockInterstitial(99, 3));
  EXPECT_FALSE(InterFirstInstallCapInfo().blockInterstitial(0, 0));
}

TEST_F(AdsTest, AProtectedTimeOnlyGrowsAndOutlivesTheRun) {
  begin();
  ads().setInterNormalCapInfo(R"({"Interstitial_cap_after_IAP_enabled": true, "Interstitial_cap_after_IAP_hour": 700,
    "Interstitial_cap_after_rewarded_enabled": true, "Interstitial_cap_after_rewarded_second": 30})",
                              false);
  ads().addIapInfo();
  int64_t end = LocalStorage::GetLong("interProtectTime");
  // 700 hours are 2,520,000,000 milliseconds, more than a 32-bit int can hold, hence the ll.
  EXPECT_EQ(end, TimeUtil::getTimeStampUTC() + 700 * 3600000ll);
  // Closing a video would protect for only 30 seconds, so the later end from the purchase has to
  // stay.
  ads().onRewardVideoClose("", 1, "Revive");
  EXPECT_EQ(LocalStorage::GetLong("interProtectTime"), end);
  EXPECT_FALSE(offer());
  ads().setInterNormalCapInfo("{}", false);
  EXPECT_FALSE(offer()) << "new settings do not end it";
}

TEST_F(AdsTest, AReturnBringsAnAdOnlyWhenThePlayerLeftByHimself) {
  begin();
  ads().setInterLocationCapInfo("{\"Interstitial_cap_on_resume_enabled\": true}", false);
  auto comeBack = [&] {
    int before = ads().getTotalIntersCount();
    ads().showInterstitialFromBackGround();
    runFor(4);
    return ads().getTotalIntersCount() - before;
  };
  // The mark is used up by one return: the first brings no ad, the second does.
  ads().ForBidBackgroundAd = true;
  EXPECT_EQ(comeBack(), 0) << "the game itself had sent him away";
  EXPECT_EQ(comeBack(), 1);
  EXPECT_EQ(comeBack(), 0) << "an ad has just ended";
  // Lets the pause after the last ad run out, so that the refusal below is due to setInterForbid.
  runFor(5);
  ads().setInterForbid(true);
  EXPECT_EQ(comeBack(), 0) << "a purchase is under way";
}

TEST_F(AdsTest, RemovingAdsCountsAtOnce) {
  begin();
  EXPECT_TRUE(ads().isInterstitialReady());
  ads().showBanner();
  EXPECT_TRUE(AdService::IsBannerViewVisible());
  ads().removeAd();
  EXPECT_FALSE(AdService::IsBannerViewVisible());
  EXPECT_FALSE(ads().isInterstitialReady());
  EXPECT_FALSE(offer());
  EXPECT_TRUE(ads().isRVReady(AdManager::RewardAdType::Wheel)) << "what pays the player stays";
}

TEST_F(AdsTest, TheBannerWaitsForTheLastPageThatNeedsItsPlace) {
  begin();
  const auto isShown = [] { return AdService::IsBannerViewVisible() && AdManager::Instance().bannerIsShow; };
  ads().showBanner();
  auto price = std::make_unique<NoBanner>(), reward = std::make_unique<NoBanner>();
  // One of two holders is gone, but the other still keeps the banner away. The wish to show it is
  // remembered and granted when the last holder goes.
  price = nullptr;
  ads().showBanner();  // a page below asks for it
  EXPECT_FALSE(isShown());
  reward = nullptr;
  EXPECT_TRUE(isShown());

  price = std::make_unique<NoBanner>();
  // Hiding while a holder is alive cancels that wish, so the banner does not return when the
  // holder goes.
  ads().hideBanner();  // the level is left
  price = nullptr;
  EXPECT_FALSE(isShown());
}

TEST_F(AdsTest, WhoTakesHisConsentBackSeesNoMoreAds) {
  auto choose = [&](const char* answer) {
    script = answer;
    GdprManager::ShowPrivacyOptionsForm();
    step(3);
  };
  // Adds two yes-or-no answers: 2 means that both kinds are ready, 0 that neither is.
  auto ready = [&] { return ads().isRVReady(AdManager::RewardAdType::Revive) + ads().isInterstitialReady(); };
  choose("accept");
  begin();
  ads().showBanner();
  EXPECT_TRUE(AdService::IsBannerViewVisible());
  EXPECT_EQ(ready(), 2);
  choose("decline");
  EXPECT_FALSE(AdService::IsBannerViewVisible() || ads().bannerIsLoaded);
  EXPECT_EQ(ready(), 0);
  choose("accept");
  runFor(3);
  EXPECT_EQ(ready(), 2);
}

TEST_F(AdsTest, OnlyANetworkThatIsInUseGreetsThePlayer) {
  // The unused network comes first, since a date written in one round could still be stored in the
  // next.
  for (bool isUsed : {false, true}) {
    resetWorld();
    joinRooms();
    AdManagerSettings settings;
    settings._isUseAdMobAndroid = isUsed;
    settings._adMobAndroidAppOpenAdUnitId = "open";
    settings._appOpenAds.isEnabled = true;
    begin(settings);
    EXPECT_EQ(LocalStorage::HasKey("com.zorbel.appOpenAd.lastShownDate"), isUsed);
  }
}

TEST_F(AdsTest, AFailedLoadIsTriedAgain) {
  deviceProfile().network = false;
  begin();
  EXPECT_FALSE(ads().isRVReady(AdManager::RewardAdType::Revive));
  deviceProfile().network = true;
  // Nobody asks again here: once the network is back, the service has to repeat the load by
  // itself.
  runFor(3);
  EXPECT_TRUE(ads().isRVReady(AdManager::RewardAdType::Revive));
}

TEST_F(AdsTest, CoinsForWatchingComeFromTheSettings) {
  RewardedAdInfo info(parseJson(R"({"revive_window_coins_values": [20, 40, 60], "booster_window_coins_values": [50],
    "reward_boosters": {"hammer": 2}, "revive_addbox_shared_limit": 1, "shop_coins_enabled": true})"));
  // Several values are told as a range from 20 to 60 and a single one with a plus. The 40 for the
  // shop is not in the text above, so it is a default.
  EXPECT_EQ(info.getReviveWindowCoinsText() + " " + info.getBoosterWindowCoinsText() + " " + info.getShopCoinsText(),
            "20-60 +50 40");
  std::set<int> drawn;
  for (int i = 0; i < 100; ++i) drawn.insert(info.getReviveWindowCoins());
  EXPECT_EQ(drawn, (std::set<int>{20, 40, 60}));
  // The hammer is given as 2 and the drill is not given, which leaves it at -1: 2 * 10 - 1 = 19.
  EXPECT_EQ(info.reward_boosters.hammer * 10 + info.reward_boosters.drill, 19);
  EXPECT_TRUE(info.revive_addbox_shared_limit);
  EXPECT_FALSE(info.showShopVideoCoins());
  EXPECT_EQ(RewardedAdInfo(Json()).getReviveWindowCoins(), 0);
}

TEST_F(AdsTest, RevenueRoundsHalvesToTheEvenCent) {
  // 12.5 cents become 12 and 37.5 become 38, the even neighbour each time. Both amounts are exact
  // in binary, so they are true halves. A kind other than these two is added under "i".
  ads().addAdRevenue("BANNER", 0.125);
  ads().addAdRevenue("REWARDED", 0.375);
  ads().addAdRevenue("OTHER", 1);
  EXPECT_EQ(ads().getAdRevenue(), "{\"b\":12,\"r\":38,\"i\":100}");
}
