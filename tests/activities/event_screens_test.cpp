#include "activities/activity_manager.h"
#include "activities/collect/collect_activity.h"
#include "activities/collect/collect_popups.h"
#include "activities/pass/pass_entrance.h"
#include "activities/pass/pass_main_popup.h"
#include "activities/pass/pass_popups.h"
#include "activities/tiers/multi_tier_activity.h"
#include "game/photographed_world.h"

/// Every screen of the events on each shape of screen, left as pictures. What can be tapped is in reach.
class EventScreens : public PhotographedWorld<>, public testing::WithParamInterface<glm::ivec2> {
 protected:
  void SetUp() override {
    PhotographedWorld::SetUp();
    setScreenSize(GetParam());
    startAgainAt(20826 * TimeUtil::MILLISECS_PER_DAY + 1);  // a Friday, on which most events run
    atLevel(60);
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    closeAll();
  }
  static void closeAll() {
    for (int times = 0; times < 20; ++times) {
      Ref<UIPopupBase> popup = onTop();
      if (!popup) return;
      Object* button = nullptr;
      for (const char* name : {"btn_close", "close"}) button = button ? button : popup->object().findDeep(name);
      if (!button || !tap(Ref<Object>(button))) tap(glm::vec2(GetParam()) / 2.0f);
      step(60);
    }
    ADD_FAILURE() << "no way out of " << onTop()->object().name;
  }
  void show(const std::string& name, const std::function<void()>& open, int frames = 100) {
    open();
    step(frames);
    photograph(format("{0}_{1}", name, GetParam().x));
    closeAll();
  }
};

TEST_P(EventScreens, AreWhole) {
  CollectActivity& hunt = *CollectActivity::getActivity();
  hunt.updateCollectCount(14);
  home().collectInfoController->initCollectActivity();
  home().refreshActivity();
  show("event_home", [] {});
  show("hunt_intro", [&] { CollectActivityWinController::createAndPopup(hunt, {}); });
  show("hunt_map", [&] { CollectActivityDetailController::createAndPopup(hunt); });
  show("hunt_reward", [&] { hunt.showRewardPopup({}); });

  show("parcels", [] { MultiTierActivity::getActivity()->openActivityMain({}, "click"); });
  BattlePassActivity& pass = *BattlePassActivity::getBattlePassActivity();
  pass.setCollectCount(40);
  show("pass_start", [&] { BattlePassStartController::createAndPopup(pass, {}); });
  show("pass_way", [&] { BattlePassMainController::createAndPopup(pass, {}, false); }, 70);
  pass.updateLastCollectCount(40);
  show("pass_main", [&] { BattlePassMainController::createAndPopup(pass, {}, false); });
  show("pass_rules", [] { BattlePassDesController::createAndPopup({}); });
  show("pass_buy", [&] { BattlePassBuyController::createAndPopup(pass, "revive"); });
  show("pass_over", [&] { BattlePassPurchaseOverController::createAndPopup(pass, "revive"); });
  pass.activatePass("main");
  show("pass_gifts", [] { BattlePassPurchaseRewardController::createAndPopup({}); }, 420);
  show("pass_end", [&] { BattlePassEndController::createAndPopup(pass, {}); });
  pass.addBonusCoins(700, 40);
  show("pass_bank", [&] { BattlePassBonusClaimController::createAndPopup({2, 3, 0}, pass, {}); });
  show("pass_left", [&] { BattlePassUnClaimedRewardController::createAndPopup(pass, {}); });
}

INSTANTIATE_TEST_SUITE_P(OnAll, EventScreens,
                         testing::Values(glm::ivec2(720, 1280), glm::ivec2(1080, 2400), glm::ivec2(768, 1024)));
