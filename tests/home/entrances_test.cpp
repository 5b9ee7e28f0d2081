/*
 * Checks the shop's icons and offers in a running game, mostly on the home screen. Most tests
 * arrive first, then move the game clock, change the profile or trigger an event, let some frames
 * or seconds pass, and look at what is shown. Clock, profile, events and language belong to the
 * whole game, so a change made there has to find its own way to the icons.
 */
#include "shop/entrances.h"

#include "assets/locale_manager.h"
#include "assets/table_manager.h"
#include "foundation/event_params.h"
#include "home/settings.h"
#include "shop/banner_plate.h"
#include "shop/daily/daily_bonus_controller.h"
#include "shop/daily/daily_wheel_controller.h"
#include "shop/offers.h"
#include "shop/shop_world.h"
#include "ui/widgets/time_left.h"

namespace {

/// The round icons beside the way.
class Entrances : public ShopWorld {};

TEST_F(Entrances, AnOfferThatReturnsHasItsIconAgain) {
  // Each window is a pair of opening and closing time in milliseconds. The test starts one second
  // into the first.
  const Json windows = memberOf(TableManager::getGameConfig().world_cup_pack, "open_time");
  startAgainAt(toInteger(windows[0][0]) + 1000);
  arrive(30);
  EXPECT_TRUE(home().isWorldCupOfferShown());
  auto at = [](int64_t time) {
    gameClock().setUtcMilliseconds(time);
    runFor(2);
    home().show(true);  // back from a level
    return home().isWorldCupOfferShown();
  };
  // A window includes its opening time but not its closing time, so the icon is gone at the exact
  // end of the first and back at the exact start of the second.
  EXPECT_FALSE(at(toInteger(windows[0][1])));
  EXPECT_TRUE(at(toInteger(windows[1][0])));
}

TEST_F(Entrances, BuyingSomethingElseOpensNoComboOffer) {
  arrive(40);
  const int64_t end = StoreManager::Instance().comboOfferEnd();
  ASSERT_GT(end, 0);
  // One second past the cooling time, waiting can no longer be what keeps a new offer shut. So
  // coins1 leaves the end alone because of what it is, and 1plus2pack then moves it.
  gameClock().setUtcMilliseconds(end + TableManager::getGameConfig().combo_offer_cooling_time + 1000);
  PurchaseEventParam purchase;
  purchase.productId = productIdOf("coins1");
  EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseSuccess, purchase);
  EXPECT_EQ(StoreManager::Instance().comboOfferEnd(), end);
  purchase.productId = productIdOf("1plus2pack");
  EventManager::Instance().TriggerEvent(EventKeys::OnPurchaseSuccess, purchase);
  EXPECT_GT(StoreManager::Instance().comboOfferEnd(), end);
}

TEST_F(Entrances, AWonLevelJumpsIntoTheWheel) {
  arrive(40);
  Ref<DailyWheelEntrance> wheel = home().object().getBelow<DailyWheelEntrance>();
  ProfileManager::Instance().addDailyWheelFreeLevel();
  bool hasLanded = false;
  wheel->showActivityAnim([&] { hasLanded = true; });
  // After 0.4 seconds the ship is still on its way and touches are blocked. Both must be over once
  // the callback has run.
  runFor(0.4);
  EXPECT_TRUE(wheel->shipAnim->object().isActive());
  EXPECT_FALSE(UIManager::Instance()->canTouchPanel());
  ASSERT_TRUE(until([&] { return hasLanded; }, 2));
  EXPECT_FALSE(wheel->shipAnim->object().isActive());
  EXPECT_TRUE(UIManager::Instance()->canTouchPanel());
  EXPECT_EQ(wheel->countLabel->text(), "1/3");
}

TEST_F(Entrances, BelowAnIconThatGoesTheOthersGlide) {
  arrive(40);
  Object& wheel = home().object().getBelow<DailyWheelEntrance>()->object();
  Object& below = *wheel.parent()->child(wheel.siblingIndex() + 1);
  // The icon below has to end up where the wheel stands now, so both heights are read before the
  // wheel goes.
  const float place = wheel.localPosition().y, start = below.localPosition().y;
  ASSERT_TRUE(below.isActive());
  wheel.setActive(false);
  float last = start;
  for (int frame = 0; frame < 20; ++frame) {
    step();
    // A single frame may cover less than 30% of the way: over a gap of 100, a step of 30 fails.
    // Twenty frames must still be enough to arrive.
    EXPECT_LT(std::abs(below.localPosition().y - last), 0.3f * (place - start)) << frame;
    last = below.localPosition().y;
  }
  EXPECT_NEAR(last, place, 0.1f);
  home().show(false);
  wheel.setActive(true);
  home().show(true);
  step();
  EXPECT_NEAR(below.localPosition().y, start, 0.1f) << "home comes up as it is";
}

TEST_F(Entrances, ANewDayHasSpinsForAdsAgain) {
  arrive(40);
  Ref<DailyWheelEntrance> wheel = home().object().getBelow<DailyWheelEntrance>();
  // With the day's ad spins used up, the event makes the icon drop its ad mark.
  ProfileManager::Instance().setDailyWheelAdTimes(DailyWheelController::dailyAdMax);
  EventManager::Instance().TriggerEvent(EventKeys::DailyWheelSpin);
  EXPECT_FALSE(wheel->adNode->isActive());
  // No event is triggered this time: the icon has to notice by itself that midnight has passed.
  gameClock().setUtcMilliseconds(nextMidnight() + 1000);
  EXPECT_TRUE(until([&] { return wheel->adNode->isActive(); }, 5));
}

TEST_F(Entrances, AFullPigSaysSoInTheLanguageThatIsChosen) {
  arrive(40);
  ProfileManager::Instance().setPigBankCoin(TableManager::getGameConfig().piggyBankMax);
  LocaleManager::Instance().ChangeLanguage(LocaleManager::Chinese);
  EXPECT_EQ(home().object().getBelow<PiggyBankEntrance>()->coinLabel->text(),
            LocaleManager::L(EnumTextKey::energy_full));
  // The language outlives this check, so English is put back. The comparison above is an EXPECT,
  // so this line is reached even when it fails.
  LocaleManager::Instance().ChangeLanguage(LocaleManager::English);
}

/// Home has something to say, but one page at a time.
TEST_F(Entrances, NothingOpensOverWhatThePlayerHasOpenedHimself) {
  arrive(40);
  SettingController::createAndPopup("home");
  runFor(1);
  // An unclaimed reward gives the login queue a page to open. It has to wait as long as the
  // settings are open, and come within two seconds of their closing.
  ProfileManager::Instance().setIsClaimReward(0);
  home().queues.run(HomeQueues::Kind::Login);
  runFor(5);
  EXPECT_FALSE(UIManager::Instance()->ExistsUI<DailyBonusController>());
  ASSERT_TRUE(on<SettingController>());
  onTop()->Close();
  EXPECT_TRUE(until([] { return UIManager::Instance()->ExistsUI<DailyBonusController>(); }, 2));
}

/// The strip lies above all popups, and a player taps it again while the offer opens.
TEST_F(Entrances, TheStripOpensItsOfferOnce) {
  for (int taps = 0; taps < 3; ++taps) BannerPlate::Instance().onClickRemoveAds(), step();
  EXPECT_EQ(UIManager::Instance()->object().allBelow<RemoveAdsController>().size(), 1u);
}

}  // namespace
