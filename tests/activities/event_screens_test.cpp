/*
 * Opens the events' popups one after another on several screen shapes, photographs each and closes
 * it again by tapping, which also shows that its way out can be reached. The fixture brings a
 * player of level 60 to a quiet home screen, and show() returns there after each picture. The pass
 * is moved on between pictures, from unpaid to paid to over, so the order of the calls in the
 * first test matters. The second test follows the pass's guide and records its lessons.
 */
#include "activities/activity_manager.h"
#include "activities/collect/collect_activity.h"
#include "activities/collect/collect_popups.h"
#include "activities/pass/pass_entrance.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "activities/tiers/multi_tier_activity.h"
#include "game/photographed_world.h"
#include "shop/energy_supple_controller.h"
#include "shop/store_popup_controller.h"
#include "ui/guide/ui_guider.h"

/// Every screen of the events on each shape of screen, left as pictures. What can be tapped is in reach.
class EventScreens : public PhotographedWorld<>, public testing::WithParamInterface<glm::ivec2> {
 protected:
  void SetUp() override {
    PhotographedWorld::SetUp();
    holdDevice(GetParam());
    // One millisecond after midnight UTC, so the day has surely begun.
    startAgainAt(20826 * TimeUtil::MILLISECS_PER_DAY + 1);  // a Friday, on which most events run
    atLevel(60);
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    closeAll();
  }
  // Taps the close button of the topmost popup, or the middle of the screen when there is none or
  // it can't be tapped, and then gives the popup 60 frames to go. Twenty rounds without reaching
  // home count as a failure.
  static void closeAll() {
    for (int times = 0; times < 20; ++times) {
      Ref<UIPopupBase> popup = onTop();
      if (!popup) return;
      Object* button = nullptr;
      // The first name that is found wins; "close" is looked for just when there is no
      // "btn_close".
      for (const char* name : {"btn_close", "close"}) button = button ? button : popup->object().findDeep(name);
      if (!button || !tap(Ref<Object>(button))) tap(glm::vec2(GetParam()) / 2.0f);
      step(60);
    }
    ADD_FAILURE() << "no way out of " << onTop()->object().name;
  }
  static ProfileManager& player() { return ProfileManager::Instance(); }
  /// Home itself, where nothing is to open.
  void show(const std::string& name, const std::function<void()>& open, int frames = 100) {
    if (open) open();
    step(frames);
    EXPECT_TRUE(UIManager::Instance()->frontPopup() || !open) << name;
    photograph(format("{0}_{1}", name, GetParam().x));
    closeAll();
  }
};

TEST_P(EventScreens, AreWhole) {
  CollectActivity& hunt = *CollectActivity::getActivity();
  // The count is changed behind the home screen's back, so its counter and icons are refreshed
  // before the picture is taken.
  hunt.updateCollectCount(14);
  home().collectInfoController->initCollectActivity();
  home().refreshActivity();
  show("event_home", {});
  EXPECT_EQ(home().activityLeftNode->localScale(), home().activityRightNode->localScale()) << "icons have one size";
  for (ActivityBase* activity : ActivityManager::Instance().getActivityMap()) {
    // The collect event is left out here; the others must have an icon at home as soon as they are
    // open.
    if (activity->getActivityType() != ActivityType::COLLECT && activity->isOpen())
      EXPECT_TRUE(home().getActivityEntrance(activity->getActivityId())) << activity->getActivityName();
  }
  show("hunt_intro", [&] { CollectActivityWinController::createAndPopup(hunt, {}); });
  show("hunt_map", [&] { CollectActivityDetailController::createAndPopup(hunt); });
  show("hunt_reward", [&] { hunt.showRewardPopup({}); });
  // The bubble doesn't go through show(), which asks for a front popup; it is looked up by its
  // class and closed with a tap.
  DoubleRewardInfoController::createAndPopup({2, 2, 0});
  step(40);
  EXPECT_TRUE(UIManager::Instance()->ExistsUI<DoubleRewardInfoController>());
  photograph(format("double_tip_{0}", GetParam().x));
  tap(glm::vec2(GetParam()) / 2.0f);  // closes the bubble
  show("parcels", [] { MultiTierActivity::getActivity()->openActivityMain({}, "click"); });
  BattlePassActivity& pass = *BattlePassActivity::getBattlePassActivity();
  pass.setCollectCount(40);
  show("pass_start", [&] { BattlePassStartController::createAndPopup(pass, {}); });
  // 40 are collected but not yet marked as seen, so this picture is taken sooner, after 70 frames.
  // Once the last count is 40 as well, the same popup is photographed again in its settled state.
  show("pass_way", [&] { BattlePassMainController::createAndPopup(pass, {}, false); }, 70);
  pass.updateLastCollectCount(40);
  show("pass_main", [&] { BattlePassMainController::createAndPopup(pass, {}, false); });
  show("pass_rules", [] { BattlePassDesController::createAndPopup({}); });
  player().addIapInfo(99);  // payers are offered the pass first
  show("pass_energy", [] { EnergySuppleController::createAndPopup({}); });
  show("pass_shop", [] { StorePopupController::createAndPopup({}); });
  show("pass_buy", [&] { BattlePassBuyController::createAndPopup(pass, "revive"); });
  show("pass_over", [&] { BattlePassPurchaseOverController::createAndPopup(pass, "revive"); });
  // From here on the pass is bought. The pictures above need it unpaid, so this call can't move
  // up.
  pass.activatePass("main");
  show("pass_gifts", [] { BattlePassPurchaseRewardController::createAndPopup({}); }, 420);
  show("pass_end", [&] { BattlePassEndController::createAndPopup(pass, {}); });
  // The bank has something to show just because coins are added first.
  pass.addBonusCoins(700, 40);
  show("pass_bank", [&] { BattlePassBonusClaimController::createAndPopup({2, 3, 0}, pass, {}); });
  show("pass_left", [&] { BattlePassUnClaimedRewardController::createAndPopup(pass, {}); });
}

/// A player who comes to the first pass is led through it, from its icon to its price.
TEST_P(EventScreens, TheFirstPassExplainsItself) {
  // Starts over from the fixture's level 60: at level 13 there is no pass yet, and reaching 14
  // brings it.
  startAgainAt(20826 * TimeUtil::MILLISECS_PER_DAY + 1);
  atLevel(13);
  ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
  closeAll();
  photograph(format("event_home_before_{0}", GetParam().x));
  EXPECT_FALSE(BattlePassActivity::getBattlePassActivity());
  player().setCurLevel(14);
  home().finishLevel();
  std::vector<int> steps;
  // Up to 40 rounds of 60 frames. Each either answers the guide or clears a popup out of its way,
  // until the popup with the price has opened.
  for (int times = 0; times < 40 && !UIManager::Instance()->ExistsUI<BattlePassBuyController>(); ++times) {
    step(60);
    Ref<GuideDialog3Controller> dialog = UIManager::Instance()->FindUI<GuideDialog3Controller>();
    if (dialog && dialog->object().isActiveInTree() && UIGuider::Instance().inGuide) {
      const int lesson = BattlePassActivity::GuideBattlePass;
      // A lesson that is still there in the next round is noted once, so the list shows the order
      // of the lessons and not the time they took.
      if (steps.empty() || steps.back() != lesson) steps.push_back(lesson);
      photograph(format("pass_lesson{0}_{1}", lesson, GetParam().x));
      ASSERT_TRUE(tap(Ref<Object>(&dialog->button->object())));
    } else if (Ref<UIPopupBase> popup = onTop(); popup && !dynamic_cast<BattlePassMainController*>(popup.get())) {
      tap(glm::vec2(GetParam()) / 2.0f);
    }
  }
  EXPECT_EQ(steps, (std::vector{10, 11, 12, 13}));
  EXPECT_TRUE(UIManager::Instance()->ExistsUI<BattlePassBuyController>());
}

INSTANTIATE_TEST_SUITE_P(OnAll, EventScreens, EachShape);
