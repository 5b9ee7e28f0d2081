/*
 * Checks a chain of offers that can be taken one after another, and the popup that shows them.
 * Each test starts on a Friday at noon with the popups of the start closed. Parcels are taken by
 * tapping cells in the open page or by sending the event of a finished purchase, and the model's
 * curIndex tells how far the chain has come.
 */
#include "activities/activity_manager.h"
#include "activities/tiers/multi_tier_activity.h"
#include "activities/tiers/multi_tier_popup.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "game/game_world.h"

namespace {

/// The chain of parcels: strictly in order, free ones and bought ones, each once.
class Parcels : public GameWorld {
 protected:
  static constexpr int64_t Day = TimeUtil::MILLISECS_PER_DAY;
  // 20826 days are 2975 weeks and 1 day after a Thursday, hence a Friday.
  static constexpr int64_t Friday = 20826 * Day;

  void SetUp() override {
    GameWorld::SetUp();
    restartAt(Friday + Day / 2);
  }
  void restartAt(int64_t time) {
    startAgainAt(time);
    atLevel(30);
    ActivityManager::Instance().checkActivityExpired();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    // Closing a popup sets the count to 0 and the loop raises it to 1, so three more looks in a
    // row must then find nothing. One popup may bring the next.
    for (int quiet = 0; quiet < 4; ++quiet) {
      if (Ref<UIPopupBase> popup = onTop()) popup->Close(), quiet = 0;
    }
  }
  static MultiTierActivityModel& chain() { return *MultiTierActivity::getActivity()->model; }
  static int coins() { return ProfileManager::Instance().getMoney(); }
  static void bought(const char* key) {
    PurchaseEventParam purchase;
    // Sends the store's own product id, looked up by key, as a finished purchase would; no page
    // has to be open for it.
    purchase.productId = TableManager::getStoreItem(key)->id;
    EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseFinish, purchase);
  }
  /// Taps the button of each parcel that is locked, or of the one that is not.
  static void take(bool locked) {
    for (auto* cell : UIManager::Instance()->FindUI<MultiTierMainPopup>()->object().allBelow<MultiTierOneCell>()) {
      if (cell->node_lock->isActive() == locked) cell->onClickBuy();
    }
  }
};

TEST_F(Parcels, AreTakenInTheirOrderAndOnce) {
  MultiTierActivity::getActivity()->openActivityMain({}, "click");
  step(60);
  const int before = coins();
  take(true);
  EXPECT_EQ(coins(), before) << "locked";
  EXPECT_EQ(chain().curIndex, 0);
  take(false);  // free
  EXPECT_EQ(coins(), before + TableManager::getStoreItem("endlessfree1")->items[0].itemCount);
  EXPECT_EQ(chain().curIndex, 1);
  // The same parcel reported a second time must not move the chain on.
  bought("endlessfree1");
  EXPECT_EQ(chain().curIndex, 1);
  step(180);
  bought("endlesstier1");
  EXPECT_EQ(chain().curIndex, 2);
  restartAt(Friday + Day / 2);  // before the next save would have been due
  EXPECT_EQ(chain().curIndex, 2);
  restartAt(Friday + 7 * Day + Day / 2);
  EXPECT_EQ(chain().curIndex, 0) << "a new chain";
}

TEST_F(Parcels, TheLastOneEndsItAndItOpensByItselfOnceADay) {
  MultiTierActivity* offer = MultiTierActivity::getActivity();
  chain().popStartTime = 0;
  // The question itself notes the time in popStartTime, so asking again at once gives false.
  EXPECT_TRUE(offer->isNeedAutoPop());
  EXPECT_FALSE(offer->isNeedAutoPop());
  gameClock().setUtcMilliseconds(chain().popStartTime + Day + 1);
  EXPECT_TRUE(offer->isNeedAutoPop());
  for (const auto& tier : MultiTierActivityModel::Config->rewardList) bought(tier.productId.c_str());
  EXPECT_TRUE(offer->isFinished());
  // More than a day has passed again, so the refusal comes from the finished chain and not from
  // the daily wait.
  gameClock().setUtcMilliseconds(chain().popStartTime + Day + 1);
  EXPECT_FALSE(offer->isNeedAutoPop());
}

/// Nobody is left in front of an empty page.
TEST_F(Parcels, ThePageGoesWithTheLastOne) {
  // Jumps straight to the last parcel, so that a single purchase ends the chain while its page is
  // open.
  chain().curIndex = chain().amount - 1;
  MultiTierActivity::getActivity()->openActivityMain({}, "click");
  step(60);
  ASSERT_TRUE(on<MultiTierMainPopup>());
  bought(MultiTierActivityModel::Config->rewardList.back().productId.c_str());
  EXPECT_TRUE(on<MultiTierMainPopup>()) << "what it gave is seen first";
  EXPECT_TRUE(until([] { return !UIManager::Instance()->ExistsUI<MultiTierMainPopup>(); }, 5));
  EXPECT_TRUE(atHome());
}

}  // namespace
