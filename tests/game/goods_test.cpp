/*
 * Checks that energy, coins, boosters and purchases agree with the level after the game is killed,
 * left or restarted, and that a reward told late still reaches the player. Most tests go through
 * `playFromHome`, change one thing, often allow a single frame, and call `killNow`. They then wait
 * for home or the level without calling `start`, and compare the purse with the state of the
 * level. The tests with late rewards close a popup or end the level between the ad and its reward.
 */
#include "activities/pass/battle_pass_activity.h"
#include "ads/ad_manager.h"
#include "foundation/event_params.h"
#include "foundation/local_storage.h"
#include "game/late_rewards.h"
#include "game/mortal_world.h"
#include "puzzle/leave_level.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "services/platform_store.h"
#include "shop/product_families.h"
#include "shop/store_manager.h"
#include "shop/store_reward_controller.h"

/// What a player pays and wins in a level, and what is left of it when the process is killed at the worst moment.
class Goods : public MortalWorld {
 protected:
  // Leaves the player in the given level with the first lesson ended. Play is pressed at home as a
  // player does it, so the level has cost its point of energy when this returns.
  void playFromHome(int level) {
    ASSERT_TRUE(until([] { return ScrewGame::Instance() && game().GetGuideStep() == 1; }));
    game().EndGuide();
    player().setCurLevel(level);
    // A start can lead straight back into a saved level. The save goes before the restart, because
    // that one has to end at home.
    SaveManager::Instance().ResetSaveManager();
    startAgain();
    ASSERT_TRUE(isBackHome());
    home().onClickPlay();
    ASSERT_TRUE(until([] { return inLevel(); }));
  }
  void playWithLateRewards(AdManager::RewardAdType placement) {
    playFromHome(13);
    quitNow();
    // Put in place while the game is down, so that the start below already runs with it. No screw
    // has been moved in the level before, and the player comes out at home and has to press play
    // again.
    LateRewards::use();
    start();
    ASSERT_TRUE(isBackHome());
    home().onClickPlay();
    ASSERT_TRUE(until([] { return inLevel(); }));
    ASSERT_TRUE(until([&] { return AdManager::Instance().isRVReady(placement); }));
  }
  static bool takeOne() {
    Ref<Screw> next;
    // The condition also keeps what it finds: `nextScrew` gives null while anything still moves,
    // so this waits for the level to come to rest, up to 20 seconds.
    if (!until([&] { return bool(next = nextScrew()); })) return false;
    next->OnClickScrew();
    return true;
  }
  /// Until "Keep Going?" stands there.
  static bool lose() {
    // Taps and checks in one, since `until` asks it before each frame. `ExistsUI` answers at once,
    // whereas `on` would let 60 frames pass at every question.
    const auto isLost = [] {
      if (Ref<Screw> screw = worstScrew()) screw->OnClickScrew();
      return UIManager::Instance()->ExistsUI<ReviveController>();
    };
    return until(isLost, 100);
  }
};

TEST_F(Goods, APointOfEnergyIsBackWhenNoScrewWasMoved) {
  playFromHome(13);
  const int full = player().energyMax;
  EXPECT_EQ(player().getEnergy(), full - 1);
  step();
  killNow();
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(player().getEnergy(), full) << "killed before the first screw";

  home().onClickPlay();
  ASSERT_TRUE(until([] { return inLevel(); }));
  PauseController::createAndPopup("game", {});
  on<PauseController>()->onClickHome();
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(player().getEnergy(), full) << "left before the first screw";

  home().onClickPlay();
  ASSERT_TRUE(until([] { return inLevel(); }));
  ASSERT_TRUE(takeOne());
  step();
  killNow();
  ASSERT_TRUE(until([] { return inLevel(); })) << "the level is there, and so it costs its point";
  EXPECT_EQ(player().getEnergy(), full - 1);

  std::string damaged = LocalStorage::GetString(SaveManager::SaveKey);
  quitNow();
  // Half of the text can't be read as a save. It is written after `quitNow`, so that nothing the
  // running game stores can replace it.
  LocalStorage::SetString(SaveManager::SaveKey, damaged.substr(0, damaged.size() / 2));
  start();
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(player().getEnergy(), full) << "a level that can't be gone on with";
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST_F(Goods, ABoxAndItsPriceAreKeptTogether) {
  playFromHome(13);
  player().setMoney(1000);
  // The moved screw makes the game go on with this level after the kill. Without it the next start
  // would end at home, and there would be no box to look at.
  ASSERT_TRUE(takeOne());
  runFor(2);
  hud().BoosterSupple(ItemType::AddBox);
  on<BoosterSuppleController>()->onClickBuy();
  const int left = player().getMoney();
  ASSERT_LT(left, 1000);
  step();
  killNow();
  ASSERT_TRUE(until([] { return inLevel(); }));
  EXPECT_EQ(player().getMoney(), left);
  EXPECT_TRUE(game().screwBoxes[2]->IsUnlocked());
}

TEST_F(Goods, AHammerIsThePlayersUntilItStrikes) {
  playFromHome(13);
  player().setHammerCount(0);
  ASSERT_TRUE(takeOne());
  runFor(2);
  hud().BoosterSupple(ItemType::Hammer);
  on<BoosterSuppleController>()->onClickAD();
  ASSERT_TRUE(until([] { return hud().useBoosterType == ItemType::Hammer; }));
  step();
  killNow();
  ASSERT_TRUE(until([] { return inLevel(); }));
  // The hammer was in the hand when the game was killed, and comes back as one in the stock.
  EXPECT_EQ(player().getHammerCount(), 1);
  const int pieces = game().GetScrewLevel()->GetBlockLeft();
  world().all<PartInterface>().front()->ShowBreakPartAnim();
  // The count falls within the call that starts the strike, before another frame runs. After the
  // second kill the missing hammer and the missing piece have to show up together.
  EXPECT_EQ(player().getHammerCount(), 0);
  step();
  killNow();
  ASSERT_TRUE(until([] { return inLevel(); }));
  EXPECT_EQ(player().getHammerCount(), 0);
  EXPECT_LT(game().GetScrewLevel()->GetBlockLeft(), pieces) << "it has struck meanwhile";
}

TEST_F(Goods, ARewardToldAfterTheAdsCloseIsThePlayersAlsoWhenItsPopupIsGone) {
  playWithLateRewards(AdManager::RewardAdType::BuyBoosterHammer);
  player().setHammerCount(0);
  // The stock is not set back between the passes. The first pass brings it from 0 to 1, as the
  // popup is gone. In the second the hammer goes to the hand, so the stock is still 1 and not 2.
  for (bool isGone : {true, false}) {
    hud().BoosterSupple(ItemType::Hammer);
    auto* popup = on<BoosterSuppleController>();
    ASSERT_TRUE(popup);
    popup->onClickAD();
    runFor(0.5);
    EXPECT_FALSE(UIManager::Instance()->canTouchPanel()) << "nobody closes it by accident";
    if (isGone) popup->Close();
    runFor(2);
    EXPECT_EQ(player().getHammerCount(), 1) << "in the stock";
    EXPECT_EQ(hud().useBoosterType == ItemType::Hammer, !isGone) << "or in the hand";
  }

  player().costCleanerCount(player().getCleanerCount(), "test", "");
  hud().BoosterSupple(ItemType::Cleaner);
  on<BoosterSuppleController>()->onClickAD();
  runFor(2.5);
  EXPECT_EQ(player().getCleanerCount(), 1) << "the tray has emptied itself meanwhile";

  for (bool isGone : {true, false}) {
    ReviveController::createAndPopup("clear_screw");
    auto* revive = on<ReviveController>();
    ASSERT_TRUE(revive);
    // The price is read from the label while the popup is open. If it closes before the reward
    // comes, the purse grows by exactly this price; if it stays, the revive itself is the reward
    // and the purse doesn't change.
    const int coins = player().getMoney(), price = std::stoi(revive->priceLabel->text());
    revive->onFree();
    runFor(0.5);
    if (isGone) revive->Close();
    runFor(2);
    EXPECT_EQ(player().getMoney() - coins, isGone ? price : 0) << "no level waits for it any more";
  }

  hud().BoosterSupple(ItemType::AddBox);
  auto* box = on<BoosterSuppleController>();
  const int coins = player().getMoney(), price = std::stoi(box->priceLabel->text());
  box->onClickAD();
  runFor(0.5);
  box->Close();
  // The level ends as well before the reward arrives, so the box is paid out as its price in
  // coins.
  leaveLevel(LevelEnd::GivenUp);
  runFor(2);
  EXPECT_EQ(player().getMoney(), coins + price) << "nor for a box";
}

TEST_F(Goods, WhatAnAdPaysForALevelThatIsLostMeanwhileIsOfUse) {
  playWithLateRewards(AdManager::RewardAdType::UnlockSlot);
  // The second round begins in the level that the first one left lost, with "Keep Going?" still
  // open. The drills are counted anew in each round, which is why each adds exactly one.
  for (double seconds : {0.7, 0.1}) {  // "Keep Going?" is about to open when the reward comes, or stands there
    SCOPED_TRACE(seconds);
    const size_t holes = game().play().state().holes.size();
    const int drills = player().getAddHoleCount();
    for (ItemType booster : {ItemType::AddBox, ItemType::AddHole}) {
      hud().BoosterSupple(booster);
      on<BoosterSuppleController>()->onClickAD();
      runFor(seconds);
      game().OnGameOver(0, false);
      runFor(3);
      const bool isLost = booster == ItemType::AddHole;
      EXPECT_EQ(game().gameOver(), isLost) << "a box keeps the level going";
      EXPECT_EQ(bool(on<ReviveController>()), isLost);
      EXPECT_EQ(UIManager::Instance()->canTouchPanel(), !isLost) << "only then something asks";
    }
    EXPECT_EQ(player().getAddHoleCount(), drills + 1) << "it is there for the next level";
    EXPECT_EQ(game().play().state().holes.size(), holes);
  }
}

TEST_F(Goods, APackThatKeepsALevelGoingDoesSoThoughTheGameIsKilled) {
  std::filesystem::remove(testStoreFile());
  scriptSystemScreens([](const std::string& name) { return name == "purchase" ? "buy" : "accept"; });
  playFromHome(levelOf("Heart"));
  for (double seconds : {0.0, 1.0, 1.9}) {  // while the goods wait, and when all of them have landed
    SCOPED_TRACE(seconds);
    ASSERT_TRUE(lose());
    ASSERT_TRUE(until([] { return StoreManager::Instance().isPaymentInited; }));
    StoreManager::Instance().buyProduct("failoffer");
    ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<StoreRewardController>(); }));
    runFor(1.2);
    // In the round with 0 seconds nobody taps, and the kill finds the goods still waiting. The
    // other rounds tap first and are killed 1 and 1.9 seconds later.
    if (seconds > 0) tap(glm::vec2(360, 1100));
    runFor(seconds);
    killNow();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish && game().isInPlay(); }));
    while (on<StoreRewardController>()) tap(glm::vec2(360, 1100));
    ASSERT_TRUE(until([] { return inLevel(); }));
    EXPECT_FALSE(game().gameOver());
  }
}

/// The game was killed below the store's sheet, its order comes before the toy, and the game is killed again.
TEST_F(Goods, ARevivePaidForIsForTheNextLostLevel) {
  playFromHome(levelOf("Heart"));
  for (const char* key : {"failoffer", "pass"}) {
    SCOPED_TRACE(key);
    ASSERT_TRUE(lose());
    BattlePassActivity::passBuyPlace = "revive";
    step();
    killNow();
    ASSERT_TRUE(until([] { return controller().EnterGameFinish; }));
    ASSERT_FALSE(game().isInPlay());
    PurchaseEventParam order;
    order.productId = productIdOf(key);
    // The order is told by hand, through the same two events for both products, so no store sheet
    // has to open after the restart.
    for (const auto& news : {EventKeys::OnPurchaseFinish, EventKeys::OnPurchaseSuccess})
      EventManager::Instance().TriggerEvent(news, order);
    step();
    killNow();
    EXPECT_TRUE(until([] { return inLevel() && game().play().state().revives > 0; }));
    EXPECT_FALSE(game().gameOver());
    // The revive has been used for this level and is not left over for another one.
    EXPECT_FALSE(game().isRevivePaid());
  }
}

/// Whoever finds "Keep Going?" above the coins that he has bought for it buys them once more.
TEST_F(Goods, WhatWasBoughtForALostLevelIsTakenBeforeItAsksAgain) {
  std::filesystem::remove(testStoreFile());
  scriptSystemScreens([](const std::string& name) { return name == "purchase" ? "buy" : "accept"; });
  playFromHome(levelOf("Heart"));
  ASSERT_TRUE(lose());
  ASSERT_TRUE(until([] { return StoreManager::Instance().isPaymentInited; }));
  const int coins = player().getMoney();
  StoreManager::Instance().buyProduct("coins1");
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<StoreRewardController>(); }));
  killNow();
  ASSERT_TRUE(until([] { return controller().EnterGameFinish && game().gameOver(); }));
  runFor(1);
  // After the restart the bought goods must be on top first. "Keep Going?" is awaited only after
  // the tap that takes them.
  ASSERT_TRUE(on<StoreRewardController>());
  tap(glm::vec2(360, 1100));
  ASSERT_TRUE(until([] { return UIManager::Instance()->ExistsUI<ReviveController>(); }));
  EXPECT_GT(player().getMoney(), coins);
}

TEST_F(Goods, AWinIsKeptWholeOrNotAtAll) {
  playFromHome(13);
  const int coins = player().getMoney();
  step();
  while (!game().gameWin()) {
    ASSERT_TRUE(until([] { return game().gameWin() || game().gameOver() || nextScrew(); }));
    if (Ref<Screw> next = nextScrew()) next->OnClickScrew();
    // A loss is revived for nothing, so the loop goes on to the win, where `playOn` would stop.
    // One frame runs after the winning tap before the kill, and by then both the next level and
    // the coins must be kept.
    if (game().gameOver()) game().Revive("", 0);
    step();
  }
  killNow();
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(player().getCurLevel(), 14);
  EXPECT_GT(player().getMoney(), coins);
}
