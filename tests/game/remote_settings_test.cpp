/*
 * Checks how settings from the service reach the game. A JSON file in the data folder plays the
 * service's answer, begin starts the game and lets it take the answer in, and the tests then look
 * at the managers, LocalStorage and the recorded reports. What was taken in is also kept as text
 * under LocalRemoteConfig, so that a later start has it without an answer.
 */
#include "game/remote_settings.h"

#include "activities/pinball/pinball_activity.h"
#include "activities/race/race_activity.h"
#include "ads/ad_manager.h"
#include "analytics/ab_test_manager.h"
#include "analytics/adjust_manager.h"
#include "analytics/firebase_manager.h"
#include "analytics/log_manager.h"
#include "analytics/remote_settings.h"
#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "foundation/local_storage.h"
#include "game/join_rooms.h"
#include "profile/profile_manager.h"
#include "recorded_reports.h"
#include "shop/store_manager.h"
#include "test_world.h"

class RemoteSettingsTest : public TestWorld {
 protected:
  void SetUp() override {
    TestWorld::SetUp();
    useAnalyticsService(std::make_unique<RecordedReports>());
    // The reports are kept in a static, which outlives a test, so those of an earlier one are
    // dropped here.
    RecordedReports::sent.clear();
  }
  void TearDown() override {
    std::remove(file().c_str());
    TestWorld::TearDown();
  }
  static std::string file() { return dataFolder() + "/remote_config.json"; }
  /// A start of the game, up to the first answer of the service.
  static void begin() {
    // The order counts: the managers are there and the player's own data is read before the stored
    // settings are applied, and the frames afterwards let the service's answer arrive.
    resetWorld();
    joinRooms();
    FirebaseManager::Instance().Init();
    ProfileManager::Instance().initDataFromLocal();
    applyStoredRemoteSettings();
    step(3);
  }
};

TEST_F(RemoteSettingsTest, WhatTheServiceSaysHoldsUntilItSaysSomethingElse) {
  // Good values stand beside unusable ones, so that one bad entry is seen not to spoil the others.
  writeFile(file(), R"({
    "video_revives": 3, "video_revives_ios": 9, "rate_us_show_1": "0012", "rate_us_show_2": "12abc",
    "show_remove_ads": 2, "race_event_start_level": 17, "first_purchase_price": 2, "nobody_reads_this": 5,
    "json_allow_country_list": ["BR"], "json_required_event_list": "broken",
    "level_win_reward": "{ no JSON", "offer_first_purchase": [1], "1_plus_2_offer": {"a": 1},
    "update_soft_version": "1.2.3", "adj_server_event_banned_networks": "one,two",
    "interstitial_normal_cap_values": {"Interstitial_cap_first_level_enabled": true}})");
  begin();
  std::vector<std::string> told = logged();
  auto isAboutSetting = [](const std::string& line) { return line.starts_with("The remote setting"); };
  EXPECT_EQ(std::ranges::count_if(told, isAboutSetting), 3) << "each unusable value is told once";
  Json sent = RecordedReports::last("remote_config");
  // The _ios twin with its 9 is missing from the report, as this device is of the other kind.
  EXPECT_EQ(writeJson(sent), R"({"video_revives":3})");

  // From here on no service answers. The first round looks at the start that had the file, the
  // second at one that had nothing but the stored text.
  std::remove(file().c_str());
  for (int start = 1; start <= 2; ++start) {
    ProfileManager& player = ProfileManager::Instance();
    EXPECT_EQ(TableManager::getGameConfig().video_revives, 3);
    EXPECT_EQ(player.rateUsShow1, 12);
    // "0012" is read as 12, but "12abc" is refused as a whole, not cut to 12, and so the value
    // stays at 25.
    EXPECT_EQ(player.rateUsShow2, 25) << "no whole number";
    EXPECT_FALSE(AdManager::Instance().showRemoveAdsPack);
    EXPECT_EQ(RaceActivity::remoteOpenLevel, 17);
    EXPECT_TRUE(StoreManager::Instance().useExtraFirstPurchase);
    EXPECT_EQ(LogManager::Instance().allowCountryList, std::vector<std::string>{"BR"});
    EXPECT_EQ(LogManager::Instance().requiredEventList.size(), 8u);
    // Asked just in the round whose start still had the file.
    if (start == 1) EXPECT_TRUE(AdjustManager::IsServerLevelCompletedBanNetwork("two"));
    EXPECT_EQ(LocalStorage::GetString("update_soft_version"), "1.2.3");
    EXPECT_NE(LocalStorage::GetString("InterNormalCapInfo"), "");
    EXPECT_EQ(LocalStorage::GetString("LocalRemoteConfig").find("_ios"), std::string::npos);
    // The level is a static and could keep its 17 by itself. Set to 0, it can be 17 in the second
    // round only if the stored text brought it back.
    RaceActivity::remoteOpenLevel = 0;
    begin();
  }
}

TEST_F(RemoteSettingsTest, NoStoredTextStopsAStart) {
  // No text, no JSON, JSON that is no object, and an object whose values are of the wrong kind.
  for (const char* stored : {"", "no JSON", "[1, 2]", "{\"video_revives\": {}, \"json_vip_subscription\": 4}"}) {
    LocalStorage::SetString("LocalRemoteConfig", stored);
    for (const char* caps : {"InterFirstInstallCapInfo", "InterNormalCapInfo", "InterLocationCapInfo"})
      LocalStorage::SetString(caps, stored);
    EXPECT_NO_THROW(begin()) << stored;
    // Compared with a freshly loaded table, so that the test holds whatever number stands there.
    EXPECT_EQ(TableManager::getGameConfig().video_revives, TableGameConfig::LoadConfig().video_revives) << stored;
  }
}

TEST_F(RemoteSettingsTest, EitherKindOfDeviceHasItsOwnSettings) {
  deviceProfile().platform = Platform::iOS;
  writeFile(file(), R"({"video_revives": 3, "video_revives_ios": 9, "level_duration_ios": [[1, 77]]})");
  begin();
  // Both names are in the file, and on this platform the one with _ios wins: 9, not 3.
  EXPECT_EQ(TableManager::getGameConfig().video_revives, 9);
  EXPECT_EQ(writeJson(RecordedReports::last("remote_config")), R"({"video_revives_ios":9})");
  // A setting that came as level_duration_ios is stored with json_ before its name.
  EXPECT_NE(LocalStorage::GetString("LocalRemoteConfig").find("json_level_duration_ios"), std::string::npos);
}

TEST_F(RemoteSettingsTest, ATrialsVariantIsALetter) {
  begin();
  ABTestManager& trials = ABTestManager::Instance();
  EXPECT_EQ(trials.getGroup(ABTestManager::ABTestGroup::test_difficult), "a");
  std::string letters;
  for (int version = 0; version <= 4; ++version) {
    // Versions 0 to 3 give a, b, c and d, and 4, for which there is no letter, gives a again. The
    // property is overwritten each time, so it is read inside the loop.
    trials.setABGroup("test_difficult", version);
    letters += RecordedReports::properties["g3"];
  }
  EXPECT_EQ(letters, "abcda");
}
