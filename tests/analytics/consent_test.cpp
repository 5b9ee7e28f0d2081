/*
 * Checks when ads may start, depending on the player's answer, on failures of the consent platform
 * and on the region. The first tests use the fixture's own platform, whose form is a system screen
 * that they close with "accept" or "decline". Others install OtherConsent, which answers without a
 * form and from another thread. GdprManager has to be released before the next Init can stand for
 * a new start of the game. The region comes from a small local HTTP server or, when the look-up
 * fails, from the device.
 */
#include <httplib.h>

#include <thread>

#include "ads/ad_manager.h"
#include "analytics/gdpr_manager.h"
#include "analytics/privacy_components.h"
#include "canvas_world.h"
#include "engine/system_screen/system_screen.h"
#include "foundation/local_storage.h"
#include "home/privacy_options_button.h"
#include "profile/profile_manager.h"

namespace {

/// A platform that asks nobody, or fails.
class OtherConsent final : public ConsentService {
 public:
  std::optional<ConsentError> updateError, formError;
  ConsentStatus state = ConsentStatus::NotRequired;
  void update(const ConsentRequest&, Answer answer) override { answerFromAfar(std::move(answer), updateError); }
  ConsentStatus status() const override { return state; }
  bool canRequestAds() const override { return state == ConsentStatus::NotRequired; }
  void showFormIfRequired(Answer dismissed) override { answerFromAfar(std::move(dismissed), formError); }
  bool isFormAvailable() const override { return false; }
  void loadForm(Answer answer) override { answerFromAfar(std::move(answer), formError); }
  void showPrivacyForm(Answer) override {}
  void reset() override {}

 private:
  static void answerFromAfar(Answer answer, std::optional<ConsentError> error) {
    // The answer runs on a thread of its own, but the join makes the caller wait for it. That
    // keeps the captured references valid and lets a test continue without locks.
    std::thread([&] { answer(error); }).join();
  }
};

}  // namespace

class ConsentTest : public CanvasWorld {
 protected:
  void SetUp() override {
    CanvasWorld::SetUp();
    registerPrivacyComponents();
    componentClasses().add<PrivacyOptionsButton>("PrivacyOptionsButton");
  }
  void TearDown() override {
    scriptSystemScreens(nullptr);
    // These settings are shared by the tests, and the popup's callback may hold references to
    // variables of a test that has ended.
    privacySettings() = {};
    CanvasWorld::TearDown();
  }
  /// A start of the game; whether ads were let in, and how often.
  int begin() {
    int starts = 0;
    std::thread::id thread;
    // The callback notes its thread as well as the count, because the platform may answer from
    // another thread while ads must be started on the one that runs the game. The comparison is
    // skipped when nothing started, as the id is then still empty.
    GdprManager::Instance().Init([&] { ++starts, thread = std::this_thread::get_id(); });
    step(10);
    if (starts) EXPECT_EQ(thread, std::this_thread::get_id());
    GdprManager::Release();
    return starts;
  }
  // The service is owned elsewhere once installed. The reference allows a test to change the
  // answers between two starts, and is good only until another service takes its place.
  OtherConsent& other() {
    auto service = std::make_unique<OtherConsent>();
    OtherConsent& result = *service;
    useConsentService(std::move(service));
    return result;
  }
};

TEST_F(ConsentTest, AdsStartOnlyWhenThePlayerAgrees) {
  int starts = 0;
  GdprManager::Instance().Init([&] { ++starts; });
  runFor(1);
  EXPECT_EQ(starts, 0) << "the form waits for the player";
  EXPECT_TRUE(isSuspended());
  closeSystemScreen("decline");
  step(5);
  EXPECT_EQ(starts, 0);
  GdprManager::Release();
  EXPECT_EQ(begin(), 0) << "he is not overruled";
  EXPECT_FALSE(isSystemScreenOpen()) << "nor asked again";

  // From here on every system screen is answered with "accept" at once, so tapping the button
  // needs no call to closeSystemScreen.
  scriptSystemScreens([](const std::string&) { return "accept"; });
  ProfileManager::Instance().initDataFromLocal();
  Ref<Object> button = show(R"({"name":"privacy","size":[200,90],"Image":{"hits":true},"Button":{},
    "PrivacyOptionsButton":{"showConsentButton":""}})");
  EXPECT_TRUE(tap(button));
  step(5);
  EXPECT_TRUE(AdManager::Instance().ForBidBackgroundAd);
  EXPECT_EQ(begin(), 1) << "he has changed his mind in the settings";
}

TEST_F(ConsentTest, WhoeverAgreesLaterHasAdsAtOnce) {
  int starts = 0;
  GdprManager::Instance().Init([&] { ++starts; });
  runFor(1);
  closeSystemScreen("decline");
  step(5);
  scriptSystemScreens([](const std::string&) { return "accept"; });
  // The first visit takes the count from 0 to 1. The second agrees again and must leave it at 1,
  // since ads are already running.
  for (int visit = 0; visit < 2; ++visit) {
    EXPECT_EQ(starts, visit);
    GdprManager::ShowPrivacyOptionsForm();
    step(5);
    EXPECT_EQ(starts, 1);
  }
}

TEST_F(ConsentTest, AFailedQuestionNeverKeepsAdsAway) {
  // The comma makes sure that the service is installed before begin uses it.
  EXPECT_EQ((other(), begin()), 1) << "once, although the form's answer comes, too";
  logged();
  other().updateError = ConsentError{4, "no network"};
  EXPECT_EQ(begin(), 1);
  EXPECT_EQ(logged().back(), "GoogleUMP formError: ErrorCode=4, Message=no network");
  OtherConsent& platform = other();
  // Without an error, a status of Required keeps ads away. Once the form itself fails, they start
  // although the status has not changed.
  platform.state = ConsentStatus::Required;
  EXPECT_EQ(begin(), 0);
  platform.formError = ConsentError{2, "no form"};
  EXPECT_EQ(begin(), 1);
}

TEST_F(ConsentTest, TheRegionIsLookedUpOnceAnInstall) {
  httplib::Server server;
  // Closes each connection after one request, so that an idle one kept open does not delay the
  // stop at the end.
  server.set_keep_alive_max_count(1);
  int asked = 0;
  server.Get("/", [&](const httplib::Request&, httplib::Response& response) {
    ++asked;
    response.set_content(R"({"country":"US","region":"Virginia"})", "application/json");
  });
  // The system picks a free port. It is bound before the thread starts, so its number is known
  // here, and the loop below waits until the server is listening.
  int port = server.bind_to_any_port("127.0.0.1");
  std::thread peer([&] { server.listen_after_bind(); });
  while (!server.is_running()) std::this_thread::yield();

  other();
  EXPECT_EQ(GdprManager::GdprType(), GdprType::None) << "no address: not found out, and asked again next time";
  resetWorld();
  privacySettings().ipInformationAddress = "http://127.0.0.1:" + std::to_string(port) + "/";
  // The failed look-up above was not stored, so this one asks the server. The one after the next
  // reset is answered from what was stored, which is why the server has been asked once in all.
  EXPECT_EQ(GdprManager::GdprType(), GdprType::Custom);
  resetWorld();
  EXPECT_EQ(GdprManager::GdprType(), GdprType::Custom);
  EXPECT_EQ(asked, 1);
  server.stop();
  peer.join();
}

TEST_F(ConsentTest, SomeCountriesAskForThePopup) {
  // The country's case makes no difference, but a US state counts only by its short code: "CA"
  // asks for the popup and "California" does not.
  EXPECT_TRUE(GDPRCheck::needsPopup("gb", "") && GDPRCheck::needsPopup("US", "CA"));
  EXPECT_FALSE(GDPRCheck::needsPopup("US", "California") || GDPRCheck::needsPopup("", ""));
  ProfileManager::Instance().initDataFromLocal();
  deviceProfile().region = "DE";
  std::function<void()> agree;
  privacySettings().openPrivacyPopup = [&](std::function<void()> agreed) { agree = std::move(agreed); };
  canvas->add<GDPRCheck>();
  step(10);
  // Has to stop the test on failure, because calling an empty std::function below would throw.
  ASSERT_TRUE(agree) << "the look-up fails, and the device's own region decides";
  EXPECT_EQ(LocalStorage::GetInt(GDPRCheck::KEY_GDPR), 0);
  agree();
  EXPECT_EQ(LocalStorage::GetInt(GDPRCheck::KEY_GDPR), 1);
}
