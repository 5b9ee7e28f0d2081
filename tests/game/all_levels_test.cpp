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

/// For a player, pieces fall as long as they take, and may come to rest on others: none may keep a screw for ever.
TEST_P(AllLevels, LetsEveryPieceFall) {
  constexpr double Patience = 4;
  atLevel(GetParam());
  auto started = [] {  // a booster may just be handed over
    auto scene = ScrewGame::Instance();
    return controller().EnterGameFinish && scene && scene->GetScrewLevel() && scene->GetScrewLevel()->StartFinished;
  };
  ASSERT_TRUE(until([&] { return started() || atHome(); }));
  if (!started()) tap(&home().homeButton->object());
  ASSERT_TRUE(until(started));
  ASSERT_EQ(game().GetScrewLevel()->levelName, TableManager::GetLevelInfoItem(GetParam()).prefabName);
  const std::string& name = game().GetScrewLevel()->levelName;
  std::vector<Ref<Screw>> screws = game().GetScrewLevel()->GetScrewList();
  for (const Ref<Screw>& screw : screws) EXPECT_EQ(screw->CheckBlockCritical(), "") << name << " " << screw->id;

  while (!screws.empty()) {
    auto free = screws.end();
    auto findFree = [&] {
      free = std::ranges::find_if(screws, [](const Ref<Screw>& screw) { return !screw->BlockedByOther(); });
      return free != screws.end();
    };
    ASSERT_TRUE(until(findFree, Patience)) << name << ": " << screws.size() << " screws can't leave";
    Ref<Screw> screw = *free;
    screws.erase(free);
    game().extraScrewPanel->MoveToCacheNode(*screw, 0);
    runFor(0.4);
  }
  EXPECT_TRUE(until([] { return world().all<AutoDestroy>().empty(); }, Patience * 2)) << name;
}

INSTANTIATE_TEST_SUITE_P(Levels, AllLevels, testing::Range(1, 67));
