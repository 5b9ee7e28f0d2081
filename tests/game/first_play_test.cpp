/*
 * Follows the first lessons by their step numbers, from tapping `screw_4` to turning the model,
 * then wins the level and waits for the second.
 */
#include "game/game_world.h"
#include "ui/guide/ui_guider.h"

using FirstPlay = GameWorld;

TEST_F(FirstPlay, ANewPlayerIsLedThroughTheFirstLevelToTheSecond) {
  ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }))
      << "nobody shows the first screw";
  Ref<Screw> first = game().GetScrewLevel()->GetScrewByName("screw_4");
  ASSERT_TRUE(tap(&first->object()));
  EXPECT_TRUE(until([&] { return game().GetGuideStep() == 2; }, 2));

  drag({360, 300}, {560, 320});
  EXPECT_TRUE(until([&] { return game().GetGuideStep() == 3; }, 3)) << "turning the model ends the second lesson";
  ASSERT_TRUE(playOn(60));
  // `playOn` also returns true for a lost level, so the win is checked by itself.
  EXPECT_TRUE(game().gameWin());
  ASSERT_TRUE(until([] { return ProfileManager::Instance().getCurLevel() == 2; }, 10));
  EXPECT_EQ(logged(), std::vector<std::string>());
}
