#include "activities/activity_entrance.h"
#include "activities/activity_type.h"
#include "game/game_world.h"

namespace {

class Previews : public GameWorld {};

TEST_F(Previews, AnEventIsAnnouncedUntilItOpens) {
  ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
  const int openLevel =
      int(toInteger(Json(ProfileManager::Instance().getPreShowDic().at(ActivityType::BATTLE_PASS)[4])));
  atLevel(openLevel - 1);
  startAgain();
  ASSERT_TRUE(until([] { return atHome(); }));
  auto icon = Ref(home().activityRightNode->getBelow<CommonPreShowEntrance>());
  ASSERT_TRUE(icon);
  EXPECT_TRUE(icon->object().isActiveInTree());
  EXPECT_NE(icon->text_unlock_lv->text().find(std::to_string(openLevel)), std::string::npos);
  atLevel(openLevel);
  step(5);
  EXPECT_FALSE(icon);
}

}  // namespace
