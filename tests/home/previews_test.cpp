/*
 * Checks the icons that announce an event to a player who is still below its opening level. One
 * fixture raises the level and expects the icon to go; the other stays one level short and moves
 * the clock by days or weeks, looking for the icon after each move.
 */
#include "activities/activity_entrance.h"
#include "activities/activity_manager.h"
#include "activities/activity_type.h"
#include "assets/res_manager.h"
#include "foundation/time_util.h"
#include "game/game_world.h"

namespace {

class Previews : public GameWorld {};

TEST_F(Previews, AnEventIsAnnouncedUntilItOpens) {
  ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
  // The fifth entry of the preview's row is the level at which the event opens.
  const int openLevel =
      int(toInteger(Json(ProfileManager::Instance().getPreShowDic().at(ActivityType::BATTLE_PASS)[4])));
  atLevel(openLevel - 1);
  startAgain();
  ASSERT_TRUE(until([] { return atHome(); }));
  // The Ref turns empty when its icon is destroyed, which is what the last check asks for.
  auto icon = Ref(home().activityRightNode->getBelow<CommonPreShowEntrance>());
  ASSERT_TRUE(icon);
  EXPECT_TRUE(icon->object().isActiveInTree());
  EXPECT_NE(icon->text_unlock_lv->text().find(std::to_string(openLevel)), std::string::npos);
  atLevel(openLevel);
  step(5);
  EXPECT_FALSE(icon);
}

/// A game that is left open for weeks.
class OldPreviews : public GameWorld {
 protected:
  // Day 4 of the epoch was its first Monday, and 20829 is 4 plus 2975 whole weeks.
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Monday = 20829 * Day;
  void waitBefore(int activityType) {
    startAgainAt(Monday + Day / 2);
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    atLevel(ActivityManager::Instance().getActivityByType(activityType, true)->getOpenLevel() - 1);
    home().show(true);
  }
  // Gives null when nothing is announced. With 0 days the clock stays where it is.
  static CommonPreShowEntrance* iconAfter(int days) {
    gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + days * Day);
    ActivityManager::Instance().checkActivityExpired();  // as after a won level
    step(5);
    return home().activityLeftNode->getBelow<CommonPreShowEntrance>();
  }
};

TEST_F(OldPreviews, AnEventIsAnnouncedWhileItRuns) {
  waitBefore(ActivityType::Pinball);
  std::string days;
  for (int day = 0; day < 9; ++day) days += iconAfter(day > 0) ? "x" : ".";
  // One letter for each noon from Monday on: shown Monday to Wednesday, hidden Thursday to Sunday,
  // and shown again on the next Monday and Tuesday.
  EXPECT_EQ(days, "xxx....xx");
}

TEST_F(OldPreviews, EachMergeEventIsAnnouncedInItsWeek) {
  waitBefore(ActivityType::Merge);
  for (const char* name : {"MergeGarden", "MergeBeach", "MergeCastle", "MergeBakery"}) {
    // The first event is looked for in the starting week, and each later one 7 days after the one
    // before.
    const CommonPreShowEntrance* icon = iconAfter(name == std::string("MergeGarden") ? 0 : 7);
    ASSERT_TRUE(icon) << name;
    EXPECT_EQ(icon->img_entrance->sprite(), ResManager::Instance()->LoadPreShowEntranceSpriteAtlas()->find(name));
  }
}

}  // namespace
