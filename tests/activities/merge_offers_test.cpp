/*
 * Plays the shop side of a merge event on the running game: a pile of parcels taken in order, and
 * a pass with a free and a paid side. Tests begin with startAt, which moves the clock, clears the
 * popups of the home screen and marks the event as started. They then act through the popups'
 * click handlers or through offers(), and read the outcome from the event's model and from
 * ProfileManager. Calling startAt a second time at the same moment shows what was saved. The
 * parameterised part at the end photographs four successive weeks on the different screen shapes.
 */
#include "activities/merge/merge_offers.h"
#include "activities/activity_manager.h"
#include "activities/merge/board_popup.h"
#include "ads/ad_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "game/late_rewards.h"
#include "game/photographed_world.h"
#include "services/platform_store.h"

namespace {

/// What a merge event sells: parcels in their order, and the steps of its pass.
class MergeOffers : public PhotographedWorld<> {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  static constexpr int64_t BakeryWeek = 20822 * Day;  // 2027-01-04, a Monday

  void SetUp() override {
    // The store file goes before the world is set up and again after it is torn down, so no test
    // reads the record of another. Within a test it stays, which is what a second startAt relies
    // on.
    std::filesystem::remove(testStoreFile());
    PhotographedWorld::SetUp();
    scriptSystemScreens([](const std::string& name) {
      return name == "consent" ? "accept" : name == "purchase" ? "buy" : "watch";
    });
  }
  void TearDown() override {
    PhotographedWorld::TearDown();
    std::filesystem::remove(testStoreFile());
  }
  void start() override {
    // Read when the world starts, so a test has to set the flag before it calls startAt.
    if (hasLateRewards) LateRewards::use();
    PhotographedWorld::start();
  }
  void startAt(int64_t time) {
    startAgainAt(time);
    atLevel(60);
    ActivityManager::Instance().checkActivityExpired();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    // Closes whatever greets the player. A close puts quiet back to 0 and the loop makes it 1, so
    // two more empty looks in a row end the loop; with nothing open from the start it takes three.
    for (int quiet = 0; quiet < 3; ++quiet) {
      if (Ref<UIPopupBase> popup = onTop()) popup->Close(), quiet = 0;
    }
    ASSERT_TRUE(MergeActivity::getActivity());
    model().isStart = true;
    // The offers depend on the clock, so their status is worked out again once the event counts as
    // started.
    model().checkSubActivityStatus();
  }
  static MergeActivityModel& model() { return *MergeActivity::getActivity()->model; }
  // Reports a purchase by its two events, finish before success, without the shop or a cell on the
  // screen. That lets a test claim a parcel whose turn has not come.
  static void bought(const std::string& productId) {
    PurchaseEventParam purchase;
    purchase.productId = productId;
    EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseFinish, purchase);
    EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseSuccess, purchase);
  }
  // Clicks one cell, the first whose lock is hidden, and returns. The pile must be open, as the
  // result of FindUI is used unchecked; when every cell is locked nothing is clicked.
  static void takeFirst() {
    for (auto* cell :
         UIManager::Instance()->FindUI<MergeMultiTierMainController>()->object().allBelow<MultiTierOneCell>()) {
      if (!cell->node_lock->isActive()) return cell->onClickBuy();
    }
  }
  bool hasLateRewards = false;
};

TEST_F(MergeOffers, ParcelsAreTakenInTheirOrderAndOnce) {
  startAt(BakeryWeek + Day);
  // With the flag cleared the pile is due, and closing the main board brings it up. Having come up
  // once, it is no longer due.
  model().multiTierPopOnce = false;
  ASSERT_TRUE(MergeMultiTierMainController::isDue());
  MergeMainPopupController::CreateAndPopup();
  step(60);
  MergeMainPopupController::current()->Close();
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<MergeMultiTierMainController>(); }));
  EXPECT_FALSE(MergeMultiTierMainController::isDue()) << "once";
  const auto& tiers = *MergeActivity::getActivity()->offers().getMultiTierCfg();
  ASSERT_GT(tiers.size(), 2u);
  // The second parcel is paid for while the first is still the current one, so the index has to
  // stay at 0.
  bought(tiers[1].data->id);
  EXPECT_EQ(model().multiTierCurIndex, 0) << "locked";
  // Checks the table rather than the game: unless the second parcel costs an ad and the third
  // money, the loop below would not try all three ways of paying.
  const bool byAd = tiers[1].ad > 0, forMoney = tiers[2].data->price > 0;
  EXPECT_TRUE(byAd && forMoney);
  for (int taken = 1; taken <= 3; ++taken) {  // free, by ad, for money
    takeFirst();
    EXPECT_TRUE(until([&] { return model().multiTierCurIndex == taken; })) << taken;
    step(240);
  }
  startAt(BakeryWeek + Day);  // before the next save would have been due
  EXPECT_EQ(model().multiTierCurIndex, 3);
}

TEST_F(MergeOffers, AParcelForAnAdIsGivenOnceWhateverBecameOfThePileMeanwhile) {
  hasLateRewards = true;
  for (bool isOpenAgain : {false, true}) {
    startAt(BakeryWeek + Day);
    // Skips the free parcel, so that the one for an ad is next.
    model().multiTierCurIndex = 1;
    const Item& inside = MergeActivity::getActivity()->offers().getMultiTierCfg()->at(1).data->items[0];
    ASSERT_EQ(inside.itemType, ItemType::Cleaner);
    ASSERT_TRUE(until([] { return AdManager::Instance().isRVReady(AdManager::RewardAdType::merge_iaa_tiers); }));
    const int brooms = ProfileManager::Instance().getCleanerCount();
    MergeMultiTierMainController::createAndPopup({});
    step(90);
    takeFirst();
    // The pile closes half a second after the click. In the second round a new one opens 0.3
    // seconds later, so the reward meets either no pile or a different one; both times it must
    // count once.
    runFor(0.5);
    UIManager::Instance()->FindUI<MergeMultiTierMainController>()->Close();
    runFor(0.3);
    if (isOpenAgain) MergeMultiTierMainController::createAndPopup({});
    runFor(2);
    EXPECT_EQ(ProfileManager::Instance().getCleanerCount(), brooms + inside.itemCount) << isOpenAgain;
    EXPECT_EQ(model().multiTierCurIndex, 2) << isOpenAgain;
  }
}

TEST_F(MergeOffers, AStepOfThePassPaysOnce) {
  startAt(BakeryWeek + Day);
  MergeActivity& event = *MergeActivity::getActivity();
  const auto& steps = *event.offers().getPassCfg(model().passType, model().passActivityIndex);
  // A step of the pass is reached when its piece is known. The piece is therefore laid into cell
  // 20 and unlocked, with no merging.
  event.AddUnlockItemId(model().AddNormalItemVoInList(steps[0].mergeId, 20), 0, {});
  ASSERT_TRUE(event.board().IsUnlockItemId(steps[0].mergeId));
  MergePassMainController::createAndPopup({});
  step(90);
  // Looks the cell up at each call instead of keeping a pointer across the purchase.
  auto first = [] {
    return UIManager::Instance()->FindUI<MergePassMainController>()->object().allBelow<MergePassCell>()[0];
  };
  first()->passItem->onClick();
  EXPECT_EQ(model().passPayList.Count(), 0) << "not paid for";
  // Two clicks with no frame between them: the second must find the step already recorded.
  first()->freeItem->onClick();
  first()->freeItem->onClick();
  EXPECT_EQ(model().passFreeList.Count(), 1);
  UIManager::Instance()->FindUI<MergePassMainController>()->onClickBuy();
  ASSERT_TRUE(until([] { return model().isPayPass.get(); }));
  step(60);
  first()->passItem->onClick();
  EXPECT_EQ(model().passPayList.Count(), 1);
  step(20);
  photograph("merge_pass_bought");
  startAt(BakeryWeek + Day);
  EXPECT_TRUE(model().isPayPass);
  EXPECT_EQ(model().passFreeList.Count(), 1);
  EXPECT_EQ(model().passPayList.Count(), 1);
}

TEST_F(MergeOffers, APassThatIsPaidForAfterItsEndStillPays) {
  startAt(BakeryWeek + Day);
  MergeActivity& event = *MergeActivity::getActivity();
  const MergePassData& step = event.offers().getPassCfg(model().passType, model().passActivityIndex)->front();
  event.AddUnlockItemId(model().AddNormalItemVoInList(step.mergeId, 20), 0, {});
  // Eight days after the Monday the pass of that week is over, yet its reached step is still owed.
  // Buying late raises the count from 1, the free side, to 2, both sides; a second purchase is
  // refused.
  gameClock().setUtcMilliseconds(BakeryWeek + 8 * Day);
  model().checkSubActivityStatus();
  int steps = 0;
  event.offers().getPassUnClaimReward(steps);
  EXPECT_EQ(steps, 1) << "the free reward";
  EXPECT_TRUE(event.offers().buyPass());
  EXPECT_FALSE(event.offers().buyPass());
  event.offers().getPassUnClaimReward(steps);
  EXPECT_EQ(steps, 2);
}

/// The calendar may give an event fewer days than the schedule gives its pass.
TEST_F(MergeOffers, APassEndsWithItsEvent) {
  startAt(BakeryWeek + Day);
  MergeActivity& event = *MergeActivity::getActivity();
  const MergePassData& step = event.offers().currentPass()->front();
  event.AddUnlockItemId(model().AddNormalItemVoInList(step.mergeId, 20), 0, {});
  ASSERT_TRUE(event.offers().claimPassStep(step.mergeId, true));
  ASSERT_TRUE(event.offers().buyPass());
  // The event now ends after two days and the clock stands at three, well inside the pass's own
  // week. The free side was claimed before, so 1 is the paid side alone.
  model().endTime = BakeryWeek + 2 * Day;
  gameClock().setUtcMilliseconds(BakeryWeek + 3 * Day);
  model().checkSubActivityStatus();  // as the home screen does before it pays what is left
  int steps = 0;
  event.offers().getPassUnClaimReward(steps);
  EXPECT_EQ(steps, 1) << "the one that was paid for, and no other a second time";
  EXPECT_TRUE(model().lastIsPayPass);
}

/// Each world's board, parcels and pass on each shape of screen.
class MergeWorlds : public MergeOffers, public testing::WithParamInterface<std::tuple<int, glm::ivec2>> {
 protected:
  // Waits for the popup to settle, photographs it under its name, week and screen width, and
  // insists that it closes, so that the next one opens on an empty screen.
  void show(const std::string& name) {
    step(90);
    ASSERT_TRUE(onTop()) << name;
    photograph(format("merge_{0}_{1}_{2}", name, std::get<0>(GetParam()), std::get<1>(GetParam()).x));
    onTop()->Close();
    ASSERT_TRUE(until([] { return !onTop(); })) << name;
  }
};

TEST_P(MergeWorlds, AreWhole) {
  holdDevice(std::get<1>(GetParam()));
  // The first parameter counts weeks: 2 gives 2 * 7 + 1 = 15 days after the first Monday, the
  // Tuesday of the third week.
  startAt(BakeryWeek + std::get<0>(GetParam()) * 7 * Day + Day);
  MergeMultiTierMainController::createAndPopup({});
  show("parcels");
  MergeMainPopupController::CreateAndPopup();
  show("board");
  MergeActivity& event = *MergeActivity::getActivity();
  const auto& steps = *event.offers().getPassCfg(model().passType, model().passActivityIndex);
  // Two steps are reached and the free side of the first is claimed, so the picture holds both a
  // claimed and a claimable reward.
  for (int found = 0; found < 2; ++found)
    event.AddUnlockItemId(model().AddNormalItemVoInList(steps[size_t(found)].mergeId, 20), 0, {});
  event.offers().claimPassStep(steps[0].mergeId, true);
  MergePassMainController::createAndPopup({});
  show("pass");
}

INSTANTIATE_TEST_SUITE_P(OnAll, MergeWorlds, testing::Combine(testing::Range(0, 4), EachShape));

}  // namespace
