#include "activities/activity_manager.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "dice.h"
#include "foundation/time_util.h"
#include "mortal_world.h"
#include "puzzle/screens/level_complete_controller.h"
#include "ui/guide/ui_guider.h"

/// Weeks with a phone whose clock goes wrong again and again: while the game is open, left or closed, and while it is
/// killed. Whatever was paid for is there when the clock is right.
class WrongClocks : public MortalWorld, public testing::WithParamInterface<int> {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY, Hour = Day / 24, Noon = 20835 * Day + Day / 2;

  static BattlePassActivity* pass() { return BattlePassActivity::getBattlePassActivity(); }
  static void turn(int64_t time) { gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + time); }
  /// The player closes whatever opens, as players do: an end that was seen is over.
  static bool comesHome(bool withPass = false) {
    for (int second = 0; second < 150; ++second) {
      Ref<UIPopupBase> page = onTop();
      if (!page && atHome() && (pass() || !withPass)) return true;
      if (!page) continue;
      tap(glm::vec2(360, 1100));
      step(30);
      if (page && !page->isClosing()) page->handleEscapeClose();
    }
    return false;
  }
  void playALevel() {
    player().addEnergy(5, "", "", false);
    home().onClickPlay();
    ASSERT_TRUE(until(inLevel, 30));
    game().OnGameWin(0);
    ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
    while (on<LevelCompleteController>()) press("body/next"), step(60);
  }
};

TEST_P(WrongClocks, TakeNothingThatWasPaidFor) {
  Dice chance;
  chance.sow(GetParam());
  startAgainAt(Noon);
  atLevel(60);
  GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
  ActivityManager::Instance().checkActivityExpired();
  ASSERT_TRUE(isBackHome(60));
  ASSERT_TRUE(pass());
  pass()->activatePass("main");
  step();
  const int64_t run = pass()->getInstanceId();
  int coins = player().getMoney();
  for (int visit = 0; visit < 20; ++visit) {
    const int64_t turns[] = {Hour / 10, -Hour / 10, 9 * Hour,  -Day,      Day,       8 * Day,
                             -8 * Day,  31 * Day,   -31 * Day, 400 * Day, -400 * Day};
    const int64_t by = turns[chance.pick(std::size(turns))];
    const size_t how = chance.pick(5);
    SCOPED_TRACE(format("visit {0}: {1} hours, {2}", visit, by / Hour, how));
    if (how == 0) startAgainAt(gameClock().utcMilliseconds() + by);
    if (how == 1) turn(by);
    if (how == 2) suspend(), step(2), turn(by), resume();
    if (how == 3) turn(by), killNow();
    if (how == 4) home().onClickPlay(), runFor(1), turn(by), killNow();
    ASSERT_TRUE(until([] { return inLevel() || atHome() || onTop(); }));
    if (inLevel()) controller().onHome(false);
    ASSERT_TRUE(comesHome());
    if (chance.pick(2)) playALevel();
    ASSERT_TRUE(comesHome());
    EXPECT_GE(player().getMoney(), coins);
    coins = player().getMoney();
  }
  startAgainAt(Noon + Hour);
  ASSERT_TRUE(comesHome(true));
  EXPECT_TRUE(pass()->isPassActive());
  EXPECT_FALSE(pass()->isFinished()) << "its end is still to come";
  EXPECT_EQ(pass()->getInstanceId(), run);
  for (const std::string& error : logged())  // a server takes no pass from another time, and gives a new one
    EXPECT_NE(error.find("token"), std::string::npos) << error;
}

INSTANTIATE_TEST_SUITE_P(Phones, WrongClocks, testing::Range(0, 2));
