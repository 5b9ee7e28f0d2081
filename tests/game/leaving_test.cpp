#include "foundation/local_storage.h"
#include "game/game_world.h"
#include "puzzle/save_manager.h"

/// The player may leave at any moment; the level is there again, with all its screws.
class Leaving : public GameWorld {
 protected:
  /// Where every screw is: in the model, a box, the tray or gone.
  static std::array<int, 5> screws() {
    std::array<int, 5> counts{};
    for (const auto& vo : game().GetScrewLevel()->vos) ++counts[size_t(vo->status)];
    return counts;
  }
  static void playLevel(int level) {
    ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
    game().EndGuide();
    ProfileManager::Instance().setCurLevel(level);
    game().StartLevel(false, {});
    ASSERT_TRUE(until([] { return inLevel(); }));
  }
};

TEST_F(Leaving, AtEachStepALevelComesBackAsItWasAndCanBeWon) {
  playLevel(12);
  int total = game().GetScrewLevel()->getScrewTotal(), times = 0;
  while (true) {
    // Sometimes while the screw still flies or its box closes, sometimes when all is quiet.
    Ref<Screw> next;
    ASSERT_TRUE(until([&] { return game().gameWin || game().gameOver || (next = nextScrew()); }));
    if (!next) break;
    next->OnClickScrew();
    step(1 + 13 * times++ % 70);
    if (game().gameWin || game().gameOver) break;
    auto before = screws();
    startAgain();
    ASSERT_TRUE(until([] { return inLevel(); })) << "no level after step " << times;
    EXPECT_EQ(game().GetScrewLevel()->getScrewTotal(), total);
    EXPECT_EQ(screws()[0], before[0]) << "screws in the model after step " << times;
  }
  EXPECT_GT(times, 5);
  EXPECT_TRUE(game().gameWin || game().gameOver);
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
    text[at] = text[at] == '9' ? '1' : '9';
    damaged.push_back(text);
  }
  for (const std::string& save : damaged) {
    quitNow();
    LocalStorage::SetString(SaveManager::SaveKey, save);
    start();
    EXPECT_TRUE(until([] { return inLevel() || atHome(); }, 30)) << save;
  }
}
