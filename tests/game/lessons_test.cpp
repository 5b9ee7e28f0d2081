/*
 * Puts the player at home with a running pass and checks that guide dialogs can be answered
 * wherever they point, whatever has become of their target, and that they go away with their page.
 * The tests drive UIGuider either directly or through the pass popup, and tap as a finger would,
 * so a button out of reach fails them.
 */
#include "activities/activity_manager.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "foundation/time_util.h"
#include "game/game_world.h"
#include "ui/guide/ui_guider.h"

/// No lesson holds a player who can't reach what it asks for.
class Lessons : public GameWorld {
 protected:
  void SetUp() override {
    GameWorld::SetUp();
    // One millisecond into a day, so that nearly the whole day lies ahead.
    startAgainAt(20826 * TimeUtil::MILLISECS_PER_DAY + 1);
    atLevel(20);
    GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
    ActivityManager::Instance().checkActivityExpired();  // as after a won level
    ASSERT_TRUE(isBackHome());
  }
  static BattlePassActivity& pass() { return *BattlePassActivity::getBattlePassActivity(); }
};

TEST_F(Lessons, KeepTheirButtonOnTheScreenWhereverTheyPoint) {
  // The middle first, then places far off to the right, the left, above and below.
  for (glm::vec2 place : {glm::vec2(0), {900, 0}, {-900, 300}, {0, 2000}, {100, -2000}}) {
    bool isUnderstood = false;
    auto dialog = UIGuider::Instance().getOrCreateDialogGuide3();
    dialog->Show("So it goes", place, false, 0, [&] { isUnderstood = true; });
    step(20);
    // The callback's flag is read after the tap, as the right side of && is evaluated last.
    EXPECT_TRUE(tap(Ref<Object>(&dialog->button->object())) && isUnderstood) << place.x << "," << place.y;
    step(20);
  }
}

TEST_F(Lessons, TakeAnyTapForAThingThatHasLeftTheScreen) {
  const Ref<Object> target = &home().homeButton->object();
  const glm::vec2 elsewhere(100, 900);
  // With the button in place a tap elsewhere must not count; once it has been moved 3000 down, the
  // same tap must.
  for (bool isGone : {false, true}) {
    if (isGone) target->setAnchoredPosition({0, -3000});
    bool isTapped = false;
    UIGuider::Instance().Guide(target, [&] { isTapped = true; }, {});
    step(20);
    tap(elsewhere);
    EXPECT_EQ(isTapped, isGone);
    UIGuider::Instance().Hide();
    step(20);
  }
}

TEST_F(Lessons, OfThePassFindTheFirstStepHoweverFarThePlayerHasCome) {
  pass().setCollectCount(200);
  BattlePassActivity::GuideBattlePass = 10;
  BattlePassMainController::createAndPopup(pass(), {}, false);
  auto isOffered = [] { return UIManager::Instance()->ExistsUI<BattlePassBuyController>(); };
  for (int taps = 0; taps < 60 && !isOffered(); ++taps) {
    step(60);
    const Ref<GuideDialog3Controller> dialog = UIManager::Instance()->FindUI<GuideDialog3Controller>();
    const bool isTaught = dialog && dialog->object().isActiveInTree() && UIGuider::Instance().inGuide;
    // A tap on an object returns a value and a tap on a place returns none; the cast gives both
    // branches the type void.
    isTaught ? void(tap(Ref<Object>(&dialog->button->object()))) : tap(glm::vec2(360, 640));
  }
  EXPECT_TRUE(isOffered());
}

TEST_F(Lessons, EndWithTheirPage) {
  BattlePassActivity::GuideBattlePass = 10;
  BattlePassMainController::createAndPopup(pass(), {}, false);
  ASSERT_TRUE(until([] { return UIGuider::Instance().inGuide; }));
  // Closed in the middle of the lesson, which must not go on blocking home without its page.
  UIManager::Instance()->CloseUI<BattlePassMainController>();
  EXPECT_TRUE(until([] { return atHome(); }, 5));
}
