#include "ads/ad_manager.h"
#include "engine/frame/frame.h"
#include "foundation/local_storage.h"
#include "game/game_world.h"
#include "puzzle/save_manager.h"

/// The player may leave at any moment; the level is there again, with all its screws.
class Leaving : public GameWorld {
 protected:
  /// The level in play, once all that is under way has come to its end.
  static LevelState whenAllIsStill() {
    LevelPlay rules(game().play().setting());
    rules.goOnFrom(game().play().state());
    LevelState level = rules.state();
    level.info = Json::object();  // the report counts seconds
    return level;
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
  int times = 0;
  auto isOver = [] { return ScrewGame::Instance() && (game().gameWin() || game().gameOver()); };
  while (!isOver()) {
    // Sometimes while the screw still flies or its box closes, sometimes when all is quiet.
    Ref<Screw> next;
    ASSERT_TRUE(until([&] { return isOver() || (next = nextScrew()); }));
    if (!next) break;
    next->OnClickScrew();
    step(1 + 13 * times++ % 70);
    const std::string expected = whenAllIsStill().write();
    times % 2 == 0 ? resetWorld() : quitNow();  // a killed game does nothing on its way out
    start();
    ASSERT_TRUE(until([&] { return inLevel() || isOver(); })) << "no level after step " << times;
    EXPECT_EQ(whenAllIsStill().write(), expected) << "after step " << times;
  }
  EXPECT_GT(times, 5);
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
    EXPECT_EQ(AdManager::Instance().bannerIsShow, !home().object().isActiveInTree()) << "no ads over the home screen";
  }
}
