/*
 * Checks what the player sees when content can't be read or progress can't be kept. The first test
 * starts the game again and again from a folder of links to the packed content in which one file
 * is broken, and waits until the game asks to quit. The others refuse to play at all, or let the
 * test disk fill up and empty again while money changes. Scripted system screens answer by
 * themselves; with an empty script they stay open until the test closes them.
 */
#include "game/damaged_content.h"

#include "engine/ciphers/ciphers.h"
#include "game/mortal_world.h"
#include "game/photographed_world.h"
#include "killed_game.h"
#include "shop/store_popup_controller.h"

namespace {

using DamagedContent = GameWorld;
using UnkeptProgress = PhotographedWorld<>;

TEST_F(DamagedContent, TellsThePlayerWhichFileItIsAndEndsTheGameInOrder) {
  namespace files = std::filesystem;
  const files::path folder = files::temp_directory_path() / ("damaged_content_" + makeUuid());
  // Accepts the consent screen and presses the first button on any other, so that the notice of
  // damage is answered too.
  scriptSystemScreens([&](const std::string& name) { return name == "consent" ? "accept" : "0"; });
  enum class How { Damaged, Missing, Empty };
  const std::pair<const char*, How> cases[] = {{"UI/common_atlas.ab", How::Damaged},
                                               {"UI/home.ab", How::Damaged},
                                               {"UI/game.ab", How::Damaged},
                                               {"Config/configs.ab", How::Damaged},
                                               {"Screw/screw_common.ab", How::Damaged},
                                               {"UI/common_atlas.ab", How::Missing},
                                               {"UI/shop_atlas.ab", How::Missing},
                                               {"UI/home.ab", How::Empty},
                                               {"UI/game.ab", How::Missing},
                                               {"Config/configs.ab", How::Missing},
                                               {"cipher.json", How::Empty}};
  for (const auto& [damaged, how] : cases) {
    SCOPED_TRACE(format("{0} {1}", damaged, int(how)));
    // The last game has to end before the folder it reads from is deleted.
    quitNow();
    files::remove_all(folder);
    files::create_directories(folder);
    for (const auto& entry : files::directory_iterator(PACKED_CONTENT)) {
      const files::path own = folder / entry.path().filename();
      // Only the folder that holds the broken file is made anew, with links to its files; the rest
      // is linked whole. A file at the top, such as cipher.json, has no parent folder, so
      // everything is linked at first.
      if (files::path(damaged).parent_path() != entry.path().filename()) {
        files::create_symlink(entry.path(), own);
        continue;
      }
      files::create_directory(own);
      for (const auto& file : files::directory_iterator(entry))
        files::create_symlink(file, own / file.path().filename());
    }
    std::string bytes = readFile(std::string(PACKED_CONTENT) + "/" + damaged).value();
    if (std::string_view(damaged).ends_with("atlas.ab"))
      bytes[100] ^= 1;                          // a damaged picture alone would just be missing
    const size_t gap = bytes.size() / 500 + 1;  // narrow enough to hit whatever is read at a start
    // The first fiftieth stays as it is. In a file of 1000000 bytes the damage starts at 20000 and
    // hits each 2001st byte from there.
    for (size_t place = bytes.size() / 50; place < bytes.size(); place += gap) bytes[place] ^= 0x55;
    // The link has to go first, or writing could go through it into the packed content itself.
    files::remove(folder / damaged);
    if (how != How::Missing) {
      ASSERT_TRUE(writeFile(folder / damaged, how == How::Empty ? "" : bytes));
    }

    startGame(folder);
    bool hasShopped = false;
    EXPECT_TRUE(until(
        [&] {
          // Some files are only read when the shop opens, so it is opened once if the game has
          // started without finding damage.
          if (!hasShopped && contentDamage().empty() && GameController::InstanceExists() &&
              controller().EnterGameFinish) {
            hasShopped = true;
            guarded("shop", [] { StorePopupController::createAndPopup({}); });
          }
          return isQuitRequested();
        },
        15));
    EXPECT_NE(contentDamage().find(damaged), std::string::npos) << contentDamage();
  }
  quitNow();
  files::remove_all(folder);
  EXPECT_FALSE(logged().empty()) << "the log tells it, too";
}

TEST_F(UnkeptProgress, IsToldToThePlayerWhoPlaysNothing) {
  quitNow();
  scriptSystemScreens({});
  refuseToPlay(PACKED_CONTENT, "Another game already runs on this data folder.");
  runFor(1);
  EXPECT_TRUE(isSystemScreenOpen());
  photograph("progress_cant_be_kept");
  // The game waits for the player to close the notice before it quits.
  EXPECT_FALSE(isQuitRequested());
  closeSystemScreen("0");
  runFor(1);
  EXPECT_TRUE(isQuitRequested());
  quitNow();
}

class FullDisk : public PhotographedWorld<MortalWorld> {
  TestDisk _disk;
};

TEST_F(FullDisk, IsToldOnceAndKeepsAllAsSoonAsThereIsRoom) {
  ASSERT_TRUE(until([] { return atHome() || inLevel(); }));
  scriptSystemScreens({});
  TestDisk::isFull = true;
  // A change gives the game something to save, and the failing save brings up the notice.
  player().setMoney(5000);
  ASSERT_TRUE(until([] { return isSystemScreenOpen(); }, 5));
  step(3);
  photograph("progress_isnt_kept");
  closeSystemScreen("0");
  // Money changes each second, so there is something new to save all the while, but the notice
  // mustn't return.
  for (int coins = 5001; coins <= 5060; ++coins) {
    player().setMoney(coins);
    runFor(1);
    ASSERT_FALSE(isSystemScreenOpen()) << "once is enough";
  }
  TestDisk::isFull = false;
  runFor(2);  // in which nothing else changes
  killNow();
  // The last amount was set while the disk was full; it must have been saved later without another
  // change.
  EXPECT_EQ(player().getMoney(), 5060);
  EXPECT_EQ(logged().size(), 1u) << "the log tells it, too";
}

TEST_F(FullDisk, ThatFillsUpAgainAndAgainIsToldOnce) {
  ASSERT_TRUE(until([] { return atHome() || inLevel(); }));
  int notices = 0;
  scriptSystemScreens([&](const std::string&) { return ++notices, "0"; });
  for (int second = 0; second < 60; ++second) {
    // The disk is full for the first five seconds of each ten, which makes six separate failures
    // in a minute.
    TestDisk::isFull = second % 10 < 5;
    player().setMoney(second);
    runFor(1);
  }
  EXPECT_EQ(notices, 1);
  logged();
}

}  // namespace
