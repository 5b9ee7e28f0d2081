#include "assets/table_manager.h"
#include "game/game_world.h"
#include "tools/auto_play.h"

/// The bot plays every level through the game's own rules, as a player with the usual boosters would see it.
class AllLevels : public GameWorld, public testing::WithParamInterface<int> {};

TEST_P(AllLevels, IsWonByTheBot) {
  const int level = GetParam();
  if (const char* seed = std::getenv("SEED")) gameRandom().seed(uint64_t(std::atoi(seed)));
  ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
  game().EndGuide();
  AutoPlay& bot = world().create("bot").add<AutoPlay>();
  bot.play({level}, 1);
  bool done = until([&] { return !AutoPlay::IsPlaying; }, 600);
  const auto& report = bot.report().dic;
  ASSERT_TRUE(done) << game().GetScrewLevel()->levelName << ": " << game().curMovedScrewCount << " of "
                    << game().GetScrewLevel()->getScrewTotal();
  ASSERT_TRUE(report.contains(level));
  EXPECT_EQ(game().GetScrewLevel()->levelName, TableManager::GetLevelInfoItem(level).prefabName);
  EXPECT_EQ(game().curMovedScrewCount, game().GetScrewLevel()->getScrewTotal());
  int mostRevives = TableManager::GetLevelInfoItem(level).difficult + 1;
  EXPECT_TRUE(game().gameWin) << report.at(level).revives();
  EXPECT_LE(report.at(level).revives(), mostRevives);
}

INSTANTIATE_TEST_SUITE_P(Levels, AllLevels, testing::Range(1, 67));
