#include "assets/table_manager.h"
#include "engine/files/files.h"
#include "game/game_world.h"
#include "puzzle/auto_destroy.h"
#include "rules/every_level.h"
#include "rules/quick_game.h"
#include "tools/auto_play.h"

/// The bot plays every level through the game's own rules, as a player with the usual boosters would see it: on slow
/// devices, usual ones and fast ones.
class AllLevels : public GameWorld, public testing::WithParamInterface<int> {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    constexpr int FramesASecond[] = {20, 60, 144};
    const char* wished = std::getenv("FRAMES");
    const int frames = wished ? std::atoi(wished) : FramesASecond[GetParam() % 3];
    gameClock().setScale(1 / Clock::FixedFrame / frames);  // so much more or less time passes in each
  }
  void TearDown() override {
    gameClock().setScale(1);
    GameWorld::TearDown();
  }
};

TEST_P(AllLevels, IsWonByTheBot) {
  const int level = GetParam();
  if (const char* seed = std::getenv("SEED")) gameRandom().seed(uint64_t(std::atoi(seed)));
  ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
  game().EndGuide();
  AutoPlay& bot = world().create("bot").add<AutoPlay>();
  bot.play({level}, 1);
  bool done = until([&] { return !AutoPlay::IsPlaying; }, 600);
  const auto& report = bot.report().dic;
  ASSERT_TRUE(done) << game().GetScrewLevel()->levelName << ": " << game().curMovedScrewCount() << " of "
                    << game().GetScrewLevel()->getScrewTotal();
  ASSERT_TRUE(report.contains(level));
  EXPECT_EQ(game().GetScrewLevel()->levelName, TableManager::GetLevelInfoItem(level).prefabName);
  EXPECT_EQ(game().curMovedScrewCount(), game().GetScrewLevel()->getScrewTotal());
  int mostRevives = TableManager::GetLevelInfoItem(level).difficult + 1;
  EXPECT_TRUE(game().gameWin()) << report.at(level).revives();
  EXPECT_LE(report.at(level).revives(), mostRevives);
}

/// The same game is played on the screen and by the rules alone, from the level's file. After each move both have the
/// same level, and whatever is in the way there is in the way here: pieces fall as long as they take, and may come to
/// rest on others, but none may keep a screw for ever.
TEST_P(AllLevels, GoesAsItsRulesSay) {
  constexpr double Patience = 4;
  atLevel(GetParam());
  auto started = [] {  // a booster may just be handed over
    auto scene = ScrewGame::Instance();
    return controller().EnterGameFinish && scene && scene->GetScrewLevel() && scene->GetScrewLevel()->StartFinished;
  };
  ASSERT_TRUE(until([&] { return started() || (controller().EnterGameFinish && home().object().isActiveInTree()); }));
  if (!started()) {
    ASSERT_TRUE(isBackHome());
    tap(&home().homeButton->object());
  }
  ASSERT_TRUE(until(started));
  const std::string& name = game().GetScrewLevel()->levelName;
  ASSERT_EQ(name, TableManager::GetLevelInfoItem(GetParam()).prefabName);
  const std::vector<Ref<Screw>> screws = game().GetScrewLevel()->GetScrewList();
  for (const Ref<Screw>& screw : screws) EXPECT_EQ(screw->CheckBlockCritical(), "") << name << " " << screw->id;

  LevelPlay rules(everyLevel(GetParam()).front());
  rules.goOnFrom(*LevelState::read(game().play().state().write()));
  while (!game().gameWin()) {
    const LevelState before = rules.state();
    if (rules.isLost()) {
      rules.revive(false);
      game().Revive("", 0);
    } else {
      ASSERT_TRUE(playOneMove(rules)) << name;
      auto moved = std::ranges::find_if(before.screws, [&](const ScrewPreferenceVo& screw) {
        return screw.status != rules.state().screws[size_t(screw.id)].status && screw.status == eScrewStatus::Free;
      });
      const Ref<Screw>& screw = screws[size_t(moved->id)];
      ASSERT_TRUE(until([&] { return !screw->BlockedByOther(); }, Patience)) << name << ": screw " << screw->id;
      screw->OnClickScrew();
    }
    rules.settle();
    ASSERT_TRUE(until([] { return !game().play().isMoving(); }));
    ASSERT_EQ(game().play().state().write(), rules.state().write()) << name;
    ASSERT_EQ(game().gameOver(), rules.isLost());
  }
  EXPECT_TRUE(rules.isWon());
  EXPECT_TRUE(until([] { return world().all<AutoDestroy>().empty(); }, Patience * 2)) << name;
}

static int countLevels() {
  const Json table = parseJson(readFile(CONTENT_FOLDER "/config/level_info.json").value_or(""));
  return int(memberOf(table, "levels").size());
}
INSTANTIATE_TEST_SUITE_P(Levels, AllLevels, testing::Range(1, countLevels() + 1));
