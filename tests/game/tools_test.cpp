#include "foundation/event_manager.h"
#include "game/game_world.h"
#include "tools/auto_check.h"

/// The developers' tools, started as the developer panel starts them.
class Tools : public GameWorld {
 protected:
  template <class Wish>
  static void turnOn(const std::vector<int>& levels, int times) {
    ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
    game().EndGuide();
    Wish wish;
    wish.isOn = true;
    wish.levelList = levels;
    wish.loopTimes = times;
    EventManager::Instance().TriggerEvent(EventKeys::AutoPlaySwitch, &wish);
  }
  static size_t reports(const std::string& name) {
    size_t count = 0;
    for (const auto& file : std::filesystem::directory_iterator(dataFolder() + "/output/robot"))
      count += file.path().filename().string().starts_with(name) && file.file_size() > 0;
    return count;
  }
};

TEST_F(Tools, TheCheckerJudgesEveryLevelOfItsList) {
  turnOn<AutoCheckSwitch>({5, 6}, 1);
  ASSERT_TRUE(AutoCheck::IsPlaying);
  ASSERT_TRUE(until([] { return !AutoCheck::IsPlaying; }, 60));
  runFor(2);
  const AutoCheck::AutoCheckJson& report = hud().object().get<AutoCheck>()->report();
  EXPECT_EQ(report.closeLevelList, (std::vector{5, 6}));
  EXPECT_TRUE(report.openLevelList.empty());
  EXPECT_EQ(report.curTimes, 0);
  ASSERT_EQ(report.dic.size(), 2u);
  for (const auto& [level, record] : report.dic) EXPECT_TRUE(record.isCorrect) << level << ": " << record.wrongLog;
  EXPECT_EQ(reports("AutoCheck_"), 1u);
}

TEST_F(Tools, TheBotCountsItsRounds) {
  turnOn<AutoPlaySwitch>({2, 3}, 2);
  ASSERT_TRUE(until([] { return !AutoPlay::IsPlaying; }, 900));
  runFor(2);
  const AutoPlay::AutoPlayJson& report = hud().object().get<AutoPlay>()->report();
  EXPECT_EQ(report.closeLevelList, (std::vector{2, 3}));
  for (int level : {2, 3}) {
    const AutoPlay::OneAutoPlayJson& record = report.dic.at(level);
    EXPECT_EQ(record.loop, 2);
    EXPECT_EQ(record.revive_0 + record.revive_1 + record.revive_2 + record.revive_3 + record.revive_4_plus, 2);
    EXPECT_EQ(record.firstReviveProgressList.size(), 2u);
    EXPECT_GT(record.screw_count, 0);
    EXPECT_GT(record.time, 0);
  }
  EXPECT_EQ(reports("AutoPlay_"), 1u);
}
