/*
 * Plays a new player from the first lesson up to level 12, loses a level on purpose, goes home
 * through the pause popup and comes back a day later for the daily gift. Two loops switch between
 * playing a level and `goOn`, which deals with the lesson, popup or home screen in front. The
 * second loop relies on the pictures that `goOn` takes: it ends once `seen` holds the failed
 * screen.
 */
#include "game/photographed_world.h"
#include "home/rate_us.h"
#include "puzzle/screens/level_complete_controller.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "puzzle/screens/unlock_popups.h"
#include "shop/daily/daily_bonus_controller.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/common_reward_controller.h"

/// A new player's first hours and the next day. Each screen on the way is left as a picture in `build/screens`.
class FirstEvening : public PhotographedWorld<> {
 protected:
  void SetUp() override {
    PhotographedWorld::SetUp();
    holdDevice(TallPhone);
    // The game starts anew with the tall phone already in hand.
    startAgain();
  }
  /// One tap of somebody who wants to get on, if there is anything to tap yet.
  void goOn() {
    if (UIGuider::Instance().inGuide) {
      step(60);
      photograph("lesson");
      for (const Ref<Object>& booster : UIGuider::Instance().getOrCreateDialogGuide2()->itemNodeList) {
        if (booster->isActiveInTree()) return tap(screenPointOf(*booster));
      }
      if (Ref<Button> understood = UIGuider::Instance().getOrCreateDialogGuide3()->button) tap(&understood->object());
      return;
    }
    if (Ref<UIPopupBase> popup = onTop()) {
      // An object named "LevelFailedController" gives the picture "LevelFailed", the name that the
      // test looks for in `seen`. Without "Controller" in it the whole name stays.
      photograph(popup->object().name.substr(0, popup->object().name.find("Controller")));
      // `on` and `press` look for the top popup again, and each look lets 60 frames pass. So a
      // popup opened by one of these lines can be answered by a later one.
      if (on<LevelCompleteController>()) press("body/next");
      if (on<LevelFailedController>() && !press("BasePopup/againForEnergy")) press("BasePopup/again");
      if (on<RateusController>()) press("BasePopup/bg/btn_close");
      if (auto* unlock = on<BoosterUnlockController>()) tap(Ref<Object>(unlock->object().findDeep("claim")));
      if (auto* revive = on<ReviveController>(); revive && !tap(&revive->adReviveBtn->object()))
        press("body/BasePopup/bg/btn_close");
      if (popup && home().object().isActiveInTree()) {  // an event has something to say
        for (const char* way : {"btn_close", "close"}) {
          if (tap(Ref<Object>(popup->object().findDeep(way)))) return;
        }
        tap(glm::vec2(screen().size) / 2.0f);
      }
      return;
    }
    if (!atHome()) return;
    photograph("Home");
    tap(&home().homeButton->object());
  }
};

TEST_F(FirstEvening, LeadsThroughLessonsAndALossToTheNextDay) {
  constexpr int Evening = 12;
  ProfileManager& player = ProfileManager::Instance();
  for (int taps = 0; player.getCurLevel() < Evening; ++taps) {
    ASSERT_LT(taps, 400) << "in level " << player.getCurLevel();
    // A level that has ended may still count as `inLevel`, so won and lost ones are sorted out
    // here and go to `goOn`.
    if (until([] { return inLevel(); }, 1) && !game().gameWin() && !game().gameOver()) {
      photograph("Level");
      playOn();
      step(120);
    } else {
      goOn();
    }
  }
  for (GuideStep lesson :
       {GuideStep::GuideNewBee, GuideStep::GuideDrill, GuideStep::GuideHammer, GuideStep::GuideBroom})
    EXPECT_TRUE(GuideUtil::IsGuideFinished(lesson)) << int(lesson);

  for (int taps = 0; !seen.contains("LevelFailed"); ++taps) {
    ASSERT_LT(taps, 400) << "nobody can lose";
    if (until([] { return inLevel(); }, 1) && !game().gameWin() && !game().gameOver()) {
      if (Ref<Screw> screw = worstScrew()) screw->OnClicked();
      step(20);
    } else {
      goOn();
    }
  }
  EXPECT_TRUE(seen.contains("Revive"));
  // `goOn` has pressed "again" in the same call that took the picture of the failed screen, so
  // another level is on its way.
  ASSERT_TRUE(until([] { return inLevel(); })) << "once more";
  back();
  ASSERT_TRUE(onTop());
  photograph("Pause");
  ASSERT_TRUE(press("BasePopup/answers/home"));
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(logged(), std::vector<std::string>());

  int money = player.getMoney();
  quitNow();
  // 86400000 milliseconds are 24 hours, added while the game is down, so the next start already
  // finds the new day.
  gameClock().setUtcMilliseconds(gameClock().utcMilliseconds() + 86400000);
  start();
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<DailyBonusController>(); }));
  ASSERT_TRUE(on<DailyBonusController>());
  photograph("DailyBonus");
  tap(glm::vec2(screen().size) / 2.0f);
  ASSERT_TRUE(on<CommonRewardController>());
  tap(glm::vec2(screen().size) / 2.0f);
  ASSERT_TRUE(isBackHome());
  step(120);
  EXPECT_EQ(ProfileManager::Instance().getMoney(), money + 10) << "a gift for the first day by the server's clock";
  EXPECT_EQ(ProfileManager::Instance().getEnergy(), ProfileManager::Instance().energyMax);
}
