/*
 * Starts the game under good and bad conditions and checks that it is entered once and can be
 * played. Most tests put the player at a level whose model comes in a separate pack, then take
 * away the network, the offer, the files or the service that brings them. A start is usually
 * atLevel, which sets the progress, and then startAgain, which begins with it; countEntries or
 * isBackHome waits until it is through. The others look at mail, reminders, stored values and the
 * question about tracking.
 */
#include <filesystem>

#include "analytics/adjust_helper.h"
#include "analytics/att_tracking_check.h"
#include "assets/asset_packs.h"
#include "assets/download_manager.h"
#include "assets/locale_manager.h"
#include "assets/res_manager.h"
#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "engine/format/format.h"
#include "foundation/device_helper.h"
#include "foundation/event_manager.h"
#include "foundation/local_storage.h"
#include "foundation/util.h"
#include "game/app_loader.h"
#include "game/game_world.h"
#include "home/support_mail.h"
#include "services/device_services.h"
#include "services/pack_delivery.h"
#include "ui/core/notices.h"

namespace {

class StartUp : public GameWorld {
 protected:
  /// From now until the game has stood for a while: how often it was entered.
  int countEntries() {
    // Called once for each start, as the listener is added anew every time. Counting goes on for a
    // while after the first entry, since a second one is just what would otherwise be missed.
    entries = 0;
    EventManager::Instance().AddListener(EventManager::Keys::EnterGameMain, this, &StartUp::entered);
    until([&] { return entries > 0; }, 10);
    runFor(1);
    EXPECT_TRUE(world().all<AppLoader>().empty()) << "the loading screen still stands";
    return entries;
  }
  static std::string modelOf(int level) { return TableManager::GetLevelInfoItem(level).prefabName; }
  // Empty for a level that comes with the game itself.
  static std::string packOf(int level) { return AssetPackConfig::GetOnDemandAssetPackName(modelOf(level)); }
  // Goes up to the first level that needs a pack. If there is none, it ends at maxLevel, whose
  // pack may then be empty.
  static int firstFetchedLevel() {
    int level = 1;
    while (level < AssetPackConfig::maxLevel && packOf(level).empty()) ++level;
    return level;
  }
  void entered() { ++entries; }
  int entries = 0;
};

TEST_F(StartUp, TheLevelsOfAPlayerFarAheadAreFetchedFirstAndNoTroubleWithThemStopsTheGame) {
  // Asked once before the loop, so that the cases share one pack, also the one in which the player
  // is still at level 1.
  const int ahead = firstFetchedLevel();
  const std::string pack = packOf(ahead);
  const std::string offer = localDeliverySettings().folder;
  struct {
    const char* what;
    int level;
    bool network, offered, arrives;
  } const cases[] = {{"a new player, for later", 1, true, true, true},
                     {"no network", ahead, false, true, false},
                     {"a pack that nobody offers", ahead, true, false, false},
                     {"a pack that comes", ahead, true, true, true}};
  for (const auto& [what, level, network, offered, arrives] : cases) {
    SCOPED_TRACE(what);
    atLevel(level);
    // Without this, a pack fetched in an earlier case would still lie there and be taken for one
    // that has arrived.
    std::filesystem::remove_all(dataFolder() + "/packs");
    startAgain();
    deviceProfile().network = network;
    if (!offered) localDeliverySettings().folder = offer + "/none";
    // Reading the log empties it, so that the check below sees just what this start has told.
    logged();
    EXPECT_EQ(countEntries(), 1);
    EXPECT_EQ(Downloaders::IsAssetPackUpToDate(pack, modelOf(ahead)), arrives);
    // A line is expected for the pack that nobody offers. To have no network is nothing out of the
    // ordinary and has to stay quiet.
    EXPECT_EQ(logged().empty(), offered) << "one line tells what went wrong";
  }
}

TEST_F(StartUp, ALevelThatIsNotThereYetIsPlayedAsSoonAsThereIsANetwork) {
  atLevel(firstFetchedLevel());
  startAgain();
  deviceProfile().network = false;
  ASSERT_TRUE(isBackHome());
  game().StartLevel(false, {});
  // Looked up anew at each use, because a retry may close one question and open another.
  auto question = [] { return world().all<OdrNoNetWorkController>(); };
  ASSERT_TRUE(until([&] { return !question().empty(); }, 5));
  runFor(1);
  question().at(0)->OnClickRetry();
  runFor(2);
  // Exactly one: the question has come back after the vain retry, and no second one lies over it.
  ASSERT_EQ(question().size(), 1u) << "still no network";
  deviceProfile().network = true;
  question().at(0)->OnClickRetry();
  EXPECT_TRUE(until([] { return inLevel(); }));
}

/// Those kept each model in the last pack that uses it.
TEST_F(StartUp, WhoeverHasThePacksOfAnEarlierVersionGoesOnWithoutANetwork) {
  namespace files = std::filesystem;
  // Builds the folder of an earlier version from today's content: its mark of completeness, and
  // the models of three places in one Screw folder. As nothing may be overwritten, the copy throws
  // if two of the places hold the same file.
  const std::string old = dataFolder() + "/packs/levels_ap_19/";
  writeFile(old + "complete", "123");
  for (const char* place : {"/Screw", "/packs/levels_ap_1/Screw", "/packs/levels_ap_2/Screw"})
    files::copy(std::string(PACKED_CONTENT) + place, old + "Screw", files::copy_options::recursive);
  // 21 comes with the game, while 51 is the first level that needs a pack and 125 lies far behind
  // it. Without a network, those two can only come from the old folder.
  for (int level : {21, 51, 125}) {
    atLevel(level);
    startAgain();
    deviceProfile().network = false;
    ASSERT_TRUE(isBackHome()) << level;
    game().StartLevel(false, {});
    EXPECT_TRUE(until([] { return inLevel(); }, 10)) << level;
  }
  deviceProfile().network = true;
  atLevel(60);
  startAgain();
  ASSERT_TRUE(isBackHome());
  // The old pack may go only when today's are there. The level is started after that, to show that
  // nothing still leans on it.
  EXPECT_TRUE(until([] { return !files::exists(dataFolder() + "/packs/levels_ap_19"); }, 10)) << "today's have come";
  game().StartLevel(false, {});
  EXPECT_TRUE(until([] { return inLevel(); }, 10));
}

// Levels 1 to 50 name no pack, so the search stops at 51. Whoever moves models between the packs
// changes this number.
TEST_F(StartUp, ThePlayersFirstFiftyLevelsComeWithTheGame) { EXPECT_EQ(firstFetchedLevel(), 51); }

TEST_F(StartUp, ALevelWhoseFileWasDamagedIsFetchedAgain) {
  atLevel(firstFetchedLevel());
  startAgain();
  ASSERT_TRUE(isBackHome());
  // Where the pack's copy of this level's model lies; reaching home above gave the game the chance
  // to fetch it.
  const std::string file = dataFolder() + "/packs/" + packOf(firstFetchedLevel()) + "/" +
                           ResManager::LevelPath(modelOf(firstFetchedLevel()));
  const std::string whole = readFile(file).value_or("");
  std::string oneByte = whole;
  // Turns over one bit in the middle. The length stays the same, so this damage shows only to
  // somebody who looks at the content.
  oneByte[whole.size() / 2] ^= 1;
  for (const std::string& damaged :
       {std::string(), whole.substr(0, whole.size() / 2), std::string(5000, 'x'), oneByte}) {
    writeFile(file, damaged);
    game().StartLevel(true, {});
    ASSERT_TRUE(until([] { return inLevel(); })) << damaged.size();
    // Being in the level is not enough: the file itself has to be whole again, or the next start
    // would meet the same damage.
    EXPECT_EQ(readFile(file), whole);
  }
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

/// A service that takes every request and forgets it.
struct SilentDelivery : PackDelivery {
  // The request is handed out, and nobody ever finishes it. As isCurrent says no as well, a pack
  // can't pass for being there.
  std::shared_ptr<PackRequest> retrieve(const std::string&) override { return std::make_shared<PackRequest>(); }
  bool isCurrent(const std::string&) override { return false; }
  void distrust(const std::string&, const std::string&) override {}
  Task<PackDialogResult> showCellularDataConfirmation() override { return {}; }
  Task<PackDialogResult> showConfirmationDialog() override { return {}; }
};

TEST_F(StartUp, APackThatNeverComesHoldsNobody) {
  atLevel(firstFetchedLevel());
  startAgain();
  usePackDelivery(std::make_unique<SilentDelivery>());
  ASSERT_TRUE(isBackHome()) << "the start goes on by itself";
  const int energy = ProfileManager::Instance().getEnergy();
  home().onClickPlay();
  // The energy is taken when play is pressed, before the level is there. With 5 it goes to 4, and
  // giving up has to bring it back to 5.
  EXPECT_EQ(ProfileManager::Instance().getEnergy(), energy - 1);
  auto question = [] { return world().all<OdrNoNetWorkController>(); };
  ASSERT_TRUE(until([&] { return !question().empty(); }, 20));
  question().at(0)->OnClickCancel();
  EXPECT_TRUE(isBackHome());
  EXPECT_EQ(ProfileManager::Instance().getEnergy(), energy) << "no screw was moved";
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST_F(StartUp, ScenesThatCantBeReadAreAskedForAgain) {
  const std::filesystem::path content = dataFolder() + "/content", real = PACKED_CONTENT;
  // Links everything of the real content but leaves Screw as an empty folder, so the game finds
  // its content and yet no scenes in it.
  std::filesystem::create_directories(content / "Screw");
  for (const auto& entry : std::filesystem::directory_iterator(real)) {
    if (entry.path().filename() != "Screw") {
      std::filesystem::create_symlink(entry.path(), content / entry.path().filename());
    }
  }
  quitNow();
  startGame(content);
  // Gives an empty Ref while there is no notice. It is asked again each time, as the notice closes
  // and comes back.
  auto notice = [] {
    auto all = world().all<NoticeController>();
    return all.empty() ? Ref<NoticeController>() : Ref(all.front());
  };
  ASSERT_TRUE(until([&] { return bool(notice()); }, 5));
  // The notice has to come after the loading screen among its siblings; otherwise it would be
  // drawn beneath it, and the player would see a start that stands still.
  auto canBeSeen = [&] {
    const Object& screen = *world().all<AppLoader>().at(0)->canvasRoot;
    return notice() && notice()->object().parent()->siblingIndex() > screen.siblingIndex();
  };
  runFor(1);
  EXPECT_TRUE(canBeSeen());
  // The back key sends the notice away without an answer. The trouble is still there, so it has to
  // come again and not leave the player on the loading screen.
  back();
  runFor(2);
  ASSERT_TRUE(canBeSeen()) << "the scenes are still not there";
  // The missing files appear while the game runs, and the notice's button has to be enough to go
  // on, without a new start.
  for (const auto& entry : std::filesystem::directory_iterator(real / "Screw")) {
    std::filesystem::create_symlink(entry.path(), content / "Screw" / entry.path().filename());
  }
  ASSERT_TRUE(tap(&notice()->btnYes->object()));
  EXPECT_EQ(countEntries(), 1);
  EXPECT_FALSE(notice());
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

struct Post : DeviceServices {
  std::string subject, body;
  void vibrate(int64_t, int) override {}
  void openLink(const std::string&) override {}
  void composeMail(const std::string& title, const std::string& text, const std::string&) override {
    // The added line end gives the last line one too, so that a line can be looked for between two
    // line ends and half a line is not taken for a match.
    subject = title, body = text + "\n";
  }
  void showAlert(const std::string&, const std::string&, const std::vector<std::string>&,
                 std::function<void(int)>) override {}
  std::string levelPackFolder(const std::string&) override { return {}; }
};

TEST_F(StartUp, TheDeviceIsKnownToTextsAndToTheSupport) {
  deviceProfile().model = "Brick 3";
  deviceProfile().language = LocaleManager::German;
  deviceProfile().decimalSign = ",", deviceProfile().groupSign = ".";
  atLevel(7);
  startAgain();
  ASSERT_EQ(countEntries(), 1);
  // The group sign comes from the device: with a point, 12345 becomes 12.345.
  EXPECT_EQ(Util::toThreeParts(12345), "12.345");

  auto post = std::make_unique<Post>();
  // The services take over ownership in the next line, so the reference is taken before. It holds
  // as long as nobody puts others in their place.
  Post& sent = *post;
  useDeviceServices(std::move(post));
  sendEmail();
  EXPECT_EQ(sent.subject, "SUGGESTION for Spindlewick");
  for (std::string line : {std::string("Model:Brick 3"), std::string("Current Level:7"),
                           "Uid:" + DeviceHelper::Instance()->GetUDID(), "Adjust User ID:" + AdjustHelper::AdjustAdId(),
                           std::string("System Language:Deutsch"), std::string("Current Language:Deutsch")}) {
    EXPECT_NE(sent.body.find("\n" + line + "\n"), std::string::npos) << line << "\n" << sent.body;
  }
  EXPECT_FALSE(AdjustHelper::AdjustAdId().empty());
}

TEST_F(StartUp, WhoeverStaysAwayIsRemindedOnceADay) {
  ASSERT_EQ(countEntries(), 1);
  // A reference to the living list, so it grows with the days and is empty after the return.
  const auto& shown = notifications().shown();
  suspend();
  step();
  for (size_t day = 0; day <= 6; ++day) {
    // None on the first day, 3 after three days, and still 5 after six: then the reminders stop.
    EXPECT_EQ(shown.size(), std::min<size_t>(day, 5));
    // One day in milliseconds: 24 x 60 x 60 x 1000.
    gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + 86400000);
    step();
  }
  EXPECT_FALSE(shown.front().text.empty());
  EXPECT_NE(shown[0].text, shown[1].text);
  resume();
  step();
  // Coming back clears away both those that were shown and those that were still to come.
  EXPECT_TRUE(shown.empty() && notifications().waiting().empty());
}

TEST_F(StartUp, NothingThatIsStoredStopsIt) {
  ASSERT_EQ(countEntries(), 1);
  // Times are kept as text under these keys. One that can't be read as a number must not keep the
  // game from being entered.
  for (const char* key : {"nextEnergyTime", "daily_reward_free_next_time", "interProtectTime"}) {
    LocalStorage::SetString(key, "no number");
  }
  startAgain();
  EXPECT_EQ(countEntries(), 1);
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST(Tracking, NobodyHasToBeAskedBeforeAdsMayStart) {
  int completed = 0;
  // The callback has to run within the call, as no frame passes here. The second call has none to
  // run and must get by without it, so the count stays at 1.
  ATTrackingCheck::CheckATT([&] { ++completed; });
  ATTrackingCheck::CheckATT({});
  EXPECT_EQ(completed, 1);
}

}  // namespace
