/*
 * Checks which events reach the attribution, analytics and social services, and that repeats are
 * held back. The services used here write what they are told into lists, which the tests then
 * compare. A call of resetWorld plays a restart of the game: what was stored on the device lives
 * on, so that a second start can be told from the first. Most tests drive the managers directly
 * and move the clock with step or runFor.
 */
#include "analytics/adjust_manager.h"
#include "analytics/attribution_tokens.h"
#include "analytics/facebook_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/log_manager.h"
#include "foundation/local_storage.h"
#include "foundation/time_util.h"
#include "profile/profile_manager.h"
#include "recorded_reports.h"
#include "services/social.h"
#include "test_world.h"

namespace {

// These lists live outside the fixture because the services are given away on installation and the
// tests keep no pointer to them. They outlast a test, so SetUp has to clear them.
std::vector<std::string> tracked, social;

/// Knows where the player came from, and remembers what it hears.
struct RecordedAttribution final : AttributionService {
  AttributionRecord record{"tracker", "Organic Installs", "summer"};
  void start(AttributionListener listener) override { listener.changed(record); }
  void endFirstSessionDelay() override { tracked.push_back("session"); }
  void getId(std::function<void(std::string)> answer) override { answer("id"); }
  void getGoogleAdId(std::function<void(std::string)> answer) override { answer(""); }
  void getIdfa(std::function<void(std::string)> answer) override { answer(""); }
  void getAttribution(std::function<void(std::optional<AttributionRecord>)> answer) override { answer(record); }
  void trackEvent(const std::string& token) override { tracked.push_back(token); }
  void trackPurchase(const AttributedPurchase& purchase) override { tracked.push_back(purchase.token); }
  void trackSubscription(const AttributedSubscription& subscription) override { tracked.push_back(subscription.price); }
  void trackAdRevenue(const std::string&, double, const std::string&) override {}
};

struct RecordedSocial final : SocialService {
  bool isReady() const override { return true; }
  void start(std::function<void()>, std::function<void(bool)>) override {}
  void activateApp() override {}
  void logEvent(const std::string& name) override { social.push_back(name); }
  void logIn(const std::vector<std::string>&, std::function<void(bool)>) override {}
  void share(const SharedLink&, std::function<void(ShareEnd)>) override {}
};

}  // namespace

class AttributionTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    useAnalyticsService(std::make_unique<RecordedReports>());
    useAttributionService(std::make_unique<RecordedAttribution>());
    useSocialService(std::make_unique<RecordedSocial>());
    RecordedReports::sent.clear(), RecordedReports::properties.clear(), tracked.clear(), social.clear();
    ProfileManager::Instance().initDataFromLocal();
  }
  static int reported(const std::string& name) {
    return int(std::ranges::count(RecordedReports::sent, name, &RecordedReports::Sent::name));
  }
};

TEST_F(AttributionTest, WhereThePlayerCameFromIsReportedOnceAnInstall) {
  // Three starts of one install. The recorded reports are not cleared in between, so a count of 1
  // after the third start shows that the later starts added nothing.
  for (int start = 1; start <= 3; ++start) {
    AdjustManager::init();
    step(5);
    // This can be asked only at the first start; from the second on, the report of the first is
    // already in the list.
    if (start == 1) EXPECT_EQ(reported("c_adj_Organic"), 0) << "the reports wait for their service";
    FirebaseManager::Instance().Init();
    runFor(3);
    EXPECT_EQ(reported("c_adj_Organic"), 1);
    // The network has two forms: the manager and the event's name use the short "Organic", while
    // the attribution report carries the full "Organic Installs" from the record.
    EXPECT_EQ(AdjustManager::AttributionNetwork(), "Organic");
    EXPECT_EQ(RecordedReports::last("c_adjust_attribution")["network"], "Organic Installs");
    EXPECT_EQ(RecordedReports::properties["user_campaign"], "summer");
    resetWorld();
    ProfileManager::Instance().initDataFromLocal();
  }
}

TEST_F(AttributionTest, TheFirstSessionBeginsOnceAndNeverWaitsForEver) {
  // The two values lie on either side of the limit of 45. After 20 nothing has been sent, and the
  // explicit call ends the delay; after 50 the delay has ended by itself, and the explicit call
  // must not send a second "session". The last run of 50 takes the first case past the limit as
  // well (20 + 50 = 70), where nothing more may come.
  for (double consentAfter : {20.0, 50.0}) {
    tracked.clear();
    AdjustManager::init();
    runFor(consentAfter);
    EXPECT_EQ(tracked.size(), consentAfter > 45 ? 1u : 0u);
    AdjustManager::EndFirstSessionDelay();
    runFor(50);
    EXPECT_EQ(tracked, std::vector<std::string>{"session"});
    resetWorld();
  }
}

TEST_F(AttributionTest, EachMilestoneIsSentOnce) {
  // Levels 9, 15 and 12 are no milestones and the second 10 is a repeat, which leaves one event
  // each for 10 and 20.
  for (int level : {9, 10, 10, 15, 12, 20}) AdjustManager::logLevelComplete(level);
  EXPECT_EQ(tracked, (std::vector<std::string>{"lev010", "lev020"}));
  tracked.clear();
  for (int ad = 1; ad <= 10; ++ad) AdjustManager::logAdWatched("rewarded");
  EXPECT_EQ(tracked, (std::vector<std::string>{"rew005", "rew010"}));
  tracked.clear();
  // Only coins1 ends up in the list: 7day.vip1 is passed over silently, and the unknown product
  // leaves the one line in the log. The purchase of coins2 below is not tracked either, because
  // its last argument is true.
  for (const char* product : {"coins1", "7day.vip1", "unknown"}) {
    LogManager::Instance().logPurchaseEvent(0.99f, std::string("shop.") + product, "order", "token", "USD", false);
  }
  LogManager::Instance().logPurchaseEvent(0.99f, "shop.coins2", "order", "token", "USD", true);
  EXPECT_EQ(tracked, std::vector<std::string>{"coins1"});
  EXPECT_EQ(logged().size(), 1u) << "a product that the service does not know";

  // Repeated levels are dropped even when others come between them, as with the second 10, and 49
  // is no milestone.
  for (int level : {10, 50, 50, 10, 49, 100}) FacebookManager::Instance().LogLevelReached(level);
  EXPECT_EQ(social, (std::vector<std::string>{"reach_level_0010", "reach_level_0050", "reach_level_0100"}));
}

TEST_F(AttributionTest, DevelopersReadWhatBecomesOfAnEvent) {
  useAttributionService(nullptr);  // the local one
  AdjustManager::init();
  step(2);
  // Takes away the lines written during the start, so that the comparison below sees only those of
  // the event.
  gameLog().takeLines();
  AdjustManager::logLevelComplete(10);
  step(2);
  EXPECT_EQ(logged(Severity::Information),
            (std::vector<std::string>{"Event tracked successfully!", "Message: written down", "EventToken: lev010"}));
}

TEST_F(AttributionTest, CampaignNamesFitIntoAProperty) {
  // A foreign prefix is cut off only together with its underscore: "OG_summer" becomes "summer",
  // but "OGsummer" stays whole. An empty name becomes "null", and 36 characters are cut to 35. The
  // prefixes are a shared setting, which is why the test empties them again at its end.
  attributionTokens().foreignPrefixes = {"OG"};
  for (auto [campaign, expected] : {std::pair<std::string, std::string>{"", "null"},
                                    {"OG_summer", "summer"},
                                    {"OGsummer", "OGsummer"},
                                    {std::string(35, 'x'), std::string(35, 'x')},
                                    {std::string(36, 'x'), std::string(35, 'x')}}) {
    EXPECT_EQ(AdjustManager::getCampaignShort(campaign), expected);
  }
  attributionTokens().foreignPrefixes.clear();
}

TEST_F(AttributionTest, TheDaysOfPlayThatCountAreReportedOnce) {
  struct Case {
    std::vector<int> days;  ///< after the first, on which the game is started
    std::vector<std::string> told;
  };
  // The days count from 0 while the events count from 1, so day 1 gives d2, day 2 gives d3 and day
  // 6 gives d7. The other days report nothing. A player who misses day 1 and comes on day 2 gets
  // d3 alone, without d2 being made up for.
  for (const Case& test : {Case{{0, 1, 1, 2, 3, 6, 6, 7}, {"d2_retention", "d3_retention", "d7_retention"}},
                           Case{{2, 2}, {"d3_retention"}}, Case{{3, 4, 5}, {}}, Case{{6, 8}, {"d7_retention"}}}) {
    // Forgets what the previous case has reported. Without this the second case could not send
    // d3_retention again.
    LocalStorage::DeleteKey("RetentionDay");
    social.clear();
    for (int day : test.days) {
      int64_t today = (int64_t(ProfileManager::Instance().getCreateDay()) + day) * TimeUtil::MILLISECS_PER_DAY;
      // One second after midnight UTC, so that the clock stands within the day and not on its
      // edge.
      gameClock().setUtcMilliseconds(today + 1000);
      LogManager::Instance().checkRetentionEvent();
    }
    // The same service also receives events whose names begin with "fb_"; they are left out of the
    // comparison.
    std::erase_if(social, [](const std::string& name) { return name.starts_with("fb_"); });
    EXPECT_EQ(social, test.told);
  }
}

TEST_F(AttributionTest, SmallAdRevenueAddsUpToWholeCents) {
  // The first two amounts make 0.009, still less than a cent, so the check at the top of the loop
  // holds all three times. The third makes 0.011 and sets off the event. The stored sum then goes
  // back to 0, and the 0.001 above the cent is not carried over.
  for (double revenue : {0.004, 0.005, 0.002}) {
    EXPECT_EQ(reported("Total_Ads_Revenue_001"), 0);
    FirebaseManager::Instance().LogAdRevenue("unit", "network", "BANNER", revenue);
  }
  EXPECT_EQ(reported("Total_Ads_Revenue_001"), 1);
  EXPECT_EQ(LocalStorage::GetFloat("TaichiTroasCache"), 0);
}
