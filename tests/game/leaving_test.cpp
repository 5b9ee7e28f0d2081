/*
 * Leaves a level at awkward moments, by a proper quit or a sudden end, starts the game again and
 * compares what comes up with what was left. Each test plays to a certain point, notes the state,
 * leaves, perhaps changes the packs or the save while nothing runs, and starts again. States are
 * compared as text after both have been brought to rest, since a save made in mid-flight and the
 * level that goes on from it need not be equally far.
 */
#include "ads/ad_manager.h"
#include "engine/frame/frame.h"
#include "foundation/local_storage.h"
#include "game/game_world.h"
#include "puzzle/save_manager.h"
#include "services/device_profile.h"
#include "ui/core/notices.h"

/// The player may leave at any moment; the level is there again, with all its screws.
class Leaving : public GameWorld {
 protected:
  /// The level in play, once all that is under way has come to its end.
  static LevelState whenAllIsStill() {
    // A second LevelPlay with the same setting takes over the state, so the comparison looks ahead
    // to the outcome while the level in play goes on at its own pace.
    LevelPlay rules(game().play().setting());
    rules.goOnFrom(game().play().state());
    LevelState level = rules.state();
    level.info = Json::object();  // the report counts seconds
    return level;
  }
  static void playLevel(int level) {
    // The guide has to stand at its first step before it can be ended. The level number is set
    // ahead of StartLevel, which isn't told one.
    ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
    game().EndGuide();
    ProfileManager::Instance().setCurLevel(level);
    game().StartLevel(false, {});
    ASSERT_TRUE(until([] { return inLevel(); }));
  }
};

TEST_F(Leaving, AtEachStepALevelComesBackAsItWasAndCanBeWon) {
  playLevel(12);
  int times = 0;
  auto isOver = [] { return ScrewGame::Instance() && (game().gameWin() || game().gameOver()); };
  while (!isOver()) {
    // Sometimes while the screw still flies or its box closes, sometimes when all is quiet.
    Ref<Screw> next;
    // The condition also fetches the screw. If the level ends first, next stays empty and the loop
    // is left.
    ASSERT_TRUE(until([&] { return isOver() || (next = nextScrew()); }));
    if (!next) break;
    next->OnClickScrew();
    // The waits are 1, 14, 27, 40, 53, 66, then 9 frames (13 * 6 = 78, less 70, plus 1), and so
    // on, so that leaving hits ever other phases of a move.
    step(1 + 13 * times++ % 70);
    const std::string expected = whenAllIsStill().write();
    // The counter has grown by now: the first round quits, the second kills, and so on by turns.
    times % 2 == 0 ? resetWorld() : quitNow();  // a killed game does nothing on its way out
    start();
    ASSERT_TRUE(until([&] { return inLevel() || isOver(); })) << "no level after step " << times;
    EXPECT_EQ(whenAllIsStill().write(), expected) << "after step " << times;
  }
  // A level that ended at once would have compared next to nothing.
  EXPECT_GT(times, 5);
}

/// Its pack is gone, and there is no network to fetch it: the player goes home, and plays later.
TEST_F(Leaving, ALevelThatHadToWaitForItsToyGoesOnAsItWas) {
  playLevel(60);
  for (int i = 0; i < 15; ++i) {
    Ref<Screw> next;
    ASSERT_TRUE(until([&] { return bool(next = nextScrew()); }));
    next->OnClickScrew();
  }
  const std::string expected = whenAllIsStill().write();
  const int energy = ProfileManager::Instance().getEnergy();
  quitNow();
  // Removed between quitting and starting, so that the new start finds the save but no toy for it.
  std::filesystem::remove_all(dataFolder() + "/packs");
  start();
  deviceProfile().network = false;
  auto question = [] { return world().all<OdrNoNetWorkController>(); };
  ASSERT_TRUE(until([&] { return !question().empty(); }));
  step(60);
  question().at(0)->OnClickCancel();
  ASSERT_TRUE(isBackHome());
  deviceProfile().network = true;
  home().onClickPlay();
  ASSERT_TRUE(until([] { return inLevel(); }));
  EXPECT_FALSE(game().play().state().key.empty());
  EXPECT_EQ(whenAllIsStill().write(), expected);
  EXPECT_EQ(ProfileManager::Instance().getEnergy(), energy) << "it is paid once";
}

/// An update has brought another toy for the level that a player is in.
TEST_F(Leaving, ALevelWhoseToyHasChangedBeginsAfreshAndKeepsWhatWasGathered) {
  playLevel(12);
  // The one hammer is spent on a piece, a box is unlocked and a hole added. Afterwards box and
  // hole must still be there, while the hammer is given back.
  ProfileManager::Instance().setHammerCount(1);
  Ref<PartInterface> piece = world().all<PartInterface>().front();
  hud().useBoosterType = ItemType::Hammer;
  piece->ShowBreakPartAnim();
  ASSERT_TRUE(game().unlockOneBox());
  game().AddOneHole(false);
  ASSERT_TRUE(until([] { return inLevel() && !game().play().isMoving(); }));
  // Without something gathered, the comparison of collect below would hold zero against zero.
  while (game().play().state().collect == 0) {
    Ref<Screw> next;
    ASSERT_TRUE(until([&] { return bool(next = nextScrew()); }));
    next->OnClickScrew();
  }
  const LevelState before = whenAllIsStill();
  const int energy = ProfileManager::Instance().getEnergy();
  ASSERT_EQ(ProfileManager::Instance().getHammerCount(), 0);
  quitNow();
  std::string save = LocalStorage::GetString(SaveManager::SaveKey);
  // With another prefab name in it the save no longer fits the toy of this level, which is how a
  // changed toy looks to the game.
  save.replace(save.find(before.prefab), before.prefab.size(), "Former");
  LocalStorage::SetString(SaveManager::SaveKey, save);
  // The second round would find two hammers if the refund were made at each return.
  for (int times = 0; times < 2; ++times) {  // once, however often the player comes back
    start();
    ASSERT_TRUE(until([] { return inLevel(); }));
    const LevelState& now = game().play().state();
    EXPECT_TRUE(std::ranges::all_of(now.screws, [](auto& screw) { return screw.status == eScrewStatus::Free; }));
    EXPECT_EQ(now.collect, before.collect);
    // As collect is the same on both sides, key must have its former size too: a fresh toy may not
    // offer again what was gathered.
    EXPECT_EQ(now.key.size() + size_t(now.collect), before.key.size() + size_t(before.collect));
    EXPECT_EQ(now.holes.size(), before.holes.size());
    EXPECT_TRUE(now.boxes[2].isUnlocked);
    EXPECT_EQ(ProfileManager::Instance().getHammerCount(), 1);
    EXPECT_EQ(ProfileManager::Instance().getEnergy(), energy);
    quitNow();
  }
}

TEST_F(Leaving, ADamagedSaveNeverEndsInADeadScreen) {
  playLevel(12);
  for (int i = 0; i < 5; ++i) {
    Ref<Screw> next;
    ASSERT_TRUE(until([&] { return bool(next = nextScrew()); }));
    next->OnClickScrew();
  }
  SaveManager::Instance().SaveGameData();
  const std::string whole = LocalStorage::GetString(SaveManager::SaveKey);
  ASSERT_GT(whole.size(), 20u);
  std::vector<std::string> damaged{"", "{}", "[]", "null", whole.substr(0, whole.size() / 2)};
  for (size_t at = 5; at < whole.size(); at += whole.size() / 25) {
    std::string text = whole;
    // A 9 goes in, or a 1 where a 9 stood, so the copy differs from the whole in exactly one
    // character.
    text[at] = text[at] == '9' ? '1' : '9';
    damaged.push_back(text);
  }
  for (const std::string& save : damaged) {
    quitNow();
    // Written after the quit, which could store a save of its own, and before the start that reads
    // it.
    LocalStorage::SetString(SaveManager::SaveKey, save);
    start();
    EXPECT_TRUE(until([] { return inLevel() || atHome(); }, 30)) << save;
    // Whichever of the two screens came up, the banner must agree with it.
    EXPECT_EQ(AdManager::Instance().bannerIsShow, !home().object().isActiveInTree()) << "no ads over the home screen";
  }
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}
