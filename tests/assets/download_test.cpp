/*
 * Checks how asset packs get from a delivery folder onto the device, and which files may be used
 * meanwhile. The fixture offers a pack as files plus a files.json with their sizes and
 * fingerprints; fetch starts or joins a task, and step lets it advance. A call of resetWorld plays
 * the end of the game at that moment: tasks are lost, but the files on the device remain.
 * Switching the network off shows what the device can serve by itself, since nobody can then tell
 * whether something newer is offered.
 */
#include "assets/download_manager.h"

#include <filesystem>

#include "assets/asset_packs.h"
#include "engine/ciphers/ciphers.h"
#include "engine/data/bytes.h"
#include "engine/data/json.h"
#include "engine/files/files.h"
#include "services/pack_delivery.h"
#include "test_world.h"

namespace {

/// A pack of two files in a delivery folder, and a device that has none of it yet.
class Downloads : public TestWorld {
 protected:
  static constexpr const char* Pack = "levels_ap_1";

  void SetUp() override {
    TestWorld::SetUp();
    offerPack();
  }

  void offerPack() {
    // The offer lies inside the data folder, so this removes both the delivered packs and the old
    // offer. The settings are replaced as well, to get rid of answers given by an earlier case.
    std::filesystem::remove_all(dataFolder());
    localDeliverySettings() = LocalDeliverySettings();
    localDeliverySettings().folder = offer;
    // Each file's content is its own name, so the bytes that arrive tell which file they came
    // from.
    offerFiles({{"Screw/bear.ab", "Screw/bear.ab"}, {"Screw/cat.ab", "Screw/cat.ab"}});
  }
  // Replaces the pack's list, but does not delete files that an earlier call wrote. What counts as
  // offered is what the list names.
  void offerFiles(const std::map<std::string, std::string>& files) const {
    Json list = Json::object();
    for (const auto& [name, bytes] : files) {
      writeFile(offered(name), bytes);
      list[name] = {{"size", bytes.size()}, {"fingerprint", std::to_string(fingerprint(bytes))}};
    }
    writeFile(offered("files.json"), writeJson(list));
  }
  static std::string delivered(const std::string& name) {
    // A missing file and an empty one both read as "", which lets the tests compare a removed file
    // directly.
    return readFile(dataFolder() + "/packs/" + Pack + "/" + name).value_or("");
  }
  std::string offered(const std::string& name) const { return offer / Pack / name; }
  static DownloadManager::TaskPointer fetch(DownloadMode mode) {
    return DownloadManager::Instance()->StartOrAttach(Pack, mode);
  }

  // Set when the fixture is constructed, before SetUp runs, so dataFolder() must already have its
  // answer by then.
  const std::filesystem::path offer = dataFolder() + "/offer";
};

TEST_F(Downloads, EveryEndOfADownloadIsToldAndABrokenPackIsFetchedAgain) {
  constexpr auto Background = DownloadMode::Background, Foreground = DownloadMode::Foreground;
  auto answer = [](PackAnswer given) { localDeliverySettings().answer = [given] { return given; }; };
  auto onCellular = [&](PackAnswer given) {
    localDeliverySettings().waitsForWifi = true;
    deviceProfile().networkKind = "cellular";
    answer(given);
  };
  auto asks = [&](PackAnswer given) {
    localDeliverySettings().asksConfirmation = true;
    answer(given);
  };
  // One way a download can end: given changes the device or the offer just before the fetch, and
  // end and errorType are what the task must then report. A cancelled download has an empty
  // errorType, like a successful one.
  struct Case {
    const char* what;
    DownloadMode mode;
    std::function<void()> given;
    DownloadState end;
    const char* errorType = "";
  };
  // The file cut short has 5 bytes where the list promises 12. The two foreign names lead out of
  // the pack's folder, one by climbing three levels up to the data folder and one by an absolute
  // path; each makes the pack unavailable. The full device is played by a plain file called
  // "packs", which keeps the folder of that name from being created.
  const Case cases[] = {
      {"all is well", Background, [] {}, DownloadState::Succeeded},
      {"no network", Background, [] { deviceProfile().network = false; }, DownloadState::Failed, "NetworkError"},
      {"nobody offers it", Background, [&] { std::filesystem::remove_all(offer); }, DownloadState::Failed,
       "BundleUnavailable"},
      {"a file was cut short", Background, [&] { writeFile(offered("Screw/cat.ab"), "Screw"); }, DownloadState::Failed,
       "AssetBundleLoadingError"},
      {"a file outside the pack", Background, [&] { offerFiles({{"Screw/../../../progress.db", "foreign"}}); },
       DownloadState::Failed, "BundleUnavailable"},
      {"a file anywhere", Background, [&] { offerFiles({{dataFolder() + "/progress.db", "foreign"}}); },
       DownloadState::Failed, "BundleUnavailable"},
      {"no room on the device", Background, [&] { writeFile(dataFolder() + "/packs", "in the way"); },
       DownloadState::Failed, "InsufficientStorage"},
      {"nobody is asked in the background", Background, [&] { onCellular(PackAnswer::Accepted); },
       DownloadState::Canceled},
      {"cellular data allowed", Foreground, [&] { onCellular(PackAnswer::Accepted); }, DownloadState::Succeeded},
      {"cellular data refused", Foreground, [&] { onCellular(PackAnswer::Denied); }, DownloadState::Failed,
       "CellularDataDenied"},
      {"confirmed", Foreground, [&] { asks(PackAnswer::Accepted); }, DownloadState::Succeeded},
      {"not confirmed", Foreground, [&] { asks(PackAnswer::Denied); }, DownloadState::Failed, "UserDenied"},
      {"asked for both", Foreground, [&] { asks(PackAnswer::Accepted), onCellular(PackAnswer::Accepted); },
       DownloadState::Succeeded},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    resetWorld();
    // The device and the offer have to be whole again before given damages them, or the troubles
    // of one case would add up with those of the next.
    deviceProfile() = DeviceProfile();
    offerPack();
    one.given();
    auto task = fetch(one.mode);
    step(20);
    EXPECT_EQ(task->State, one.end);
    EXPECT_EQ(task->Error ? task->Error->ErrorType : "", one.errorType);
    bool arrived = one.end == DownloadState::Succeeded;
    EXPECT_EQ(Downloaders::IsAssetPackUpToDate(Pack, "cat"), arrived);

    deviceProfile() = DeviceProfile();
    offerPack();
    auto again = fetch(Background);
    step(20);
    // A successful task is kept and handed out again, even though offerPack has just removed its
    // files. After a failure or a cancellation a new task starts, and it must succeed now that the
    // trouble is gone.
    EXPECT_EQ(again == task, arrived);
    EXPECT_EQ(again->State, DownloadState::Succeeded);
  }
}

TEST_F(Downloads, AnUpdateBringsWhatHasChangedAndTheOldPackServesUntilThen) {
  auto serves = [](const char* model) { return Downloaders::IsAssetPackUpToDate(Pack, model); };
  const std::map<std::string, std::string> updated{{"Screw/cat.ab", "a new cat"}, {"Screw/dog.ab", "a dog"}};
  // The game is killed a frame later each time, until nothing is left to be killed.
  for (int frames = 1; frames < 10; ++frames) {
    SCOPED_TRACE(frames);
    resetWorld();
    offerPack();
    fetch(DownloadMode::Background);
    step(20);
    ASSERT_TRUE(serves("cat") && serves("bear"));

    offerFiles(updated);
    EXPECT_FALSE(serves("cat")) << "there is a new one";
    deviceProfile().network = false;
    EXPECT_TRUE(serves("cat")) << "nobody can tell";
    // The dog is only in the new list and has never been delivered, so being offline does not help
    // it.
    EXPECT_FALSE(serves("dog"));
    deviceProfile().network = true;
    fetch(DownloadMode::Background);
    step(frames);
    resetWorld();
    deviceProfile().network = false;
    // At whichever frame the game ended, the cat must be there as a whole, old or new, and never
    // as a mixture. The network is off, so only what lies on the device decides.
    EXPECT_TRUE(serves("cat"));
    EXPECT_TRUE(delivered("Screw/cat.ab") == "a new cat" || delivered("Screw/cat.ab") == "Screw/cat.ab");

    deviceProfile().network = true;
    fetch(DownloadMode::Background);
    step(20);
    EXPECT_TRUE(serves("cat") && serves("dog"));
    // The new list no longer names the bear, so it is gone and adds an empty text to the two
    // others.
    EXPECT_EQ(delivered("Screw/cat.ab") + delivered("Screw/dog.ab") + delivered("Screw/bear.ab"), "a new cata dog");
  }
  offerFiles({{"Screw/cat.ab", "the next cat"}});
  // The list promises "the next cat" but the file holds "half", so the update fails. The older cat
  // then serves even with the network on, unlike above, where an update could still be had.
  writeFile(offered("Screw/cat.ab"), "half");
  fetch(DownloadMode::Background);
  resetWorld();
  auto task = fetch(DownloadMode::Background);
  step(20);
  EXPECT_EQ(task->State, DownloadState::Failed);
  EXPECT_TRUE(serves("cat")) << "the update can't be had today";
}

TEST_F(Downloads, AModelThatAnUpdateMovesIsTakenFromWhereverItLies) {
  constexpr const char* Other = "levels_ap_2";
  auto serves = [](const char* pack) { return Downloaders::IsAssetPackUpToDate(pack, "cat"); };
  auto read = [](const char* pack) {
    return AssetPackMan::LoadLevelDataFromAssetPack(AssetPackMan::PackThatHolds("Screw/cat.ab", pack), "Screw/cat.ab",
                                                    [](const std::string&) {});
  };
  fetch(DownloadMode::Background);
  step(20);

  // Since offerFiles writes only to the folder of the first pack, the second one is made there too
  // and then renamed. The first is set aside under "moved" meanwhile and put back afterwards.
  offerFiles({{"Screw/bear.ab", "Screw/bear.ab"}});  // the cat moves to the next pack
  std::filesystem::rename(offer / Pack, offer / "moved");
  offerFiles({{"Screw/cat.ab", "Screw/cat.ab"}});
  std::filesystem::rename(offer / Pack, offer / Other);
  std::filesystem::rename(offer / "moved", offer / Pack);
  std::filesystem::remove(offer / Other / "Screw/cat.ab");  // it could not even be fetched
  // In the first round the old pack still lists the cat; in the second it has been updated and
  // lists it no more. Both times the cat must be found through the other pack, so the update may
  // not delete a file that another pack still needs.
  for (bool updated : {false, true}) {
    deviceProfile().network = false;
    EXPECT_TRUE(serves(Other)) << updated;
    EXPECT_EQ(read(Other), "Screw/cat.ab");
    deviceProfile().network = true;
    // Without this, fetch would return the finished task and the update would never begin.
    DownloadManager::Instance()->ForgetIfFinished(Pack);
    fetch(DownloadMode::Background);
    step(20);
  }
  auto task = DownloadManager::Instance()->StartOrAttach(Other, DownloadMode::Background);
  step(20);
  EXPECT_EQ(task->State, DownloadState::Succeeded) << "copied, not fetched";
  EXPECT_TRUE(serves(Other));
  EXPECT_EQ(delivered("Screw/cat.ab"), "") << "it lies there once";
}

TEST_F(Downloads, TidyingUpLeavesThePlayersOwnFilesAlone) {
  // One folder stands beside the packs under a name that is not a pack's. The other lies elsewhere
  // and is reached through a link that has a pack's name and even a "complete" file. Tidying up
  // may remove the link, but must not follow it and empty the folder behind it.
  const std::string behindLink = dataFolder() + "/pictures", beside = dataFolder() + "/packs/pictures";
  for (const std::string& folder : {behindLink, beside}) writeFile(folder + "/summer/lake.png", "a lake");
  writeFile(behindLink + "/complete", "");
  std::filesystem::create_directory_symlink(behindLink, dataFolder() + "/packs/levels_ap_9");
  auto task = fetch(DownloadMode::Background);
  step(20);
  EXPECT_EQ(task->State, DownloadState::Succeeded);
  for (const std::string& folder : {behindLink, beside}) EXPECT_EQ(readFile(folder + "/summer/lake.png"), "a lake");
}

TEST_F(Downloads, WhatAnEarlierVersionLeftGoesWithItsFolder) {
  // Neither of these packs is offered any more. One was left without its "complete" file and the
  // other with it, and the next download must remove both folders.
  const std::string packs = dataFolder() + "/packs/";
  writeFile(packs + "levels_ap_19/Screw/bear.ab", "half delivered, and offered no more");
  writeFile(packs + "levels_ap_18/Screw/dog.ab", "ships with the game now");
  writeFile(packs + "levels_ap_18/complete", "1");
  fetch(DownloadMode::Background);
  step(20);
  EXPECT_TRUE(Downloaders::IsAssetPackUpToDate(Pack, "bear"));
  for (const char* old : {"levels_ap_18", "levels_ap_19"}) EXPECT_FALSE(std::filesystem::exists(packs + old)) << old;
}

TEST_F(Downloads, ADamagedFileLeavesTheOthersOfItsPackInUse) {
  fetch(DownloadMode::Background);
  step(20);
  // Online, distrusting one file makes the whole pack due for another fetch. Offline there is
  // nothing to fetch, so the bear is still used and only the damaged cat is refused.
  AssetPackMan::Distrust(Pack, "Screw/cat.ab");
  EXPECT_FALSE(Downloaders::IsAssetPackUpToDate(Pack, "bear")) << "it is fetched again";
  deviceProfile().network = false;
  EXPECT_TRUE(Downloaders::IsAssetPackUpToDate(Pack, "bear"));
  EXPECT_FALSE(Downloaders::IsAssetPackUpToDate(Pack, "cat"));
}

TEST_F(Downloads, WhoeverWantsTheSameJoinsAndHearsNothingOnceHeHasGone) {
  auto task = fetch(DownloadMode::Foreground);
  // A background request joins the running foreground task and does not turn it into a background
  // one.
  EXPECT_EQ(fetch(DownloadMode::Background), task);
  EXPECT_FALSE(task->IsBackground());

  std::vector<float> progress;
  int completed = 0, lost = 0;
  Object& owner = world().create("owner");
  auto& component = owner.add<Component>();
  // Tied to the component, so destroying its owner before the download ends must silence it. The
  // subscription below is ended by hand, twice, to show that the second Dispose does nothing.
  task->OnComplete(&component, [&] { ++lost; });
  task->OnProgress(nullptr, [&](float share) { progress.push_back(share); });
  auto ended = task->OnComplete(nullptr, [&] { ++lost; });
  ended->Dispose(), ended->Dispose();
  task->OnComplete(nullptr, [&] { ++completed; });
  destroy(&owner);
  step(20);
  EXPECT_EQ(completed, 1);
  EXPECT_EQ(lost, 0);
  EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
  // Progress counts files and not bytes: the files have 13 and 12 bytes, so no count by bytes
  // would give exactly 0.5 after the first.
  EXPECT_TRUE(std::find(progress.begin(), progress.end(), 0.5f) != progress.end()) << "one of two files";
  // No step follows this line, so the callback has to run within the call itself.
  task->OnComplete(nullptr, [&] { ++completed; });
  EXPECT_EQ(completed, 2) << "who comes late still learns how it ended";
}

TEST_F(Downloads, AFileCanBeReadFromAPackThatIsFetchedForIt) {
  std::string bytes, trouble;
  auto read = [&](const char* file) {
    AssetPackMan::LoadLevelDataFromAssetPack(
        Pack, file, [&](const std::string& found) { bytes = found; },
        [&](const std::string& problem) { trouble = problem; }, [](float) {});
    step(20);
  };
  // Nothing has been delivered yet, so reading starts the download, and one of the callbacks
  // answers while the world is stepped. Joining both texts also proves that no trouble was told.
  read("Screw/cat.ab");
  EXPECT_EQ(bytes + trouble, "Screw/cat.ab");
  // The pack does not contain the dog, so the answer is a problem that names the wanted file.
  read("Screw/dog.ab");
  EXPECT_NE(trouble.find("Screw/dog.ab"), std::string::npos);
}

}  // namespace
