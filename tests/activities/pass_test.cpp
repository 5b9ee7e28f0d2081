/*
 * Follows the battle pass from its first key to the pass after it. The first test checks the
 * arithmetic of PassStages by itself; the others run on the shop world with its real popups and a
 * scripted purchase sheet. Many of them turn on two counters: the keys collected, and the keys
 * already shown to the player. Their difference is what the main popup still has to play out, and
 * the bonus bank grows along with it. restartAt ends the game in the middle of things to show what
 * was saved.
 */
#include "activities/activity_manager.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "foundation/time_util.h"
#include "shop/shop_world.h"
#include "ui/core/fly_effects.h"
#include "ui/guide/ui_guider.h"
#include "ui/widgets/tips.h"

namespace {

TEST(PassStagesTest, KeysBecomeStepsAndSpareOnesFillTheBank) {
  // Steps at 0, 3, 6 and 10 keys, then a bank that pays 100 coins for every 5 keys up to 1000. So
  // 14 keys are stage 4 with 4 gathered, and 15 make stage 5 and the first 100. At 60 the ten
  // payments are used up: the stage stays at 14, though further keys are still counted as
  // gathered.
  PassStages stages{{{0, {}, {}}, {3, {}, {}}, {6, {}, {}}, {10, {}, {}}}, 5, 100, 1000};
  struct {
    int keys, stage, needed, gathered, coins;
  } const cases[] = {{0, 1, 3, 0, 0},      {2, 1, 3, 2, 0},       {3, 2, 3, 0, 0},    {9, 3, 4, 3, 0},
                     {10, 4, 4, 0, 0},     {14, 4, 5, 4, 0},      {15, 5, 5, 0, 100}, {60, 14, 5, 0, 1000},
                     {61, 14, 5, 1, 1000}, {1000, 14, 5, 0, 1000}};
  for (auto [keys, stage, needed, gathered, coins] : cases) {
    EXPECT_EQ(stages.stageOf(keys), stage) << keys;
    EXPECT_EQ(stages.neededFor(stage), stage < 4 ? needed : 5) << keys;
    EXPECT_EQ(stages.gatheredAt(keys), gathered) << keys;
    EXPECT_EQ(stages.bonusCoins(keys), coins) << keys;
  }
  // Five keys a unit become zero here, which has to mean "no bank" and must not end in a division.
  PassStages without{stages.steps, 0, 0, 0};
  EXPECT_EQ(without.stageOf(500), 4) << "without a bank there are no stages behind the last";
}

/// A pass from its first key to the next one, on the real screens.
class Pass : public ShopWorld {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  static constexpr int64_t Noon = 20832 * Day + Day / 2;  // 2027-01-14

  void SetUp() override {
    ShopWorld::SetUp();
    // Done before the restart, so that the guide for the pass doesn't come up over the screens
    // under test.
    GuideUtil::SetGuideFinished(GuideStep::GuideBattlePass);
    restartAt(Noon);
  }
  void restartAt(int64_t time) {
    startAgainAt(time);
    atLevel(20);
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
  }
  static BattlePassActivity& pass() { return *BattlePassActivity::getBattlePassActivity(); }
  static ProfileManager& player() { return ProfileManager::Instance(); }
};

TEST_F(Pass, EachSideIsClaimedOnceAndOnlyWhenItIsReached) {
  pass().setCollectCount(7);  // three steps are reached: 0, 3 and 7 keys
  // The shown count is made equal to the collected one, so the popup has nothing to play out and
  // can be used at once.
  pass().updateLastCollectCount(7);
  ASSERT_EQ(pass().getCurStage(), 3);
  BattlePassMainController::createAndPopup(pass(), {}, false);
  step(90);
  auto popup = UIManager::Instance()->FindUI<BattlePassMainController>();
  ASSERT_TRUE(popup);
  const int money = player().getMoney();
  popup->onClaimReward(0, false);
  popup->onClaimReward(0, false);
  EXPECT_EQ(player().getMoney(), money + 20);
  // Step 2 is reached but its paid side isn't bought; step 5 is not reached at all. Neither may
  // pay.
  popup->onClaimReward(2, true);
  popup->onClaimReward(5, false);
  EXPECT_EQ(player().getMoney(), money + 20) << "not bought, and not reached";

  pass().activatePass("main");
  EXPECT_EQ(player().energyMax, 8);
  EXPECT_EQ(player().getEnergy(), 8);
  EXPECT_EQ(BattlePassActivity::getActiveBattlePassId(), pass().getActivityId());
  popup->onClaimReward(2, true);
  // The 20 of the free first step and 50 from the paid side of step 2.
  EXPECT_EQ(player().getMoney(), money + 70);
  EXPECT_EQ(pass().getUnClaimReward(), 3);
  popup->onClose();
}

TEST_F(Pass, BoughtOnItsOwnScreenItOpensItsGoldenSideAtOnce) {
  arrive(20);
  // Low on purpose: the purchase has to fill the energy up to 8, not merely raise its limit.
  player().setEnergy(2);
  pass().setCollectCount(3);
  home().onClickShop();  // which hears of every purchase, too
  runFor(1);
  pass().openActivityMain({}, "click");
  // Waits until the screen takes touches, then taps the named part of whichever popup is on top.
  // It returns false when there is no popup, so callers assert on it.
  auto taps = [](const char* part) {
    until([] { return UIManager::Instance()->canTouchPanel(); });
    Ref<UIPopupBase> popup = onTop();
    return popup && tap(Ref<Object>(popup->object().findDeep(part)));
  };
  // The answer the purchase sheet will give. After a cancel the buying page must still be open and
  // the pass not active.
  sheet = "cancel";
  ASSERT_TRUE(taps("buy"));
  ASSERT_TRUE(on<BattlePassBuyController>());
  BattlePassBuyController::createAndPopup(pass(), "shop");  // from another page that has opened over it
  runFor(1);
  // The second call must not lay another page over the first: one page, one purchase.
  EXPECT_EQ(UIManager::Instance()->object().allBelow<BattlePassBuyController>().size(), 1u);
  ASSERT_TRUE(taps("buy"));
  EXPECT_TRUE(on<BattlePassBuyController>()) << "nothing happened";
  EXPECT_FALSE(pass().isPassActive());
  sheet = "buy";
  ASSERT_TRUE(taps("buy"));
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<BattlePassPurchaseOverController>(); }));
  EXPECT_TRUE(pass().isPassActive()) << "before the show";
  EXPECT_EQ(player().getEnergy(), 8);
  auto quest = [] { return ActivityManager::Instance().getActivityByType(ActivityType::WeeklyQuest); };
  ASSERT_TRUE(quest());
  // The weekly quest runs out while the purchase is being shown. By the time the reward page
  // appears, the next quest has to be there.
  gameClock().setUtcMilliseconds(quest()->getActivityData()->endTime + 1000);
  ASSERT_FALSE(quest());
  ASSERT_TRUE(taps("btn_close"));
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<BattlePassPurchaseRewardController>(); }));
  EXPECT_TRUE(quest()) << "the next one doesn't wait for another level";
  EXPECT_EQ(UIManager::Instance()->object().allBelow<BattlePassPurchaseRewardController>().size(), 1u);
  // Taps through the shows that follow, with a limit, until the main page of the pass is on top.
  for (int times = 0; times < 20 && !on<BattlePassMainController>(); ++times) tap(glm::vec2(360, 640));
  auto popup = on<BattlePassMainController>();
  ASSERT_TRUE(popup);
  EXPECT_EQ(BattlePassActivity::buyBattlePass, 0) << "shown once";
  EXPECT_FALSE(popup->buy->isActive());
  popup->onClaimReward(0, false);
  EXPECT_TRUE(pass().isClaimedReward(0, true)) << "the frame came with it";
  restartAt(Noon);
  EXPECT_EQ(player().energyMax, 8);
}

TEST_F(Pass, KeysBehindTheLastStepFillTheBankOnceThoughTheGameEnds) {
  const PassStages stages = pass().stages();
  const int last = stages.steps.back().collectCount;
  pass().updateLastCollectCount(last);
  // Three full units behind the last step and one key over, none of them shown yet. The extra key
  // must not add to the bank.
  pass().setCollectCount(last + 3 * stages.unitKeyCount + 1);
  BattlePassMainController::createAndPopup(pass(), {}, false);
  // The game ends as soon as the first coins arrive. One unit is then in the bank, and reopening
  // the page must add the two that are missing without counting the first again.
  ASSERT_TRUE(until([] { return pass().getBonusBankCoins() > 0; }, 10));
  restartAt(Noon);  // while the coins fly
  EXPECT_EQ(pass().getBonusBankCoins(), stages.unitRewardCoins);
  BattlePassMainController::createAndPopup(pass(), {}, false);
  ASSERT_TRUE(until(
      [] {
        return UIManager::Instance()->canTouchPanel() || pass().getLastCollectCount() == pass().getTotalCollectCount();
      },
      20));
  EXPECT_EQ(pass().getBonusBankCoins(), 3 * pass().stages().unitRewardCoins);
}

/// Eighty levels take a while to be told. Whoever has no time for it misses nothing.
TEST_F(Pass, ATapShowsAtOnceWhereTheKeysHaveLed) {
  arrive(20);
  const int last = pass().stages().steps.back().collectCount, unit = pass().stages().unitKeyCount;
  // Keys shown before, keys in total, and frames to wait before the tap. The cases stop the show
  // within the steps, near their end, on the way from the steps into the bank, and inside the
  // bank.
  struct {
    int shown, total, frames;
  } const cases[] = {{0, 7, 30},
                     {0, last - 1, 60},
                     {3, last + 4 * unit + 2, 60},
                     {last, last + 4 * unit, 100},
                     {last + unit, last + 9 * unit, 170}};
  for (auto [shown, total, frames] : cases) {
    SCOPED_TRACE(format("{0} to {1}", shown, total));
    // The bank gets what the shown keys would have earned, as a real player's would have. From
    // last to last + 4 * unit it therefore goes from nothing to four payments.
    pass().getActivityData()->bonusBankCoins = pass().stages().bonusCoins(shown);
    pass().setCollectCount(total);
    pass().updateLastCollectCount(shown);
    pass().openActivityMain({}, "click");
    step(frames);
    auto popup = UIManager::Instance()->FindUI<BattlePassMainController>();
    tap(glm::vec2(360, 640));
    step(2);
    EXPECT_EQ(pass().getLastCollectCount(), total);
    EXPECT_EQ(pass().getBonusBankCoins(), pass().stages().bonusCoins(total));
    // The texts and the scroll position are kept and compared three seconds later. An animation
    // that outlived the tap would change one of them, or pay into the bank again.
    const std::string stage = popup->currentStage->text(), keys = popup->progressLabel->text();
    const float place = popup->scrollView->position();
    runFor(3);
    EXPECT_EQ(popup->currentStage->text(), stage) << "nothing moves on behind it";
    EXPECT_EQ(popup->progressLabel->text(), keys);
    EXPECT_EQ(popup->scrollView->position(), place);
    EXPECT_EQ(pass().getBonusBankCoins(), pass().stages().bonusCoins(total)) << "counted once";
    ASSERT_TRUE(tap(Ref<Object>(popup->object().findDeep("close"))));
    ASSERT_TRUE(until(atHome, 3));
  }
}

TEST_F(Pass, TheBankFliesHomeOnceHoweverOftenItIsTapped) {
  arrive(20);
  pass().addBonusCoins(300, 0);
  BattlePassBonusClaimController::createAndPopup({0, 0, 0}, pass(), {});
  size_t flights = 0;
  while (UIManager::Instance()->ExistsUI<BattlePassBonusClaimController>()) {
    tap(glm::vec2(360, 640));
    // Taps go on until the page is gone, and the largest number of flights seen at one time is
    // kept. A second payout would put two in the air.
    flights = std::max(flights, world().all<CoinFlyEffectController>().size());
  }
  EXPECT_EQ(flights, 1u);
}

TEST_F(Pass, NothingIsClaimedBelowALockThatStillHasToOpen) {
  arrive(20);
  pass().setCollectCount(60);
  // Twenty keys are still to be shown, so locks open one after another while the page is up.
  pass().updateLastCollectCount(40);
  pass().activatePass("main");
  BattlePassMainController::createAndPopup(pass(), {}, true);
  auto popup = UIManager::Instance()->FindUI<BattlePassMainController>();
  int claimable = 0;
  for (int frame = 0; frame < 150; ++frame) {
    // One tap takes the place of frame 50, so the rule is checked while the locks open by
    // themselves and also after the show has been cut short.
    frame == 50 ? tap(glm::vec2(360, 640)) : step();
    // Counted anew in each frame, so the final check looks at the last frame. It makes sure that
    // there were buttons which could have broken the rule.
    claimable = 0;
    for (auto* cell : popup->object().allBelow<BattlePassCellController>()) {
      EXPECT_FALSE(cell->lockImage->isActive() && cell->passClaimButton->isActive()) << "in frame " << frame;
      claimable += cell->passClaimButton->isActive();
    }
  }
  EXPECT_GT(claimable, 5);
}

TEST_F(Pass, WhoeverWantsItAfterItsEndIsToldSo) {
  BattlePassMainController::createAndPopup(pass(), {}, false);
  step(90);
  // The page was opened in time and the pass ends behind it. The button can still be tapped, but
  // it has to answer with a message.
  gameClock().setUtcMilliseconds(pass().getActivityData()->endTime + 1000);
  step(60);
  ASSERT_TRUE(tap(Ref<Object>(UIManager::Instance()->FindUI<BattlePassMainController>()->object().findDeep("buy"))));
  step(30);
  EXPECT_TRUE(UIManager::Instance()->FindUI<TipsController>(true));
}

/// Whoever has chosen no name yet has one of this length.
TEST_F(Pass, TheGoldenNameIsReadWhole) {
  // W is among the widest letters, so a name with five of them shows whether the label cuts it
  // short.
  player().setPlayerName("Player_WWWWW");
  BattlePassMainController::createAndPopup(pass(), {}, false);
  ASSERT_TRUE(on<BattlePassMainController>());
  const auto* gift = on<BattlePassMainController>()->object().getBelow<BattlePassNameItem>();
  ASSERT_TRUE(gift);
  EXPECT_EQ(gift->playerName->text(), player().getPlayerName());
}

TEST_F(Pass, ItsFrameIsNewsWhileItRuns) {
  const Ref<Object> news = home().object().find("top/avatar/mark");
  pass().setStatus(2);
  pass().activatePass("main");
  EXPECT_TRUE(news->isActive());
  // There is no restart here: coming home in the same run has to find the pass over, show its end
  // and take the mark off the avatar.
  gameClock().setUtcMilliseconds(pass().getActivityData()->endTime + Day);  // the game was left open
  controller().onHome(false);
  ASSERT_TRUE(comesUp<BattlePassEndController>());
  EXPECT_FALSE(news->isActive());
}

TEST_F(Pass, WhatIsLeftWhenItsMonthIsOverIsPaidAndTheNextOneBegins) {
  const int64_t end = pass().getActivityData()->endTime;
  EXPECT_EQ(TimeUtil::ConvertTimestampToDateTime(end).month, 2);
  const int last = pass().stages().steps.back().collectCount, unit = pass().stages().unitRewardCoins;
  pass().setStatus(2);
  pass().activatePass("main");
  pass().setCollectCount(last + pass().stages().unitKeyCount);  // nobody has watched these arrive
  // Worked out before the restart, while the old pass is still there to ask: one payment of the
  // bank, for keys not yet shown, and the coins among the unclaimed rewards.
  int coins = unit;
  for (const Item& item : pass().getUnClaimRewardList()) coins += item.itemType == ItemType::Coin ? item.itemCount : 0;
  const int money = player().getMoney();

  restartAt(end + Day);
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<BattlePassEndController>(); }, 10));
  // The larger energy belonged to the paid pass and ends with it.
  EXPECT_EQ(player().energyMax, 5);
  step(60);
  UIManager::Instance()->FindUI<BattlePassEndController>()->onClose();
  // Each round lets half a minute's worth of nothing pass but thirty frames, then taps on, until
  // the sum has arrived or forty rounds are over.
  for (int taps = 0; taps < 40 && player().getMoney() != money + coins; ++taps) {
    step(30);
    tap(glm::vec2(360, 640));
  }
  // More frames after the sum is reached, so that a second payment would have time to show.
  step(120);
  EXPECT_EQ(player().getMoney(), money + coins);
  ActivityManager::Instance().checkActivityExpired();
  EXPECT_EQ(pass().getTotalCollectCount(), 0) << "a new pass";
  EXPECT_FALSE(pass().isPassActive());
  restartAt(end + Day);
  step(300);
  // A small gift may have come with the new start, so the money isn't compared exactly. Paying the
  // old pass again would add at least one bank payment and break the limit.
  EXPECT_LT(player().getMoney(), money + coins + unit) << "paid once: nothing but the day's gift came";
}

}  // namespace
