/*
 * Wins a level and watches the pass and pinball icons on the home screen. The setup leaves the
 * pass one key short of a step, so a single win changes both icons. The tests then follow the
 * change frame by frame, or restart the game before it is shown, and expect the same final state.
 */
#include "activities/event_play.h"
#include "activities/pass/pass_entrance.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pinball/pinball_entrance.h"
#include "shapes.h"

namespace {

/// What a won level has brought leaps into the icons of home, and they tell it from then on. Whoever never saw the
/// leap, because the game ended before it, finds them as if he had.
class EventIcons : public EventPlay {
 protected:
  void SetUp() override {
    EventPlay::SetUp();
    hasSeenOffers();
    comeAt(Monday + Day / 2);
    PinballActivity::getActivity()->startActiivity();
    const int needed = pass().stages().neededAt(0);
    pass().setCollectCount(needed - 1);  // one more key completes a step
    // The count last shown is set to the real one, so that nothing is left to leap before the
    // level is won.
    pass().updateLastCollectCount(needed - 1);
  }
  static BattlePassActivity& pass() { return *BattlePassActivity::getBattlePassActivity(); }
  // Needs the event to be open; the cast to a reference throws if the icon is of another class.
  template <class Icon>
  static Icon& icon(int activityType) {
    const int id = ActivityManager::Instance().getActivityByType(activityType)->getActivityId();
    return dynamic_cast<Icon&>(*home().getActivityEntrance(id));
  }
  static bool saysClaim() { return icon<BattlePassEntranceController>(ActivityType::BATTLE_PASS).openNode->isActive(); }
  static std::string gifts() {
    return icon<BattlePassEntranceController>(ActivityType::BATTLE_PASS).unClaimedLabel->text();
  }
  static std::string balls() { return icon<PinballEntrance>(ActivityType::Pinball).text_mark->text(); }
};

TEST_F(EventIcons, ShowWhatHasLeaptIntoThem) {
  EXPECT_FALSE(saysClaim());
  EXPECT_EQ(balls(), "5");
  enterLevel();
  game().OnGameWin(0);
  ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
  ASSERT_TRUE(until([] { return on<LevelCompleteController>() && press("body/next"); }));
  // Keeps each new text of the pinball icon in order. The result must be exactly 5, then 7, so a
  // passing 6 or an early 7 followed by a 5 would fail.
  std::vector<std::string> shown{"5"};
  bool isEarly = false;
  for (int frame = 0; frame < 600; ++frame) {
    step();
    if (balls() != shown.back()) shown.push_back(balls());
    // Set if the gift label leaves "1" while the claim sign is still off: the two have to change
    // together.
    isEarly |= !saysClaim() && gifts() != "1";
  }
  EXPECT_FALSE(isEarly) << "the key for the second gift still has to leap";
  EXPECT_EQ(gifts(), "2");
  EXPECT_EQ(shown, (std::vector<std::string>{"5", "7"}));
  EXPECT_TRUE(saysClaim());
  PinballActivity::getActivity()->costBall(3);
  runFor(1.5);
  // 7 balls less the 3 spent.
  EXPECT_EQ(balls(), "4");

  startAgain();
  ASSERT_TRUE(isBackHome());
  EXPECT_TRUE(saysClaim()) << "until the player has looked";
  // Opening the page and closing it again is what takes the claim sign away; the restart above did
  // not.
  tapIcon(ActivityType::BATTLE_PASS);
  ASSERT_TRUE(until([] { return on<BattlePassMainController>(); }, 3));
  runFor(6);
  on<BattlePassMainController>()->Close();
  ASSERT_TRUE(isBackHome());
  runFor(1.5);
  EXPECT_FALSE(saysClaim());
}

TEST_F(EventIcons, AreRightAfterAGameThatEndedBeforeTheLeap) {
  enterLevel();
  game().OnGameWin(0);
  // Five steps after the win are too few to reach home, so the restart alone has to bring the
  // icons up to date.
  step(5);
  startAgain();
  ASSERT_TRUE(isBackHome());
  runFor(1.5);
  EXPECT_TRUE(saysClaim());
  EXPECT_EQ(balls(), "7");
}

/// The offer for pinball finds its column full.
TEST_F(EventIcons, NoneGoesOnceHomeIsSeen) {
  holdDevice(Tablet);
  comeAt(Monday + Day / 2);
  // Hiding and showing home again lays out its icons; their number must then stay the same while
  // it is seen.
  home().show(false);
  home().show(true);
  const int shown = home().getActivityRightNodeCount();
  runFor(1.5);
  EXPECT_EQ(home().getActivityRightNodeCount(), shown);
}

}  // namespace
