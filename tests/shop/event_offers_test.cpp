/*
 * Sells the offers of several events, and tries to join two others, while the clock jumps past the
 * end of the event at a chosen moment. `comeTo` brings the game to the day of an offer and makes a
 * parcel with a price the current one; the test then opens the page, moves the time and buys. The
 * fixture answers the system's screens and counts the purchase sheets, so a test can tell a
 * refusal before the sheet from a payment that arrives too late. `paysAfter` has to be set before
 * the purchase and holds for one sheet.
 */
#include "activities/event_play.h"
#include "activities/jungle_quest/quest_popups.h"
#include "activities/merge/merge_offers.h"
#include "activities/pass/pass_popups.h"
#include "activities/pinball/pinball_popups.h"
#include "activities/race/race_popups.h"
#include "activities/tiers/multi_tier_popup.h"

namespace {

/// What events sell and whom they let join, around the moment at which they end.
class EventOffers : public EventPlay {
 protected:
  struct Offer {
    const char* key;
    int day;  ///< of the week
    void (*open)();
  };
  static constexpr Offer Offers[] = {
      {"pass", 0,
       [] { BattlePassBuyController::createAndPopup(*BattlePassActivity::getBattlePassActivity(), "main"); }},
      {"pinball2", 0, [] { PinballOfferPopup::createAndPopup({}); }},
      {"mergepass", 0, [] { MergePassMainController::createAndPopup({}); }},
      {"mergetier1", 0, [] { MergeMultiTierMainController::createAndPopup({}); }},
      {"endlesstier1", 4, [] { MultiTierMainPopup::createAndPopup({}); }},
  };
  static constexpr int64_t LongAfter = 30 * Day;  // every event has ended by then

  void SetUp() override {
    EventPlay::SetUp();
    // Answers whatever system screen comes up. A purchase is counted, and the clock then jumps by
    // `paysAfter` before the answer, as if the player had left the sheet open that long. The
    // exchange puts it back to 0, so the next sheet is answered at once.
    scriptSystemScreens([this](const std::string& name) {
      if (name != "purchase") return name == "consent" ? "accept" : "watch";
      ++sheets;
      later(std::exchange(paysAfter, 0));
      return "buy";
    });
  }
  /// On its day, with the parcels before it taken.
  void comeTo(const Offer& offer) {
    hasSeenOffers();
    // The half day keeps clear of both ends of the day: day 4 gives Monday plus four and a half
    // days.
    comeAt(Monday + offer.day * Day + Day / 2);
    if (auto event = MultiTierActivity::getActivity()) {
      // Parcels without a price can't be bought in the store, so the row is moved on to the first
      // one that has a price. The loop has no other end, so each row must contain one.
      const auto& row = MultiTierActivityModel::Config->rewardList;
      while (!row[size_t(event->model->curIndex)].data->price) event->model->curIndex += 1;
    }
    if (Ref<MergeActivity> event = MergeActivity::getActivity()) {
      // Has to come before the event starts and checks its offers, since the choice of parcels
      // depends on it.
      ProfileManager::Instance().addIapInfo(1);  // payers see parcels for money
      event->startActivity();
      event->model->multiTierType = 0;
      event->model->checkSubActivityStatus();
      const auto& row = *event->offers().getMultiTierCfg();
      while (!row[size_t(event->model->multiTierCurIndex)].data->price) event->model->multiTierCurIndex += 1;
    }
  }
  int sheets = 0;
  int64_t paysAfter = 0;
};

TEST_F(EventOffers, AreSoldOnlyWhileTheirEventRuns) {
  for (const Offer& offer : Offers) {
    SCOPED_TRACE(offer.key);
    comeTo(offer);
    ASSERT_TRUE(isOnOffer(offer.key));
    offer.open();
    runFor(1);
    const Ref<UIPopupBase> page = onTop();
    ASSERT_TRUE(page);
    // The page is open already when the event ends, so it's the purchase itself that has to
    // notice.
    later(LongAfter);
    buy(offer.key);
    EXPECT_EQ(sheets, 0) << "no price is taken";
    runFor(1.5);
    const Object* button = page ? page->object().findDeep("vipBuyNode") : nullptr;
    // Three outcomes are fine: the page is gone, it is closing, or its buy button is hidden.
    EXPECT_TRUE(!page || page->isClosing() || (button && !button->isActive())) << "nor asked for";
  }
}

/// The store may answer when an offer has opened already.
TEST_F(EventOffers, TellTheStoresPricesOnceItHasAnswered) {
  for (const Offer& offer : Offers) {
    SCOPED_TRACE(offer.key);
    comeTo(offer);
    offer.open();
    runFor(1);
    // Stands in for the store's answer: the price is put where the game looks it up, and the event
    // tells the open page to read it again. The odd amount can't be mistaken for a price that was
    // there before.
    GameUtil::localizedPrices[productIdOf(offer.key)] = "5,49 €";
    EventManager::Instance().TriggerEvent(EventKeys::OnStoreUpdate);
    EXPECT_TRUE(std::ranges::any_of(onTop()->object().allBelow<Label>(), [](const Label* label) {
      return label->text().find("5,49 €") != std::string::npos;
    }));
  }
}

TEST_F(EventOffers, WhatIsPaidForAsTheEventEndsIsDelivered) {
  for (const Offer& offer : Offers) {
    SCOPED_TRACE(offer.key);
    comeTo(offer);
    const Purse before = purse();
    offer.open();
    runFor(1);
    // Set once the page is open, so the sheet still appears during the event and the payment
    // arrives 30 days later.
    paysAfter = LongAfter;
    buy(offer.key);
    runFor(2);
    // Exactly one sheet was shown. The exchange also sets the count back for the next offer.
    EXPECT_EQ(std::exchange(sheets, 0), 1);
    // The keys are C strings, so one side is made a `std::string` to compare the text and not the
    // pointers. The two passes show their purchase in the event's own state, the other offers in
    // the purse.
    if (offer.key == std::string("pass")) {
      EXPECT_TRUE(BattlePassActivity::getFinishActivity()->isPassActive());
    } else if (offer.key == std::string("mergepass")) {
      EXPECT_TRUE(MergeActivity::getActivity()->model->isPayPass);
    } else {
      collect();
      expectPurse(before + TableManager::getStoreItem(offer.key)->items);
    }
  }
}

/// Its order stays open until there is a pass that it can pay for.
TEST_F(EventOffers, APassThatArrivesBetweenTwoMonthsIsTheNextOne) {
  // Replaces the answers given in `SetUp`. While the sheet is open the time jumps and the pass is
  // closed, so the payment finds no pass that it could belong to.
  scriptSystemScreens([](const std::string& name) {
    if (name != "purchase") return "accept";
    later(LongAfter);
    BattlePassActivity::getFinishActivity()->finishActivity();
    return "buy";
  });
  for (const bool startsAnew : {false, true}) {
    SCOPED_TRACE(startsAnew);
    quitNow();
    store().removeAll();
    comeTo(Offers[0]);
    const int bought = ProfileManager::Instance().getIapCount();
    buy("pass");
    EXPECT_EQ(ProfileManager::Instance().getIapCount(), bought) << "there is none";
    // The next pass can come about in two ways, with a new start of the game or through the check
    // for expired events while it runs. The open order has to be delivered in both.
    startsAnew ? startAgain() : ActivityManager::Instance().checkActivityExpired();
    ASSERT_TRUE(until([&] { return ProfileManager::Instance().getIapCount() > bought; }));
    EXPECT_TRUE(BattlePassActivity::getBattlePassActivity()->isPassActive());
  }
}

/// Whoever has the page still open reads that it is too late, and goes on.
TEST_F(EventOffers, NobodyJoinsAnEventThatIsOver) {
  const struct {
    int type, day;
    const char* button;
    int (*status)();
  } events[] = {
      {ActivityType::JUNGLE_QUEST, 0, "start/btn_start",
       [] { return QuestActivity::getQuestActivity() ? QuestActivity::getQuestActivity()->getQuestLevel() : 0; }},
      {ActivityType::Race, 2, "BasePopup/bg/go_btn_type/btn_green",
       [] { return RaceActivity::getRaceActivity() ? RaceActivity::getRaceActivity()->getStatus() : 0; }}};
  for (const auto& event : events) {
    SCOPED_TRACE(event.type);
    comeAt(Monday + event.day * Day + Day / 2);
    tapIcon(event.type);
    runFor(1);
    // Held from before the jump, as the manager may not hand out the event once it is over.
    const Ref<ActivityBase> joined = ActivityManager::Instance().getActivityByType(event.type);
    ASSERT_TRUE(onTop());
    later(LongAfter);
    ASSERT_TRUE(press(event.button));
    runFor(1);
    EXPECT_FALSE(onTop()) << "the way is free";
    // A deadline would be set if the press had begun a run, so 0 shows that the late press did
    // nothing but close the page.
    EXPECT_EQ(joined->getActivityData()->deadline, 0) << "no run has begun";
  }
}

}  // namespace
