/*
 * Ends levels in many ways, by winning, losing, leaving or restarting, and checks what that does
 * to coins, energy, the level number and the running events. A win or loss is mostly forced
 * through game(), after which the popups are answered by taps or direct clicks, and the player's
 * figures are compared with those noted before. Much depends on the order: what a level is worth
 * is settled when it ends, and home merely shows it later. Further tests watch which popups may
 * stand over a level and when the banner gives way.
 */
#include "activities/collect/collect_activity.h"
#include "activities/event_play.h"
#include "activities/jungle_quest/quest_river.h"
#include "activities/pass/battle_pass_activity.h"
#include "activities/pass/pass_popups.h"
#include "activities/weekly_quest/weekly_quest_activity.h"
#include "ads/ad_manager.h"
#include "engine/input/input.h"
#include "puzzle/leave_level.h"
#include "puzzle/save_manager.h"
#include "puzzle/screens/booster_supple_controller.h"
#include "puzzle/screens/level_failed_controller.h"
#include "puzzle/screens/pause_controller.h"
#include "puzzle/screens/retry_confirm_controller.h"
#include "puzzle/screens/revive_controller.h"
#include "shop/offers.h"
#include "shop/store_reward_controller.h"
#include "ui/widgets/reward_items.h"
#include "ui/widgets/rules_popup.h"

/// What the end of a level changes, and that the screens after it change nothing.
class LevelEnds : public EventPlay {
 protected:
  void SetUp() override {
    EventPlay::SetUp();
    comeAt(Monday + 9 * Hour);  // with a hunt, a pass, tasks, and a river to cross
    // The river can be lost or won only while the quest runs, and several tests look at its
    // status.
    quest().startQuest();
  }
  static ProfileManager& player() { return ProfileManager::Instance(); }
  static QuestActivity& quest() { return *QuestActivity::getQuestActivity(); }
  static CollectActivity& hunt() { return *CollectActivity::getActivity(); }
  static BattlePassActivity& pass() { return *BattlePassActivity::getBattlePassActivity(); }

  /// Who is in a hurry may have to see first what he has missed.
  static void play() {
    // Waits for the level first, so nothing is clicked if one is already coming up. Otherwise it
    // goes by way of home and clicks play, three times at the most, as a popup may have taken the
    // place of the level.
    for (int tries = 0; tries < 3 && !until(inLevel, 3); ++tries) {
      ASSERT_TRUE(isBackHome());
      home().onClickPlay();
    }
    ASSERT_TRUE(until(inLevel));
  }
  static void moveScrew() {
    // Needs a level with a screw that can be clicked. The frames after it give the move time to
    // end.
    nextScrew()->OnClickScrew();
    step(120);
  }
  // Goes the way of a player, through the pause. Several things may be at stake, each with a
  // question of its own, so yes is pressed until none is left.
  static void leave() {
    PauseController::createAndPopup("game", {});
    ASSERT_TRUE(press("BasePopup/answers/home"));
    while (on<QuitConfirmController>()) ASSERT_TRUE(press("BasePopup/answers/yes"));
  }
  /// In one moment, however much is asked.
  template <class Question>
  static void sayYes() {
    // No frame passes between the answers. The loop ends when the question starts to close, or
    // when the Ref has become empty because it is gone; if there was none, nothing happens.
    const Ref<Question> question = UIManager::Instance()->FindUI<Question>();
    while (question && !question->isClosing()) question->onClickYes();
  }
  // Turns down the offer to go on, as often as it asks again, and ends on the page for a failed
  // level.
  static void lose() {
    game().OnGameOver(0, false);
    ASSERT_TRUE(until([] { return on<ReviveController>(); }));
    while (on<ReviveController>()) ASSERT_TRUE(press("body/BasePopup/bg/btn_close"));
    ASSERT_TRUE(on<LevelFailedController>());
  }
};

TEST_F(LevelEnds, AWonLevelCountsThoughItsPopupIsMissing) {
  // No popup can be built from this path, so the win has to be counted without its screen.
  UIPathHelper::setUIPath("LevelCompleteController", "UI/Game/NobodyDrewThis");
  play();
  // Noted before the win, because by the time home is visible all three have moved on.
  const int level = player().getCurLevel(), money = coins(), keys = pass().getTotalCollectCount();
  WonLevel won = game().wonLevel();
  EXPECT_EQ(won.level, level);
  game().OnGameWin(0);
  ASSERT_TRUE(until([] { return home().object().isActiveInTree(); }, 5)) << "and nobody is stuck in it";
  EXPECT_EQ(player().getCurLevel(), level + 1);
  EXPECT_EQ(coins(), money + won.coins);
  EXPECT_EQ(quest().getQuestLevel(), 1);
  EXPECT_EQ(pass().getTotalCollectCount(), keys + 1);
  EXPECT_FALSE(logged().empty()) << "it is told in the log";
}

TEST_F(LevelEnds, WhatAWinIsWorthDoesNotWaitForTheHomeScreen) {
  play();
  WonLevel won = game().wonLevel();
  // Settled by hand with five keys, so the gain of the hunt is known whatever the toy held.
  won.keys = 5;
  const LevelWorth worth = settleWonLevel(won);
  EXPECT_EQ(worth.eventGains.at(hunt().getActivityId()), 5);
  EXPECT_EQ(worth.eventGains.at(quest().getActivityId()), 1);
  const int keys = hunt().getCollectCount();
  // The quest page comes first in the queue at home. Stopping the queues there leaves the five
  // keys of the hunt counted but not yet shown.
  leaveLevel(LevelEnd::Won);
  EXPECT_TRUE(comesUp<QuestActivityMainController>());
  home().queues.stop();  // as a purchase does
  ASSERT_TRUE(isBackHome());
  EXPECT_EQ(hunt().getUnshownKeys(), 5) << "to be seen with the next arrival";
  // A level given up brings no keys. This arrival has to show the five left over, and the count
  // must stay where the settlement put it.
  leaveLevel(LevelEnd::GivenUp);
  ASSERT_TRUE(isBackHome(60));
  EXPECT_EQ(hunt().getUnshownKeys(), 0);
  EXPECT_EQ(hunt().getCollectCount(), keys) << "they count once";
}

/// The level is seen through "Keep Going?" while a finger holds that aside; another one must not hit what is hidden,
/// nor begin the level anew below it.
TEST_F(LevelEnds, WhoeverLooksAtALostLevelTouchesNothingElse) {
  play();
  moveScrew();
  player().setMoney(5000);
  game().OnGameOver(0, false);
  ASSERT_TRUE(until([] { return on<ReviveController>(); }));
  const Ref<ReviveController> question = on<ReviveController>();
  // The place of the eye is taken before anything is hidden.
  const glm::vec2 eye = screenPointOf(*question->object().find("peek"));
  Object* const pay = question->object().find("body/BasePopup/choice/pay");
  input().down(1, eye);
  step(30);
  // One button belongs to the question that is held aside, the other to the level below it.
  for (const Object* other : {pay, hud().object().findDeep("retry")}) {
    const glm::vec2 place = screenPointOf(*other);
    // A second finger taps while the first still holds the eye.
    input().down(2, place), step(2), input().up(2, place);
    EXPECT_EQ(onTop(), question) << other->name;
    EXPECT_EQ(coins(), 5000) << other->name;
  }
  input().up(1, eye);
  step(30);
  // The same button now takes coins, which proves that the taps before were aimed at something
  // that can answer.
  EXPECT_TRUE(tap(Ref(pay))) << "and it is all there again";
  EXPECT_LT(coins(), 5000);
}

/// Somebody who can't wait taps "Play" again and again, between popups and while icons still leap.
TEST_F(LevelEnds, NothingOfHomeOpensOverALevel) {
  // Frames between two taps: the different rhythms hit different gaps between the popups.
  for (int wait : {1, 7, 23, 41}) {
    SCOPED_TRACE(wait);
    play();
    game().OnGameWin(0);
    ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
    press("body/next");
    ASSERT_TRUE(until([] { return home().object().isActiveInTree(); }, 1)) << "the coins fly on";
    for (int taps = 0; taps < 400 && home().object().isActiveInTree(); ++taps) {
      step(wait);
      // Play is tapped whenever the panel takes touches. If it doesn't, the popup on top is
      // closed, and if there is none the loop just waits for its next turn.
      if (UIManager::Instance()->canTouchPanel()) {
        tap(&home().homeButton->object());
      } else if (UIManager::Instance()->getPopupCount() > 0) {
        if (Ref<UIPopupBase> popup = onTop()) popup->Close();
      }
    }
    ASSERT_TRUE(until(inLevel));
    for (int seconds = 0; seconds < 10; ++seconds) EXPECT_FALSE(onTop()) << onTop()->object().name;
    leave();
  }
}

/// While the last screw flies all buttons still answer.
TEST_F(LevelEnds, ALevelWithoutScrewsIsWonWhateverIsTapped) {
  // Each of these is opened right after the last screw has left its place, before the win shows.
  // Some ask to leave or to begin anew, which must not turn a won level into a lost one.
  const std::pair<const char*, std::function<void()>> taps[] = {
      {"pause", [] { PauseController::createAndPopup("game", {}); }},
      {"home",
       [] {
         PauseController::createAndPopup("game", {});
         UIManager::Instance()->FindUI<PauseController>()->onClickHome();
         sayYes<QuitConfirmController>();
       }},
      {"once more",
       [] {
         RetryConfirmController::createAndPopup({});
         sayYes<RetryConfirmController>();
       }},
      {"booster", [] { hud().BoosterSupple(ItemType::Hammer); }},
      {"shop", [] { hud().onClickShop(); }},
      {"no ads", [] { tap(Ref<Object>(UIManager::Instance()->_netNode->findDeep("Button"))); }},
  };
  // Free means still in the toy: a screw that flies already is no longer counted.
  auto isLeft = [](const ScrewPreferenceVo& screw) { return screw.status == eScrewStatus::Free; };
  for (const auto& [name, open] : taps) {
    SCOPED_TRACE(name);
    play();
    player().setMoney(100000);
    const int level = player().getCurLevel();
    // Plays to the last screw. When the tray is full it revives, which the 100000 coins are there
    // to pay for.
    ASSERT_TRUE(until(
        [&] {
          if (auto revive = UIManager::Instance()->FindUI<ReviveController>()) revive->onRevive();
          if (Ref<Screw> screw = nextScrew()) screw->OnClickScrew();
          return std::ranges::none_of(game().play().state().screws, isLeft);
        },
        300));
    open();
    ASSERT_TRUE(until([] { return on<LevelCompleteController>(); }));
    // Whatever was opened has to be gone: the page of the win stands alone, and the level counts
    // once.
    EXPECT_EQ(UIManager::Instance()->getPopupCount(), 1);
    EXPECT_EQ(player().getCurLevel(), level + 1);
    EXPECT_NE(quest().getStatus(), QuestActivity::Lost);
    press("body/next");
    ASSERT_TRUE(isBackHome(60));
  }
}

/// From its first moved screw a level costs its energy and the river, whichever button ends it.
TEST_F(LevelEnds, ALevelIsLostOnceItHasBegun) {
  // Here moves says whether a screw is moved before the end, isLost whether the river must be lost
  // by it, and energy what the case must cost beyond the one spent beforehand.
  struct Case {
    const char* name;
    bool moves;
    std::function<void()> end;
    bool isLost;
    int energy;
  };
  // An untouched level costs nothing. Playing again costs two, one for the lost level and one for
  // the new one, while beginning anew is checked before the new level has cost anything.
  const Case cases[] = {
      {"left untouched", false, leave, false, 0},
      {"left", true, leave, true, 1},
      {"played again", true, [] { lose(), press("BasePopup/againForEnergy"); }, true, 2},
      {"home from the end", true, [] { lose(), press("BasePopup/bg/btn_close"); }, true, 1},
      {"begun anew", true,
       [] {
         RetryConfirmController::createAndPopup({});
         while (on<RetryConfirmController>()) ASSERT_TRUE(press("BasePopup/answers/yes"));
       },
       true, 1},
      {"the game has ended in it", true, [this] { startAgain(); }, true, 1},
  };
  for (bool keepsLevels : {true, false}) {
    for (const Case& test : cases) {
      // With saved levels a restart leads back into the same level, so nothing is lost and the row
      // doesn't apply.
      if (keepsLevels && std::string_view(test.name).starts_with("the game")) continue;  // it goes on
      SCOPED_TRACE(std::string(test.name) + (keepsLevels ? "" : ", without saved levels"));
      SaveManager::FeatureEnabled = keepsLevels;
      quest().startQuest();
      player().setEnergy(player().energyMax);
      // One is spent first, so that energy wrongly given back can't hide behind the maximum.
      player().costEnergy(1, "test", "");
      play();
      if (test.moves) moveScrew();
      test.end();
      ASSERT_TRUE(until([] { return inLevel() || atHome() || UIManager::Instance()->getPopupCount() > 0; }));
      EXPECT_EQ(quest().getStatus() == QuestActivity::Lost, test.isLost);
      // If the maximum were 5, playing again would have to leave 5 - 1 - 2 = 2.
      EXPECT_EQ(player().getEnergy(), player().energyMax - 1 - test.energy);
      // A popup that stands outside of home holds up the way on, so it is closed before the next
      // case.
      if (Ref<UIPopupBase> river = onTop(); river && !home().object().isActiveInTree()) river->Close();
      // Some cases end in a new level, which is left here; others are on their way home already.
      if (until(inLevel, 5)) leave();
      ASSERT_TRUE(isBackHome(60));
    }
  }
}

TEST_F(LevelEnds, NothingIsSoldForALostLevel) {
  play();
  BoosterSuppleController::createAndPopup(ItemType::AddBox, {});
  ASSERT_TRUE(on<BoosterSuppleController>());
  // The level is lost while the shop for a box stands open. It must give way to the question, or
  // the player would pay for a level that is over.
  game().OnGameOver(0, false);
  ASSERT_TRUE(until([] { return on<ReviveController>(); }));
  EXPECT_FALSE(UIManager::Instance()->ExistsUI<BoosterSuppleController>());
}

TEST_F(LevelEnds, OnlyALevelHasTheStripWithAnAd) {
  play();
  ASSERT_TRUE(AdManager::Instance().bannerIsShow);
  ASSERT_TRUE(tap(Ref<Object>(UIManager::Instance()->_netNode->findDeep("Button"))));
  ASSERT_TRUE(on<RemoveAdsController>());
  // Home is called up with the popup still open, so its closing must not bring back a banner that
  // belongs to the level.
  leaveLevel(LevelEnd::GivenUp);  // it was tapped on the way home
  ASSERT_TRUE(isBackHome(60));
  EXPECT_FALSE(AdManager::Instance().bannerIsShow);
}

TEST_F(LevelEnds, TheStripWithAnAdMakesWayForAPriceAndForWhatWasBought) {
  play();
  const auto isShown = [] { return AdManager::Instance().bannerIsShow; };
  ASSERT_TRUE(isShown());
  // A page with a price hides the banner as long as it is open; closing it brings the banner back
  // within 2.
  BattlePassBuyController::createAndPopup(pass(), "revive");
  ASSERT_TRUE(on<BattlePassBuyController>());
  EXPECT_FALSE(isShown());
  onTop()->Close();
  EXPECT_TRUE(until(isShown, 2));

  buy("bundle0");
  ASSERT_TRUE(on<StoreRewardController>());
  EXPECT_FALSE(isShown());
  while (on<StoreRewardController>()) tap(Middle);
  EXPECT_TRUE(until(isShown, 2));

  TableManager::getGameConfig().no_ads_pack_pop_location = {"game"};
  LocalStorage::SetInt("todayWatchInterCount", 1);  // he has seen an ad, and is asked as the next level begins
  hud().showInGameCheckQueue();
  ASSERT_TRUE(on<RemoveAdsController>());
  EXPECT_FALSE(isShown());
  onTop()->Close();
  EXPECT_TRUE(until(isShown, 2));

  // Opens the question, reads the height of its packs and waits until the popup is gone, so that
  // two readings don't disturb each other.
  const auto placeOfPacks = [] {  // which stand above it
    ReviveController::createAndPopup("clear_screw");
    const Ref<ReviveController> popup = UIManager::Instance()->FindUI<ReviveController>();
    const float place = popup->packs->object().anchoredPosition().y;
    popup->Close();
    EXPECT_TRUE(until([&] { return !popup; }, 2));
    return place;
  };
  const float place = placeOfPacks();
  buy("bundle0");
  ASSERT_TRUE(on<StoreRewardController>());
  // The banner shows at the first reading and is hidden by the reward at the second. Equal heights
  // mean that its room is kept free while it is away.
  EXPECT_EQ(placeOfPacks(), place) << "it comes back";
}

TEST_F(LevelEnds, AWeeklyQuestThatIntroducesItselfShowsItsRules) {
  // No button is pressed here: being opened as "auto" has to be enough to bring up the rules.
  WeeklyQuestActivity::getCurrent()->openActivityMain({}, "auto");
  EXPECT_TRUE(until([] { return UIManager::Instance()->ExistsUI<RulesPopup>(); }, 2));
}

TEST_F(LevelEnds, OwnersOfTheGoldenPassAreWarnedWithTheirReward) {
  pass().activatePass("test");
  const auto golden = [] { return pass().stages().steps[size_t(pass().getCurStage())].passReward; };
  // Collects one at a time until a reward is due and the current stage has a golden reward with
  // items and no boxRef. Only then is there a first item to compare with the one in the warning.
  while (!BattlePassActivity::passCollectEnough() || golden().items.empty() || golden().boxRef > 0)
    pass().setCollectCount(pass().getTotalCollectCount() + 1);
  play();
  ReviveController::createAndPopup("clear_screw");
  auto* shown = on<ReviveController>()->warnings->passRewardNode->getBelow<RewardItemController>(true);
  ASSERT_TRUE(shown);
  EXPECT_EQ(shown->getItem(), golden().items[0]);
}
